// A sheet that is zoomed in a view port: the sheet draws itself in any size, and the view port
// scrolls what has no room.
#include <algorithm>
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <iframe.hpp>
#include <iglist.hpp>
#include <iglstcv.hpp>
#include <igshapes.hpp>
#include <igstring.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <ivport.hpp>

enum { frameId = 1, portId, sheetId, buttonsId, largerId, smallerId };

// Takes the focus, and leaves the arrow and page keys to the view port, which scrolls by them.
struct Sheet : IGraphicListCanvas
{
    using IGraphicListCanvas::IGraphicListCanvas;
    Boolean isTabStop() const override { return true; }
};

class ZoomWindow : public IFrameWindow, public ICommandHandler
{
public:
    ZoomWindow()
        : IFrameWindow("Zoom", frameId), port(portId, this, this), sheet(sheetId, &port, &port),
          buttons(buttonsId, this, this), larger(largerId, &buttons, &buttons),
          smaller(smallerId, &buttons, &buttons)
    {
        paper.setGraphicBundle(
            IGraphicBundle().setFillColor(IColor::white).setDrawOperation(IGraphicBundle::fill));
        sun.setGraphicBundle(IGraphicBundle().setFillColor(IColor::yellow));
        drawing.addAsLast(paper).addAsLast(sun).addAsLast(title);
        sheet.setGraphicList(&drawing);

        larger.setText("~Larger").enableTabStop();
        smaller.setText("~Smaller").enableTabStop();
        buttons.setMargin({5, 5}).setPad({5, 5});
        addExtension(&buttons, aboveClient);
        setClient(&port);
        handleEventsFor(this);
        larger.setFocus();
        show();
    }
    ~ZoomWindow() { stopHandlingEventsFor(this); }

protected:
    Boolean command(ICommandEvent& event) override
    {
        switch (event.commandId()) {
        case largerId:
            return zoomBy(1.25), true;
        case smallerId:
            return zoomBy(0.8), true;
        }
        return false;
    }

private:
    // What is in the middle stays there.
    void zoomBy(double factor)
    {
        const IPoint middle = port.visibleRectangle().center();
        drawing.scaleBy(factor, factor);
        sheet.setGraphicList(&drawing); // it has another size now
        sheet.refresh();

        const ISize whole = port.viewWindowSize();
        const IRectangle next = port.visibleRectangle().centeredAt(middle * factor);
        port.scrollHorizontalTo(std::max(next.left(), 0L));
        port.scrollVerticalTo(std::max(whole.height() - next.top(), 0L));
    }

    IGRectangle paper{IRectangle(0, 0, 400, 300)};
    IGEllipse sun{IPoint(200, 160), 90};
    // Texts are zoomed when their font has outlines.
    IGString title{"A sunny day", IPoint(150, 20), IFont("Helv", 12).setVectorOnly()};
    IGList drawing;
    IViewPort port;
    Sheet sheet;
    ISetCanvas buttons;
    IPushButton larger, smaller;
};

int main()
{
    ZoomWindow window;
    IApplication::current().run();
}
