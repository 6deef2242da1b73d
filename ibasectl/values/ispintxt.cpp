/*
 * Keeps the texts in a list and gives the window the whole list after a change. Adding and
 * removing alter the list first, then raise the version, by which cursors set earlier become
 * invalid, then set the caller's cursor if there is one, and end in refreshText(). Only
 * removeAll() turns to the window first. The overloads for resources load their text and call
 * their counterpart for plain texts.
 */
#include "ispintxt.hpp"
#include "classnotification.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "ispinnot.hpp"
#include "librarymessages.h"
#include "platform/controls/spinbutton.h"
#include "windowwatch.h"
#include <algorithm>

DEFAULT_STYLE(ITextSpinButton)

ITextSpinButton::ITextSpinButton(unsigned long id, IWindow* parent, IWindow* owner,
                                 const IRectangle& initial, const Style& style)
{
    // Refused before initialize(), so no window exists yet that would have to go again.
    if (style.windowBits() & SPBS_NUMERICONLY)
        IException::throwLibraryError(LibraryMessage::notTextSpinButton, IEXCEPTION_LOCATION());
    initialize(id, parent, owner, initial, style);
}
ITextSpinButton::ITextSpinButton(unsigned long id, IWindow* parent)
{
    wrap(id, parent);
    requireTexts(IEXCEPTION_LOCATION());
}
ITextSpinButton::ITextSpinButton(const IWindowHandle& handle)
{
    wrap(handle);
    requireTexts(IEXCEPTION_LOCATION());
}

void ITextSpinButton::requireTexts(const IExceptionLocation& location) const
{
    // The constructors that wrap call this last, so a control with numbers makes them throw.
    if (holdsNumbers())
        IException::throwLibraryError(LibraryMessage::notTextSpinButton, location);
}

static IString loaded(const IResourceId& text)
{
    return text.resourceLibrary().loadString(text.id());
}

// ---- The field

ITextSpinButton& ITextSpinButton::setText(const char* text)
{
    setFieldText(text);
    return *this;
}
ITextSpinButton& ITextSpinButton::setText(const IResourceId& text) { return setText(loaded(text)); }
IString ITextSpinButton::text() const { return fieldText(); }

IBase::Boolean ITextSpinButton::isValid(Boolean checkLocally) const
{
    const std::optional<long> shown = fieldValue();
    if (!checkLocally)
        return shown.has_value();
    // The limit can cut a text short in the field: with a limit of 3, Monday stands there as Mon
    // and equals no text of the list. The index from fieldValue() decides then, provided that its
    // text is longer than the limit. A negative index becomes a huge unsigned one and fails the
    // comparison with the size.
    const auto isCut = [this](unsigned long index) {
        return index < texts.size() && texts[index].length() > limit();
    };
    return std::ranges::count(texts, text()) != 0 || (shown && isCut(*shown));
}

// ---- The texts

IString ITextSpinButton::elementAt(unsigned long index) const
{
    if (index >= texts.size())
        IException::assertParameter("index < fTextSpinButtonData->textCount",
                                    IEXCEPTION_LOCATION());
    return texts[index];
}
IString ITextSpinButton::elementAt(const Cursor& cursor) const { return texts[cursor.index()]; }

ITextSpinButton& ITextSpinButton::refreshText()
{
    // The list has its change already when this throws, and keeps it.
    if (!showTexts(texts))
        IException::throwLibraryError(LibraryMessage::spinTextsNotSet, IEXCEPTION_LOCATION());
    return *this;
}

ITextSpinButton& ITextSpinButton::removeAll()
{
    // Watches for the spin button going away while the window takes the empty list. Its members
    // must not be touched after that.
    const IWindowWatch self(*this);
    if (!showTexts({}))
        IException::throwGUIError("SPBM_SETARRAY", IEXCEPTION_LOCATION());
    if (self.isGone())
        return *this;
    // Only now, so that the texts and the cursors on them stay as they were when the window
    // refuses.
    texts.clear();
    ++version;
    return *this;
}

ITextSpinButton& ITextSpinButton::removeAt(Cursor& cursor)
{
    texts.erase(texts.begin() + static_cast<long>(cursor.index()));
    ++version;
    // The position stays while the texts behind it move up: with A, B and C, removing B leaves the
    // cursor at position 2, which is now C. It is set after the version has gone up, so that it
    // counts as valid again.
    cursor.setTo(cursor.position);
    return refreshText();
}

ITextSpinButton& ITextSpinButton::replaceAt(const char* text, Cursor& cursor)
{
    // The version stays the same, as no text changes its index.
    texts[cursor.index()] = text;
    return refreshText();
}

ITextSpinButton& ITextSpinButton::add(const char* const* newTexts, unsigned long index,
                                      unsigned long count)
{
    // Without a new text the version must not go up, or cursors would become invalid for nothing.
    if (!count)
        return *this;
    // Limits the index to the end: with 3 texts, 10 becomes 3.
    const auto place = static_cast<long>(std::min<std::size_t>(index, texts.size()));
    texts.insert(texts.begin() + place, newTexts, newTexts + count);
    ++version;
    return refreshText();
}
ITextSpinButton& ITextSpinButton::add(const char* text, unsigned long index)
{
    // The one pointer serves as an array of length 1.
    return add(&text, index, 1);
}
ITextSpinButton& ITextSpinButton::addAsFirst(const char* text) { return add(text, 0ul); }
ITextSpinButton& ITextSpinButton::addAsLast(const char* text) { return add(text, texts.size()); }

ITextSpinButton& ITextSpinButton::insert(const char* text, unsigned long index, Cursor& cursor)
{
    // Needs no limit as in add(), since the index is that of a cursor's text or the one behind it.
    texts.insert(texts.begin() + static_cast<long>(index), text);
    ++version;
    // Cursors count positions from 1, indexes count from 0: a text put at index 2 has position 3.
    cursor.setTo(index + 1);
    return refreshText();
}
ITextSpinButton& ITextSpinButton::add(const char* text, Cursor& cursor)
{
    return insert(text, cursor.index(), cursor);
}
ITextSpinButton& ITextSpinButton::addAsNext(const char* text, Cursor& cursor)
{
    return insert(text, cursor.index() + 1, cursor);
}

ITextSpinButton& ITextSpinButton::replaceAt(const IResourceId& text, Cursor& cursor)
{
    return replaceAt(loaded(text), cursor);
}
ITextSpinButton& ITextSpinButton::add(const IResourceId& text, Cursor& cursor)
{
    return add(loaded(text), cursor);
}
ITextSpinButton& ITextSpinButton::addAsNext(const IResourceId& text, Cursor& cursor)
{
    return addAsNext(loaded(text), cursor);
}
ITextSpinButton& ITextSpinButton::add(const IResourceId& text, unsigned long index)
{
    return add(loaded(text), index);
}
ITextSpinButton& ITextSpinButton::addAsFirst(const IResourceId& text)
{
    return addAsFirst(loaded(text));
}
ITextSpinButton& ITextSpinButton::addAsLast(const IResourceId& text)
{
    return addAsLast(loaded(text));
}

// ---- Spinning

ITextSpinButton& ITextSpinButton::spinTo(unsigned long index)
{
    // The answer is dropped, so an index that is refused raises no error, unlike a text that is
    // not found.
    setCurrent(static_cast<long>(index));
    return *this;
}
ITextSpinButton& ITextSpinButton::spinTo(const Cursor& cursor) { return spinTo(cursor.index()); }
ITextSpinButton& ITextSpinButton::spinTo(const char* text, Boolean caseSensitive)
{
    // Applied to both sides of the comparison: without regard to case, Monday and monday both
    // become MONDAY.
    const auto comparable = [=](const IString& one) {
        return caseSensitive ? one : IString::upperCase(one);
    };
    const IString wanted = comparable(text);
    // Among equal texts the first one wins.
    const auto found =
        std::ranges::find_if(texts, [&](const IString& one) { return comparable(one) == wanted; });
    if (found == texts.end())
        IException::throwLibraryError(LibraryMessage::noSuchSpinText, IEXCEPTION_LOCATION(),
                                      IException::invalidParameter);
    return spinTo(static_cast<unsigned long>(found - texts.begin()));
}

// ---- Observers

IWindowNotifyHandler& ITextSpinButton::notifyHandler()
{
    static ITextSpinButtonNotifyHandler& handler = *new ITextSpinButtonNotifyHandler;
    return handler;
}

ITextSpinButton& ITextSpinButton::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
