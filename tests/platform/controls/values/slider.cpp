/*
 * Sets up sliders of a known size, moves their arm by messages, pointer and keys, and compares
 * tick, offset and reports with numbers worked out from that size. Offsets count pels from the
 * home end, while at() turns one from the left end into a point to click. In the log, code 2 comes
 * while the user holds or drags the arm and code 1 when a change is done. Tests that care about
 * the reports of one step empty the log just before it. Owner drawing and windows destroyed from
 * within their own reports come last.
 */
#include "platform/controls/slider.h"
#include "tests/platform/controls/testcontrol.h"

// The arm is 16 wide; the shaft 200 long, 4 from both ends.
constexpr PelRect PLACE{20, 20, 228, 60};
// Eleven ticks leave ten gaps, 18.4 pels each on a travel of 184; the five of the second scale are
// 46 apart.
constexpr SliderData ELEVEN{.scale1Ticks = 11, .scale2Ticks = 5};
// The window is 208 wide; less 4 at both ends and the arm's 16, that leaves 184 for the arm to
// move.
constexpr int32_t TRAVEL = 184;

static MessageWord info(WindowHandle slider, uint32_t attribute)
{
    return send(slider, SLM_QUERYSLIDERINFO, attribute);
}

static std::string arm(WindowHandle slider)
{
    // Both answers carry the place in their low half; the high half of the offset's answer is the
    // whole travel.
    return std::to_string(lowHalf(info(slider, SLIDER_ARMTICK))) + "@" +
           std::to_string(lowHalf(info(slider, SLIDER_ARMOFFSET)));
}

// The point where the arm's middle is at an offset from the left or lower end.
static PelPoint at(int32_t offset) { return {12 + offset, 20}; }

TEST("the arm is moved by ticks or pels, and each real change is reported")
{
    ControlOwner owner;
    TestControl slider(owner, CLASS_SLIDER, "", SLS_READONLY, PLACE, 7, &ELEVEN);
    CHECK_EQUAL(highHalf(info(slider, SLIDER_ARMOFFSET)), TRAVEL);
    CHECK(send(slider, SLM_SETSLIDERINFO, SLIDER_ARMTICK, 5));
    CHECK_EQUAL(arm(slider), "5@92");
    CHECK(send(slider, SLM_SETSLIDERINFO, SLIDER_ARMTICK, 5));
    // Ticks count from 0, so 10 is the last of eleven.
    CHECK(!send(slider, SLM_SETSLIDERINFO, SLIDER_ARMTICK, 11));
    CHECK(!send(slider, SLM_SETSLIDERINFO, 99, 1));
    CHECK(send(slider, SLM_SETSLIDERINFO, SLIDER_ARMOFFSET, 20));
    // The arm stays at pel 20 and is not drawn to a tick; 1 is just the nearest one, at 18.4.
    CHECK_EQUAL(arm(slider), "1@20");
    // Three calls succeeded, but the second tick 5 changed nothing and gave no report.
    CHECK_EQUAL(ControlLog::taken(), "control7:1 control7:1");
    clickOn(slider, at(100)); // the user can't
    CHECK_EQUAL(arm(slider), "1@20");
}

TEST("an arm that was set before there is a size is placed later and stays on its tick")
{
    ControlOwner owner;
    TestControl slider(owner, CLASS_SLIDER, "", 0, {}, 7, &ELEVEN);
    CHECK(send(slider, SLM_SETSLIDERINFO, SLIDER_ARMTICK, 10));
    // The tick is what is kept, and the offset follows from it: tick 10 is at 208 - 24 = 184, and
    // at 108 - 24 = 84 after the next change of size.
    WinSetWindowPos(slider, 0, 0, 0, 208, 40, POS_SIZE);
    CHECK_EQUAL(arm(slider), "10@184");
    WinSetWindowPos(slider, 0, 0, 0, 108, 40, POS_SIZE);
    CHECK_EQUAL(arm(slider), "10@84");
    for (MessageWord tick = 0; tick < 11; ++tick) {
        const MessageWord place = send(slider, SLM_QUERYTICKPOS, tick);
        // Zero is the answer for a tick that doesn't exist, so no real tick may have a zero in
        // either half.
        CHECK(lowHalf(place) && highHalf(place));
    }
    CHECK_EQUAL(send(slider, SLM_QUERYTICKPOS, 11), 0);
}

TEST("what the user has set stays at its place on the scale when the slider grows or shrinks")
{
    ControlOwner owner;
    TestControl slider(owner, CLASS_SLIDER, "", 0, PLACE, 7, &ELEVEN);
    const MessageWord detent = send(slider, SLM_ADDDETENT, 92);
    clickOn(slider, at(138)); // three quarters
    // The click's own reports are dropped, so the check after the loop shows that a change of size
    // gives none.
    ControlLog::taken();
    for (const int32_t width : {60, 392}) {
        WinSetWindowPos(slider, 0, 0, 0, width, 40, POS_SIZE);
        // Width 60 leaves a travel of 36, with the arm at 27 and the detent at 18; width 392
        // leaves 368, with 276 and 184.
        const int32_t travel = width - 24;
        CHECK_EQUAL(lowHalf(info(slider, SLIDER_ARMOFFSET)), travel * 3 / 4);
        CHECK_EQUAL(send(slider, SLM_QUERYDETENTPOS, detent), travel / 2);
    }
    CHECK_EQUAL(ControlLog::taken(), "");

    // Ticks at fixed distances stay where they are, and so does the arm.
    constexpr SliderData fixed{.scale1Ticks = 11, .scale1Spacing = 10};
    TestControl ruler(owner, CLASS_SLIDER, "", 0, PLACE, 8, &fixed);
    CHECK(send(ruler, SLM_SETSLIDERINFO, SLIDER_ARMOFFSET, 50));
    WinSetWindowPos(ruler, 0, 0, 0, 392, 40, POS_SIZE);
    // Tick 5 at a spacing of 10 is pel 50, whatever the width.
    CHECK_EQUAL(arm(ruler), "5@50");
}

TEST("a drag reports its way and its end; home may be at either end")
{
    // All four drags end at 50 pels from the left. That is nearest to tick 3 at 55.2; from the
    // right end it is 184 - 50 = 134, nearest to tick 7; snapping moves the arm to 55; on the
    // second scale tick 1 at 46 is nearest.
    const struct
    {
        uint32_t style;
        const char* arm;
    } cases[] = {{0, "3@50"},
                 {SLS_HOMETOP, "7@134"},
                 {SLS_SNAPTOINCREMENT, "3@55"},
                 {SLS_PRIMARYSCALE2, "1@50"}};
    for (const auto& c : cases) {
        ControlOwner owner;
        TestControl slider(owner, CLASS_SLIDER, "", c.style, PLACE, 7, &ELEVEN);
        pointTo(slider, at(100));
        button(true);
        // The press has already moved the arm to 100, and its reports don't belong to the drag.
        ControlLog::taken();
        pointTo(slider, at(50));
        // Far above the window but at the same offset: the drag goes on outside, and a move that
        // changes nothing adds no report.
        pointTo(slider, {62, 200});
        button(false);
        CHECK_EQUAL(arm(slider), c.arm);
        CHECK_EQUAL(ControlLog::taken(), "control7:2 control7:1");
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    }
}

TEST("whoever moves the arm hears at once that the user holds it")
{
    for (const uint32_t style : {0u, uint32_t{SLS_SNAPTOINCREMENT}}) {
        ControlOwner owner;
        TestControl slider(owner, CLASS_SLIDER, "", style, PLACE, 7, &ELEVEN);
        WinSetFocus(WINDOW_DESKTOP, slider);
        send(slider, SLM_SETSLIDERINFO, SLIDER_ARMTICK, 3);
        // The press hits the middle of the arm where it already stands, so nothing moves. The
        // report has to come from the press alone.
        pointTo(slider, at(lowHalf(info(slider, SLIDER_ARMOFFSET))));
        ControlLog::taken();
        button(true);
        CHECK_EQUAL(ControlLog::taken(), "control7:2");
        button(false);
    }
}

TEST("the arm stays where the user lets it go, also when the program has moved it meanwhile")
{
    ControlOwner owner;
    TestControl slider(owner, CLASS_SLIDER, "", 0, PLACE, 7, &ELEVEN);
    pointTo(slider, at(100));
    button(true);
    pointTo(slider, at(50));
    send(slider, SLM_SETSLIDERINFO, SLIDER_ARMTICK, 9);
    // The pointer is still at 50, and the release goes by it, not by tick 9 that the program has
    // set.
    button(false);
    CHECK_EQUAL(arm(slider), "3@50");
}

TEST("the arm lights up under the pointer where the user can move it")
{
    for (const uint32_t style : {uint32_t{0}, uint32_t{SLS_READONLY}, uint32_t{WS_DISABLED}}) {
        ControlOwner owner;
        TestControl slider(owner, CLASS_SLIDER, "", style, PLACE);
        // The pointer rests on the shaft first, so that the pel is read from an arm that isn't
        // lit.
        pointTo(slider, at(100));
        const int32_t before = pixelOf(slider, at(0));
        pointTo(slider, at(0));
        CHECK_EQUAL(pixelOf(slider, at(0)) != before, style == 0);
    }
}

TEST("keys and buttons lead from tick to tick")
{
    ControlOwner owner;
    TestControl slider(owner, CLASS_SLIDER, "", SLS_BUTTONSTOP, PLACE, 7, &ELEVEN);
    WinSetFocus(WINDOW_DESKTOP, slider);
    for (const char* key : {"Right", "Up", "Right", "Left"})
        stroke(key);
    // One, two, three and back to two: Up leads the same way as Right.
    CHECK_EQUAL(lowHalf(info(slider, SLIDER_ARMTICK)), 2);
    stroke("End");
    CHECK_EQUAL(lowHalf(info(slider, SLIDER_ARMTICK)), 10);
    clickOn(slider, {176, 20}); // the button back home
    CHECK_EQUAL(lowHalf(info(slider, SLIDER_ARMTICK)), 9);
    stroke("Home");
    clickOn(slider, {196, 20});
    CHECK_EQUAL(lowHalf(info(slider, SLIDER_ARMTICK)), 1);
    clickOn(slider, {196, 3}); // just below the button
    CHECK_EQUAL(lowHalf(info(slider, SLIDER_ARMTICK)), 1);

    // With 368 ticks on 184 pels neighbours share a pel. Three keys reach tick 3 at offset 1,
    // which works only if the tick is kept by itself and not worked out from the offset.
    constexpr SliderData moreTicksThanPels{.scale1Ticks = 2 * TRAVEL};
    TestControl fine(owner, CLASS_SLIDER, "", 0, PLACE, 8, &moreTicksThanPels);
    WinSetFocus(WINDOW_DESKTOP, fine);
    for (const char* key : {"Right", "Right", "Right"})
        stroke(key);
    CHECK_EQUAL(arm(fine), "3@1");
}

TEST("a held button pauses while the pointer is not on it")
{
    ControlOwner owner;
    TestControl slider(owner, CLASS_SLIDER, "", SLS_BUTTONSTOP, PLACE, 7, &ELEVEN);
    const struct
    {
        PelPoint pointer;
        int32_t tick;
    } steps[] = {{{196, 20}, 2}, {{196, 100}, 2}, {{196, 20}, 3}};
    pointTo(slider, steps[0].pointer);
    // The press leads to tick 1, and each timer message on the button one further; above the
    // window it changes nothing.
    button(true);
    for (const auto& [pointer, tick] : steps) {
        pointTo(slider, pointer);
        send(slider, WM_TIMER, 1);
        CHECK_EQUAL(lowHalf(info(slider, SLIDER_ARMTICK)), tick);
    }
    button(false);
}

TEST("ticks have lengths and texts, and detents places")
{
    ControlOwner owner;
    TestControl slider(owner, CLASS_SLIDER, "", 0, PLACE, 7, &ELEVEN);
    // 0xFFFF in the low half means all ticks. Tick 3 then gets a size of its own, and tick 4 keeps
    // the common one.
    CHECK(send(slider, SLM_SETTICKSIZE, halves(0xFFFF, 4)));
    CHECK(send(slider, SLM_SETTICKSIZE, halves(3, 9)));
    CHECK_EQUAL(send(slider, SLM_QUERYTICKSIZE, 3), 9);
    CHECK_EQUAL(send(slider, SLM_QUERYTICKSIZE, 4), 4);
    // The answer for a tick beyond the last, as 0 would be a possible size.
    CHECK_EQUAL(send(slider, SLM_QUERYTICKSIZE, 11), 0xFFFF);
    CHECK(!send(slider, SLM_SETTICKSIZE, halves(11, 9)));
    CHECK(send(slider, SLM_SETSCALETEXT, 3, address("three")));
    char text[4];
    CHECK_EQUAL(send(slider, SLM_QUERYSCALETEXT, 3), 5);
    // The answer is the full length, 5, even when the buffer has room for just three letters and
    // the final zero.
    CHECK_EQUAL(send(slider, SLM_QUERYSCALETEXT, halves(3, sizeof text), address(text)), 5);
    CHECK_EQUAL(text, "thr");
    CHECK_EQUAL(send(slider, SLM_QUERYSCALETEXT, 4), 0);
    // A tick without a text answers 0 and one that doesn't exist -1, so the two can be told apart.
    CHECK_EQUAL(send(slider, SLM_QUERYSCALETEXT, 11), signedWord(-1));

    const MessageWord detent = send(slider, SLM_ADDDETENT, 70);
    CHECK(detent && send(slider, SLM_ADDDETENT, 90) != detent);
    CHECK_EQUAL(send(slider, SLM_QUERYDETENTPOS, detent), 70);
    // Two pels beside the detent is near enough for the arm to be drawn to it.
    clickOn(slider, at(72));
    CHECK_EQUAL(lowHalf(info(slider, SLIDER_ARMOFFSET)), 70);
    // Between two ticks, too.
    WinSetWindowULong(slider, QWL_STYLE, WS_VISIBLE | SLS_SNAPTOINCREMENT);
    // The arm is at 70 and would be under the next click, so it is sent away first. Then 72 lies
    // between the detent and tick 4 at 73.6, and the detent wins.
    clickOn(slider, at(130));
    clickOn(slider, at(72));
    CHECK_EQUAL(lowHalf(info(slider, SLIDER_ARMOFFSET)), 70);

    clickOn(slider, at(130)); // the arm hides what lies below it
    // All pels of the column through the detent, from bottom to top, so the test needn't know
    // where in it the mark is drawn.
    const auto mark = [&] {
        std::string pels;
        for (int32_t y = 0; y < PLACE.top - PLACE.bottom; ++y)
            pels += std::to_string(pixelOf(slider, {at(70).x, y})) + " ";
        return pels;
    };
    const std::string marked = mark();
    CHECK(send(slider, SLM_REMOVEDETENT, detent));
    CHECK(testRun() && mark() != marked);
    CHECK(!send(slider, SLM_REMOVEDETENT, detent));
    // A removed detent answers -1, because 0 is a real offset.
    CHECK_EQUAL(send(slider, SLM_QUERYDETENTPOS, detent), signedWord(-1));
}

TEST("control data and measures are read back as they were set")
{
    ControlOwner owner;
    TestControl slider(owner, CLASS_SLIDER, "", SLS_VERTICAL, {20, 20, 60, 220}, 7, &ELEVEN);
    SliderData data{};
    WindowParams params{.status = PARAMS_CONTROLDATA | PARAMS_CONTROLDATASIZE,
                        .controlDataSize = sizeof data,
                        .controlData = &data};
    CHECK(send(slider, WM_QUERYWINDOWPARAMS, address(&params)));
    CHECK(data.size == 12 && data.scale1Ticks == 11 && data.scale2Ticks == 5);
    for (auto [attribute, value] :
         {std::pair{SLIDER_ARMSIZE, halves(10, 20)}, {SLIDER_SHAFTPOSITION, halves(15, 30)}}) {
        CHECK(send(slider, SLM_SETSLIDERINFO, attribute, value));
        CHECK_EQUAL(info(slider, attribute), value);
    }
    CHECK(send(slider, SLM_SETSLIDERINFO, SLIDER_SHAFTSIZE, 8));
    // The size is set as a plain number but read back from the high half.
    CHECK_EQUAL(highHalf(info(slider, SLIDER_SHAFTSIZE)), 8);
}

TEST("the owner may draw the parts, and the slider may go in its reports")
{
    ControlOwner owner;
    std::string parts;
    PelRect ribbon{}, arm{};
    owner.handler = [&](uint32_t message, MessageWord, MessageWord p2) {
        if (message != WM_DRAWITEM)
            return false;
        const auto& record = *reinterpret_cast<const OwnerItem*>(p2);
        parts += std::to_string(record.item);
        if (record.item == SDA_RIBBONSTRIP)
            ribbon = record.rectangle;
        if (record.item == SDA_SLIDERARM)
            arm = record.rectangle;
        // True says that the owner has drawn the part. It claims just the shaft and leaves the
        // other parts to the slider.
        return record.item == SDA_SLIDERSHAFT;
    };
    {
        TestControl drawn(owner, CLASS_SLIDER, "", SLS_OWNERDRAW | SLS_RIBBONSTRIP, PLACE);
        // The numbers of the parts in the order in which the owner is asked for them, each once.
        CHECK_EQUAL(parts, "3214");
        CHECK_EQUAL(ribbon.right, (arm.left + arm.right) / 2); // as far as the arm has come
    }
    { // a progress bar, which has no arm otherwise
        const uint32_t style = SLS_OWNERDRAW | SLS_RIBBONSTRIP | SLS_READONLY;
        TestControl bar(owner, CLASS_SLIDER, "", style, PLACE);
        // Without an arm to drag, the offset runs over all 200 pels of the shaft. The arm's
        // rectangle is centred on it but kept inside the shaft: 4 + 100 - 8 = 96, while 0 gives 4
        // instead of -4 and 200 gives 188 instead of 196.
        for (const auto& [offset, left] : {std::pair{0, 4}, {100, 96}, {200, 188}}) {
            check::Case name(offset);
            send(bar, SLM_SETSLIDERINFO, SLIDER_ARMOFFSET, offset);
            CHECK(testRun());
            CHECK_EQUAL(arm.left, left);
            CHECK_EQUAL(arm.right, left + 16);
        }
    }
    for (uint32_t moment : {WM_DRAWITEM, WM_CONTROL}) {
        TestControl slider(owner, CLASS_SLIDER, "", SLS_OWNERDRAW, PLACE);
        owner.handler = [&](uint32_t message, MessageWord, MessageWord) {
            // Once the window is destroyed the answer is false, "not handled", so the slider goes
            // on with its own work after the call and must notice that it is gone.
            return message == moment && !WinDestroyWindow(slider);
        };
        clickOn(slider, at(50));
        CHECK(!WinIsWindow(0, slider));
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    }
}
