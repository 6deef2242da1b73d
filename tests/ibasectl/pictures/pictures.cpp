/*
 * Shows red, blue and yellow pictures in bitmap controls, icon controls, graphic buttons and a
 * notebook tab, then reads single pixels off the screen to tell what was really drawn. Most tests
 * build a frame, change a control, let testRun work through the messages and only then look, since
 * a pixel read earlier could be that of the last state. Other tests follow the handles instead:
 * what a window holds once the control object around it is gone, and when the library's reference
 * tables let go of it.
 */
#include "check.h"
#include "icmdhdr.hpp"
#include "icolor.hpp"
#include "ifont.hpp"
#include "igbcache.hpp"
#include "igbitmap.hpp"
#include "igrafctx.hpp"
#include "igraphbt.hpp"
#include "igshapes.hpp"
#include "iiconctl.hpp"
#include "inotebk.hpp"
#include "isetcv.hpp"
#include "platform/controls/button.h"
#include "platform/controls/static.h"
#include "platform/graphics/graphics.h"
#include "tests/frame/testframe.h"
#include <memory>

namespace {
// Two columns, the left one red and the right one blue, twice as wide as high.
class TwoColours
{
public:
    // Paints through a memory device and a presentation space that both go again at the end. The
    // finished bitmap alone outlives the constructor, and the destructor deletes it, so a picture
    // has to be declared where it lasts as long as its handle is used.
    TwoColours()
    {
        static constexpr PelSize size{32, 16};
        BitmapHeader header{.length = 16, .width = 32, .height = 16, .planes = 1, .bits = 24};
        const DeviceHandle device = DevOpenDC(0, 8, "*", 0, nullptr, 0);
        const SpaceHandle space = GpiCreatePS(0, device, &size, 0x1008);
        handle = GpiCreateBitmap(space, &header, 0, nullptr, nullptr);
        GpiSetBitmap(space, handle);
        // Puts the space into RGB mode, so that 0xFF0000 below is the colour red itself and not an
        // index into a colour table.
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        const PelRect left{0, 0, 16, 16}, right{16, 0, 32, 16};
        WinFillRect(space, &left, 0xFF0000);
        WinFillRect(space, &right, 0x0000FF);
        // A bitmap can be selected into one space at a time, so it is taken out before the space
        // goes. Otherwise no control could select it for drawing later.
        GpiSetBitmap(space, 0);
        GpiDestroyPS(space);
        DevCloseDC(device);
    }
    ~TwoColours() { GpiDeleteBitmap(handle); }
    BitmapHandle handle;
};
}

// Takes a point in the window's own coordinates, counted from its lower left corner, and maps it
// to the desktop, where testPixel reads.
static long colorAt(const IWindow& window, const IPoint& point)
{
    const IPoint seen = IWindow::mapPoint(point, window.handle(), WINDOW_DESKTOP);
    return testPixel(seen.x(), seen.y());
}

TEST("a bitmap fills its control, or gives it its size")
{
    TestFrame frame;
    const TwoColours picture;
    // The rectangle makes the control 100 by 50, so the bitmap of 32 by 16 has to be stretched.
    IBitmapControl control(1, &frame, &frame, IBitmapHandle(picture.handle), {10, 10, 110, 60});
    frame.show();
    CHECK(testRun());
    // The two colours meet at x = 50 once stretched: 45 is still red and 55 is blue. Without
    // stretching, both points would lie beyond the 32 columns of the bitmap.
    CHECK_EQUAL(colorAt(control, {45, 45}), 0xFF0000);
    CHECK_EQUAL(colorAt(control, {55, 5}), 0x0000FF);
    // The least size stays that of the bitmap, whatever size the control was given.
    CHECK(control.minimumSize() == ISize(32, 16) && control.size() == ISize(100, 50));
    control.setText("The text lies over the bitmap");
    control.setForegroundColor(IColor::yellow);
    CHECK(testRun());
    // The text is yellow, and the pixel near the corner is still red: setting a text neither takes
    // the bitmap away nor covers it with a background.
    CHECK_EQUAL(colorAt(control, {5, 3}), 0xFF0000);
    // An empty handle takes the picture away, after which the background colour is what shows.
    control.setBitmap(IBitmapHandle()).setBackgroundColor(IColor::cyan);
    CHECK(testRun());
    CHECK_EQUAL(colorAt(control, {5, 3}), IColor(IColor::cyan).asRGBLong());

    // The empty rectangle gives no size, so with sizeToBitmap it has to come from the picture.
    IBitmapControl sized(2, &frame, &frame, IBitmapHandle(picture.handle), {},
                         IBitmapControl::sizeToBitmap);
    CHECK(sized.size() == sized.minimumSize());
    CHECK_THROWS(IInvalidParameter, IBitmapControl(3, nullptr, &frame, IBitmapHandle()));
}

TEST("an icon shows what is behind it")
{
    TestFrame frame;
    IIconControl icon(1, &frame, &frame, ISystemPointerHandle::question, {10, 10, 42, 42});
    frame.show();
    frame.setBackgroundColor(IColor::cyan);
    // The fill colour alone changes nothing yet. The corner, which the icon leaves free, shows the
    // cyan of the frame until enableFillBackground is called.
    icon.setFillColor(IColor::yellow);
    CHECK(testRun());
    CHECK_EQUAL(colorAt(icon, {0, 0}), IColor(IColor::cyan).asRGBLong());
    icon.enableFillBackground();
    CHECK(testRun());
    CHECK_EQUAL(colorAt(icon, {0, 0}), IColor(IColor::yellow).asRGBLong());
    // The control is 32 by 32, so this is its middle, where the icon itself covers the fill.
    CHECK(colorAt(icon, {16, 16}) != IColor(IColor::yellow).asRGBLong());
    icon.setText("i").setBackgroundColor(IColor::Color::red);
    CHECK(testRun());
    // Goes along the top row, as y counts from below. No red there means that the text brings no
    // background of its own onto the icon.
    for (long x = 0; x < 10; ++x)
        CHECK(colorAt(icon, {x, 31}) != IColor(IColor::Color::red).asRGBLong());
    CHECK(icon.layoutRectangle().size() == ISize());
    CHECK(icon.minimumSize().width() > 10);
    icon.setIcon(IPointerHandle());
    CHECK(!icon.bitmap());
}

TEST("pictures that are wrapped get back what they showed")
{
    TestFrame frame;
    const TwoColours picture;
    const unsigned long icon = WinQuerySysPointer(WINDOW_DESKTOP, POINTER_ERROR, false);
    auto make = [&](unsigned long kind, unsigned long id, unsigned long shown) {
        const IWindowHandle window =
            WinCreateWindow(frame.handle(), className(CLASS_STATIC), "", kind, 0, 0, 9, 9,
                            frame.handle(), WINDOW_TOP, id, nullptr, nullptr);
        // Gives the window its picture by message, before a control object knows of it. That is
        // the state which the wrapping objects must restore.
        window.sendEvent(SM_SETHANDLE, shown);
        return window;
    };
    const IWindowHandle bitmapWindow = make(SS_BITMAP, 70, picture.handle);
    const IWindowHandle iconWindow = make(SS_ICON, 71, icon);
    {
        IBitmapControl bitmapControl(70, &frame);
        IIconControl iconControl(iconWindow);
        // The window was made 9 by 9, so a width of 32 is that of the bitmap.
        CHECK(bitmapControl.bitmap() == picture.handle && bitmapControl.size().width() == 32);
        CHECK(iconControl.icon() == icon);
        // Both windows are emptied while they are wrapped. The checks after the block can
        // therefore only succeed if the destructors of the control objects put the pictures back.
        bitmapWindow.sendEvent(SM_SETHANDLE, 0);
        iconWindow.sendEvent(SM_SETHANDLE, 0);
    }
    CHECK_EQUAL(bitmapWindow.sendEvent(SM_QUERYHANDLE).word(), picture.handle);
    CHECK_EQUAL(iconWindow.sendEvent(SM_QUERYHANDLE).word(), icon);
}

TEST("a window keeps the picture that it was given by a control object, until it goes")
{
    // These stand outside the block, so that the handles can still be looked up after the frame
    // and its windows are gone.
    unsigned long bitmap, icon, ofTab;
    {
        TestFrame frame;
        const auto make = [&](ClassNumber kind, unsigned long style, unsigned long id, long left,
                              long size) {
            return WinCreateWindow(frame.handle(), className(kind), "", WS_VISIBLE | style, left, 0,
                                   size, size, frame.handle(), WINDOW_TOP, id, nullptr, nullptr);
        };
        const WindowHandle bitmapWindow = make(CLASS_STATIC, SS_BITMAP, 70, 0, 9),
                           iconWindow = make(CLASS_STATIC, SS_ICON, 71, 10, 9),
                           bitmapButton = make(CLASS_BUTTON, BS_PUSHBUTTON, 72, 20, 20),
                           iconButton = make(CLASS_BUTTON, BS_PUSHBUTTON, 73, 40, 20);
        make(CLASS_NOTEBOOK, 0x11, 74, 100, 200);
        const IPageHandle page = INotebook(74, &frame).addLastPage(INotebook::PageSettings("Tab"));
        // Gives an 8 by 8 picture whose owner is a temporary. It dies at the end of the statement
        // that calls this, so the window has to keep the picture alive by itself.
        const auto yellow = [] {
            IGraphicContext sheet(ISize(8, 8));
            sheet.setFillColor(IColor::yellow).draw(IGRectangle(IRectangle(0, 0, 7, 7)));
            return std::make_unique<IGBitmap>(sheet, IRectangle(0, 0, 8, 8));
        };
        for (int i = 0; i < 2; ++i) { // the second takes the place of the first
            // Each of these control objects is a temporary too, wrapped around a window that
            // exists and gone by the end of its statement.
            IBitmapControl(70, &frame).setBitmap(yellow()->handle());
            IIconControl(71, &frame).setIcon(yellow()->asPointerHandle());
            IGraphicPushButton(72, &frame).setGraphic(yellow()->handle());
            IGraphicPushButton(73, &frame).setGraphic(yellow()->asPointerHandle());
            INotebook(74, &frame).setTabBitmap(page, yellow()->handle());
        }
        frame.show();
        CHECK(testRun());
        for (const WindowHandle window : {bitmapWindow, iconWindow})
            CHECK_EQUAL(colorAt(IWindow(window), {4, 4}), IColor(IColor::yellow).asRGBLong());
        for (const WindowHandle window : {bitmapButton, iconButton})
            CHECK_EQUAL(colorAt(IWindow(window), {10, 10}), IColor(IColor::yellow).asRGBLong());
        // The handles are taken while the windows live, and that of the tab is in the reference
        // table at this point. This shows that the lookups after the block fail because the
        // entries went, not because they never were there.
        ofTab = INotebook(74, &frame).pageSettings(page).tabBitmap();
        CHECK(IResourceLibrary::bitmapRefTable().findByHandle(ofTab));
        bitmap = WinSendMsg(bitmapWindow, SM_QUERYHANDLE, 0, 0);
        icon = WinSendMsg(iconWindow, SM_QUERYHANDLE, 0, 0);
    }
    CHECK(!IResourceLibrary::bitmapRefTable().findByHandle(bitmap));
    CHECK(!IResourceLibrary::bitmapRefTable().findByHandle(ofTab));
    CHECK(!IResourceLibrary::pointerRefTable().findByHandle(icon));
}

TEST("a button moves its graphic while it is pressed, and is clicked through it")
{
    struct Commands : ICommandHandler
    {
        // The comma stores the number first and then returns true, which tells that the command is
        // dealt with.
        Boolean command(ICommandEvent& event) override { return heard = event.commandId(), true; }
        unsigned long heard = 0;
    } commands;
    TestFrame frame;
    const TwoColours picture;
    IGraphicPushButton button(5, &frame, &frame, IBitmapHandle(picture.handle), {10, 10, 60, 40});
    commands.handleEventsFor(&frame);
    frame.show();
    CHECK(testRun());
    const IIconControl& graphic = *button.graphicControl();
    // The button is 50 by 30, and a margin of 3 on each side leaves the graphic from 3 to 47 and
    // from 3 to 27.
    CHECK(graphic.rect() == IRectangle(3, 3, 47, 27));
    CHECK_EQUAL(colorAt(button, {10, 10}), 0xFF0000);
    // Pressed, the graphic moves one pel right and one down, from (3, 3) to (4, 2). The second
    // call must not move it further, or unhighlight wouldn't bring it back to its place.
    button.highlight().highlight();
    CHECK(graphic.position() == IPoint(4, 2));
    button.unhighlight().unhighlight();
    CHECK(graphic.position() == IPoint(3, 3));
    CHECK_EQUAL(colorAt(button, {10, 10}), 0xFF0000);
    // The middle of the button is covered by the graphic control, yet the command has to come from
    // the button, with its number 5.
    click(middleOf(button.handle()));
    CHECK_EQUAL(commands.heard, 5);
    button.disable();
    CHECK(testRun());
    CHECK(colorAt(button, {10, 10}) != 0xFF0000);
    button.enable();
    CHECK(testRun());
    CHECK_EQUAL(colorAt(button, {10, 10}), 0xFF0000);

    button.sizeTo({80, 50});
    // The margin stays 3 while the button grows: 80 - 6 = 74 and 50 - 6 = 44.
    CHECK(graphic.size() == ISize(74, 44));
    button.setMargin({100, 100});
    CHECK(graphic.size().width() == 100);
    button.setMargin({0, 0}).setFont(IFont("Helv", 20));
    CHECK(button.minimumSize() == ISize(32, 16)); // however high a line is
}

TEST("a button that shows grows with its graphic and its margin")
{
    TestFrame frame;
    ISetCanvas canvas(1, &frame, &frame);
    const TwoColours picture;
    IGraphicPushButton button(5, &canvas, &canvas, IBitmapHandle());
    frame.setClient(&canvas).show();
    CHECK(testRun());
    button.setGraphic(IBitmapHandle(picture.handle));
    CHECK(testRun());
    // The canvas makes room once the messages have run: 32 + 2 * 3 = 38 and 16 + 2 * 3 = 22. With
    // a margin of 10 it becomes 52 by 36.
    CHECK(button.size() == ISize(38, 22));
    button.setMargin({10, 10});
    CHECK(testRun());
    CHECK(button.size() == ISize(52, 36));
}

TEST("a button that draws its graphic itself needs no control on it")
{
    TestFrame frame;
    const TwoColours picture;
    IGraphicPushButton button(5, &frame, &frame, IBitmapHandle(picture.handle), {10, 10, 60, 40},
                              IWindow::visible | IGraphicPushButton::drawnByButton);
    frame.show();
    CHECK(testRun());
    // The graphic control still exists but has no size, so the red pixel checked next was drawn by
    // the button.
    CHECK(button.graphicControl()->size() == ISize());
    CHECK_EQUAL(colorAt(button, {20, 15}), 0xFF0000);
    // Back on its own control, the graphic fills 50 - 6 by 30 - 6 again, now as an icon. Turning
    // the style on once more shrinks the control to nothing.
    button.disableDrawnByButton().setGraphic(ISystemPointerHandle(ISystemPointerHandle::warning));
    CHECK(button.isIcon() && button.graphicControl()->size() == ISize(44, 24));
    CHECK(button.enableDrawnByButton().graphicControl()->size() == ISize());
}
