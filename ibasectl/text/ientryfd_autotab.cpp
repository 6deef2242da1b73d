/*
 * Catches the typed character that will fill an entry field with auto-tab and then presses Tab on
 * the field's handle. The dispatcher filters the event, works out what the stroke would add, and
 * compares the text's length and the cursor with the field's limit. It keeps no state between
 * events and answers false on every path.
 */
#include "ientryfd_autotab.h"
#include "ientryfd.hpp"
#include "ikeyhdr.hpp"
#include "tabkey.h"
#include "windowwatch.h"

IEntryFieldAutoTabHandler& IEntryFieldAutoTabHandler::instance()
{
    static IEntryFieldAutoTabHandler& handler = *new IEntryFieldAutoTabHandler;
    return handler;
}

// What the stroke adds to the text: keys like Enter have a character, too.
static IString typedText(const IKeyboardEvent& stroke)
{
    const bool isCommand = stroke.isCtrlDown() || stroke.isAltDown() || stroke.isUpTransition();
    if (isCommand || !stroke.isCharacter())
        return {};
    const IString text = stroke.mixedCharacter();
    return text.isControl() ? IString() : text;
}

// The field gets the character all the same.
IBase::Boolean IEntryFieldAutoTabHandler::dispatchHandlerEvent(IEvent& event)
{
    const auto* field = dynamic_cast<IEntryField*>(event.window());
    if (event.eventId() != WM_CHAR || !field || !field->isAutoTab())
        return false;
    const IString typed = typedText(IKeyboardEvent(event));
    if (!typed.length())
        return false;
    const IWindowWatch watch(*field);
    // With a limit of 5 and one character typed, full is 4: the tab comes if four characters stay
    // and the cursor is behind them.
    const unsigned long full = field->limit() - typed.length();
    const unsigned long length = watch.isGone() ? 0 : field->textLength();
    if (watch.isGone())
        return false;
    const unsigned long replaced = field->selectedTextLength();
    if (length - replaced == full && field->cursorPosition() - replaced == full)
        pressTab(field->handle());
    return false;
}
