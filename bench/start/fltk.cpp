// The same window made with FLTK.
#include "window.h"
#include <FL/Fl.H>
#include <FL/Fl_Box.H>
#include <FL/Fl_Button.H>
#include <FL/Fl_Menu_Bar.H>
#include <FL/Fl_Window.H>
#include <FL/fl_draw.H>
#include <string>

// Builds a window of a menu bar, a painted table, three buttons and a line of text, then runs the
// event loop, which calls Table::draw. Widgets made before window.end() become children of the
// window.
struct Table : Fl_Widget
{
    Table(int x, int y, int width, int height) : Fl_Widget(x, y, width, height) {}
    void draw() override
    {
        fl_rectf(x(), y(), w(), h(), TABLE_COLOR >> 16, TABLE_COLOR >> 8 & 0xFF,
                 TABLE_COLOR & 0xFF);
        for (const Place& die : dice)
            fl_draw_box(FL_ROUNDED_BOX, x() + die.x, y() + die.y, die.width, die.height, FL_WHITE);
    }
};

int main()
{
    Fl_Window window(100, 100, WIDTH, HEIGHT, TITLE);
    Fl_Menu_Bar bar(0, 0, WIDTH, 25);
    // The slash makes a path, so "Dice/Roll" opens the menu "Dice" at its first item.
    for (const MenuText& menu : menus)
        for (const char* item : menu.items)
            bar.add((std::string(menu.title) + '/' + item).c_str());
    Table table(4, 30, WIDTH - 8, 220);
    int x = 12;
    for (const char* text : buttons) {
        // The window owns and deletes these.
        new Fl_Button(x, HEIGHT - 60, 100, 26, text);
        x += 108;
    }
    Fl_Box line(8, HEIGHT - 26, 200, 18, LINE);
    line.align(FL_ALIGN_LEFT | FL_ALIGN_INSIDE);
    window.end();
    window.show();
    return Fl::run();
}
