/*
 * Checks the state that a presentation space holds: its defaults, its colour tables, the
 * attributes that setters accept or refuse, and its use without a bitmap or from several threads.
 * The first test opens its spaces by hand to see them untouched, the others draw through a sheet.
 * Failures are checked by return value, and after a refused call the old value must still be
 * there.
 */
#include "platform/graphics/spaces.h"
#include "check.h"
#include "tests/platform/graphics/sheet.h"
#include <initializer_list>
#include <thread>
#include <vector>

TEST("a fresh space has the default state, also in the place of one that was changed")
{
    // Many rounds let later spaces take the place of earlier ones, so that a change left over from
    // the second half of a round would show up in the first half of another.
    for (int32_t round = 0; round < 300; ++round) {
        const DeviceHandle device = DevOpenDC(1, DEVICE_MEMORY, "*", 0, nullptr, 0);
        const PelSize page{};
        const SpaceHandle space = GpiCreatePS(1, device, &page, UNITS_PELS);
        CHECK_EQUAL(GpiQueryColor(space), COLOR_DEFAULT);
        CHECK_EQUAL(GpiQueryMix(space), MIX_DEFAULT);
        CHECK_EQUAL(GpiQueryLogColorTable(space, COLOR_QUERY_TABLE, 0, 0, nullptr), 0);
        CHECK_EQUAL(GpiQueryDrawControl(space, DRAW_DISPLAY), 1);
        CHECK_EQUAL(GpiQueryNumberSetIds(space), 0);
        CHECK_EQUAL(GpiQueryClipRegion(space), 0);
        CHECK_EQUAL(GpiQueryLineWidthGeom(space), 1);
        CHECK_EQUAL(GpiQueryPS(space, nullptr), UNITS_PELS);

        GpiSetColor(space, COLOR_WHITE);
        GpiSetMix(space, MIX_XOR);
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        GpiSetDrawControl(space, DRAW_DISPLAY, 0);
        GpiSetLineWidthGeom(space, 9);
        FontAttributes font{};
        // The record length has to be set, or GpiCreateLogFont refuses the attributes.
        font.usRecordLength = sizeof font;
        GpiCreateLogFont(space, nullptr, 3, &font);
        GpiSetClipRegion(space, GpiCreateRegion(space, 0, nullptr), nullptr);
        CHECK(GpiDestroyPS(space));
        // The handle is dead after the first call, so destroying it again must report failure.
        CHECK(!GpiDestroyPS(space));
        CHECK_EQUAL(DevCloseDC(device), 0);
    }
}

TEST("the sixteen indices have their colours, others are their own index everywhere")
{
    constexpr int32_t table[] = {0xFFFFFF, 0x0000FF, 0xFF0000, 0xFF00FF, 0x00FF00, 0x00FFFF,
                                 0xFFFF00, 0x000000, 0x838383, 0x0000AA, 0x800000, 0xAA00AA,
                                 0x009200, 0x0092AA, 0x808000, 0xCCCCCC};
    Sheet rgb;
    const PelSize page{};
    Sheet indexed;
    // Without SPACE_KEEP_ATTRIBUTES this resets the space and drops the RGB table that the sheet's
    // constructor made. That is how this sheet comes to work with indices.
    GpiSetPS(indexed, &page, UNITS_PELS);
    CHECK_EQUAL(GpiQueryLogColorTable(indexed, COLOR_QUERY_TABLE, 0, 0, nullptr), 0);
    CHECK_EQUAL(GpiQueryLogColorTable(rgb, COLOR_QUERY_TABLE, 0, 0, nullptr), COLOR_TABLE_IS_RGB);
    for (int32_t i = 0; i < 16; ++i) {
        CHECK_EQUAL(GpiQueryRGBColor(indexed, 0, i), table[i]);
        CHECK_EQUAL(GpiQueryColorIndex(indexed, 0, table[i]), i);
    }

    constexpr int32_t shade = 0xD3D7DD;
    const int32_t index = GpiQueryColorIndex(indexed, 0, shade);
    // A colour outside the table gets an index beyond the sixteen, and both kinds of sheet below
    // must accept it as a colour to draw with.
    CHECK(index >= 16);
    for (Sheet* sheet : {&rgb, &indexed}) {
        CHECK(GpiSetColor(*sheet, index));
        sheet->moveTo(1, 1);
        sheet->lineTo(1, 1);
        // The pel is read in the sheet's own terms and turned into RGB by the same sheet, so one
        // check serves both kinds.
        CHECK_EQUAL(GpiQueryRGBColor(*sheet, 0, sheet->pel(1, 1)), shade);
        CHECK_EQUAL(GpiQueryRGBColor(*sheet, 0, COLOR_WHITE), 0xFFFFFF);
        CHECK_EQUAL(GpiQueryRGBColor(*sheet, 0, COLOR_BLACK), 0);
        CHECK_EQUAL(GpiQueryRGBColor(*sheet, 0, -77), -1);
        CHECK(!GpiSetColor(*sheet, COLOR_ERROR));
    }
    // An RGB sheet takes the index as a colour value, so reading the shade here shows that the
    // index stands for the same colour there too.
    CHECK_EQUAL(rgb.pel(1, 1), shade);
    CHECK(!GpiSetColor(indexed, 16));
}

TEST("setters keep what they take and refuse what no table holds")
{
    struct Row
    {
        const char* name;
        bool (*set)(SpaceHandle, int32_t);
        int32_t (*query)(SpaceHandle);
        int32_t good, bad;
    };
    Sheet sheet;
    for (const Row& row :
         {Row{"mix", GpiSetMix, GpiQueryMix, MIX_ONE, 18},
          {"back mix", GpiSetBackMix, GpiQueryBackMix, MIX_LEAVE_ALONE, 6},
          {"line type", GpiSetLineType, GpiQueryLineType, LINE_ALTERNATE, 10},
          {"line width", GpiSetLineWidthGeom, GpiQueryLineWidthGeom, 12, -1},
          {"line end", GpiSetLineEnd, GpiQueryLineEnd, END_ROUND, 4},
          {"line join", GpiSetLineJoin, GpiQueryLineJoin, JOIN_MITRE, 4},
          {"pattern", GpiSetPattern, GpiQueryPattern, PATTERN_DIAGONAL_HATCH, 20}}) {
        check::Case label(row.name);
        // The good value goes first and the bad one second, so that the query also shows that a
        // refused call changes nothing.
        CHECK(row.set(sheet, row.good));
        CHECK(!row.set(sheet, row.bad));
        CHECK_EQUAL(row.query(sheet), row.good);
        CHECK(!row.set(0, row.good));
        CHECK(!row.set(0xDEADBEEF, row.good));
        CHECK_EQUAL(row.query(0), -1);
    }
    // The colour queries report a bad handle with COLOR_ERROR, where the queries in the table
    // return -1.
    CHECK_EQUAL(GpiQueryColor(0), COLOR_ERROR);
    CHECK_EQUAL(GpiQueryBackColor(77), COLOR_ERROR);
}

TEST("drawing without a bitmap succeeds and goes nowhere, measuring works")
{
    Sheet sheet;
    GpiSetBitmap(sheet, 0);
    sheet.moveTo(3, 3);
    CHECK_EQUAL(sheet.lineTo(9, 9), DRAW_OK);
    CHECK_EQUAL(sheet.box(SHAPE_FILL, 30, 30), DRAW_OK);
    CHECK_EQUAL(sheet.pel(3, 3), -1);
    PelPoint box[5];
    CHECK(GpiQueryTextBox(sheet, 4, "Text", 5, box));
    CHECK(box[2].x > 10);
    // The boundary is gathered from here on, so the earlier line and box don't count. It must grow
    // although there is no bitmap to draw on.
    GpiSetDrawControl(sheet, DRAW_BOUNDARY, 1);
    sheet.moveTo(3, 3);
    sheet.lineTo(9, 7);
    PelRect bounds;
    CHECK(GpiQueryBoundaryData(sheet, &bounds));
    // The boundary includes its last pels: a line from (3, 3) to (9, 7) gives right 9 and top 7,
    // not 10 and 8.
    CHECK(bounds.left == 3 && bounds.right == 9 && bounds.bottom == 3 && bounds.top == 7);
}

TEST("threads draw, measure and build regions side by side")
{
    std::vector<std::thread> threads;
    for (int32_t number = 0; number < 4; ++number)
        threads.emplace_back([number] {
            for (int32_t round = 0; round < 200; ++round) {
                Sheet sheet(32, 32);
                // Rounds stay below 1000, so no two rounds of any threads share a colour: thread 2
                // in round 5 draws with 2005. A pel from another thread's state would be noticed.
                const int32_t color = number * 1000 + round;
                const PelRect area = {0, 0, 16, 16};
                const RegionHandle region = GpiCreateRegion(sheet, 1, &area);
                GpiSetColor(sheet, color);
                CHECK(GpiPaintRegion(sheet, region));
                CHECK(GpiDestroyRegion(sheet, region));
                CHECK_EQUAL(sheet.pel(15, 15), color);
                PelPoint box[5];
                // The first letter runs from '!' to 'z' as the rounds go on, so that the threads
                // keep asking for different letters.
                const char letters[] = {static_cast<char>('!' + round % 90), 'a'};
                CHECK(GpiQueryTextBox(sheet, 2, letters, 5, box));
                const PelPoint at = {0, 20};
                CHECK(GpiCharStringAt(sheet, &at, 2, letters));
            }
        });
    // Each thread must be joined before the vector goes, since destroying a thread that can still
    // be joined ends the program.
    for (std::thread& thread : threads)
        thread.join();
}
