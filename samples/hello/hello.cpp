/*
 * Opens a window with a text above a button; pressing the button sends its id as a command to the
 * frame, which handles its own commands and changes the text.
 */
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <iframe.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <istattxt.hpp>

enum { frameId = 1, canvasId, textId, helloId };

// A window with a text and a button that greets.
class HelloWindow : public IFrameWindow, public ICommandHandler
{
public:
    HelloWindow()
        : IFrameWindow("Hello", frameId), canvas(canvasId, this, this),
          text(textId, &canvas, &canvas), button(helloId, &canvas, &canvas)
    {
        text.setText("Nobody has said anything yet.");
        button.setText("Say ~hello");
        canvas.setDeckOrientation(ISetCanvas::vertical).setMargin({20, 20}).setPad({10, 10});
        setClient(&canvas);
        handleEventsFor(this);
        button.enableTabStop().setFocus();
        show();
    }
    // The window is its own handler, so it detaches itself before its parts are destroyed.
    ~HelloWindow() { stopHandlingEventsFor(this); }

protected:
    Boolean command(ICommandEvent& event) override
    {
        // False passes a command of any other id on to further handlers.
        if (event.commandId() != helloId)
            return false;
        text.setText("Hello, world!");
        return true;
    }

private:
    ISetCanvas canvas;
    IStaticText text;
    IPushButton button;
};

int main()
{
    HelloWindow window;
    IApplication::current().run();
}
