/*
 * Lets a list box whose items the program paints show plain blocks of colour, and reads pels from
 * the screen to see who drew what. Blocks is a list box and its own draw handler: it answers for
 * the row height, paints items and notes in heard which ones were highlighted or not. The switch
 * showsSelection decides whether Blocks paints the selection or leaves that to the list box.
 */
#include "check.h"
#include "ifont.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "ilbxdraw.hpp"
#include "ilistbox.hpp"
#include "tests/frame/testframe.h"

// Draws its items as blocks of a colour.
class Blocks : public IListBox, public IListBoxDrawItemHandler
{
public:
    explicit Blocks(IWindow* parent)
        : IListBox(1, parent, parent, {10, 10, 150, 210},
                   IListBox::defaultStyle() | IListBox::drawItem)
    {
        handleEventsFor(this);
    }
    // Detaches while the object is still whole, before its two base classes are destroyed.
    ~Blocks() { stopHandlingEventsFor(this); }

    bool showsSelection = true;
    unsigned long rowHeight = 50;
    std::string heard;

protected:
    using IListBox::setItemHeight;
    Boolean setItemHeight(unsigned long& height) override
    {
        // The value is read at each call, so a test can change rowHeight and see whether the list
        // box asks again.
        height = rowHeight;
        return false; // counts all the same
    }
    Boolean drawItem(IListBoxDrawItemEvent& event, DrawFlag& drawn) override
    {
        // Tells the list box that the selection is in the picture already. Left unset, the list
        // box marks the selected item itself.
        if (showsSelection)
            drawn = drawnSelection;
        return fill(event, event.isSelected() && showsSelection);
    }
    Boolean highlightItem(IListBoxDrawItemEvent& event) override
    {
        heard += "+" + std::to_string(event.itemId());
        // False, when the program does not show the selection, leaves the work to the list box.
        return showsSelection && fill(event, true);
    }
    Boolean unhighlightItem(IListBoxDrawItemEvent& event) override
    {
        heard += "-" + std::to_string(event.itemId());
        return showsSelection && fill(event, false);
    }

private:
    static Boolean fill(IListBoxDrawItemEvent& event, bool isSelected)
    {
        const IColor color = isSelected ? IColor(0, 0, 200) : IColor(0, 128, 0);
        IGraphicContext context(event.itemPresSpaceHandle());
        context.setFillColor(color).setPenColor(color).draw(IGRectangle(event.itemRect()));
        return true;
    }
};

TEST("a program draws the items of its list box and follows the selection")
{
    TestFrame frame;
    Blocks list(&frame);
    for (const char* text : {"one", "two", "three"})
        list.addAsLast(text);
    frame.show();
    const auto shows = [&](int row, int line = 25) {
        CHECK(testRun());
        // The list is 200 high with rows of 50, counted from the lower edge: the middle of row 2
        // is at 200 - 100 - 25 = 75.
        PelPoint point{20, 200 - 50 * row - line};
        WinMapWindowPoints(list.handle(), WINDOW_DESKTOP, &point, 1);
        return testPixel(point.x, point.y);
    };
    CHECK(shows(0) == 0x008000 && shows(2) == 0x008000);
    list.select(1).select(2);
    // Item 1 is highlighted, then loses that before item 2 gets it.
    CHECK_EQUAL(list.heard, "+1-1+2");
    CHECK(shows(1) == 0x008000 && shows(2) == 0x0000C8);

    // Else the list box shows the selection itself.
    list.showsSelection = false;
    list.refresh();
    // The list box inverts the pels: the green 0x008000 becomes 0xFFFFFF - 0x008000 = 0xFF7FFF.
    CHECK(shows(1) == 0x008000 && shows(2) == 0xFF7FFF);
    list.select(1).refresh();
    int height = 0;
    for (int line = 0; line < 150; ++line)
        height += shows(0, line) == 0xFF7FFF;
    CHECK_EQUAL(height, 50); // the box below leaves all of it
}

TEST("a program is asked anew how high its items are when the letters get another size")
{
    TestFrame frame;
    Blocks list(&frame);
    list.addAsLast("one");
    const auto heightWith = [&](IWindow& window, const IFont& font) {
        window.setFont(font);
        return list.sendEvent(LM_QUERYITEMHEIGHT).word();
    };
    list.rowHeight = 70;
    // The font is set on the frame and reaches the list box, which has none of its own yet.
    CHECK_EQUAL(heightWith(frame, IFont("Helv", 18)), 70); // also by inheritance
    list.rowHeight = 30;
    CHECK_EQUAL(heightWith(list, IFont("Helv", 8)), 30);
}
