// Drags to and from a program of another toolkit.
#include "check.h"
#include "iapp.hpp"
#include "ictlhdr.hpp"
#include "idmhndlr.hpp"
#include "ientryfd.hpp"
#include "iframe.hpp"
#include "tests/platform/window/comestrue.h"
#include "tests/platform/window/realserver.h"
#include "tests/platform/window/xpeer.h"
#include <thread>

// Says what is dropped on its field.
CHILD(hasField)
{
    IFrameWindow frame("has field", 1);
    IEntryField field(2, &frame, &frame);
    field.setLimit(1000).setText("from here");
    // The frame is 350 - 50 = 300 wide, and by this width Field finds it among the windows of the
    // screen. Another width here needs the same change there.
    frame.setClient(&field).moveSizeTo(IRectangle(50, 100, 350, 400));
    IDMHandler::enableDragDropFor(&field);
    frame.show();
    // Prints the whole text after each change, one line for each, which the test compares at the
    // end. It is attached after the first text was set, so "from here" isn't among the lines.
    struct Reader : IEditHandler
    {
        explicit Reader(IEntryField& field) : field(field) {}
        Boolean edit(IControlEvent&) override
        {
            puts(field.text());
            // The handler runs in the program's message loop, so nothing else is answered for 0.3
            // seconds.
            if (field.text() == "work")
                usleep(300'000);
            // "the last" just fits with its 8 characters; the 14 of "what is longer", which is
            // offered next, don't.
            if (field.text() == "the last")
                field.setLimit(8);
            return false;
        }
        IEntryField& field;
    } reader(field);
    reader.handleEventsFor(&field);
    IApplication::current().run();
    return 0;
}

// The middle of the only window that takes drags.
struct Field
{
    xcb_window_t window = 0;
    // Holds x in the upper 16 bits and y in the lower ones, as XdndPosition wants it. Zero means
    // that the window wasn't found yet.
    uint32_t place = 0;

    explicit Field(const XPeer& peer)
    {
        // The other program may still be starting, so the windows are looked through again every
        // 10 milliseconds until one fits.
        for (; !place; usleep(10'000)) {
            xcb_query_tree_reply_t* tree = xcb_query_tree_reply(
                peer.connection, xcb_query_tree(peer.connection, peer.root()), nullptr);
            for (int i = 0; i < xcb_query_tree_children_length(tree); ++i)
                look(peer, xcb_query_tree_children(tree)[i]);
            // The list of children lies inside the reply, so this is freed only after the loop.
            // Replies of xcb belong to the caller.
            free(tree);
        }
    }
    void look(const XPeer& peer, xcb_window_t candidate)
    {
        xcb_get_window_attributes_reply_t* state = xcb_get_window_attributes_reply(
            peer.connection, xcb_get_window_attributes(peer.connection, candidate), nullptr);
        xcb_get_geometry_reply_t* size = xcb_get_geometry_reply(
            peer.connection, xcb_get_geometry(peer.connection, candidate), nullptr);
        // A window may go between the list and the questions about it; then a reply is null and
        // the window is passed over.
        if (state && size && state->map_state == XCB_MAP_STATE_VIEWABLE && size->width == 300) {
            window = candidate;
            // With x = 50 and a width of 300 the upper half becomes 200.
            place = (size->x + size->width / 2) << 16 | (size->y + size->height / 2);
        }
        free(state);
        free(size);
    }
};

// Without data nobody answers who asks for them.
static void enter(const Field& field, const XPeer& peer, const char* format, const char* data,
                  const char* action)
{
    // The version stands in the highest byte. The lowest bit stays 0, which says that the formats
    // are in the message itself and not in a longer list.
    const uint32_t version = 5 << 24;
    peer.own("XdndSelection");
    peer.tell(field.window, "XdndEnter", {peer.window, version, peer.atom(format), 0, 0});
    peer.tell(field.window, "XdndPosition", {peer.window, 0, field.place, 0, peer.atom(action)});
    // The field asks for the data while the drag is still above it and answers with its status
    // afterwards. So they are given here and not after the drop.
    if (data)
        peer.giveOnly(format, data);
}

// Data that come late from a busy machine are not: then the drag begins anew.
static bool isWelcome(const Field& field, const XPeer& peer, const char* format, const char* data,
                      const char* action)
{
    // After a yes the drag is still open, and the caller has to end it with a drop or a leave.
    // After a no it is ended here, so that the next attempt can enter again.
    enter(field, peer, format, data, action);
    const auto said = peer.hear("XdndStatus");
    if (said[1] & 1)
        return true;
    CHECK_EQUAL(said[1], 0u); // some programs take any other bit for a yes, too
    peer.tell(field.window, "XdndLeave", {peer.window});
    return false;
}

// What became of the drag, in the target's words.
static std::string dragTo(const Field& field, const XPeer& peer, const char* format,
                          const char* data, const char* action)
{
    if (!isWelcome(field, peer, format, data, action))
        return "refused";
    peer.tell(field.window, "XdndDrop", {peer.window});
    // Who takes text as a move asks the source to delete it, and waits for the answer before it
    // reports the end.
    if (std::string(format) == "UTF8_STRING" && std::string(action) == "XdndActionMove")
        peer.giveOnly("DELETE", "");
    const auto done = peer.hear("XdndFinished");
    // The lowest bit tells success, and the next value the action that was really done, which may
    // differ from the one proposed.
    return !(done[1] & 1)                           ? "failed"
           : done[2] == peer.atom("XdndActionMove") ? "moved"
           : done[2] == peer.atom("XdndActionCopy") ? "copied"
                                                    : "linked";
}

static const std::string deepFolder = "/" + std::string(200, 'd') + "/" + std::string(200, 'e');

CHILD(isOfOtherToolkit)
{
    // The program with the field runs beside this one until its window is closed. Its output is
    // passed on only then, so the thread must be joined before this program returns.
    std::thread program([] {
        const check::Ending ending = check::run(hasField);
        printf("%s%s", ending.output, ending.errors);
    });
    const XPeer peer({400, 100, 200, 200});
    const Field field(peer);

    // The window says that it knows version 4, and the drag that enters must then speak 4 as well.
    const uint32_t version = 4;
    xcb_change_property(peer.connection, XCB_PROP_MODE_REPLACE, peer.window, peer.atom("XdndAware"),
                        XCB_ATOM_ATOM, 32, 1, &version);
    xcb_map_window(peer.connection, peer.window);
    xcb_flush(peer.connection);
    CHECK(userDoes("mousemove 200 350 mousedown 3 mousemove 220 360 mousemove 500 200"
                   " mousemove 510 210"));
    const auto entered = peer.hear("XdndEnter");
    CHECK_EQUAL(entered[1] >> 24, version);
    // The pointer may be reported at several places on its way. Each gets an answer, or the source
    // would wait, and the loop ends with the last place, 510 and 210.
    for (uint32_t place = 0; place != (510 << 16 | 210);) {
        const auto asked = peer.hear("XdndPosition");
        place = asked[2];
        CHECK_EQUAL(asked[4], peer.atom("XdndActionMove"));
        // The button is let go while the last question is still open, so the source must remember
        // the drop until the status arrives.
        if (place == (510 << 16 | 210))
            CHECK(userDoes("mouseup 3")); // before the answer
        // The source proposed a move, and this answer allows a copy.
        peer.tell(entered[0], "XdndStatus", {peer.window, 1, 0, 0, peer.atom("XdndActionCopy")});
    }
    peer.hear("XdndDrop");
    CHECK_EQUAL(peer.fetch("XdndSelection", "UTF8_STRING"), "from here");
    peer.tell(entered[0], "XdndFinished", {peer.window});

    const std::string longText(400, 'x'), tooLong(1001, 'x');
    const std::string farDown = "file://" + deepFolder + "/a";
    const struct
    {
        const char *format, *data, *action, *result;
    } cases[] = {
        {"UTF8_STRING", "Grüße", "XdndActionMove", "moved"},
        {"text/plain", longText.c_str(), "XdndActionCopy", "copied"},
        {"text/plain", tooLong.c_str(), "XdndActionMove", "failed"}, // or its source deletes it
        {"text/uri-list", "# one\r\nfile:///a%20b/%C3%A4.txt\r\n", "XdndActionMove", "copied"},
        {"text/uri-list", "file://localhost/folder/", "XdndActionLink", "copied"},
        {"text/uri-list", farDown.c_str(), "XdndActionCopy", "copied"},
        {"text/uri-list", "file:///a\r\nfile:///b", "XdndActionCopy", "refused"}, // as one text
        {"text/uri-list", "file:///%00", "XdndActionCopy", "refused"},
        {"text/uri-list", "file:///%2", "XdndActionCopy", "refused"},
        {"text/uri-list", "file://elsewhere.example/a", "XdndActionCopy", "refused"},
        {"text/uri-list", "http://example.org/a", "XdndActionCopy", "refused"},
        {"image/png", nullptr, "XdndActionCopy", "refused"},
        {"UTF8_STRING", nullptr, "XdndActionCopy", "refused"},
    };
    for (const auto& c : cases) {
        const check::Case label(c.data ? c.data : c.format);
        // A drag that was refused because its data came late is tried again. It was never dropped,
        // so it leaves no line in the output.
        CHECK(
            comesTrue([&] { return dragTo(field, peer, c.format, c.data, c.action) == c.result; }));
    }
    {
        const XPeer dying;
        dying.own("XdndSelection");
        dying.tell(field.window, "XdndEnter", {dying.window, 5 << 24, dying.atom("UTF8_STRING")});
        dying.tell(field.window, "XdndPosition", {dying.window, 0, field.place});
        // Waits until the field has asked for the data. Then the block ends and the peer goes
        // without an answer, and the field must still take the drags that follow.
        dying.next<xcb_selection_request_event_t>(XCB_SELECTION_REQUEST);
    }
    { // While the program is at work the pointer passes twice.
        // The drop is made by hand instead of with dragTo, because the report of its end must be
        // heard only after the other peer has passed.
        CHECK(comesTrue(
            [&] { return isWelcome(field, peer, "UTF8_STRING", "work", "XdndActionCopy"); }));
        peer.tell(field.window, "XdndDrop", {peer.window});
        const XPeer hasty;
        for (int pass = 0; pass < 2; ++pass) {
            enter(field, hasty, "UTF8_STRING", "past", "XdndActionCopy");
            hasty.tell(field.window, "XdndLeave", {hasty.window});
        }
        // The visits in between must not cost the first peer its report, and "past" must not
        // appear in the field.
        CHECK_EQUAL(peer.hear("XdndFinished")[1], 1u);
    }
    // Who says that he is the window itself, or the root, is not heard.
    for (const xcb_window_t window : {field.window, peer.root(), xcb_window_t{0}})
        peer.tell(field.window, "XdndEnter", {window, 5 << 24, peer.atom("UTF8_STRING")});
    // This drag must succeed although three false ones were announced just before it. It also
    // brings the limit down to 8.
    CHECK(comesTrue([&] {
        return dragTo(field, peer, "UTF8_STRING", "the last", "XdndActionCopy") == "copied";
    }));
    // Some programs delete what they let go as a move, also when it was cut off.
    CHECK(comesTrue([&] {
        enter(field, peer, "UTF8_STRING", "what is longer", "XdndActionMove");
        const auto said = peer.hear("XdndStatus");
        peer.tell(field.window, "XdndLeave", {peer.window});
        // The field would take the text, but cut off, so it must answer a proposed move with a
        // copy. The drag leaves instead of dropping, so nothing is printed.
        return said[1] & 1 && said[4] == peer.atom("XdndActionCopy");
    }));
    // Closing the window ends the message loop of the program with the field, and with it the
    // thread that is joined next.
    peer.tell(field.window, "WM_PROTOCOLS", {peer.atom("WM_DELETE_WINDOW")});
    program.join();
    return 0;
}

TEST("text and files are dragged to and from programs of other toolkits")
{
    const Server server;
    // The list ends with a null pointer and points into the server's own string, so the server has
    // to outlive the run.
    const char* variables[] = {server.display.c_str(), nullptr};
    const check::Ending ending = check::run(isOfOtherToolkit, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    // One line for each drop that changed the field, in the order of the drags. Refused drags
    // leave none.
    CHECK_EQUAL(ending.output, "Grüße\n" + std::string(400, 'x') + "\n" + std::string(1000, 'x') +
                                   "\n/a b/ä.txt\n/folder/\n" + deepFolder +
                                   "/a\nwork\nthe last\n");
    CHECK_EQUAL(ending.errors, "");
}
