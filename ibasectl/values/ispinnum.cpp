/*
 * Puts numbers on top of the base spin button, which keeps the limits and the field; this class
 * converts, checks and reports errors. A control made here goes through initialize(), while one
 * that exists is wrapped first and then has to pass requireNumbers(). Reading and writing the
 * number goes by way of the field, and spinning by way of setCurrent().
 */
#include "ispinnum.hpp"
#include "classnotification.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "ispinnot.hpp"
#include "librarymessages.h"
#include "platform/controls/spinbutton.h"
#include "runtel.hpp"
#include "styleflags.h"

DEFAULT_STYLE(INumericSpinButton)

INumericSpinButton::INumericSpinButton(unsigned long id, IWindow* parent, IWindow* owner,
                                       const IRectangle& initial, const Style& style)
{
    initialize(id, parent, owner, initial, style);
}
INumericSpinButton::INumericSpinButton(unsigned long id, IWindow* parent)
{
    wrap(id, parent);
    requireNumbers(IEXCEPTION_LOCATION());
}
INumericSpinButton::INumericSpinButton(const IWindowHandle& handle)
{
    wrap(handle);
    requireNumbers(IEXCEPTION_LOCATION());
}

void INumericSpinButton::requireNumbers(const IExceptionLocation& location) const
{
    if (!holdsNumbers())
        IException::throwLibraryError(LibraryMessage::notNumericSpinButton, location);
}

unsigned long INumericSpinButton::platformStyleBits(const IWindow::Style& style,
                                                    Boolean extendedOnly) const
{
    // The header gives this bit as a plain number; the build stops when the platform's differs.
    static_assert(padWithZeros == SPBS_PADWITHZEROS);
    const unsigned long bits = IBaseSpinButton::platformStyleBits(style, extendedOnly);
    // Added whatever the style says, but left out when just the extended bits are asked for.
    return extendedOnly ? bits : bits | SPBS_NUMERICONLY;
}

INumericSpinButton& INumericSpinButton::setRange(const IRange& range, Boolean keepNumber)
{
    setLimits(range, keepNumber);
    return *this;
}
IRange INumericSpinButton::range() const { return limits(); }

INumericSpinButton& INumericSpinButton::spinTo(long value, Boolean tolerant)
{
    if (setCurrent(value))
        return *this;
    if (!tolerant)
        IException::throwGUIError("SPBM_SETCURRENTVALUE", IEXCEPTION_LOCATION(),
                                  IException::invalidParameter);
    fieldValue(true);
    return *this;
}

// Read anew from the field at each call. The range plays no part in it.
long INumericSpinButton::value() const { return runtel::strtol(fieldText(), nullptr, 10); }
INumericSpinButton& INumericSpinButton::setValue(long newValue)
{
    // An equal number leaves the field as it is, so a typed 007 stays when 7 is set.
    if (newValue != value())
        setFieldNumber(newValue);
    return *this;
}

IBase::Boolean INumericSpinButton::isValid(Boolean) const { return fieldValue().has_value(); }

IWindowNotifyHandler& INumericSpinButton::notifyHandler()
{
    // One handler serves all. It is not destroyed at the program's end, so late windows can still
    // use it.
    static INumericSpinButtonNotifyHandler& handler = *new INumericSpinButtonNotifyHandler;
    return handler;
}

INumericSpinButton& INumericSpinButton::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
