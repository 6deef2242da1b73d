#include "imsghelp.h"
#include "iexcept.hpp"

// No window has a help window as long as there is no class for them.
IMessageBoxHelp::IMessageBoxHelp(const IWindow*, unsigned long)
{
    IException::throwLibraryError(82, IEXCEPTION_LOCATION());
}
