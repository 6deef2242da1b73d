#include "ientryfd.hpp"
#include "classnotification.h"
#include "colorareas.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iefldnot.hpp"
#include "ientryfd_autotab.h"
#include "ifont.hpp"
#include "ireslib.hpp"
#include "iwcname.hpp"
#include "platform/controls/entryfield.h"
#include "platform/controls/spinbutton.h"
#include "require.h"
#include "styleflags.h"
#include "tabkey.h"
#include "windowtext.h"
#include "windowwatch.h"
#include <algorithm>
#include <string>

constinit const INotificationId IEntryField::dataUpdateId = "IEntryField::dataUpdate";
constinit const INotificationId IEntryField::limitId = "IEntryField::limit";
constinit const INotificationId IEntryField::characterTypeId = "IEntryField::characterType";
constinit const INotificationId IEntryField::insertModeId = "IEntryField::insertMode";

DEFAULT_STYLE(IEntryField)

// ---- Making

IEntryField::IEntryField(unsigned long id, IWindow* parent, IWindow* owner,
                         const IRectangle& initial, const Style& style)
{
    required(parent, "parent!=0", IExceptionLocation::in("ientryfd", CONSTRUCTOR_OF(IEntryField)));
    createControl(id, *parent, owner, initial, style, className(CLASS_ENTRYFIELD));
    addHandler(&IEntryFieldAutoTabHandler::instance());
}

// A spin button stands for the field in it.
static unsigned long fieldId(unsigned long id, const IWindow* parent)
{
    const bool isInside = parent && parent->id() == id &&
                          !IWindow::handleWithParent(id, parent->handle()) &&
                          IWindowClassName(parent->handle()) == className(CLASS_SPINBUTTON);
    return isInside ? SPIN_FIELD : id;
}

IEntryField::IEntryField(unsigned long id, IWindow* parent)
{
    addHandler(&IEntryFieldAutoTabHandler::instance());
    wrapWindow(fieldId(id, parent), parent);
    resetChangedFlag();
}

IEntryField::IEntryField(const IWindowHandle& handle)
{
    addHandler(&IEntryFieldAutoTabHandler::instance());
    wrapWindow(handle);
}

unsigned long IEntryField::platformStyleBits(const IWindow::Style& style,
                                             Boolean extendedOnly) const
{
    static_assert(centerAlign == ES_CENTER && rightAlign == ES_RIGHT &&
                  autoScroll == ES_AUTOSCROLL && margin == ES_MARGIN && readOnly == ES_READONLY &&
                  command == ES_COMMAND && unreadable == ES_UNREADABLE && sbcsData == ES_SBCS &&
                  dbcsData == ES_DBCS);
    const unsigned long bits = ITextControl::platformStyleBits(style, extendedOnly);
    if (extendedOnly)
        return bits;
    const bool isMixed = extendedStyle() & mixedData.extendedBits();
    return bits | (style.windowBits() & ES_OPTIONS) | (isMixed ? +ES_MIXED : 0);
}

// ---- Look and kind

IEntryField& IEntryField::switchLook(const Style& look, Boolean on)
{
    if (switchStyle(look.windowBits(), on))
        refresh();
    return *this;
}

IEntryField& IEntryField::enableCommand(Boolean enable) { return switchLook(command, enable); }
IEntryField& IEntryField::disableCommand() { return enableCommand(false); }
IBase::Boolean IEntryField::isCommand() const { return style() & command.windowBits(); }

IEntryField& IEntryField::enableAutoScroll(Boolean enable)
{
    return switchLook(autoScroll, enable);
}
IEntryField& IEntryField::disableAutoScroll() { return enableAutoScroll(false); }
IBase::Boolean IEntryField::isAutoScroll() const { return style() & autoScroll.windowBits(); }

IEntryField& IEntryField::enableMargin(Boolean enable) { return switchLook(margin, enable); }
IEntryField& IEntryField::disableMargin() { return enableMargin(false); }
IBase::Boolean IEntryField::hasMargin() const { return style() & margin.windowBits(); }

IEntryField& IEntryField::enableAutoTab(Boolean enable)
{
    switchExtendedStyle(autoTab.extendedBits(), enable);
    return *this;
}
IEntryField& IEntryField::disableAutoTab() { return enableAutoTab(false); }
IBase::Boolean IEntryField::isAutoTab() const { return extendedStyle() & autoTab.extendedBits(); }

IEntryField& IEntryField::setAlignment(Alignment alignment)
{
    static constexpr EntryStyle alignments[] = {ES_LEFT, ES_CENTER, ES_RIGHT};
    const EntryStyle wanted =
        entryFor(alignment, alignments,
                 IExceptionLocation::in("ientryfd", "IEntryField::setAlignment(Alignment)"));
    if (changeStyle((style() & ~(centerAlign | rightAlign).windowBits()) | wanted))
        refresh();
    return *this;
}

IEntryField::Alignment IEntryField::alignment() const
{
    const unsigned long style = this->style();
    return style & ES_RIGHT ? right : style & ES_CENTER ? center : left;
}

static constexpr EntryStyle charTypes[] = {ES_SBCS, ES_DBCS, ES_LEFT, ES_MIXED};

IEntryField& IEntryField::setCharType(CharType type)
{
    const EntryStyle wanted = entryFor(
        type, charTypes, IExceptionLocation::in("ientryfd", "IEntryField::setCharType(CharType)"));
    if (changeStyle((style() & ~uint32_t{ES_MIXED}) | wanted)) {
        refresh();
        notifyObservers(INotificationEvent(characterTypeId, *this, true, type));
    }
    return *this;
}

IEntryField::CharType IEntryField::charType() const
{
    return static_cast<CharType>(std::ranges::find(charTypes, style() & ES_MIXED) - charTypes);
}

ISize IEntryField::calcMinimumSize() const
{
    static constexpr long mostCharacters = 35, room = 2;
    const ISize character = characterSize();
    const bool isFixed = font().isFixed();
    const long borders = hasMargin() ? 3 : 0;
    const long limit = this->limit(); // a handler that is asked for it may delete the field
    const long each = isFixed ? character.width() : widened(character.width(), limit);
    const ISize text(std::min(limit * each, mostCharacters * character.width()),
                     character.height() + room);
    return text + ISize(borders * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                        borders * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
}

// ---- State

IEntryField& IEntryField::enableDataUpdate(Boolean enable)
{
    if (enable != isWriteable())
        sendEvent(EM_SETREADONLY, !enable);
    return *this;
}
IEntryField& IEntryField::disableDataUpdate() { return enableDataUpdate(false); }
IBase::Boolean IEntryField::isWriteable() const { return !sendEvent(EM_QUERYREADONLY); }

IEntryField& IEntryField::enable(Boolean enable)
{
    if (enable && isLocked) {
        isLocked = false;
        enableDataUpdate();
    }
    WinEnableWindow(handle(), enable);
    return *this;
}

// The field inside a combo box has it for the whole.
static bool holdsFocus(WindowHandle window)
{
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    return focus == window || WinIsChild(focus, window);
}

IEntryField& IEntryField::disable()
{
    const IWindowHandle window = handle(); // handlers and observers may delete the field
    if (isWriteable()) {
        isLocked = true;
        disableDataUpdate();
    }
    WinEnableWindow(window, false);
    if (holdsFocus(window))
        pressTab(window);
    return *this;
}

IEntryField& IEntryField::enableInsertMode(Boolean enable)
{
    sendEvent(EM_SETINSERTMODE, enable);
    return *this;
}
IEntryField& IEntryField::disableInsertMode() { return enableInsertMode(false); }
IBase::Boolean IEntryField::isInsertMode() const
{
    return WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE);
}

// ---- Text

IEntryField& IEntryField::setLimit(unsigned long newLimit)
{
    const IWindowWatch self(*this);
    if (textLength() > newLimit)
        IException::assertState(
            "text().length() <= ulLimit",
            IExceptionLocation::in("ientryfd", "IEntryField::setLimit(unsigned long)"));
    if (!self.isGone() && newLimit != limit()) {
        sendEvent(EM_SETTEXTLIMIT, newLimit);
        if (!self.isGone())
            setLayoutChanged(minimumSizeChanged);
    }
    return *this;
}

IEntryField& IEntryField::setLimit(const IResourceId& limit)
{
    return setLimit(limit.resourceLibrary().loadString(limit.id()).asInt());
}

unsigned long IEntryField::limit() const
{
    EntryData data;
    WindowParams parameters{
        .status = PARAMS_CONTROLDATA, .controlDataSize = sizeof data, .controlData = &data};
    sendEvent(WM_QUERYWINDOWPARAMS, &parameters);
    return data.limit;
}

IBase::Boolean IEntryField::isEmpty() const { return textLength() == 0; }

IEntryField& IEntryField::removeAll()
{
    if (!isEmpty())
        setText("");
    return *this;
}

// A text that is written again counts as a change, though nobody hears of it.
static void noteChange(const IEntryField& field)
{
    const IWindowHandle window = field.handle(); // who is asked for the text may delete the field
    WinSetWindowText(window, field.text());
}

IBase::Boolean IEntryField::wasChanged() { return sendEvent(EM_QUERYCHANGED) != 0; }

// The window forgets the change when it is asked.
IBase::Boolean IEntryField::isChanged() const
{
    const bool isChanged = sendEvent(EM_QUERYCHANGED) != 0;
    if (isChanged)
        noteChange(*this);
    return isChanged;
}

IEntryField& IEntryField::markChanged(Boolean changed)
{
    if (changed)
        noteChange(*this);
    else
        wasChanged();
    return *this;
}
IEntryField& IEntryField::setChangedFlag(Boolean changed) { return markChanged(changed); }
IEntryField& IEntryField::resetChangedFlag() { return markChanged(false); }

// ---- Selection

IRange IEntryField::cursorInfo() const
{
    const IEventResult selection = sendEvent(EM_QUERYSEL);
    return {selection.lowHalf(), selection.highHalf()};
}

static IEventData asSelection(unsigned long from, unsigned long to)
{
    static constexpr unsigned long last = 0xFFFF;
    return {static_cast<unsigned short>(std::min(from, last)),
            static_cast<unsigned short>(std::min(to, last))};
}

IEntryField& IEntryField::setCursorInfo(const IRange& selection)
{
    require(sendEvent(EM_SETSEL, asSelection(selection.lowerBound(), selection.upperBound())),
            "EM_SETSEL",
            IExceptionLocation::in("ientryfd", "IEntryField::setCursorInfo(const IRange&)"));
    return *this;
}

IEntryField& IEntryField::selectRange(const IRange& range)
{
    return setCursorInfo({range.lowerBound(), range.upperBound() + 1});
}

void IEntryField::requireSelection(const ICaller& caller) const
{
    if (!hasSelectedText())
        IException::assertState("hasSelectedText()", IExceptionLocation::in("ientryfd", caller));
}

IRange IEntryField::selectedRange() const
{
    requireSelection("IEntryField::selectedRange() const");
    const IRange selection = cursorInfo();
    return {selection.lowerBound(), selection.upperBound() - 1};
}

IString IEntryField::selectedText() const
{
    const IRange selection = cursorInfo();
    return text().subString(selection.lowerBound() + 1,
                            selection.upperBound() - selection.lowerBound());
}

unsigned long IEntryField::selectedTextLength() const
{
    const IRange selection = cursorInfo();
    return selection.upperBound() - selection.lowerBound();
}
IBase::Boolean IEntryField::hasSelectedText() const { return selectedTextLength() != 0; }

// The character before the cursor comes first, unless there is room for all.
IEntryField& IEntryField::setCursorPosition(unsigned long position)
{
    require(sendEvent(EM_SETSEL, asSelection(position, position)), "EM_SETSEL",
            IExceptionLocation::in("ientryfd", "IEntryField::setCursorPosition(unsigned long)"));
    sendEvent(EM_SETFIRSTCHAR, position && !sendEvent(EM_QUERYFITS) ? position - 1 : 0);
    return *this;
}
unsigned long IEntryField::cursorPosition() const { return cursorInfo().upperBound(); }

IEntryField& IEntryField::setLeftIndex(unsigned long index)
{
    require(sendEvent(EM_SETFIRSTCHAR, index), "EM_SETFIRSTCHAR",
            IExceptionLocation::in("ientryfd", "IEntryField::setLeftIndex(unsigned long)"));
    return *this;
}
unsigned long IEntryField::leftIndex() const { return sendEvent(EM_QUERYFIRSTCHAR); }

// ---- Clipboard

IEntryField& IEntryField::cut(unsigned long)
{
    static const char function[] = "IEntryField::cut(unsigned long)";
    requireSelection(function);
    require(sendEvent(EM_CUT), "XW = EM_CUT - WIN = WM_CUT",
            IExceptionLocation::in("ientryfd", function));
    return *this;
}

IEntryField& IEntryField::copy(unsigned long)
{
    static const char function[] = "IEntryField::copy(unsigned long)";
    requireSelection(function);
    require(sendEvent(EM_COPY), "XW = EM_COPY - WIN = WM_COPY",
            IExceptionLocation::in("ientryfd", function));
    return *this;
}

IEntryField& IEntryField::paste()
{
    static const char function[] = "IEntryField::paste()";
    if (!clipboardHasTextFormat())
        IException::assertState("clipboardHasTextFormat()",
                                IExceptionLocation::in("ientryfd", function));
    require(sendEvent(EM_PASTE), "XW = EM_PASTE - WIN = WM_PASTE",
            IExceptionLocation::in("ientryfd", function));
    return *this;
}

IEntryField& IEntryField::clear(unsigned long)
{
    requireSelection("IEntryField::clear(unsigned long)");
    const IRange selection = cursorInfo();
    const std::string blanks(selection.upperBound() - selection.lowerBound(), ' ');
    const IWindowWatch self(*this);
    const IString newText = text().overlayWith(blanks.c_str(), selection.lowerBound() + 1);
    if (!self.isGone())
        setText(newText);
    return *this;
}

IEntryField& IEntryField::discard()
{
    static const char function[] = "IEntryField::discard()";
    requireSelection(function);
    require(sendEvent(EM_CLEAR), "XW = EM_CLEAR - WIN = WM_CLEAR",
            IExceptionLocation::in("ientryfd", function));
    return *this;
}

// ---- Colours

IColor IEntryField::foregroundColor() const
{
    return color(PP_FOREGROUND, IGUIColor(isWriteable() ? IColor::windowText : IColor::outputText));
}
IColor IEntryField::backgroundColor() const
{
    return color(PP_BACKGROUND, IGUIColor(IColor::entryFieldBackground));
}

static constexpr AreaColor colorAreas[] = {foregroundArea, backgroundArea, disabledForegroundArea,
                                           hiliteForegroundArea, borderArea};

IColor IEntryField::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "IEntryField::color(ColorArea) const");
}

IEntryField& IEntryField::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "IEntryField::setColor(ColorArea,const IColor&)");
    return *this;
}

// ---- Observers

IWindowNotifyHandler& IEntryField::notifyHandler()
{
    static IEntryFieldNotifyHandler& handler = *new IEntryFieldNotifyHandler;
    return handler;
}

IEntryField& IEntryField::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
