/*
 * Runs a spin button that leads either through a range of numbers or through a list of texts, one
 * kind at a time. The list is kept here in texts: an edit changes it first, and refreshText() then
 * hands the whole list to the window, at once or, while isRefreshPending is set, later. Calls
 * meant for one kind test the input type before they do anything. A cursor counts from 1 and goes
 * by the number of texts, so an edit that changes this number also moves the cursor it was given.
 */
#include "ispinbut.hpp"
#include "classnotification.h"
#include "colorareas.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "ispinnot.hpp"
#include "librarymessages.h"
#include "platform/controls/spinbutton.h"
#include "styleflags.h"
#include "windowwatch.h"

DEFAULT_STYLE(ISpinButton)

// Three options have bits that the window does not know.
static ISpinButton::Style windowStyle(const ISpinButton::Style& style)
{
    // These options reach the window bit for bit, so a value that differs from its SPBS_ constant
    // has to stop the build.
    static_assert(
        ISpinButton::master == SPBS_MASTER && ISpinButton::numericOnly == SPBS_NUMERICONLY &&
        ISpinButton::readOnly == SPBS_READONLY && ISpinButton::leftAlign == SPBS_JUSTLEFT &&
        ISpinButton::rightAlign == SPBS_JUSTRIGHT && ISpinButton::noBorder == SPBS_NOBORDER &&
        ISpinButton::fastSpin == SPBS_FASTSPIN && ISpinButton::padWithZeros == SPBS_PADWITHZEROS);
    std::uint32_t bits = style.windowBits();
    const auto taken = [&bits](const ISpinButton::Style& option) {
        const bool isSet = bits & option.windowBits();
        bits &= ~option.windowBits();
        return isSet;
    };
    // Taking an option also clears its bit, and servant and characterData win over their opposites
    // when both are set. The default 0x80000018 with servant is 0x80004018: taking servant leaves
    // 0x80000018, and without master, 0x10, the window gets 0x80000008.
    if (taken(ISpinButton::servant))
        bits &= ~std::uint32_t{SPBS_MASTER};
    if (taken(ISpinButton::characterData))
        bits &= ~std::uint32_t{SPBS_NUMERICONLY};
    if (taken(ISpinButton::centerAlign))
        bits |= SPBS_JUSTCENTER;
    return {bits, style.extendedBits()};
}

ISpinButton::ISpinButton(unsigned long id, IWindow* parent, IWindow* owner,
                         const IRectangle& initial, const Style& style)
{
    initialize(id, parent, owner, initial, windowStyle(style));
}
ISpinButton::ISpinButton(unsigned long id, IWindow* parent) { wrap(id, parent); }
ISpinButton::ISpinButton(const IWindowHandle& handle) { wrap(handle); }

ISpinButton& ISpinButton::setInputType(InputType type)
{
    const IWindowWatch self(*this);
    if (type != inputTypeAllowed()) {
        // removeAll() works only while the input type is alphanumeric, so the texts go before the
        // switch to numeric, but after the one to alphanumeric. Setting the same type again keeps
        // the texts and just refreshes.
        if (type == numeric)
            removeAll();
        if (self.isGone())
            return *this;
        switchStyle(numericOnly.windowBits(), type == numeric);
        if (type == alphanumeric)
            removeAll();
    }
    if (!self.isGone())
        refresh();
    return *this;
}

ISpinButton& ISpinButton::setReadOnly(Boolean readOnly)
{
    enableDataUpdate(!readOnly);
    return *this;
}

IBase::Boolean ISpinButton::isValid(Boolean correct) const
{
    return fieldValue(correct).has_value();
}

// ---- What all spin buttons have, answering this one

ISpinButton& ISpinButton::enableFastSpin(Boolean enable)
{
    IBaseSpinButton::enableFastSpin(enable);
    return *this;
}
ISpinButton& ISpinButton::enableBorder(Boolean enable)
{
    IBaseSpinButton::enableBorder(enable);
    return *this;
}
ISpinButton& ISpinButton::disableBorder()
{
    IBaseSpinButton::disableBorder();
    return *this;
}
ISpinButton& ISpinButton::setAlignment(Alignment alignment)
{
    IBaseSpinButton::setAlignment(alignment);
    return *this;
}
// Adds nothing but the return type. The base answers an IBaseSpinButton, which has no setRange(),
// so setLimit(2).setRange({0, 23}) compiles only because of this override. The same goes for its
// neighbours.
ISpinButton& ISpinButton::setLimit(unsigned long limit)
{
    IBaseSpinButton::setLimit(limit);
    return *this;
}
ISpinButton& ISpinButton::setMaster(IBaseSpinButton& master)
{
    IBaseSpinButton::setMaster(master);
    return *this;
}
ISpinButton& ISpinButton::spinDown(unsigned long steps)
{
    IBaseSpinButton::spinDown(steps);
    return *this;
}
ISpinButton& ISpinButton::spinUp(unsigned long steps)
{
    IBaseSpinButton::spinUp(steps);
    return *this;
}

IWindowNotifyHandler& ISpinButton::notifyHandler()
{
    // One handler serves all buttons of this class. It is never deleted, so it is still there for
    // buttons that are destroyed while the program ends.
    static ISpinButtonNotifyHandler& handler = *new ISpinButtonNotifyHandler;
    return handler;
}

ISpinButton& ISpinButton::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}

// ---- Numbers

void ISpinButton::requireNumbers(const IExceptionLocation& location) const
{
    if (!holdsNumbers())
        IException::throwLibraryError(LibraryMessage::needsNumbers, location);
}

ISpinButton& ISpinButton::setRange(const IRange& range, Boolean keepNumber)
{
    if (!holdsNumbers())
        IException::assertState("inputTypeAllowed() == numeric", IEXCEPTION_LOCATION());
    setLimits(range, keepNumber);
    return *this;
}
IRange ISpinButton::range() const
{
    requireNumbers(IEXCEPTION_LOCATION());
    return limits();
}

ISpinButton& ISpinButton::setValue(long value)
{
    requireNumbers(IEXCEPTION_LOCATION());
    setFieldNumber(value);
    return *this;
}
// A result of 0 is ambiguous when the range contains 0: with {0, 23} it may be a real 0 or a field
// that holds no number of the range. isValid() tells the two apart.
long ISpinButton::value() const
{
    requireNumbers(IEXCEPTION_LOCATION());
    return fieldValue().value_or(0);
}

ISpinButton& ISpinButton::setCurrent(long value)
{
    requireNumbers(IEXCEPTION_LOCATION());
    if (!IBaseSpinButton::setCurrent(value))
        IException::throwGUIError("SPBM_SETCURRENTVALUE", IEXCEPTION_LOCATION(),
                                  IException::invalidParameter);
    return *this;
}
ISpinButton& ISpinButton::spinTo(long value) { return setCurrent(value); }

// ---- The field as a text

static void requireTextInput(const ISpinButton& spinButton, const IExceptionLocation& location)
{
    if (spinButton.inputTypeAllowed() != ISpinButton::alphanumeric)
        IException::throwLibraryError(LibraryMessage::needsTexts, location);
}

IString ISpinButton::text() const
{
    requireTextInput(*this, IEXCEPTION_LOCATION());
    return fieldText();
}
ISpinButton& ISpinButton::setText(const char* newText)
{
    // Reading or writing the field may run code that deletes this button, so the watch is asked
    // before the object is used again. A text equal to the one in the field is neither written nor
    // reported to observers.
    const IWindowWatch self(*this);
    if (text() == newText || self.isGone())
        return *this;
    setFieldText(newText);
    if (!self.isGone())
        notifyObservers(INotificationEvent(textId, *this));
    return *this;
}

// ---- The texts

void ISpinButton::requireTexts(const IExceptionLocation& location) const
{
    if (holdsNumbers())
        IException::assertState("inputTypeAllowed() == alphanumeric", location);
}
unsigned long ISpinButton::indexOf(const Cursor& cursor) const
{
    requireTexts(IEXCEPTION_LOCATION());
    return cursor.index();
}

IString ISpinButton::elementAt(const Cursor& cursor) const { return texts[indexOf(cursor)]; }

// The window may still have the list from before an edit made without refresh. After addAsFirst()
// with refresh false, index 0 is the new text here but the old first one there, so a pending list
// has to be handed over before the index is used.
ISpinButton& ISpinButton::setCurrent(const Cursor& cursor)
{
    const auto index = static_cast<long>(indexOf(cursor));
    if (isRefreshPending)
        refreshText();
    IBaseSpinButton::setCurrent(index);
    return *this;
}
ISpinButton& ISpinButton::spinTo(const Cursor& cursor) { return setCurrent(cursor); }

ISpinButton& ISpinButton::refreshText()
{
    requireTexts(IEXCEPTION_LOCATION());
    isRefreshPending = false;
    if (!showTexts(texts))
        IException::throwLibraryError(LibraryMessage::spinTextsNotSet, IEXCEPTION_LOCATION());
    return *this;
}
// To add many texts, pass false for all but the last: the window then gets the list once instead
// of once for each text.
ISpinButton& ISpinButton::changed(Boolean refresh)
{
    if (refresh)
        return refreshText();
    isRefreshPending = true;
    return *this;
}

// Needs no refresh argument, as the empty list goes to the window at once. That also settles any
// edit still pending.
ISpinButton& ISpinButton::removeAll()
{
    requireTextInput(*this, IEXCEPTION_LOCATION());
    texts.clear();
    isRefreshPending = false;
    if (!showTexts(texts))
        IException::throwGUIError("SPBM_SETARRAY", IEXCEPTION_LOCATION());
    return *this;
}

// The position stays, so the cursor is then on the text behind the removed one, or on the new last
// one. Of three texts, removing the second leaves position 2, the former third; removing the third
// gives min(3, 2) = 2; removing an only text gives 0, which is no text.
ISpinButton& ISpinButton::removeAt(Cursor& cursor, Boolean refresh)
{
    texts.erase(texts.begin() + static_cast<long>(indexOf(cursor)));
    cursor.setTo(std::min<unsigned long>(cursor.position, texts.size()));
    return changed(refresh);
}

// The number of texts stays the same, so other cursors remain valid too, unlike after an insertion
// or removal.
ISpinButton& ISpinButton::replaceAt(const char* text, Cursor& cursor, Boolean refresh)
{
    texts[indexOf(cursor)] = text;
    return changed(refresh);
}

// The index counts from 0 and may equal texts.size(), which appends. The cursor counts from 1,
// hence index + 1: a text inserted at index 2 is at position 3.
ISpinButton& ISpinButton::insert(const char* text, unsigned long index, Cursor& cursor,
                                 Boolean refresh)
{
    requireTexts(IEXCEPTION_LOCATION());
    texts.insert(texts.begin() + static_cast<long>(index), text);
    cursor.setTo(index + 1);
    return changed(refresh);
}
ISpinButton& ISpinButton::add(const char* text, Cursor& cursor, Boolean refresh)
{
    // The cursor has to be on a text here. addAsFirst() and addAsLast() do not read it, so they
    // are the way to put the first text into an empty list.
    return insert(text, indexOf(cursor) + 1, cursor, refresh);
}
ISpinButton& ISpinButton::addAsNext(const char* text, Cursor& cursor, Boolean refresh)
{
    return add(text, cursor, refresh);
}
ISpinButton& ISpinButton::addAsFirst(const char* text, Cursor& cursor, Boolean refresh)
{
    return insert(text, 0, cursor, refresh);
}
ISpinButton& ISpinButton::addAsLast(const char* text, Cursor& cursor, Boolean refresh)
{
    return insert(text, texts.size(), cursor, refresh);
}

// ---- Texts of resources

static IString loaded(const IResourceId& text)
{
    // The callers pass this temporary on as a const char*. It lives until their call returns, by
    // which time texts holds an IString of its own.
    return text.resourceLibrary().loadString(text.id());
}

ISpinButton& ISpinButton::setText(const IResourceId& text) { return setText(loaded(text)); }
ISpinButton& ISpinButton::add(const IResourceId& text, Cursor& cursor, Boolean refresh)
{
    return add(loaded(text), cursor, refresh);
}
ISpinButton& ISpinButton::addAsNext(const IResourceId& text, Cursor& cursor, Boolean refresh)
{
    return addAsNext(loaded(text), cursor, refresh);
}
ISpinButton& ISpinButton::addAsFirst(const IResourceId& text, Cursor& cursor, Boolean refresh)
{
    return addAsFirst(loaded(text), cursor, refresh);
}
ISpinButton& ISpinButton::addAsLast(const IResourceId& text, Cursor& cursor, Boolean refresh)
{
    return addAsLast(loaded(text), cursor, refresh);
}
ISpinButton& ISpinButton::replaceAt(const IResourceId& text, Cursor& cursor, Boolean refresh)
{
    return replaceAt(loaded(text), cursor, refresh);
}

// ---- Colours

static constexpr AreaColor colorAreas[] = {foregroundArea, disabledForegroundArea,
                                           hiliteForegroundArea, borderArea};

// colorAreas follows the order of the ColorArea enum, from foreground to border. Change both
// together.
IColor ISpinButton::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "ISpinButton::color(ColorArea) const");
}
ISpinButton& ISpinButton::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "ISpinButton::setColor(ColorArea,const IColor&)");
    return *this;
}

// A new cursor is on no text yet; the first setToNext() takes it to the first one.
ISpinButton::Cursor::Cursor(const ISpinButton& spinButton) : TextCursor(spinButton)
{
    requireTextInput(spinButton, IEXCEPTION_LOCATION());
}

// The base would take an outdated cursor back to the first text, and a loop that adds or removes
// texts by another cursor might never end. Position 0 ends the walk instead; moving on from there
// starts a new one.
IBase::Boolean ISpinButton::Cursor::setToNext()
{
    return isOutdated() ? setTo(0) : TextCursor::setToNext();
}
IBase::Boolean ISpinButton::Cursor::setToPrevious()
{
    return isOutdated() ? setTo(0) : TextCursor::setToPrevious();
}
