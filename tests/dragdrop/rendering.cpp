/*
 * Drags items between windows of one program with a simulated mouse and compares a log of what
 * both sides heard. Things offers its contents as Thing items and wraps what arrives over a window
 * in further Things, which write contents, outcome and end to one shared string. Windows joins a
 * source at x 0 to 100 and a target at 200 to 300 to the same Things, and afterDrag clears the
 * log, drags and returns it. The pointer starts over the source, so target items are usually made
 * and dropped from use there first. At a drop the last item comes first.
 */
#include "check.h"
#include "idmprov.hpp"
#include "idmsrcev.hpp"
#include "idmsrch.hpp"
#include "idmtgtev.hpp"
#include "idmtgth.hpp"
#include "igroupbx.hpp"
#include "ilistbox.hpp"
#include "istattxt.hpp"
#include "platform/services/drag.h"
#include "tests/platform/window/user.h"
#include "tests/window/testwindow.h"
#include <string>

// Shared by all items and never cleared by them, so a test that doesn't use afterDrag has to clear
// it before its drag.
static std::string heard;

class Thing : public IDMItem
{
public:
    using IDMItem::IDMItem;
    // Runs for the source's items as well as for those that a target made from them, so an item
    // that is dropped normally adds two of these, one for each side.
    ~Thing() override { heard += "gone "; }
    Boolean sourceEnd(IDMSourceEndEvent& event) override
    {
        // Called on the source's item, after targetDrop of the target's item has returned or
        // failed.
        heard += event.targetSuccessful() ? "taken " : "refused ";
        return true;
    }
    Boolean sourceDiscard(IDMSourceDiscardEvent& event) override
    {
        // An answer that differs from the usual one, so that a test can see that it came from
        // here.
        event.setReplyCode(DISCARD_BY_TARGET);
        return true;
    }
    Boolean targetDrop(IDMTargetDropEvent&) override
    {
        // Built with the length, since contents may hold a zero: "a\0b" has to appear with all
        // three characters.
        heard += std::string(contents(), contents().length()) + " ";
        // The three outcomes of a drop: "bomb" throws, "unwanted" is refused, and everything else,
        // even an empty text, is taken.
        if (contents() == "bomb")
            throw 1;
        return contents() != "unwanted";
    }
};

// Offers things in the given ways.
struct Things : IDMItemProvider
{
    std::vector<IString> contents;
    IString rmfs;
    // What the source permits. The target operation is chosen from these and from the keys that
    // are held.
    unsigned long operations = IDMItem::copyable | IDMItem::moveable;
    bool refuses = false, throws = false;
    const IWindow* source = nullptr; // of the last drag

    Boolean generateSourceItems(const IDMSourceOperation::Handle& operation) override
    {
        // Noted before any item is made, so a test can see which window the drag began at when
        // several share this provider.
        source = operation->sourceWindow();
        for (const IString& text : contents) {
            const IDMItem::Handle item = new Thing(&*operation, "Thing", operations, 0);
            item->setContents(text);
            item->setRMFs(rmfs);
            operation->addItem(item);
        }
        return true;
    }
    Boolean allowDrop(IDMTargetEnterEvent& event) override
    {
        // The indicator and the return value both say no, while the target items are made all the
        // same.
        if (refuses)
            event.setDropIndicator(IDM::neverDrop);
        return !refuses;
    }
    IDMItem::Handle targetItemFor(const IDMItem::Handle& item) override
    {
        if (throws)
            throw 2;
        // Makes a second Thing around the source's item, so contents and outcome can be followed
        // on both sides.
        return new Thing(item);
    }
};

struct Windows
{
    // The gap from 100 to 200 belongs to neither window. Tests end a drag at 150 to let go over
    // nothing.
    TestWindow source{nullptr, {0, 0, 100, 100}}, target{nullptr, {200, 0, 300, 100}};
    Things things;

    Windows()
    {
        IDMHandler::enableDragDropFor(&source);
        IDMHandler::enableDragDropFor(&target);
        // Both windows share one provider, so the source is a possible target too, and target
        // items are made while the pointer is still over it.
        IDMItemProvider::setProviderFor(&source, &things);
        IDMItemProvider::setProviderFor(&target, &things);
    }

    std::string afterDrag(BusyUser::Steps steps = {BusyUser::to({250, 50})})
    {
        heard.clear();
        BusyUser::drags({50, 50}, std::move(steps));
        // However a drag ends, no target operation may be left, or the next drag would meet the
        // old one.
        CHECK(!IDMTargetOperation::targetOperation());
        return heard;
    }
};

TEST("data comes straight from the source's item or through memory, and the source hears how it "
     "went")
{
    Windows windows;
    using namespace std::string_literals;
    // An ordinary text, one that is refused, an empty one and one with a zero inside, which has to
    // be given with its length.
    windows.things.contents = {"one", "unwanted", "", IString("a\0b", 3)};
    // The same log is expected for both ways, so a target can't tell from the outcome how the data
    // came.
    for (const IString& way : {IDMItem::processFormat(), IString(IDM::rfSharedMemory)}) {
        windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, way);
        // Four target items go when the pointer leaves the source. Then each text is dropped, its
        // source hears the outcome, and both items go. For the empty text just a blank stands
        // before "taken".
        CHECK_EQUAL(windows.afterDrag(),
                    "gone gone gone gone " // at first the pointer is over the source
                    "a\0b taken gone gone  taken gone gone unwanted refused gone gone "
                    "one taken gone gone "s);
    }
}

TEST("a drag without a drop leaves nothing behind")
{
    Windows windows;
    windows.things.contents = {"one"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    // Released at 150, between the windows. The three that go are the source's item, the target's
    // item made over the source and the one made over the target.
    CHECK_EQUAL(windows.afterDrag({BusyUser::to({250, 50}), BusyUser::to({150, 50})}),
                "gone gone gone ");
    windows.things.refuses = true;
    // Refusing leaves the same log as a drag that ends over nothing: the items were made for both
    // windows, but none was dropped.
    CHECK_EQUAL(windows.afterDrag(), "gone gone gone ");
    windows.things.refuses = false;
    windows.things.rmfs = "<OTHER,FORMAT>"; // which no source renderer knows
    // Only the source's own item goes, so no target item was made for this format, not even over
    // the source.
    CHECK_EQUAL(windows.afterDrag(), "gone ");
}

TEST("an exception ends a drag for both sides and reaches the program")
{
    Windows windows;
    windows.things.contents = {"one", "bomb", "two"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    // The first case throws during the drop, the second while the pointer is over a window.
    const struct
    {
        bool whileOver;
        int number;
        const char* heard;
    } cases[] = {
        {false, 1, "gone gone gone two taken gone gone bomb refused gone gone refused gone gone "},
        {true, 2, "gone gone gone "},
    };
    for (const auto& c : cases) {
        int caught = 0;
        heard.clear();
        windows.things.throws = c.whileOver;
        try {
            BusyUser::drags({50, 50}, PelPoint{250, 50});
        } catch (int number) {
            caught = number;
        }
        // The exception may have cut the user's steps short, so the button is let go here and
        // waiting messages are handled before the log is read.
        testButton(3, false);
        testRun();
        CHECK_EQUAL(caught, c.number);
        CHECK_EQUAL(heard, c.heard);
        CHECK(!IDMTargetOperation::targetOperation());
    }
}

TEST("a drag is a new one although the last one's source died and left its address")
{
    Windows windows;
    // The memory of the first drag is freed at the end of the loop, so the second one may get the
    // same address. The window handle is the same as well, and no leave is sent in between. The
    // number of items shows whether the old operation was kept.
    for (const uint32_t count : {1, 2}) {
        DragInfo* drag = DrgAllocDraginfo(count);
        drag->source = static_cast<WindowHandle>(windows.source.handle().value());
        for (uint32_t i = 0; i < count; ++i)
            DrgQueryDragitemPtr(drag, i)->source = drag->source;
        windows.target.sendEvent(WM_DRAGOVER, drag, IEventData(0ul));
        CHECK_EQUAL(IDMTargetOperation::targetOperation()->numberOfItems(), count);
        DrgFreeDraginfo(drag);
    }
    // Ends the last operation, which would otherwise stay for the tests that follow.
    windows.target.sendEvent(WM_DRAGLEAVE);
}

TEST("a drag that a window didn't hear of may leave it or be dropped there")
{
    const Windows windows;
    DragInfo* const drag = DrgAllocDraginfo(1);
    // No WM_DRAGOVER came before, so there is no operation for this drag. Both messages are
    // answered with 0.
    for (const uint32_t message : {WM_DRAGLEAVE, WM_DROP})
        CHECK_EQUAL(windows.target.sendEvent(message, drag).word(), 0ul);
    DrgFreeDraginfo(drag);
}

TEST("who throws things away or prints them asks their source to do it")
{
    Windows windows;
    windows.things.contents = {"one"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    unsigned long discard = 0, print = 0;
    // The messages are sent while the drag is still over the target, as the source has its items
    // only as long as the drag lasts. Discarding takes the whole drag, printing a single item.
    windows.afterDrag({BusyUser::to({250, 50}), [&] {
                           DragInfo* drag = IDMTargetOperation::targetOperation()->dragInfo();
                           discard = windows.source.sendEvent(WM_DISCARDOBJECT, drag);
                           print = windows.source.sendEvent(WM_PRINTOBJECT,
                                                            DrgQueryDragitemPtr(drag, 0));
                       }});
    // The first answer is the one that Thing::sourceDiscard set. Thing has nothing of its own for
    // printing, so the second comes from the library.
    CHECK_EQUAL(discard, static_cast<unsigned long>(DISCARD_BY_TARGET));
    CHECK_EQUAL(print, static_cast<unsigned long>(DISCARD_DONE));
}

TEST("a source that has made a file has nobody to tell when the target is gone")
{
    Windows windows;
    windows.things.contents = {"one"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmFile, IDM::rfText);
    // The transfer names a client that is no window of this test. The source still has to answer
    // that it rendered, though its message about the end reaches nobody.
    windows.afterDrag({BusyUser::to({250, 50}), [&] {
                           DragTransfer transfer{
                               .client = 1234,
                               .item = DrgQueryDragitemPtr(
                                   IDMTargetOperation::targetOperation()->dragInfo(), 0),
                               .rendering = IDMItem::handleFromString(windows.things.rmfs)};
                           CHECK(windows.source.sendEvent(WM_RENDER, &transfer));
                       }});
}

TEST("nobody reaches an item that isn't there")
{
    Windows windows;
    windows.things.contents = {"one"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    // An id that no item of the source has. The same number is also sent as a plain word, where a
    // pointer or an id is expected.
    DragItem stranger{.id = 0x1234568};
    DragTransfer lost{.item = &stranger};
    const auto tell = [&] {
        for (const uint32_t message : {WM_DISCARDOBJECT, WM_PRINTOBJECT, WM_RENDERPREPARE,
                                       WM_RENDERCOMPLETE, WM_RENDER, WM_ENDCONVERSATION})
            for (const unsigned long word : {0ul, 1ul, 0x1234568ul})
                CHECK_EQUAL(windows.source.sendEvent(message, word).word(), 0ul);
        for (const uint32_t message : {WM_RENDERPREPARE, WM_RENDER})
            CHECK_EQUAL(windows.source.sendEvent(message, &lost).word(), 0ul);
        CHECK_EQUAL(windows.source.sendEvent(WM_PRINTOBJECT, &stranger).word(), 0ul);
    };
    // First without any drag, then as the first step of one. The log of that drag has to look as
    // if nothing had been asked: one item goes over the source, then "one" is taken.
    tell();
    CHECK_EQUAL(windows.afterDrag({tell, BusyUser::to({250, 50})}), "gone one taken gone gone ");
}

TEST("a target says what it does with the things, and the user may want something else")
{
    Windows windows;
    windows.things.contents = {"one"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    // Without a key, moving goes before copying. Control asks for a copy. Shift asks for a move,
    // which a thing that can only be linked doesn't allow, so the drop is refused.
    const struct
    {
        unsigned long possible;
        const char* key;
        unsigned long operation; // 0: refused
    } cases[] = {
        {IDMItem::copyable | IDMItem::moveable, nullptr, IDMOperation::move},
        {IDMItem::copyable | IDMItem::moveable, "Control_L", IDMOperation::copy},
        {IDMItem::linkable, nullptr, IDMOperation::link},
        {IDMItem::linkable, "Shift_L", 0},
        {IDMItem::none, nullptr, 0},
    };
    for (const auto& c : cases) {
        windows.things.operations = c.possible;
        unsigned long operation = 0;
        // The key goes down before the pointer moves and up after the operation is read, so it
        // can't reach into the next case. Without an allowed drop the operation stays 0. Items are
        // counted from 1.
        windows.afterDrag({[&] { c.key ? testKey(c.key, true) : void(); }, BusyUser::to({250, 50}),
                           [&] {
                               auto target = IDMTargetOperation::targetOperation();
                               if (target->item(1)->dropStatus() == IDM::dropAllowed)
                                   operation = target->operation();
                               if (c.key)
                                   testKey(c.key, false);
                           }});
        CHECK_EQUAL(operation, c.operation);
    }
}

// A label, a label and a list that take no part in drags, a group box and a list in it.
struct Parts
{
    // The members are made in this order, so the list comes after the box. It is no child of the
    // box: both belong to the window, and it merely lies within the box's rectangle.
    IStaticText label, plain;
    IListBox plainList;
    IGroupBox box;
    IListBox list;

    Parts(IWindow& window, Things& things)
        : label(1, &window, &window, IRectangle(0, 0, 20, 100)),
          plain(2, &window, &window, IRectangle(20, 0, 30, 100)),
          plainList(5, &window, &window, IRectangle(30, 0, 40, 100)),
          box(3, &window, &window, IRectangle(40, 0, 100, 100)),
          list(4, &window, &window, IRectangle(70, 0, 100, 100))
    {
        // The plain label and the plain list are left out, so what happens over them has to pass
        // to the window behind.
        for (IWindow* part : std::initializer_list<IWindow*>{&label, &box, &list}) {
            IDMHandler::enableDragDropFor(part);
            IDMItemProvider::setProviderFor(part, &things);
        }
    }
};

TEST("a drag begins at labels and group boxes, and passes labels that take no part")
{
    Windows windows;
    windows.things.contents = {"one"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    Parts parts(windows.source, windows.things);
    // 5 is in the label, 45 in the box and 75 in the list. 25 is in the plain label, so the drag
    // begins at the window itself.
    const std::pair<int, IWindow*> cases[] = {
        {5, &parts.label}, {25, &windows.source}, {45, &parts.box}, {75, &parts.list}};
    for (const auto& [place, window] : cases) {
        BusyUser::drags({place, 50}, PelPoint{250, 50});
        CHECK_EQUAL(windows.things.source, window);
    }
}

TEST("a drag reaches labels and what stands in a group box, and passes what doesn't want it")
{
    Windows windows;
    windows.things.contents = {"one"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    Parts parts(windows.target, windows.things);
    // The same places moved by 200, with 235 for the plain list. Over both plain parts the window
    // itself is the target.
    const std::pair<int, IWindow*> cases[] = {{210, &parts.label},
                                              {225, &windows.target},
                                              {235, &windows.target},
                                              {250, &parts.box},
                                              {275, &parts.list}};
    for (const auto& [place, window] : cases) {
        const IWindow* found = nullptr;
        windows.afterDrag({BusyUser::to({place, 50}), [&] {
                               const auto operation = IDMTargetOperation::targetOperation();
                               // Looks for the operation first, so that a place without a target
                               // fails the comparison instead of reading through null.
                               found = operation ? operation->targetWindow() : nullptr;
                           }});
        CHECK_EQUAL(found, window);
        CHECK(heard.find("one taken") != std::string::npos);
    }
}

TEST("any window takes part with the usual provider, unless it has one")
{
    TestWindow source(nullptr, {0, 0, 100, 100}), target(nullptr, {200, 0, 300, 100});
    struct : IDMItemProvider
    {
        Boolean generateSourceItems(const IDMSourceOperation::Handle&) override
        {
            // Counts how often the source is asked. By returning false it offers nothing, so no
            // drag follows.
            ++asked;
            return false;
        }
        int asked = 0;
    } own;
    IDMItemProvider::setProviderFor(&source, &own);
    // The second call must change nothing. If it added another handler, the provider would be
    // asked twice in the drag below and not once.
    for (int twice = 0; twice < 2; ++twice)
        for (IWindow* window : {&source, &target})
            CHECK(IDMHandler::enableDefaultDragDropFor(window) == window);
    // The target had no provider and has been given one, while the source keeps its own.
    CHECK(IDMItemProvider::providerFor(&target) && IDMItemProvider::providerFor(&source) == &own);
    BusyUser::drags({50, 50}, {BusyUser::to({250, 50})});
    CHECK_EQUAL(own.asked, 1);
}

TEST("an item provider may be set before its window is made, and for no window")
{
    struct Early : IWindow
    {
        explicit Early(IDMItemProvider& provider, TestWindow& parent)
        {
            // There is no window handle yet at this point, so the provider has to be kept with the
            // object and survive create().
            IDMItemProvider::setProviderFor(this, &provider);
            CHECK(IDMItemProvider::providerFor(this) == &provider);
            startHandlingEventsFor(create(1, "", 0, "TEST", parent.handle(), {}, {}));
        }
    };
    IDMItemProvider provider;
    TestWindow parent;
    const Early window(provider, parent);
    CHECK(IDMItemProvider::providerFor(&window) == &provider);
    CHECK(!IDMItemProvider::providerFor(nullptr));
    // The result is null here although the provider has been kept, as the next line shows.
    CHECK(!IDMItemProvider::setProviderFor(nullptr, &provider));
    CHECK(IDMItemProvider::providerFor(nullptr) == &provider);
}

TEST("a target may vanish while something is dragged over it")
{
    Windows windows;
    windows.things.contents = {"one"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    // Held by a pointer, so that a step of the drag can destroy the window while the pointer is
    // over it.
    auto brief = std::make_unique<TestWindow>(nullptr, IRectangle(400, 0, 500, 100));
    IDMItemProvider::setProviderFor(&*brief, &windows.things);
    IDMHandler::enableDropOn(&*brief);
    // One target item goes on leaving the source and one with the vanished window. The drag itself
    // goes on and ends with a usual drop at 250.
    CHECK_EQUAL(windows.afterDrag({BusyUser::to({450, 50}), [&] { brief.reset(); },
                                   BusyUser::to({250, 50})}),
                "gone gone one taken gone gone "); // also when it was over the source

    // Even when the program only makes its items.
    struct : IDMItemProvider
    {
        IDMItem::Handle targetItemFor(const IDMItem::Handle& item) override
        {
            // The window goes in the middle of the call that was made on its behalf. The item is
            // returned as it came, so no Thing is made here and the log has one "gone " less than
            // above.
            window.reset();
            return item;
        }
        std::unique_ptr<TestWindow> window =
            std::make_unique<TestWindow>(nullptr, IRectangle(400, 0, 500, 100));
    } closing;
    IDMItemProvider::setProviderFor(&*closing.window, &closing);
    IDMHandler::enableDropOn(&*closing.window);
    CHECK_EQUAL(windows.afterDrag({BusyUser::to({450, 50}), BusyUser::to({250, 50})}),
                "gone one taken gone gone ");
}

TEST("a target that closes with the first thing it takes gets no more")
{
    Windows windows;
    windows.things.contents = {"one", "two"};
    windows.things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    struct Last : Thing
    {
        // Refers to the provider's pointer, so that whichever item is dropped first can close the
        // window.
        Last(const Handle& item, std::unique_ptr<TestWindow>& window) : Thing(item), window(window)
        {}
        Boolean targetDrop(IDMTargetDropEvent& event) override
        {
            // The window goes before the item has done its work. The item itself lives on, so
            // Thing::targetDrop can still read its contents.
            window.reset();
            return Thing::targetDrop(event);
        }
        std::unique_ptr<TestWindow>& window;
    };
    struct : IDMItemProvider
    {
        IDMItem::Handle targetItemFor(const IDMItem::Handle& item) override
        {
            return new Last(item, window);
        }
        std::unique_ptr<TestWindow> window =
            std::make_unique<TestWindow>(nullptr, IRectangle(400, 0, 500, 100));
    } closing;
    IDMItemProvider::setProviderFor(&*closing.window, &closing);
    IDMHandler::enableDropOn(&*closing.window);
    // "two" is dropped first and closes the window. For "one" the source hears only that it was
    // refused; its text is missing because targetDrop wasn't called for it.
    CHECK_EQUAL(windows.afterDrag({BusyUser::to({450, 50})}),
                "gone gone two taken gone gone refused gone gone ");
}

TEST("nothing is dragged from or to a window without a provider")
{
    TestWindow source(nullptr, {0, 0, 100, 100}), target(nullptr, {200, 0, 300, 100});
    IDMHandler::enableDragDropFor(&source);
    IDMHandler::enableDropOn(&target);
    // Nothing is compared in this test: both drags have to run to their end. In this one even the
    // source has no provider to ask for items.
    BusyUser::drags({50, 50}, {BusyUser::to({250, 50})});
    Things things;
    things.contents = {"one"};
    things.rmfs = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
    IDMItemProvider::setProviderFor(&source, &things);
    // Now there is something to drag, but the target still has nobody to ask, neither when the
    // pointer comes nor when a key is pressed over it.
    BusyUser::drags({50, 50}, {BusyUser::to({250, 50}), BusyUser::key("F1")});
}
