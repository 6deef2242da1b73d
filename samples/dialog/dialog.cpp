// A modal dialog made of canvases: the program waits until the user has answered.
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <ientryfd.hpp>
#include <iframe.hpp>
#include <imcelcv.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <istattxt.hpp>

// Greets the user by the name that a modal dialog asks for. The main window's command makes the
// dialog on the stack and waits in showModally, which returns the number that the dialog's own
// command gave to dismiss. Only for okId is the name read and put into the greeting. In the
// dialog, one canvas places the text, the field and a second canvas, which holds the buttons in a
// row.
enum { okId = 1, cancelId = 2, frameId, canvasId, textId, fieldId, buttonsId, askId };

class NameDialog : public IFrameWindow, public ICommandHandler
{
public:
    explicit NameDialog(IWindow* owner)
        : IFrameWindow(frameId, nullptr, owner, {},
                       titleBar | systemMenu | dialogBorder | dialogBackground, "Name"),
          canvas(canvasId, this, this),
          text(textId, &canvas, &canvas, {}, IStaticText::defaultStyle() | IStaticText::mnemonic),
          field(fieldId, &canvas, &canvas), buttons(buttonsId, &canvas, &canvas),
          ok(okId, &buttons, &buttons), cancel(cancelId, &buttons, &buttons)
    {
        text.setText("What is your ~name?"); // Alt+N leads to the control behind the text
        field.enableTabStop();
        ok.enableDefault().setText("OK").enableTabStop();
        cancel.setText("Cancel").enableTabStop();
        buttons.setMargin({0, 0}).setPad({8, 8});
        // The controls take rows 2, 4 and 6 of column 2, which leaves the rows between them as
        // gaps, and row 1 and column 1 as margins.
        canvas.addToCell(&text, 2, 2).addToCell(&field, 2, 4).addToCell(&buttons, 2, 6);
        const ISize margin = IMultiCellCanvas::defaultCell(); // as on the other sides
        // Column 3 and row 7 hold no control. They get a size here so that there is a margin at
        // the right and at the bottom, too.
        canvas.setColumnWidth(3, margin.width()).setRowHeight(7, margin.height());

        setClient(&canvas);
        // Must come after the texts and cells are set, because the smallest size of the canvas
        // follows from them. It is the size of the client area; the frame with its title bar comes
        // on top of it.
        moveSizeToClient({owner->position() + IPoint(50, 50), canvas.minimumSize()});
        handleEventsFor(this);
        field.setFocus();
    }
    ~NameDialog() { stopHandlingEventsFor(this); }

    IString name() const { return field.text(); }

protected:
    // The OK button or the Enter key, the Cancel button or the Esc key.
    Boolean command(ICommandEvent& event) override
    {
        // Any command ends the dialog, and its number becomes the result of showModally. The name
        // isn't checked, so it may be empty.
        dismiss(event.commandId());
        return true;
    }

private:
    // The order counts: a parent must be made before the controls in it, the canvas before the
    // text, the field and the buttons' canvas, and that one before the two buttons.
    IMultiCellCanvas canvas;
    IStaticText text;
    IEntryField field;
    ISetCanvas buttons;
    IPushButton ok, cancel;
};

class MainWindow : public IFrameWindow, public ICommandHandler
{
public:
    MainWindow()
        : IFrameWindow("Dialog", frameId), canvas(canvasId, this, this),
          text(textId, &canvas, &canvas), ask(askId, &canvas, &canvas)
    {
        text.setText("Hello, stranger!");
        ask.setText("Say ~who you are...");
        canvas.setDeckOrientation(ISetCanvas::vertical).setMargin({20, 20}).setPad({10, 10});
        setClient(&canvas);
        handleEventsFor(this);
        ask.setFocus();
        show();
    }
    ~MainWindow() { stopHandlingEventsFor(this); }

protected:
    Boolean command(ICommandEvent& event) override
    {
        // Other commands are not for this window; false lets them go on.
        if (event.commandId() != askId)
            return false;
        NameDialog dialog(this);
        // The field can still be read after the dialog is dismissed, since the object lives until
        // the end of this block. After Cancel, the old greeting stays.
        if (dialog.showModally() == okId)
            text.setText("Hello, " + dialog.name() + "!");
        return true;
    }

private:
    ISetCanvas canvas;
    IStaticText text;
    IPushButton ask;
};

int main()
{
    MainWindow window;
    IApplication::current().run();
}
