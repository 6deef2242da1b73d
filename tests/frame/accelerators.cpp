/*
 * Keys are put into accelerator tables and typed by a simulated user, and a log of the commands
 * shows which key was found. Most tests here change the table of a window through a table object,
 * and the change works without a further call. Others look at keys by themselves, at cursors, and
 * at who ends a table's handle. Strokes only queue input, so testRun() must come before the log is
 * read.
 */
#include "platform/window/accelerators.h"
#include "check.h"
#include "iaccel.hpp"
#include "iacctbl.hpp"
#include "icmdhdr.hpp"
#include "icollexc.hpp"
#include "testframe.h"

// Notes commands of both kinds in one string, such as "command 5;system 7;". It answers true, so
// that they go no further.
class CommandLog : public ICommandHandler
{
public:
    std::string heard;

protected:
    Boolean command(ICommandEvent& event) override { return note("command", event); }
    Boolean systemCommand(ICommandEvent& event) override { return note("system", event); }

private:
    bool note(const char* kind, const ICommandEvent& event)
    {
        heard += std::string(kind) + " " + std::to_string(event.commandId()) + ";";
        return true;
    }
};

// Where a key is only looked for, the tests give 0 as the command, since the command has no part
// in the comparison.
static IAcceleratorKey ctrl(const char* character, unsigned long command)
{
    return IAcceleratorKey(character, IKey::kCtrl, ICommand::kCommand, command);
}

TEST("keys that are added to a window's table give commands at once")
{
    TestFrame frame;
    CommandLog log;
    log.handleEventsFor(&frame);
    frame.show();
    frame.setFocus();
    IAcceleratorTable table(&frame);
    // The second key is the same as the first and is not added, so Ctrl+o keeps command 5.
    // Replacing needs addOrReplaceKey, which leaves the number of keys at 2.
    table.addKey(ctrl("o", 5)).addKey(ctrl("o", 6));
    table.addKey(IAcceleratorKey(IKey::kF3, IKey::kShift, ICommand::kSystemCommand, 7));
    auto press = [&](const char* keys) {
        // Cleared before each stroke, so that the result holds the commands of this stroke alone.
        log.heard.clear();
        testStroke(keys);
        CHECK(testRun());
        return log.heard;
    };
    CHECK_EQUAL(press("Ctrl+o"), "command 5;");
    CHECK_EQUAL(press("Shift+F3"), "system 7;");
    CHECK_EQUAL(press("F3"), "");
    table.addOrReplaceKey(ctrl("o", 8));
    CHECK_EQUAL(press("Ctrl+o"), "command 8;");
    CHECK_EQUAL(frame.acceleratorTable().numberOfKeys(), 2);
    table.removeKey(ctrl("o", 0));
    CHECK_EQUAL(press("Ctrl+o"), "");
    table.removeAll();
    // Without keys the window has no table at all, rather than an empty one.
    CHECK(!frame.acceleratorHandle());
}

TEST("a key tells its parts; the command is none of them")
{
    const IAcceleratorKey key(IKey::kF1, IKey::kCtrl | IKey::kShift, ICommand::kHelp, 5);
    CHECK(key.modifiers() == IKey::KeyModifier(0, 5));
    // The key was made with 5, but for help there is no command to tell, so it answers 0.
    CHECK(key.actionType() == ICommand::kHelp && key.commandId() == 0);
    CHECK(key.virtualKey() == IKey::kF1 && key.character().length() == 0);
    IAcceleratorKey other = key;
    other.setCommand(9);
    // Equality leaves the command out, while isIdentical takes it in.
    CHECK(other == key && !other.isIdentical(key));
    other.setModifiers(IKey::kNoModifier);
    CHECK(!(other == key) && other.modifiers() == IKey::kNoModifier);
    // The same number as a character and as a virtual key makes two different keys.
    CHECK(!(IAcceleratorKey("p", IKey::kNoModifier, ICommand::kCommand, 1) ==
            IAcceleratorKey(static_cast<IKey::VirtualKey>('p'), IKey::kNoModifier,
                            ICommand::kCommand, 1)));
    // Of a longer text the first character counts, here one of two bytes.
    CHECK_EQUAL(other.setCharacter("\u00e9t\u00e9").character(), "\u00e9");
    // Those that begin with the same bytes are different keys, too.
    for (const char* character : {"\u20ac", "\u20bd", "\u3042", "\U0001e900", "\U0001e901"}) {
        IAcceleratorKey before = other;
        CHECK_EQUAL(other.setCharacter(character).character(), character);
        CHECK(!(other == before));
    }
    CHECK_THROWS(IInvalidParameter, other.setKey(IKey::kNoKey));
    CHECK_THROWS(IInvalidParameter,
                 IAcceleratorKey("p", IKey::kNoModifier, static_cast<ICommand::ActionType>(3), 1));
}

TEST("a frame's keys also work in the frames inside it")
{
    TestFrame frame;
    CommandLog log;
    log.handleEventsFor(&frame);
    IFrameWindow inner(8, &frame, &frame, {0, 0, 200, 200});
    CommandLog innerLog;
    innerLog.handleEventsFor(&inner);
    // The table objects last for one statement only; the keys stay with their frames.
    IAcceleratorTable(&frame).addKey(ctrl("s", 1)).addKey(ctrl("o", 2));
    IAcceleratorTable(&inner).addKey(ctrl("o", 3));
    frame.show();
    inner.show();
    inner.setFocus();
    // The inner frame has no Ctrl+s, so the outer one gives its command. Ctrl+o is in both, and
    // there the inner one wins and the outer hears nothing.
    testStroke("Ctrl+s");
    testStroke("Ctrl+o");
    CHECK(testRun());
    CHECK(log.heard == "command 1;" && innerLog.heard == "command 3;");
}

TEST("the Shift key tells capital letters from small ones, whatever Caps Lock says")
{
    TestFrame frame;
    CommandLog log;
    log.handleEventsFor(&frame);
    frame.show();
    frame.setFocus();
    const auto plain = [](const char* character, unsigned long command) {
        return IAcceleratorKey(character, IKey::kNoModifier, ICommand::kCommand, command);
    };
    IAcceleratorTable table(&frame);
    table.addKey(plain("d", 1)).addKey(plain("h", 2)).addKey(plain("H", 3)).addKey(plain("?", 4));
    table.addKey(ctrl("s", 5)).addKey(ctrl("S", 6)).addKey(ctrl("O", 7));
    // Nine strokes give seven commands. Shift+d finds nothing, as the table has just the small
    // letter, and Ctrl+o finds nothing, as it has just the capital.
    const char* const strokes[] = {
        "d",      "Shift+d",      "h",      "Shift+h",     "Shift+question",
        "Ctrl+s", "Shift+Ctrl+s", "Ctrl+o", "Shift+Ctrl+o"};
    for (const char* lock : {"", "Caps_Lock"}) {
        check::Case label(lock);
        log.heard.clear();
        if (*lock)
            testStroke(lock);
        for (const char* stroke : strokes)
            testStroke(stroke);
        CHECK(testRun());
        CHECK_EQUAL(log.heard, "command 1;command 2;command 3;command 4;command 5;command 6;"
                               "command 7;");
    }
    // The key switches, so a second press turns the lock off again for whatever comes next.
    testStroke("Caps_Lock");
}

TEST("cursors find keys and replace their commands")
{
    IAcceleratorTable table;
    CHECK(!table.handle());
    CHECK_EQUAL(IAcceleratorTable(0).numberOfKeys(), 0);
    enum { noResource = 77 };
    CHECK_THROWS(IAccessError, IAcceleratorTable(noResource));
    table.addKey(ctrl("b", 2)).addKey(ctrl("a", 1));
    IAcceleratorTable::Cursor cursor(table);
    // "b" was added first, yet the cursor begins with "a": the keys are in an order of their own.
    CHECK(cursor.setToFirst() && table.keyAt(cursor).commandId() == 1);
    CHECK(table.locateKey(ctrl("b", 0), cursor));
    // A replacement may change the command but must be the same key; with "c" in the place of "b"
    // it throws.
    table.replaceAt(cursor, ctrl("b", 3));
    CHECK_EQUAL(table.keyAt(cursor).commandId(), 3);
    CHECK_THROWS(IInvalidReplacementException, table.replaceAt(cursor, ctrl("c", 3)));
    table.removeAt(cursor);
    // Removing the element under a cursor makes the cursor invalid.
    CHECK(!cursor.isValid() && table.numberOfKeys() == 1);

    const IAccelTblHandle made = table.handle();
    CHECK_EQUAL(IAcceleratorTable(made).numberOfKeys(), 1);
    CHECK(IAcceleratorTable::destroyHandle(made));
    CHECK_THROWS(IAccessError, IAcceleratorTable(made));
}

static IAccelTblHandle tableWith(unsigned long command)
{
    // The handle outlives the object that made it, so whoever gets it has to see that it is ended.
    return IAcceleratorTable().addKey(ctrl("o", command)).handle();
}
static bool exists(const IAccelTblHandle& table)
{
    // Without a buffer the call tells the size that a copy would need, which is 0 when there is no
    // such table.
    return WinCopyAccelTable(table, nullptr, 0) != 0;
}

TEST("tables are set, taken back and ended with their object")
{
    TestFrame frame;
    const IAccelTblHandle first = tableWith(1), one = tableWith(2), other = tableWith(3);
    frame.setAcceleratorHandle(first);
    {
        IAccelerator accelerator(one, &frame);
        accelerator.set(one).set(other);
        // Setting the table that is already set changes nothing. With the other one set, the first
        // is kept as the previous one, so it must still exist.
        CHECK(accelerator.handle() == other && exists(one));
        accelerator.restorePrevious();
        // Going back ends the table that is left.
        CHECK(accelerator.handle() == one && !exists(other) && accelerator.isSet());
        accelerator.remove();
        CHECK(!accelerator.handle() && !accelerator.isSet());
        CHECK_THROWS(IAccessError, accelerator.set(999)); // the program has no such table
    }
    // The object gives the frame its first table back and ends the one it was made with. The first
    // was there before it, and stays.
    CHECK(frame.acceleratorHandle() == first);
    CHECK(!exists(one) && exists(first));
    {
        IAccelerator accelerator(tableWith(4), &frame);
        // Adding a key changes the frame's table while the accelerator object is in charge of it.
        // Going back must still find the first table.
        CHECK_EQUAL(IAcceleratorTable(&frame).addKey(ctrl("p", 5)).numberOfKeys(), 2);
        accelerator.restorePrevious();
        CHECK(accelerator.handle() == first && !accelerator.isSet());
    }
    CHECK(exists(first));

    // A table that somebody else has ended is no reason for an exception.
    const IAccelTblHandle shortLived = tableWith(5);
    IAccelerator accelerator(shortLived, &frame);
    // The object goes at the end of the test, after its table and before the frame.
    WinDestroyAccelTable(shortLived);
}

TEST("the thread's own keys come back")
{
    TestFrame frame;
    const unsigned long before = IAcceleratorTable(true).numberOfKeys();
    CHECK(before > 0);
    {
        // Without a window the table is set for the thread, and the keys from before are hidden
        // until the block ends.
        IAccelerator accelerator(tableWith(1));
        CHECK_EQUAL(IAcceleratorTable(true).numberOfKeys(), 1);
    }
    CHECK_EQUAL(IAcceleratorTable(true).numberOfKeys(), before);
}
