/*
 * Runs tables of initialisers that append letters to one shared text, so that the text shows the
 * order of the calls.
 */
#include "runtime/core/staticinit.hpp"
#include "check.h"

static char order[20];
static void note(char letter)
{
    char* end = order;
    while (*end)
        ++end;
    *end = letter;
}
template <char letter>
static StaticInitEntry entry(uint32_t priority)
{
    // The second function is the one run calls; undo calls the first, which writes the small
    // letter.
    return {[] { note(letter + 0x20); }, [] { note(letter); }, priority, nullptr};
}

TEST("initialisers run by priority, and are undone in reverse")
{
    // Equal priorities need not keep the table's order: A, B, C run as ACB.
    StaticInitEntry table[] = {entry<'A'>(100), entry<'B'>(100), entry<'C'>(100), entry<'G'>(1),
                               entry<'D'>(200), entry<'E'>(200), entry<'F'>(200)};
    StaticInitList list;
    list.run(table, table + 3);
    CHECK_EQUAL(order, "ACB");
    list.undo();
    CHECK_EQUAL(order, "ACBbca");

    __builtin_memset(order, 0, sizeof order);
    list.run(table + 3, table + 7);
    CHECK_EQUAL(order, "GFED");
    list.undo();
    CHECK_EQUAL(order, "GFEDdefg");
}
