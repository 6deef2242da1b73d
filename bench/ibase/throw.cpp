// What an exception costs from the throw function to the handler, against the standard library's
// with the same text.
#include "bench/race.h"
#include "iexcept.hpp"
#include <stdexcept>
#include <string>

// Throws and catches within one pass, in three steps of growing work: a ready text, a text with
// the place of the error, and a text that has a value put into it. Each handler takes the
// exception by reference to a base class, so nothing is copied or cut down on the way, and hands
// it to keep. The standard side builds its longer texts by joining strings before the throw, so
// that their cost is counted too.
int main()
{
    raceOften(
        "throw and catch",
        [] {
            try {
                throw IInvalidRequest("the text of an error", 3, IException::recoverable);
            } catch (const IException& exception) {
                keep(exception);
            }
        },
        [] {
            try {
                throw std::runtime_error("the text of an error");
            } catch (const std::exception& exception) {
                keep(exception);
            }
        });
    raceOften(
        "with location and log",
        [] {
            try {
                // The throw happens inside this function, so the handler here also shows that it
                // doesn't return normally.
                IException::throwAssertionFailure("the text of an error", IEXCEPTION_LOCATION());
            } catch (const IException& exception) {
                keep(exception);
            }
        },
        [] {
            try {
                // Within a lambda __func__ is the name of its call operator, not main, so the text
                // starts with "operator()".
                throw std::runtime_error(std::string(__func__) + ": the text of an error");
            } catch (const std::exception& exception) {
                keep(exception);
            }
        });
    raceOften(
        "with a text from a message file",
        [] {
            try {
                IException::throwLibraryError(154, IEXCEPTION_LOCATION(),
                                              IException::invalidParameter, IException::recoverable,
                                              "17");
            } catch (const IException& exception) {
                keep(exception);
            }
        },
        [] {
            try {
                // Makes "There is no item with the number 17", with the number turned into text in
                // each pass.
                throw std::runtime_error("There is no item with the number " + std::to_string(17));
            } catch (const std::exception& exception) {
                keep(exception);
            }
        });
}
