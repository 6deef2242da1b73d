/*
 * Builds a frame's title from an object text, a view text and a number, and takes it apart again
 * when one of them is asked for. The parts are not stored: the text of the title bar is the only
 * record, so a setter for one part reads the other two and writes the whole title anew through
 * setTitleText(). That also updates the frame's entry in the window list, for which the frame's
 * handle is kept. The object wraps a title bar that already exists, and the colours are
 * presentation parameters of that window.
 */
#include "ititle.hpp"
#include "classnotification.h"
#include "colorareas.h"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "iframe_windowlist.h"
#include "librarymessages.h"
#include "parametercolors.h"
#include "platform/window/frames.h"
#include "windowwatch.h"
#include <string>

constinit const INotificationId ITitle::objectTextId = "ITitle::objectText";
constinit const INotificationId ITitle::viewTextId = "ITitle::viewText";
constinit const INotificationId ITitle::viewNumberId = "ITitle::viewNumber";
constinit const INotificationId ITitle::activeTextForegroundColorId =
    "ITitle::activeTextForegroundColor";
constinit const INotificationId ITitle::activeTextBackgroundColorId =
    "ITitle::activeTextBackgroundColor";
constinit const INotificationId ITitle::inactiveTextForegroundColorId =
    "ITitle::inactiveTextForegroundColor";
constinit const INotificationId ITitle::inactiveTextBackgroundColorId =
    "ITitle::inactiveTextBackgroundColor";

// Never answers an empty handle: a frame without a title bar ends in an exception, and so does the
// construction of an ITitle for it.
static IWindowHandle titleBarOf(const IWindowHandle& frame)
{
    const IWindowHandle titleBar = WinWindowFromID(frame, FID_TITLEBAR);
    if (!titleBar)
        IException::throwLibraryError(LibraryMessage::noTitleBar,
                                      IExceptionLocation::in("ititle", "titleBarHwnd(IWindow*)"));
    return titleBar;
}

ITitle::ITitle(IWindow* frame, const char* objectText, const char* viewText,
               unsigned long viewNumber)
    : frame(frame ? frame->handle() : IWindowHandle())
{
    // Must come before the text is set, since setText() writes to the wrapped window. The member
    // is named with this-> because the parameter hides it, and the parameter may be null.
    wrapWindow(titleBarOf(this->frame));
    if (objectText)
        ITitle::setTitleText(objectText, viewText, viewNumber);
}

ITitle::ITitle(IWindow* frame, const IResourceId& objectText, const IResourceId& viewText,
               unsigned long viewNumber)
    : ITitle(frame)
{
    // The other constructor has wrapped the title bar and, without a text, left the title alone;
    // so the title is written just once.
    ITitle::setTitleText(objectText, viewText, viewNumber);
}

static IString textOf(const IResourceId& id) { return id.resourceLibrary().loadString(id); }

ITitle& ITitle::setTitleText(const char* objectText, const char* viewText, unsigned long viewNumber)
{
    IString title = objectText;
    // Without an object text the whole title is empty, whatever the view and the number are.
    if (title.length()) {
        if (viewText && *viewText)
            title += IString(" - ") + viewText;
        // 0 stands for no number, so it is never shown.
        if (viewNumber)
            title += ":" + IString(viewNumber);
    }
    // A frame that isn't in the window list has no switch handle, and only its title bar changes.
    // The entry is read first and written back whole, so that its other fields keep their values.
    // This comes before setText(), whose observers may delete the object.
    const uint32_t listed = WinQuerySwitchHandle(frame, 0);
    SwitchEntry entry;
    if (listed && WinQuerySwitchEntry(listed, &entry) == 0) {
        setTitle(entry, title);
        WinChangeSwitchEntry(listed, &entry);
    }
    setText(title);
    return *this;
}

ITitle& ITitle::setTitleText(const IResourceId& objectText, const IResourceId& viewText,
                             unsigned long viewNumber)
{
    // A view id of 0 is not loaded but counts as no view.
    return setTitleText(textOf(objectText), viewText ? textOf(viewText) : IString(), viewNumber);
}

// ---- Reading the parts back

namespace {

// A title split at construction. Without a separator all of it is the object text, the view is
// empty and the number 0.
struct TitleParts
{
    explicit TitleParts(const IString& title);
    std::string object, view;
    unsigned long number = 0;
};

TitleParts::TitleParts(const IString& title) : object(title)
{
    static constexpr std::string_view separator = " - ";
    // The first separator counts, so "Letters - a - b:3" gives "Letters", "a - b" and 3.
    const size_t end = object.find(separator);
    if (end == std::string::npos)
        return;
    view = object.substr(end + separator.size());
    object.resize(end);

    // The last colon counts, so "Plan - 10:30:2" gives the view "10:30" and the number 2.
    const size_t colon = view.rfind(':');
    if (colon == std::string::npos)
        return;
    const std::string digits = view.substr(colon + 1);
    number = strtoul(digits.c_str(), nullptr, 10);
    // A colon can belong to the view: "Letters - C:notes" keeps "C:notes" as its view, with the
    // number 0. Only when nothing but digits follows is the number cut off.
    if (digits.find_first_not_of("0123456789") == std::string::npos)
        view.resize(colon);
}

}

IString ITitle::objectText() const { return TitleParts(text()).object.c_str(); }
IString ITitle::viewText() const { return TitleParts(text()).view.c_str(); }
unsigned long ITitle::viewNumber() const { return TitleParts(text()).number; }

// Observers hear of the whole text first, and may delete the object.
ITitle& ITitle::changePart(const char* objectText, const char* viewText, unsigned long viewNumber,
                           const INotificationId& id, const IEventData& part)
{
    // The watch has to exist before the title changes, as it must notice a deletion during that
    // call.
    const IWindowWatch self(*this);
    setTitleText(objectText, viewText, viewNumber);
    if (!self.isGone())
        notifyObservers(INotificationEvent(id, *this, true, part));
    return *this;
}

ITitle& ITitle::setObjectText(const char* text)
{
    // Null and an unchanged text leave the title alone, and observers hear nothing.
    if (!text || objectText() == text)
        return *this;
    // The strings that viewText() returns live until the end of this statement, so their
    // characters stay valid throughout changePart().
    return changePart(text, viewText(), viewNumber(), objectTextId, text);
}

ITitle& ITitle::setViewText(const char* text)
{
    // The copy serves the comparison, the title and the observers, and lasts even if an observer
    // frees the caller's text.
    const IString newText = text;
    if (viewText() == newText)
        return *this;
    return changePart(objectText(), newText, viewNumber(), viewTextId,
                      static_cast<const char*>(newText));
}

// 0 removes the number: "Letters - a.txt:2" becomes "Letters - a.txt".
ITitle& ITitle::setViewNumber(unsigned long number)
{
    if (viewNumber() == number)
        return *this;
    return changePart(objectText(), viewText(), number, viewNumberId, number);
}

ITitle& ITitle::setObjectText(const IResourceId& id)
{
    const IString text = textOf(id);
    // An empty string resource changes nothing, so this form can't be used to clear a part; the
    // same goes for the view text.
    return text.length() ? setObjectText(text) : *this;
}
ITitle& ITitle::setViewText(const IResourceId& id)
{
    const IString text = textOf(id);
    return text.length() ? setViewText(text) : *this;
}

// ---- Colours

IColor ITitle::borderColor() const { return color(PP_BORDER, IGUIColor(IColor::titleLowerEdge)); }
// The second argument is the system's colour for this part of a title bar, for a window without a
// colour of its own.
IColor ITitle::activeColor() const { return color(PP_ACTIVE, IGUIColor(IColor::activeTitle)); }
IColor ITitle::inactiveColor() const
{
    return color(PP_INACTIVE, IGUIColor(IColor::inactiveTitle));
}

// Each use names one colour in both spellings, with its presentation parameter and its system
// colour. The members for that colour, such as activeTextForegroundColor(), come from it.
PARAMETER_COLOR(ITitle, activeTextForeground, ActiveTextForeground, PP_ACTIVE_TEXT, activeTitleText)
PARAMETER_COLOR(ITitle, activeTextBackground, ActiveTextBackground, PP_ACTIVE_TEXT_BACKGROUND,
                activeTitleTextBackground)
PARAMETER_COLOR(ITitle, inactiveTextForeground, InactiveTextForeground, PP_INACTIVE_TEXT,
                inactiveTitleText)
PARAMETER_COLOR(ITitle, inactiveTextBackground, InactiveTextBackground, PP_INACTIVE_TEXT_BACKGROUND,
                inactiveTitleTextBackground)

static constexpr AreaColor colorAreas[] = {
    activeArea,
    inactiveArea,
    colorArea<ITitle, &ITitle::activeTextForegroundColor, &ITitle::setActiveTextForegroundColor>,
    colorArea<ITitle, &ITitle::inactiveTextForegroundColor,
              &ITitle::setInactiveTextForegroundColor>,
    colorArea<ITitle, &ITitle::activeTextBackgroundColor, &ITitle::setActiveTextBackgroundColor>,
    colorArea<ITitle, &ITitle::inactiveTextBackgroundColor,
              &ITitle::setInactiveTextBackgroundColor>,
    borderArea};

// colorAreas has its entries in the order of the enumeration ColorArea, from active to border. A
// new area belongs at the same place in both.
IColor ITitle::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "ITitle::color(ColorArea) const");
}
ITitle& ITitle::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "ITitle::setColor(ColorArea,const IColor&)");
    return *this;
}

ITitle& ITitle::enableNotification(Boolean enable) { return enableNotificationOf(*this, enable); }
