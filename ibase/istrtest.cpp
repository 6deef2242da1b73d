/*
 * Asks the plain function; any other kind answers 0 unless its class overrides test.
 */
#include "istrtest.hpp"

int IStringTest::test(int character) const
{
    return kind == plainFunction ? function(character) : 0;
}
