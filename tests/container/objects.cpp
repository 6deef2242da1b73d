/*
 * Exercises containers and the objects in them: adding, walking, moving, copying, marking and
 * deleting, also while observers, handlers or a second thread interfere. Many tests build a tree
 * of one-letter objects, change it and compare container.tree(), where children follow their
 * parent in parentheses, so "a(c(e)d)b" has c and d under a. Indexing a container with a letter
 * finds that object again. Letter::count() gives the letters still alive, which tells removing
 * (the object lives on) from deleting. Letters that were only removed are cleared at the end with
 * Letter::deleteAll().
 */
#include "check.h"
#include "icnrallo.hpp"
#include "testcontainer.h"
#include <atomic>
#include <malloc.h>

using Objects = ICnrCtl::ObjectCursor;

TEST("objects are added where they are wanted, and cursors walk through the tree both ways")
{
    TestFrame frame;
    TestContainer container(frame);
    Listener listener(container);
    container.add("AB").add("xz", 'A').add("d", 'x');
    // The second argument is the predecessor and the third the parent, so y lands between x and z
    // under A. A null predecessor puts the object first, which is how 0 gets in front of A.
    container.addObjectAfter(new Letter('y'), container['x'], container['A']);
    container.addObjectAfter(new Letter('0'), nullptr);
    CHECK_EQUAL(container.tree(), "0A(x(d)yz)B");
    CHECK_EQUAL(listener.heard.find("IContainerControl::add;"), 0);

    ICnrObj* const a = container['A'];
    // A cursor without a parent visits a parent before its children: 0, A, x, d, y, z, B.
    // Backwards is the exact reverse.
    CHECK_EQUAL(forwards(Objects(container)), "0AxdyzB");
    CHECK_EQUAL(backwards(Objects(container)), "BzydxA0");
    // With a parent and true the cursor covers everything below a, but not a itself. Without true
    // it stays on the direct children, and d is skipped. A null parent means the top level.
    CHECK_EQUAL(forwards(Objects(container, a, true)), "xdyz");
    CHECK_EQUAL(backwards(Objects(container, a, true)), "zydx");
    CHECK_EQUAL(forwards(Objects(container, a)), "xyz");
    CHECK_EQUAL(backwards(Objects(container, nullptr)), "BA0");
    // Indexes count in the cursor's order through the whole tree, so 3 is d, a grandchild of A. An
    // index past the end gives null, not an exception.
    CHECK(container.objectCount() == 7 && container.objectAt(3)->iconText() == "d");
    CHECK(container.objectAt(7) == nullptr && container.objectList().numberOfElements() == 7);

    Objects cursor(container);
    CHECK(cursor.setToFirst() && container.objectAt(cursor)->iconText() == "0");
    // Removing through the cursor moves it on to the next object, here from 0 to A, and keeps it
    // valid.
    container.removeObjectAt(cursor);
    CHECK_EQUAL(cursor.current()->iconText(), "A");
    // Adding an object invalidates existing cursors. They have no current object and can't be used
    // for removal until they are positioned again, as setToLast() does below.
    container.add("C");
    CHECK(!cursor.isValid() && !cursor.current());
    CHECK_THROWS(IInvalidRequest, container.removeObjectAt(cursor));
    cursor.setToLast();
    // The object under the cursor is C, the last one. Its destructor takes it out of the
    // container, and the cursor has nowhere further to go.
    delete cursor.current();
    CHECK(!cursor.setToNext() && container.tree() == "A(x(d)yz)B");
    CHECK_THROWS(IInvalidParameter, container.addObject(nullptr));
    container.deleteAllObjects();
    CHECK(container.objectCount() == 0);
    Letter::deleteAll(); // the removed one
}

TEST("an object is in several containers until it is deleted, with all that is under it")
{
    TestFrame frame;
    TestContainer one(frame), other(frame);
    // Gives a(c(e)d)b. The other container then gets a and e as well, so the same object can be
    // found through both.
    one.add("ab").add("cd", 'a').add("e", 'c');
    other.addObject(one['a']).addObject(one['e']);
    CHECK(one.containsObject(other['e']));

    // With true the object leaves all its containers, not just the one called. With b this can't
    // be seen, but below g is also in the other container and disappears from there too.
    one.removeObject(one['b'], true);
    CHECK_EQUAL(one.tree(), "a(c(e)d)");
    // Deleting a deletes c, e and d with it, and they vanish from both containers. Only b remains
    // alive, because it was taken out before.
    delete one['a'];
    CHECK(one.tree() == "" && other.tree() == "");
    CHECK_EQUAL(Letter::count(), 1); // b is in no container

    other.add("fgh");
    one.addObject(other['g']);
    one.removeObject(one['g'], true);
    CHECK_EQUAL(other.tree(), "fh");
    Letter::deleteAll();
    CHECK_EQUAL(other.tree(), "");
}

TEST("when a container goes, it deletes the objects that are in no other, if it is to")
{
    TestFrame frame;
    TestContainer survivor(frame);
    // The container can end in two ways, by its destructor alone or with its window destroyed
    // first. Both must delete the same objects.
    for (const bool windowGoesFirst : {false, true}) {
        check::Case name(windowGoesFirst);
        auto* container = new TestContainer(frame);
        container->add("ab").add("c", 'a').setDeleteObjectsOnClose();
        // b is now in two containers, so it must outlive the first one, while a and its child c
        // are in no other and have to go.
        survivor.addObject((*container)['b']);
        struct Nothing : ICnrCtl::FilterFn
        {
            Boolean isMemberOf(ICnrObj*, ICnrCtl*) const override { return false; }
        };
        // The filter hides all three objects. Hidden ones must be deleted on close just like
        // visible ones.
        container->filter(Nothing());
        for (const char letter : {'a', 'b', 'c'})
            CHECK(!container->isVisible((*container)[letter]));
        if (windowGoesFirst)
            WinDestroyWindow(container->handle());
        delete container;
        CHECK(survivor.tree() == "b" && Letter::count() == 1);
        survivor.deleteAllObjects();
        CHECK_EQUAL(Letter::count(), 0);
    }
    {
        // Declared before the container, so the handler is still there while the container is
        // being destroyed.
        struct : IHandler
        {
            Boolean dispatchHandlerEvent(IEvent& event) override
            {
                if (event.eventId() == WM_SHOW)
                    throw IInvalidRequest("no", 0);
                return false;
            }
        } thrower;
        TestContainer container(frame);
        container.add("ab").setDeleteObjectsOnClose().show();
        // Attached after show(), so from here on just the destruction can trigger it. An exception
        // thrown on WM_SHOW must not keep a and b from being deleted.
        thrower.handleEventsFor(&container);
    }
    CHECK_EQUAL(Letter::count(), 0);
    ICnrObj* kept = new Letter('k');
    {
        TestContainer container(frame);
        // Without setDeleteObjectsOnClose() the container leaves its objects alone, so k is alive
        // after the scope and is deleted by hand.
        container.addObject(kept);
        CHECK(ICnrCtl::containerWithHandle(container.handle()) == &container);
    }
    CHECK(ICnrCtl::containerWithHandle(frame.handle()) == nullptr && Letter::count() == 1);
    delete kept;
}

TEST("many objects come from one allocator and go into containers at once")
{
    TestFrame frame;
    TestContainer container(frame, ICnrCtl::defaultStyle() | ICnrCtl::objectsNotShared);
    {
        // Room for five objects. The allocator ends with the inner scope, before its objects do,
        // and these must stay usable and deletable afterwards.
        ICnrAllocator allocator(5, sizeof(Letter));
        // Nothing has been created yet, so nothing is added.
        container.addObjects(allocator);
        new (allocator) Letter('a');
        new (allocator) Letter('b');
        container.addObjects(allocator);
        new (allocator) Letter('c');
        // A call takes just the objects created since the previous one: c goes to the front,
        // giving "cab", and the second call finds nothing left to add.
        container.addObjectsAfter(allocator, nullptr).addObjects(allocator);
        CHECK_EQUAL(container.tree(), "cab");

        struct Broken : Letter
        {
            Broken() : Letter('!') { throw 1; }
        };
        // A constructor that throws leaves no object to add, but its place stays used up. With a,
        // b, c and d that makes five, so e no longer fits and is refused.
        CHECK_THROWS(int, new (allocator) Broken);
        new (allocator) Letter('d');
        container.addObjects(allocator, container['a']);
        CHECK_THROWS(IInvalidRequest, new (allocator) Letter('e'));
    }
    CHECK_EQUAL(container.tree(), "ca(d)b");
    container.deleteAllObjects();
    CHECK(container.objectCount() == 0 && Letter::count() == 0);
    CHECK_THROWS(IInvalidRequest, ICnrAllocator(0, 1));
}

TEST("selected objects are removed or deleted, one at a time where only one can be selected")
{
    // With single selection, selecting c replaces b, so just c is removed and "abd" stays. With
    // multiple selection both go and "ad" stays. Deleting d then leaves "ab" or "a".
    const struct
    {
        const char* name;
        ICnrCtl::Style style;
        const char *removed, *deleted;
    } cases[] = {{"single", ICnrCtl::singleSelection, "abd", "ab"},
                 {"multiple", ICnrCtl::multipleSelection, "ad", "a"}};
    for (const auto& one : cases) {
        check::Case name(one.name);
        TestFrame frame;
        TestContainer container(frame, one.style | IWindow::visible);
        container.add("abcd");
        for (ICnrObj* object : {container['b'], container['c']})
            container.setSelected(object);
        container.removeSelectedObjects();
        CHECK_EQUAL(container.tree(), one.removed);
        // The second deletion finds nothing selected and must change nothing.
        container.setSelected(container['d']).deleteSelectedObjects().deleteSelectedObjects();
        CHECK_EQUAL(container.tree(), one.deleted);
        container.removeAllObjects();
        CHECK_EQUAL(container.objectCount(), 0);
        Letter::deleteAll();
    }
}

TEST("a cursor goes on to what stays when its object is removed")
{
    TestFrame frame;
    TestContainer container(frame);
    container.add("ab").add("xy", 'a').add("z", 'x');
    ICnrCtl::ObjectCursor all(container);
    std::string removed;
    // The loop has no step of its own, since removeObjectAt() moves the cursor on. Removing a
    // takes x, z and y out with it, so the cursor has to skip them and go to b.
    for (all.setToFirst(); all.isValid(); container.removeObjectAt(all))
        removed += all.current()->iconText();
    CHECK_EQUAL(removed, "ab");
    CHECK_EQUAL(container.tree(), "");
    Letter::deleteAll();
}

TEST("whoever hears that an object goes may delete others, even those that are just going")
{
    // Declared before the container so that it outlives it and can still be notified during its
    // destruction.
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            // The deletion sends another removeId and so comes back in here. The recursion ends
            // when the container is empty.
            if (event.id() == ICnrCtl::removeId && container->objectCount())
                delete container->objectAt(0);
            return *this;
        }
        TestContainer* container;
    } observer;
    TestFrame frame;
    TestContainer container(frame);
    observer.container = &container;
    container.enableNotification().addObserver(observer);

    container.add("ab").add("cd", 'a').add("e", 'c');
    // Deleting a sets off the chain above, which may reach objects whose deletion has already
    // begun. Nothing may be deleted twice, and b has to go too.
    delete container['a'];
    CHECK(container.objectCount() == 0 && Letter::count() == 0);

    container.add("ab");
    ICnrCtl::ObjectCursor cursor(container);
    const ICnrObj* const first = cursor.first();
    // While a is being removed, the observer deletes b, the object the cursor would move to. The
    // cursor must end up invalid instead of pointing at it. Only a is left alive, outside the
    // container.
    container.removeObjectAt(cursor); // and the next one is deleted
    CHECK(!cursor.isValid() && Letter::count() == 1);
    delete first;
}

TEST("who hears that an object goes may fill the container anew")
{
    using Emptying = ICnrCtl& (ICnrCtl::*)();
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            // Cleared before the call, because emptying the container sends removeId again. Those
            // nested events must neither empty it a second time nor add more letters.
            if (event.id() == ICnrCtl::removeId && empty) {
                (container->*std::exchange(empty, nullptr))();
                container->add("xy");
            }
            return *this;
        }
        TestContainer* container;
        Emptying empty;
    } observer;
    for (const Emptying empty : {&ICnrCtl::deleteAllObjects, &ICnrCtl::deleteSelectedObjects}) {
        TestFrame frame;
        TestContainer container(frame, ICnrCtl::extendedSelection | IWindow::visible);
        container.add("a").add("cd", 'a').add("e", 'c').setSelected(container['a']);
        observer.container = &container;
        observer.empty = empty;
        container.enableNotification().addObserver(observer);
        // The observer empties the container while a is already being deleted, then adds x and y.
        // When the outer deletion goes on, it must leave these two alone.
        delete container['a'];
        CHECK_EQUAL(container.tree(), "xy");
        CHECK_EQUAL(Letter::count(), 2);
        // The observer is shared by both rounds, so it is detached before this container is
        // emptied and goes.
        container.removeObserver(observer);
        container.deleteAllObjects();
    }
}

TEST("moves and copies take all descendants along")
{
    TestFrame frame;
    TestContainer one(frame), other(frame);
    one.add("ab").add("cd", 'a').add("e", 'c');
    ICnrObj *const a = one['a'], *const b = one['b'], *const e = one['e'];
    // An object can't move under itself or its descendant e, nor directly behind itself or e. A
    // refused move returns false and leaves the tree as it was.
    CHECK(!one.moveObjectTo(a, e) && !one.moveObjectTo(a, a) &&
          !one.moveObjectTo(a, nullptr, nullptr, a));
    // The second call fails because the wanted parent b is not in the target container, and the
    // one after it because a is not in the container that is asked to move it.
    CHECK(!one.moveObjectTo(a, nullptr, nullptr, e) && !one.moveObjectTo(a, b, &other));
    CHECK(!other.moveObjectTo(a) && one.tree() == "a(c(e)d)b");

    one.expand(a);
    CHECK(one.moveObjectTo(a, b));
    CHECK_EQUAL(one.tree(), "b(a(c(e)d))");
    // Being expanded goes with the object, and the new parent b is not expanded by receiving it.
    // Below, the same holds for c when a moves to another container.
    CHECK(one.isExpanded(a) && !one.isExpanded(one['c']) && !one.isExpanded(b));
    one.collapse(a).expand(one['c']);
    CHECK(one.moveObjectTo(a, nullptr, &other));
    CHECK(one.tree() == "b" && other.tree() == "a(c(e)d)");
    CHECK(!other.isExpanded(a) && other.isExpanded(other['c']));
    other.addObject(b);
    // The last argument is the predecessor, so e leaves c and comes behind b at the top level.
    CHECK(other.moveObjectTo(e, nullptr, nullptr, b) && other.tree() == "a(cd)be");

    ICnrObj* copy = other.copyObjectTo(a, b);
    // Five letters exist, and copying a with c and d makes three more, hence 8. e had moved away
    // before and is not copied.
    CHECK(copy != a && other.tree() == "a(cd)b(a(cd))e" && Letter::count() == 8);
    // Without a predecessor the copy goes to the front, before b, which is still in this
    // container.
    other.copyObjectTo(copy, nullptr, &one);
    CHECK_EQUAL(one.tree(), "a(cd)b");

    // Adds a member but no objectCopy() of its own, and such an object is refused rather than
    // copied in part.
    struct Large : ICnrObj
    {
        char member = 0;
    };
    other.addObject(new Large);
    CHECK_THROWS(IInvalidRequest, other.copyObjectTo(other.objectAt(other.objectCount() - 1)));
    struct Single : ICnrObj
    {
        // A copy function that returns null makes copyObjectTo() throw, with a different exception
        // than above.
        ICnrObj* objectCopy() override { return nullptr; }
    };
    other.addObject(new Single);
    CHECK_THROWS(IInvalidParameter, other.copyObjectTo(other.objectAt(other.objectCount() - 1)));
    other.deleteAllObjects();
    one.deleteAllObjects();
    CHECK_EQUAL(Letter::count(), 0);
}

TEST("text cursors find the objects with a text")
{
    TestFrame frame;
    TestContainer container(frame);
    for (const char* text : {"oak", "Oakland", "soak", "elm"})
        container.addObject(new ICnrObj(text));
    const struct
    {
        const char* text;
        bool isCaseSensitive, isPrefix, isWholeText;
        const char *forwards, *backwards;
    } cases[] = {
        {"OAK", false, false, false, "oakOaklandsoak", "soakOaklandoak"},
        {"oak", true, false, false, "oaksoak", "soakoak"},
        {"oak", false, true, false, "oakOakland", "Oaklandoak"},
        {"oak", false, false, true, "oak", "oak"},
        {"elm", false, false, false, "elm", "elm"},
        {"ash", false, false, false, "", ""},
        {"", false, false, false, "", ""},
    };
    for (const auto& one : cases) {
        check::Case name(one.text);
        const ICnrCtl::TextCursor cursor(container, one.text, one.isCaseSensitive, one.isPrefix,
                                         one.isWholeText);
        CHECK_EQUAL(forwards(cursor), one.forwards);
        CHECK_EQUAL(backwards(cursor), one.backwards);
    }
    // Backwards from any object, also from one without the text.
    ICnrCtl::TextCursor oaks(container, "oak");
    // Index 3 is elm, which doesn't match. The search starts from its place and finds soak at
    // index 2.
    oaks.setCurrent(container.objectAt(3));
    CHECK(oaks.setToPrevious() && oaks.current() == container.objectAt(2));
    container.deleteAllObjects();
}

TEST("attributes hold in one container or in all")
{
    TestFrame frame;
    TestContainer one(frame), other(frame);
    frame.show();
    one.add("ab");
    ICnrObj& a = *one['a'];
    other.addObject(&a);
    CHECK(a.isVisible() && a.isReadOnly() && a.isDropOnAble() && !a.isInUse());
    // With a container as argument the change applies there alone. Without one, as in the next two
    // calls, it applies to both containers.
    a.hide(&one);
    a.setOpen();
    a.enableDataUpdate();
    a.disableDrop(&other);
    // Asked without a container, isVisible() is still true although a is hidden in one of them,
    // while isDropOnAble() is false once the other refuses drops.
    CHECK(!a.isVisible(&one) && a.isVisible(&other) && a.isVisible() && a.isOpen());
    CHECK(a.isWriteable(&one) && a.isWriteable(&other) && a.isDropOnAble(&one) &&
          !a.isDropOnAble());
    a.setClosed();
    one.showObject(&a);
    CHECK(a.isVisible(&one) && !a.isInUse(&one) && !a.isInUse(&other));

    // What is hidden in one shows where it is added, but stays hidden when it moves.
    a.hide(&other);
    CHECK(!a.isVisible(&other));
    // Taking a out and adding it again starts with fresh attributes in this container. The other
    // keeps its own, also through a move within it.
    one.removeAllObjects().addObject(&a);
    CHECK(a.isVisible(&one) && !a.isVisible(&other));
    CHECK(other.moveObjectTo(&a) && !a.isVisible(&other));

    alignas(16) static char elsewhere[1000];
    // The global placement new puts the object into static memory, bypassing any allocation
    // function of the class. The constructor has to refuse that.
    CHECK_THROWS(IInvalidRequest, ::new (elsewhere + 480) ICnrObj);
    one.deleteAllObjects();
    CHECK_EQUAL(other.objectCount(), 0);
}

TEST("a container marks objects, each mark by itself")
{
    TestFrame frame;
    TestContainer container(frame);
    frame.show();
    container.add("ab").add("c", 'a');
    ICnrObj* const a = container['a'];
    CHECK(!container.cursoredObject() && container.isCollapsed(a) && !container.isExpanded(a));
    using Query = bool (ICnrCtl::*)(const ICnrObj*) const;
    using Change = ICnrCtl& (ICnrCtl::*)(ICnrObj*);
    using Switch = ICnrCtl& (ICnrCtl::*)(ICnrObj*, bool);
    const struct
    {
        const char* name;
        Query is;
        Switch set;
        Change clear;
    } cases[] = {
        {"selected", &ICnrCtl::isSelected, &ICnrCtl::setSelected, &ICnrCtl::removeSelected},
        {"in use", &ICnrCtl::isInUse, &ICnrCtl::setInUse, &ICnrCtl::removeInUse},
        {"writeable", &ICnrCtl::isWriteable, &ICnrCtl::enableDataUpdate,
         &ICnrCtl::disableDataUpdate},
        {"drop", &ICnrCtl::isDropOnable, &ICnrCtl::enableDrop, &ICnrCtl::disableDrop},
        {"visible", &ICnrCtl::isVisible, &ICnrCtl::showObject, &ICnrCtl::hideObject},
        {"source", &ICnrCtl::isSource, &ICnrCtl::showSourceEmphasis, &ICnrCtl::hideSourceEmphasis},
    };
    // One digit for each row of the table, in order, so a change to the wrong mark shows up as a
    // wrong digit.
    const auto state = [&] {
        std::string all;
        for (const auto& one : cases)
            all += (container.*one.is)(a) ? '1' : '0';
        return all;
    };
    for (const auto& one : cases) {
        check::Case name(one.name);
        (container.*one.clear)(a);
        const std::string before = state();
        (container.*one.set)(a, true);
        std::string expected = before;
        // The row's index is also its position in the string: for "in use" it is 1, so just the
        // second digit may differ from before.
        expected[&one - cases] = '1';
        CHECK_EQUAL(state(), expected);
        (container.*one.clear)(a);
        CHECK_EQUAL(state(), before);
    }
    CHECK(container.setCursor(a).cursoredObject() == a);
    CHECK_THROWS(IInvalidParameter, container.setSelected(nullptr));
    Letter::deleteAll();
}

TEST("containers of several threads lose their objects at the same time")
{
    // Runs on both threads at once, each with its own frame and container. It captures nothing, so
    // it can be passed as a plain function to the thread.
    static constexpr auto work = [](void*) {
        TestFrame frame;
        ICnrCtl container(1, &frame, &frame);
        for (int round = 0; round < 200; ++round) {
            for (int count = 0; count < 3; ++count)
                container.addObject(new ICnrObj);
            container.deleteAllObjects();
        }
        CHECK_EQUAL(container.objectCount(), 0);
    };
    // Called before the second thread starts, so that the first call is not made by two threads at
    // the same time.
    TestFrame::screenId();
    const IThread other(work, nullptr, true);
    work(nullptr);
    IThread::current().waitFor(other);
}

TEST("a thread changes and deletes its objects while another one with a container is busy")
{
    // Static, so the lambda can use them without captures. Atomic, because both threads read and
    // write them.
    static std::atomic<bool> isBusy = false, isDone = false, hadToWait = false;
    static constexpr auto work = [](void*) {
        TestFrame frame;
        ICnrCtl container(1, &frame, &frame);
        isBusy = true;
        // The thread sleeps without handling messages, for about five seconds at most. If a change
        // below had to wait for it, the loop would run out before isDone is set.
        for (int i = 0; i < 1000 && !isDone; ++i)
            IThread::current().sleep(5);
        hadToWait = !isDone;
    };
    TestFrame frame;
    TestContainer container(frame);
    container.add("ab");
    const IThread other(work, nullptr, true);
    // The other container must exist before the changes start, or they would prove nothing.
    while (!isBusy)
        IThread::current().sleep(1);
    container['a']->setIconText("c");
    container['c']->setInUse();
    delete container['c'];
    delete new Letter('d');
    isDone = true;
    IThread::current().waitFor(other);
    // Read only after the thread has ended, since it sets hadToWait last. a was renamed to c and
    // then deleted, so b is left.
    CHECK(!hadToWait && container.tree() == "b");
    Letter::deleteAll();
}

TEST("a container that was there before lives on without its object, and empty")
{
    TestFrame frame;
    frame.show();
    const WindowHandle window =
        WinCreateWindow(frame.handle(), "#37", "", WS_VISIBLE, 0, 0, 200, 200, frame.handle(),
                        WINDOW_TOP, 5, nullptr, nullptr);
    for (const bool deletesObjects : {true, false}) {
        check::Case name(deletesObjects);
        // Wraps the existing window with ID 5 instead of creating one. At the end of the scope the
        // wrapper goes, but the window stays for the next round.
        ICnrCtl container(5, &frame);
        CHECK(container.handle() == window && container.isIconView());
        container.show();
        CHECK(testRun() && !WinQueryUpdateRect(window, nullptr));
        container.setDeleteObjectsOnClose(deletesObjects).addObject(new Letter('a'));
        CHECK(testRun());
    }
    // The first round deletes its letter on close and the second leaves it, hence 1.
    CHECK(WinIsWindow(0, window) && Letter::count() == 1);
    // Makes the window paint again now that neither wrapper nor objects are there. It must manage
    // with nothing left over from them.
    WinInvalidateRect(window, nullptr, true);
    WinShowWindow(window, true);
    CHECK(testRun());
    Letter::deleteAll();
}

TEST("a container may go with one of its objects, while an edit opens or ends, and as it paints")
{
    TestFrame frame;
    // Deleting this object deletes the container that holds it, so the container disappears in the
    // middle of its own work.
    struct Last : ICnrObj
    {
        ICnrCtl* const container;
        explicit Last(ICnrCtl* container) : container(container) {}
        ~Last() override { delete container; }
    };
    enum { byProgram, bySelection, withAll, withWindow };
    for (const int way : {byProgram, bySelection, withAll, withWindow}) {
        check::Case name(way);
        const auto style = way == withAll ? ICnrCtl::objectsNotShared : ICnrCtl::singleSelection;
        auto* const container = new TestContainer(frame, IWindow::visible | style);
        auto* const last = new Last(container);
        container->add("ab").addObject(last).setDeleteObjectsOnClose();
        // c and d are under last and go with it, while a and b go because the container closes.
        // The count must reach 0 in each of the four ways.
        container->addObject(new Letter('c'), last).addObject(new Letter('d'), last);
        if (way == bySelection)
            container->setSelected(last).deleteSelectedObjects();
        else if (way == withAll)
            container->deleteAllObjects();
        else if (way == withWindow)
            WinDestroyWindow(container->handle());
        else
            delete last;
        CHECK_EQUAL(Letter::count(), 0);
    }

    mallopt(M_PERTURB, 0xA5); // what is gone can't be used by chance
    frame.show();
    static constexpr unsigned long ends[] = {CM_CLOSEEDIT, WM_SETFOCUS, WM_PAINT};
    for (const unsigned long last : ends) {
        check::Case name(static_cast<long>(last));
        auto* const container = new TestContainer(frame);
        container->add("ab").setDeleteObjectsOnClose().setFocus();
        // Lets the pending events from creation and focus pass first. Otherwise the handler
        // attached below could meet its message too early.
        CHECK(testRun());
        ICnrObj* const a = (*container)['a'];
        a->enableDataUpdate();
        TestHandler deleter(last, [](IEvent& event) {
            // Deletes the container from inside its own event, then reports the event as handled
            // so that it is not passed on to what is gone.
            delete event.window();
            return true;
        });
        deleter.handleEventsFor(container);
        if (last == WM_PAINT)
            container->refresh(true);
        else
            container->editObject(a);
        if (last == CM_CLOSEEDIT)
            container->handle().sendEvent(CM_CLOSEEDIT);
        CHECK_EQUAL(Letter::count(), 0);
    }
}

TEST("nobody who deletes a container hears that it loses the focus")
{
    TestFrame frame;
    frame.show();
    struct : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            // Gathers WM_CONTROL, the message by which a control notifies its owner. The handler
            // sits on both the frame and the container.
            hasHeard |= event.eventId() == WM_CONTROL;
            return false;
        }
        bool hasHeard = false;
    } listener;
    auto* const container = new TestContainer(frame);
    // Done before the handler is attached, so that news of gaining the focus doesn't count.
    container->setFocus();
    listener.handleEventsFor(&frame).handleEventsFor(container);
    // Without the focus there would be none to lose, and the last check would hold for no reason.
    CHECK(container->hasFocus());
    delete container;
    CHECK(!listener.hasHeard);
}
