/*
 * Drags text between entry fields and multi-line fields of one frame and compares what the fields
 * hold afterwards. Fields makes three fields that take part in drags, and drag moves the mouse
 * from the middle of one window to the middle of another. Most tests use the library's own items;
 * Word and Viewer replace the source's or the target's items through a provider. A test sets
 * texts, selection and cursor before it drags, since these decide what is taken and where it goes.
 */
#include "check.h"
#include "idmefit.hpp"
#include "idmhndlr.hpp"
#include "idmsrcop.hpp"
#include "ientryfd.hpp"
#include "imle.hpp"
#include "tests/frame/testframe.h"
#include "tests/platform/window/user.h"

struct Fields
{
    TestFrame frame;
    IEntryField one{1, &frame, &frame, {10, 10, 200, 40}};
    IEntryField other{2, &frame, &frame, {10, 50, 200, 80}};
    IMultiLineEdit lines{3, &frame, &frame, {10, 100, 300, 200}};

    Fields()
    {
        IDMHandler::enableDragDropFor(&one);
        IDMHandler::enableDragDropFor(&other);
        IDMHandler::enableDragDropFor(&lines);
        frame.show();
        CHECK(testRun());
    }
};

static void drag(IWindow& from, IWindow& to)
{
    BusyUser::drags(middleOf(from.handle()), middleOf(to.handle()));
}

TEST("text is dragged from field to field")
{
    Fields fields;
    fields.one.setText("some words");
    fields.other.setText("old");
    // Nothing was selected by the test, so the whole text goes. It replaces "old", and the source
    // keeps its own.
    drag(fields.one, fields.other);
    CHECK_EQUAL(fields.other.text(), IString("some words"));
    CHECK_EQUAL(fields.one.text(), IString("some words"));

    // Places count from 0 and the last one is included: in "some words" 5 to 9 is "words". With
    // the cursor at 1 it lands between the brackets.
    fields.one.selectRange({5, 9});
    fields.lines.setText("[]");
    fields.lines.setCursorPosition(1);
    drag(fields.one, fields.lines);
    CHECK_EQUAL(fields.lines.text(), IString("[words]"));

    const IString longText = IString("long ").replicate(200);
    fields.lines.setText(longText);
    // The text has 1000 characters, so the field needs room for them before the drop.
    fields.other.setLimit(2000);
    drag(fields.lines, fields.other);
    CHECK_EQUAL(fields.other.text(), longText);
}

TEST("fields take a dropped text as they take a pasted one")
{
    Fields fields;
    fields.lines.setText("two\r\nlines");
    drag(fields.lines, fields.other);
    // The line break becomes one blank in a field of a single line.
    CHECK_EQUAL(fields.other.text(), IString("two lines"));

    fields.one.setText("a long text");
    // Of "a long text" the first six characters fit, so the rest is cut and the drop still
    // succeeds.
    fields.lines.setText("").setLimit(6);
    drag(fields.one, fields.lines);
    CHECK_EQUAL(fields.lines.text(), IString("a long"));

    // A zero is a letter to a field of several lines.
    IMultiLineEdit more(4, &fields.frame, &fields.frame, {210, 10, 390, 90});
    IDMHandler::enableDragDropFor(&more);
    // The length is given because the text would otherwise end at the zero.
    more.setText("a\0b", 3);
    fields.lines.setText("[]").setCursorPosition(1);
    drag(more, fields.lines);
    CHECK_EQUAL(fields.lines.text(), IString("[a\0b]", 5));
}

struct Word : IDMEntryFieldItem
{
    using IDMEntryFieldItem::IDMEntryFieldItem;
    static Boolean generateSourceItems(IDMSourceOperation* operation)
    {
        // The words don't come from the field, which is empty in the test below, so a provider can
        // offer more than its window shows.
        for (const char* word : {"one", "two", "three"}) {
            auto* const item = new Word(operation);
            item->setContents(word);
            operation->addItem(item);
        }
        return true;
    }
};

TEST("several texts that are dropped together keep their order, each on a line of its own")
{
    Fields fields;
    IDMItemProviderFor<Word> words;
    IDMItemProvider::setProviderFor(&fields.one, &words);
    fields.lines.setText("[]").setCursorPosition(1);
    drag(fields.one, fields.lines);
    // The break stands between the words and not after the last one, so the bracket follows
    // directly.
    CHECK_EQUAL(fields.lines.text(), IString("[one\r\ntwo\r\nthree]"));
}

TEST("nothing is dragged from an empty field or a password, onto itself or a read-only field")
{
    Fields fields;
    fields.other.setText("old");
    // The first field has no text yet, so there is nothing to begin a drag with.
    drag(fields.one, fields.other);
    CHECK_EQUAL(fields.other.text(), IString("old"));

    fields.one.setText("new");
    fields.one.selectRange({1, 1});
    // One letter is selected, so there is something to drag, but the drop on its own field must
    // leave the text as it is.
    drag(fields.one, fields.one);
    CHECK_EQUAL(fields.one.text(), IString("new"));

    IEntryField password(4, &fields.frame, &fields.frame, {210, 10, 390, 40},
                         IEntryField::defaultStyle() | IEntryField::unreadable);
    IDMHandler::enableDragDropFor(&password);
    password.setText("secret");
    drag(password, fields.other);
    CHECK_EQUAL(fields.other.text(), IString("old"));

    // Both kinds of field are closed to changes while the source still has its letter selected, so
    // the refusal has to come from the targets.
    fields.other.disableDataUpdate();
    fields.lines.setText("old").disableDataUpdate();
    drag(fields.one, fields.other);
    drag(fields.one, fields.lines);
    CHECK_EQUAL(fields.other.text() + fields.lines.text(), IString("oldold"));
}

// Takes what is dropped on it, whatever the usual items would do.
struct Viewer : IDMItemProvider
{
    struct Document : IDMItem
    {
        using IDMItem::IDMItem;
        Boolean targetDrop(IDMTargetDropEvent&) override
        {
            opened = contents();
            return true;
        }
    };
    IDMItem::Handle targetItemFor(const IDMItem::Handle& item) override
    {
        return new Document(item);
    }
    // Static, so that the text can still be read when the item that took it is gone.
    static inline IString opened;
};

TEST("a program's own items take what is dropped on a field that is read-only")
{
    Fields fields;
    Viewer viewer;
    fields.one.setText("new");
    fields.lines.disableDataUpdate();
    IDMItemProvider::setProviderFor(&fields.lines, &viewer);
    drag(fields.one, fields.lines);
    CHECK_EQUAL(Viewer::opened, IString("new"));
}
