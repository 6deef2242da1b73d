// What a table has for a value that a program chose, as by an enumeration.
#pragma once
#include "iexcept.hpp"
#include "librarymessages.h"
#include <cstddef>

template <class Entry, std::size_t Count>
const Entry& entryFor(unsigned long choice, const Entry (&table)[Count],
                      const IExceptionLocation& location,
                      IException::ExceptionType type = IException::invalidParameter)
{
    if (choice >= Count)
        IException::throwLibraryError(LibraryMessage::notPossible, location, type);
    return table[choice];
}
