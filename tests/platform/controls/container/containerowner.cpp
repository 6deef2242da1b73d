// What a container leaves to its owner: drawing, and what a drop would do.
#include "platform/graphics/graphics.h"
#include "testcontainer.h"

// Each test puts a container under a ControlOwner, swaps in a lambda as owner.handler and then
// drives the container with messages or a repaint. What the handler is sent is noted in strings or
// copied structures, and its result tells the container whether the owner has dealt with the
// message. The checks compare those notes, the pixels on the screen and the records' emphasis with
// what is expected. Painting tests invalidate the window and call testRun() before they read a
// pixel, while drag tests get their notifications within send() itself.
TEST("the owner draws the parts that it wants to")
{
    // The 0 equals neither part, so in that round the handler declines both and neither may turn
    // red.
    for (const uint32_t drawn : {uint32_t{PART_ICON}, uint32_t{PART_TEXT}, 0u}) {
        ControlOwner owner;
        TestContainer container(owner, VIEW_ICON | VIEW_OWNERDRAW);
        container.add("a");
        std::string asked;
        owner.handler = [&](uint32_t message, MessageWord, MessageWord p2) {
            if (message != WM_DRAWITEM)
                return false;
            const auto& item = *reinterpret_cast<const OwnerItem*>(p2);
            // The handle points to a structure whose first member is the record pointer, hence the
            // double indirection and part[0].
            const auto* part = reinterpret_cast<RecordCore* const*>(item.handle);
            asked += part[0]->text + std::to_string(item.item) + " ";
            // After this call the space takes colours as RGB values, so 0xFF0000 means red and not
            // an index into a table.
            GpiCreateLogColorTable(item.space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
            if (static_cast<uint32_t>(item.item) == drawn)
                WinFillRect(item.space, &item.rectangle, 0xFF0000);
            return static_cast<uint32_t>(item.item) == drawn;
        };
        WinInvalidateRect(container, nullptr, true);
        CHECK(testRun());
        // Both parts are asked for in every round, whichever the owner takes: accepting or
        // declining the first must not suppress the second.
        CHECK_EQUAL(asked, "a2048 a4096 ");
        const PelRect icon = container.place('a', PART_ICON),
                      text = container.place('a', PART_TEXT);
        const bool isIconRed = pixelOf(container, {icon.left + 1, icon.bottom + 1}) == 0xFF0000;
        const bool isTextRed = pixelOf(container, {text.left + 1, text.bottom + 1}) == 0xFF0000;
        CHECK_EQUAL(isIconRed, drawn == PART_ICON);
        CHECK_EQUAL(isTextRed, drawn == PART_TEXT);
    }
}

// Rectangles here leave out their top line and y grows upwards. A fill up to top + 1 therefore
// colours the line y = top, which already belongs to what lies above. The container has to cut
// that off, and must still show its cursor over what the owner filled.
TEST("what the owner draws leaves the row above alone, and the cursor in sight")
{
    for (const uint32_t view : {VIEW_TEXT, VIEW_DETAILS}) {
        ControlOwner owner;
        TestContainer container(owner, view | VIEW_OWNERDRAW);
        container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text), 200);
        container.add("ab");
        owner.handler = [&](uint32_t message, MessageWord, MessageWord p2) {
            if (message != WM_DRAWITEM)
                return false;
            const auto& item = *reinterpret_cast<const OwnerItem*>(p2);
            PelRect box = item.rectangle;
            ++box.top; // as boxes do whose corner is drawn, too
            GpiCreateLogColorTable(item.space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
            // For 'a' the comparison ends the expression with false and the container draws that
            // row itself. For 'b' the result of the fill becomes the answer.
            return *reinterpret_cast<RecordCore* const*>(item.handle) == container['b'] &&
                   WinFillRect(item.space, &box, 0xFF0000);
        };
        WinSetFocus(WINDOW_DESKTOP, container);
        container.emphasize('b', RECORD_CURSORED);
        // The cursor is wanted without the selection, so that the colour of a selected row can't
        // be mistaken for either.
        container.emphasize('b', RECORD_SELECTED, false);
        WinInvalidateRect(container, nullptr, true);
        CHECK(testRun());
        const PelRect row = container.place('b');
        const auto seen = [&](int32_t y) { return pixelOf(container, {row.left + 12, y}); };
        // Three heights tell the cases apart: inside the row the owner's red, at row.top the
        // untouched white above it, and at row.top - 1, the row's own last line, something other
        // than red because the cursor is there.
        CHECK_EQUAL(seen(row.bottom + 3), 0xFF0000);
        CHECK_EQUAL(seen(row.top), 0xFFFFFF);
        CHECK(seen(row.top - 1) != 0xFF0000);
    }
}

TEST("the container's own handlers may paint the background, else its owner")
{
    for (const bool isOwners : {false, true}) {
        ControlOwner owner;
        TestContainer container(owner, VIEW_NAME | VIEW_TITLE | VIEW_OWNERBACKGROUND);
        container.add("a");
        std::string parts;
        // One handler serves both rounds, attached either to the container or to its owner. It
        // answers true only for the background message, so others go on as usual.
        const MessageHandler paint = [&](uint32_t message, MessageWord p1, MessageWord) {
            if (message != CM_PAINTBACKGROUND)
                return false;
            const auto& ground = *reinterpret_cast<const GroundPaint*>(p1);
            parts += std::to_string(ground.part) + " ";
            WinFillRect(ground.space, &ground.rectangle, 0x0000FF);
            return true;
        };
        if (isOwners)
            owner.handler = paint;
        else
            container.on(paint);
        WinInvalidateRect(container, nullptr, true);
        CHECK(testRun());
        // Each of the two parts must be painted exactly once per repaint, but their order is left
        // open.
        CHECK(parts == "7 32757 " || parts == "32757 7 ");
        CHECK_EQUAL(pixelOf(container, {250, 20}), 0x0000FF);
        CHECK_EQUAL(pixelOf(container, {250, 205}), 0x0000FF);
        CHECK(send(container, CM_QUERYCNRINFO) == 0);
    }
}

// Each case gives a point relative to a record and the notification expected for it, written as
// code and record name. "101a" is a place after a, "103b" is b itself. In an ordered view, 90
// percent up in b is nearer to a, hence "101a"; above the middle of a there is no record before
// it, hence "101first". With mixed targets the middle of b gives "103b" and its edges give places
// between.
TEST("the owner hears over or between which records something is dragged")
{
    const struct
    {
        uint32_t view;
        char over;
        int32_t part; // of its height, in percent from below
        const char* heard;
        int32_t beside = 15; // its left edge
    } cases[] = {
        {VIEW_NAME, 'b', 10, "103b"},
        {VIEW_NAME | VIEW_ORDEREDTARGET, 'b', 10, "101b"},
        {VIEW_NAME | VIEW_ORDEREDTARGET, 'b', 90, "101a"},
        {VIEW_NAME | VIEW_ORDEREDTARGET, 'a', 90, "101first"},
        {VIEW_NAME | VIEW_ORDEREDTARGET, 'b', 90, "101a", 250},
        {VIEW_NAME | VIEW_ORDEREDTARGET, 'b', 10, "101b", 250},
        {VIEW_NAME | VIEW_ORDEREDTARGET, 'c', -90, "101c"},
        {VIEW_NAME | VIEW_ORDEREDTARGET | VIEW_FLOWED, 'b', 10, "101b", 250},
        {VIEW_NAME | VIEW_MIXEDTARGET, 'b', 90, "101a", 250},
        {VIEW_NAME | VIEW_MIXEDTARGET, 'b', 50, "103b"},
        {VIEW_NAME | VIEW_MIXEDTARGET, 'b', 10, "101b"},
        {VIEW_ICON | VIEW_ORDEREDTARGET, 'b', 90, "103b"},
    };
    for (const auto& c : cases) {
        ControlOwner owner;
        TestContainer container(owner, c.view);
        container.add("abc");
        std::string heard;
        const check::Case label(c.heard);
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
            // Higher codes are turned away before p2 is read, because only the drag notifications
            // up to this one are taken to carry a RecordsDragged.
            if (message != WM_CONTROL || highHalf(p1) > CNN_DROPHELP)
                return false;
            const auto& dragged = *reinterpret_cast<const RecordsDragged*>(p2);
            CHECK_EQUAL(dragged.drag, 99);
            heard += std::to_string(highHalf(p1)) + (dragged.record == CONTAINER_FIRST
                                                         ? "first"
                                                         : TestContainer::nameOf(dragged.record));
            return true;
        };
        const PelRect place = container.place(c.over);
        // Multiplying before dividing keeps the percentage in whole numbers: for a row 20 high, 90
        // gives 18 above the bottom and -90 gives 18 below it.
        PelPoint point{place.left + c.beside,
                       place.bottom + (place.top - place.bottom) * c.part / 100};
        // WM_DRAGOVER takes desktop coordinates, while place() answers in those of the container.
        point = onDesktop(container, point);
        CHECK_EQUAL(send(container, WM_DRAGOVER, 99,
                         halves(static_cast<uint32_t>(point.x), static_cast<uint32_t>(point.y))),
                    1);
        CHECK_EQUAL(heard, c.heard);
        // The code has three digits, so the rest is the name: "101first" leaves "first".
        const std::string record = heard.substr(3);
        // Only a drop on a record marks that record as the target; for a place between two, none
        // may carry the emphasis.
        CHECK_EQUAL(container.with(RECORD_TARGET), heard.starts_with("103") ? record : "");
        heard.clear();
        // The drop brings no position, so the container must remember the place from the last
        // WM_DRAGOVER. After "101a" the owner hears "104a", and the mark is gone.
        send(container, WM_DROP, 99);
        CHECK_EQUAL(heard, "104" + record);
        CHECK_EQUAL(container.with(RECORD_TARGET), "");
    }
}

// The same pixel is read while the owner refuses, accepts and refuses again. Comparing it with
// itself avoids fixing a colour, and the third reading shows that the mark is taken away again.
TEST("a frame around a record or a line between two shows where a drop is possible")
{
    const struct
    {
        const char* label;
        uint32_t where;
        bool isSelected;
    } cases[] = {{"on a record", 0, false},
                 {"on the selected one", 0, true},
                 {"between two", VIEW_ORDEREDTARGET, false},
                 {"beside the selected one", VIEW_ORDEREDTARGET, true}};
    for (const auto& c : cases) {
        const check::Case label(c.label);
        ControlOwner owner;
        TestContainer container(owner, VIEW_NAME | c.where);
        container.add("ab");
        if (c.isSelected)
            container.emphasize('a', RECORD_SELECTED);
        const PelRect row = container.place('a');
        const int32_t edge = c.isSelected; // what shows on the selected one is inside its colour
        // For a row from 80 to 100, a frame is looked for at its left edge at height 90, and a
        // line at 80, or at 81 if the record is selected.
        const int32_t y = c.where ? row.bottom + edge : (row.bottom + row.top) / 2;
        const PelPoint mark = onDesktop(container, {row.left + edge, y});
        const auto seenAfter = [&](MessageWord allowed) {
            owner.handler = [&](uint32_t message, MessageWord, MessageWord) {
                return message == WM_CONTROL && allowed;
            };
            send(container, WM_DRAGOVER, 99,
                 halves(static_cast<uint32_t>(mark.x), static_cast<uint32_t>(mark.y)));
            CHECK(testRun());
            return testPixel(mark.x, mark.y);
        };
        // The order counts: the first reading has to come before any mark was drawn. Declarators
        // are initialized from left to right, so refused is read first.
        const int32_t refused = seenAfter(false), taken = seenAfter(true);
        CHECK(refused != taken);
        CHECK_EQUAL(seenAfter(false), refused);
    }
}

TEST("a drag that begins on a record is the owner's")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_ICON);
    container.add("ab");
    RecordDragged dragged{};
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message != WM_CONTROL || highHalf(p1) != CNN_INITDRAG)
            return false;
        // The structure is copied, since it is looked at only after send() has returned.
        dragged = *reinterpret_cast<const RecordDragged*>(p2);
        return true;
    };
    const PelRect icon = container.place('b', PART_ICON);
    CHECK_EQUAL(
        send(container, WM_BEGINDRAG,
             halves(static_cast<uint32_t>(icon.left + 7), static_cast<uint32_t>(icon.bottom + 9))),
        1);
    CHECK_EQUAL(dragged.record, container['b']);
    // The offset runs from the pointer to the icon's corner: left - (left + 7) is -7.
    CHECK_EQUAL(dragged.offset.x, -7);
    CHECK_EQUAL(dragged.offset.y, -9);

    // What is held far from a row's icon would be dropped out of sight.
    container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text), 200);
    container.setView(VIEW_DETAILS);
    const PelRect row = container.place('b');
    send(container, WM_BEGINDRAG, halves(180, static_cast<uint32_t>(row.bottom + 9)));
    // The pointer is far to the right at 180, but the offset is limited to one row height: -20 for
    // a row 20 high. The vertical offset needs no limit.
    CHECK_EQUAL(dragged.offset.x, row.bottom - row.top);
    CHECK_EQUAL(dragged.offset.y, -9);
}

// Every request to draw an item takes away the last column, so the list shrinks in the midst of
// the container's own painting. It must not go on with a column that has been freed.
TEST("columns may go while the owner draws them")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS | VIEW_HEADINGS | VIEW_OWNERDRAW);
    container.add("ab");
    for (int count = 0; count < 3; ++count)
        container.addField("Name", FIELD_TEXT | FIELD_SEPARATOR, offsetof(RecordCore, text), 30);
    owner.handler = [&](uint32_t message, MessageWord, MessageWord) {
        if (message != WM_DRAWITEM || container.fields.empty())
            return false;
        // The message wants an array of column pointers, so the address of the last entry serves
        // as an array of one. The entry may only be popped afterwards.
        send(allocator(), CM_FREEDETAILFIELDINFO, address(&container.fields.back()), 1);
        container.fields.pop_back();
        // Declining makes the container go on drawing by itself, right after the column has gone.
        return false;
    };
    WinInvalidateRect(container, nullptr, true);
    CHECK(testRun());
    CHECK_EQUAL(send(container, CM_QUERYDETAILFIELDINFO, 0, ORDER_FIRST), 0);
}

// The handler throws at one notification per round, and the exception passes through send() to the
// test. Afterwards the container must have no edit field left over, keep its selection and still
// obey the keyboard.
TEST("a container goes on after an exception of its owner")
{
    for (const uint16_t moment : {CNN_EMPHASIS, CNN_BEGINEDIT, CNN_REALLOC, CNN_ENDEDIT}) {
        ControlOwner owner;
        TestContainer container(owner, VIEW_NAME);
        container.add("abc");
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) -> bool {
            if (message == WM_CONTROL && highHalf(p1) == moment)
                throw 1;
            return false;
        };
        int caught = 0;
        // Each message is caught separately, so the later ones are still sent after an earlier one
        // has thrown.
        const auto attempt = [&](uint32_t message, MessageWord p1, MessageWord p2) {
            try {
                send(container, message, p1, p2);
            } catch (int) {
                ++caught;
            }
        };
        const EditData data{.record = container['b'], .part = 7};
        attempt(CM_SETRECORDEMPHASIS, address(container['b']), halves(1, RECORD_SELECTED));
        attempt(CM_OPENEDIT, address(&data), 0);
        attempt(CM_CLOSEEDIT, 0, 0);
        // Over all three messages the chosen notification may come only once, so a container that
        // repeated it after the exception would fail here.
        CHECK_EQUAL(caught, 1);
        owner.handler = nullptr;
        CHECK(testRun());
        CHECK_EQUAL(WinWindowFromID(container, CID_EDIT), 0);
        // This also holds when the emphasis notification threw: the selection stays made although
        // its announcement failed.
        CHECK_EQUAL(container.with(RECORD_SELECTED), "b");
        WinSetFocus(WINDOW_DESKTOP, container);
        stroke("Down");
        CHECK_EQUAL(container.with(RECORD_SELECTED), "c");
    }
}

TEST("no key is about a record that is hidden")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("ab");
    WinSetFocus(WINDOW_DESKTOP, container);
    container.emphasize('a', RECORD_CURSORED);
    std::string about;
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        // For other messages the code is 0, so that their first parameter is not mistaken for a
        // notification.
        const uint16_t code = message == WM_CONTROL ? highHalf(p1) : 0;
        if (code == CNN_ENTER)
            about += "entered ";
        if (code == CNN_MENU || code == CNN_HELP)
            about += p2 ? container.nameOf(p2) + " " : "none ";
        return code == CNN_MENU || code == CNN_HELP;
    };
    const auto pressAll = [&] {
        about.clear();
        stroke("Return");
        send(container, WM_CONTEXTMENU, 0, halves(0, 1));
        send(container, WM_HELP);
        return about;
    };
    CHECK_EQUAL(pressAll(), "entered a a ");
    // The plus turns the lambda into a plain function pointer, which can be passed in a message
    // parameter; this works only without captures.
    const auto nothing = +[](RecordCore*, void*) { return false; };
    CHECK(send(container, CM_FILTER, address(nothing)));
    // With the cursored record filtered out, Return reports nothing at all. The menu and help are
    // still asked for, but with a null record, as they may concern the container as a whole.
    CHECK_EQUAL(pressAll(), "none none ");
}
