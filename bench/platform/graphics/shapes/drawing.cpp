// Drawing into a picture in memory against cairo's image surfaces, without smoothing on both sides.
#include "bench/race.h"
#include "platform/window/window.h"
#include "tests/platform/graphics/sheet.h"
#include <cairo.h>
#include <cmath>
#include <cstring>
#include <numbers>
#include <vector>

// Times the Gpi drawing calls against cairo, one kind of shape at a time. Each function sets up a
// Sheet for our side and a CairoSheet for cairo's, then hands race two loops that draw the same
// count of shapes at the same places. What is the same for the whole loop, such as colour, font
// options or corner offsets, is prepared before race, so that its cost stays out of the figures.
// main prints the column heads first and then one line for each case.
static constexpr int side = 800;
// The same colour as cairo gets in CairoSheet, there as fractions: 0x20 / 0x100 = 0.125, 0x40 /
// 0x100 = 0.25, 0x80 / 0x100 = 0.5. Change both together.
static constexpr int32_t color = 0x204080;

// Owns a surface and the context that draws on it. A copy would release both handles a second
// time, so it stays a local that the loops capture by reference.
struct CairoSheet
{
    CairoSheet()
    {
        cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
        // Source puts the colour in place of what is there, with no blending against the old pels.
        cairo_set_operator(cairo, CAIRO_OPERATOR_SOURCE);
        cairo_set_source_rgb(cairo, 0.125, 0.25, 0.5);
        cairo_set_line_width(cairo, 1);
    }
    ~CairoSheet()
    {
        cairo_destroy(cairo);
        cairo_surface_destroy(surface);
    }

    // Must stay declared before the context, since members are initialised in this order and
    // cairo_create needs the finished surface.
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, side, side);
    cairo_t* cairo = cairo_create(surface);
};

// Many small steps that land somewhere else each time.
static PelPoint place(int i, int room) { return {i * 37 % room, i * 101 % room}; }

static void rectangles(const char* name, int size)
{
    constexpr int count = 1000;
    Sheet sheet(side, side);
    CairoSheet theirs;
    GpiSetColor(sheet, color);
    race(
        name, count,
        [&] {
            for (int i = 0; i < count; ++i) {
                // Leaving out the size keeps the whole shape on the sheet: for 200 the room is
                // 600, so x is at most 599 and the last pel 798.
                const PelPoint at = place(i, side - size);
                // GpiBox takes the opposite corner and cairo a width. From 0, a size of 10 ends at
                // pel 9.
                const PelPoint corner = {at.x + size - 1, at.y + size - 1};
                GpiMove(sheet, &at);
                GpiBox(sheet, SHAPE_FILL, &corner, 0, 0);
            }
        },
        [&] {
            for (int i = 0; i < count; ++i) {
                const PelPoint at = place(i, side - size);
                cairo_rectangle(theirs.cairo, at.x, at.y, size, size);
                cairo_fill(theirs.cairo);
            }
        });
}

static void lines(const char* name, int dx, int dy)
{
    constexpr int count = 1000;
    Sheet sheet(side, side);
    CairoSheet theirs;
    GpiSetColor(sheet, color);
    race(
        name, count,
        [&] {
            for (int i = 0; i < count; ++i) {
                // Starting in the first 400 pels each way leaves room for the longest step of 200:
                // 399 + 200 = 599.
                const PelPoint at = place(i, side / 2), end = {at.x + dx, at.y + dy};
                GpiMove(sheet, &at);
                GpiLine(sheet, &end);
            }
        },
        [&] {
            for (int i = 0; i < count; ++i) {
                const PelPoint at = place(i, side / 2);
                // Whole coordinates lie between pels for cairo. The half moves a line of width 1
                // onto one row: at y = 10 it covers 10 to 11 instead of 9.5 to 10.5.
                cairo_move_to(theirs.cairo, at.x + 0.5, at.y + 0.5);
                cairo_line_to(theirs.cairo, at.x + dx + 0.5, at.y + dy + 0.5);
                cairo_stroke(theirs.cairo);
            }
        });
}

// Each corner lies so many steps around a circle from the one before.
static void polygons(const char* name, int corners, int steps)
{
    // The arrays here and in the loop hold this many points, so corners must not exceed it.
    constexpr int count = 200, mostCorners = 9;
    Sheet sheet(side, side);
    CairoSheet theirs;
    GpiSetColor(sheet, color);
    PelPoint star[mostCorners];
    for (int i = 0; i < corners; ++i) {
        // With 9 corners, 1 step turns by 40 degrees and gives a nonagon; 4 steps turn by 160
        // degrees and give a star whose edges cross.
        const double angle = i * steps * 2 * std::numbers::pi / corners;
        // Offsets run from 0 to 120 in both directions, so the room of side - 130 below keeps the
        // figure on the sheet: 669 + 120 = 789.
        star[i] = {static_cast<int32_t>(60 + 60 * std::cos(angle)),
                   static_cast<int32_t>(60 + 60 * std::sin(angle))};
    }
    race(
        name, count,
        [&] {
            for (int i = 0; i < count; ++i) {
                const PelPoint at = place(i, side - 130);
                PelPoint moved[mostCorners];
                for (int k = 0; k < corners; ++k)
                    moved[k] = {at.x + star[k].x, at.y + star[k].y};
                GpiBeginPath(sheet, 1);
                GpiMove(sheet, moved);
                // The move has already set the first corner, so the line takes the remaining ones.
                GpiPolyLine(sheet, corners - 1, moved + 1);
                GpiEndPath(sheet);
                // Cairo's default rule is winding too. It matters for the star: its middle is
                // wound round four times, which an even-odd rule would leave empty.
                GpiFillPath(sheet, 1, FILL_WINDING);
            }
        },
        [&] {
            for (int i = 0; i < count; ++i) {
                const PelPoint at = place(i, side - 130);
                // No move is needed: cairo_fill clears the path, and without a current point the
                // first cairo_line_to only sets one. The fill closes the figure.
                for (int k = 0; k < corners; ++k)
                    cairo_line_to(theirs.cairo, at.x + star[k].x, at.y + star[k].y);
                cairo_fill(theirs.cairo);
            }
        });
}

static void ellipses()
{
    constexpr int count = 200;
    Sheet sheet(side, side);
    CairoSheet theirs;
    GpiSetColor(sheet, color);
    // Equal axes of 50 and no shear make a circle, which the multiplier of FIXED_ONE in GpiFullArc
    // leaves at its size.
    const ArcParams arc = {50, 50, 0, 0};
    GpiSetArcParams(sheet, &arc);
    race(
        "disc of radius 50", count,
        [&] {
            for (int i = 0; i < count; ++i) {
                // Centres may lie anywhere on the sheet, so some discs hang over the edge and
                // clipping is part of the work. The first, at 0, 0, shows only a quarter.
                const PelPoint at = place(i, side);
                GpiMove(sheet, &at);
                GpiFullArc(sheet, SHAPE_FILL, FIXED_ONE);
            }
        },
        [&] {
            for (int i = 0; i < count; ++i) {
                const PelPoint at = place(i, side);
                cairo_arc(theirs.cairo, at.x, at.y, 50, 0, 2 * std::numbers::pi);
                cairo_fill(theirs.cairo);
            }
        });
}

static void text()
{
    constexpr int count = 200;
    const char* line = "The quick brown fox jumps over the lazy dog, twice a day.";
    const auto length = static_cast<int32_t>(strlen(line));
    Sheet sheet(side, side);
    CairoSheet theirs;
    GpiSetColor(sheet, color);
    cairo_select_font_face(theirs.cairo, "Liberation Sans", CAIRO_FONT_SLANT_NORMAL,
                           CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(theirs.cairo, 13);
    // Takes the place of the source operator from CairoSheet, so the glyphs are composited over
    // the sheet.
    cairo_set_operator(theirs.cairo, CAIRO_OPERATOR_OVER);
    cairo_font_options_t* options = cairo_font_options_create();
    // cairo_set_antialias does not reach text, so smoothing has to be turned off in the font
    // options as well. The context keeps its own copy of them, which is why they can be destroyed
    // before the race.
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_NONE);
    cairo_set_font_options(theirs.cairo, options);
    cairo_font_options_destroy(options);
    race(
        "line of text, 57 letters", count,
        [&] {
            for (int i = 0; i < count; ++i) {
                const PelPoint at = place(i, side / 2);
                GpiCharStringAt(sheet, &at, length, line);
            }
        },
        [&] {
            for (int i = 0; i < count; ++i) {
                const PelPoint at = place(i, side / 2);
                cairo_move_to(theirs.cairo, at.x, at.y);
                cairo_show_text(theirs.cairo, line);
            }
        });
}

static void copies(const char* name, int size)
{
    // Fewer copies of larger pictures: 2500 for a size of 16, 200 for a size of 200. race divides
    // by the same count, so the figures stay per copy.
    const int count = 40000 / size;
    Sheet sheet(side, side), picture(static_cast<uint32_t>(size), static_cast<uint32_t>(size));
    CairoSheet theirs;
    cairo_surface_t* image = cairo_image_surface_create(CAIRO_FORMAT_RGB24, size, size);
    // Takes the bitmap out of its space, because a bitmap still selected into one can't be the
    // source of GpiWCBitBlt.
    GpiSetBitmap(picture, 0);
    race(
        name, count,
        [&] {
            for (int i = 0; i < count; ++i) {
                const PelPoint at = place(i, side - size);
                // The target rectangle includes its last corner and the source rectangle does not.
                // For 16 that is 0 to 15 against 0 to 16, 16 pels in both, so nothing is
                // stretched.
                const PelPoint points[] = {
                    at, {at.x + size - 1, at.y + size - 1}, {0, 0}, {size, size}};
                GpiWCBitBlt(sheet, picture.bitmap, 4, points, ROP_SRCCOPY, SHRINK_IGNORE);
            }
        },
        [&] {
            for (int i = 0; i < count; ++i) {
                const PelPoint at = place(i, side - size);
                // The offset puts the picture's origin on the corner of the rectangle; without it
                // the fill would show another part of the picture or none.
                cairo_set_source_surface(theirs.cairo, image, at.x, at.y);
                cairo_rectangle(theirs.cairo, at.x, at.y, size, size);
                cairo_fill(theirs.cairo);
            }
        });
    // Drops only this function's reference. The context still holds the picture as its source
    // until theirs is destroyed.
    cairo_surface_destroy(image);
}

// A space of the desktop, as colour and font questions take it, against a cairo context.
static void spaces()
{
    CairoSheet theirs;
    raceOften(
        "space opened, asked, closed",
        [] {
            const SpaceHandle space = WinGetPS(WINDOW_DESKTOP);
            keep(GpiQueryRGBColor(space, 0, 7));
            WinReleasePS(space);
        },
        [&] {
            cairo_t* cairo = cairo_create(theirs.surface);
            keep(cairo_get_line_width(cairo));
            cairo_destroy(cairo);
        });
}

int main()
{
    // The heads are 13 wide to stand over race's columns, ten for the number and three for " ns".
    std::printf("%-32s %13s %13s\n", "", "ours", "cairo");
    rectangles("rectangle 10 x 10", 10);
    rectangles("rectangle 200 x 200", 200);
    lines("level line, 200 pels", 200, 0);
    // The name counts the longer direction: 200 rows down for 90 across.
    lines("steep line, 200 pels", 90, 200);
    polygons("triangle", 3, 1);
    polygons("nonagon", 9, 1);
    polygons("nine-pointed star", 9, 4);
    ellipses();
    text();
    copies("bitmap 16 x 16", 16);
    copies("bitmap 200 x 200", 200);
    spaces();
}
