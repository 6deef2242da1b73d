// A dialog from a resource (booking.resdef), whose answers the program uses.
#include "booking.h"
#include <iapp.hpp>
#include <icheckbx.hpp>
#include <icmdhdr.hpp>
#include <ientryfd.hpp>
#include <iframe.hpp>
#include <imsgbox.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <ispinnum.hpp>
#include <istattxt.hpp>

// Books a table: the main window opens a modal dialog and shows the answer as a sentence. The
// button's command reaches MainWindow::command, which makes the dialog on the stack, runs it until
// it is dismissed, and reads wish() only if the result is ID_OK. The dialog's own command either
// dismisses it with the command's number or complains and leaves it open, so that wish() is read
// from checked entries. Both windows handle their own commands, from the constructor to the
// destructor.
class BookingDialog : public IFrameWindow, public ICommandHandler
{
public:
    // The controls are there already: these objects stand for them.
    explicit BookingDialog(IWindow* owner)
        : IFrameWindow(ID_BOOKING, owner, dialogResource), name(ID_NAME, this),
          people(ID_PEOPLE, this), atWindow(ID_AT_WINDOW, this)
    {
        // The same limits stand in the text of the complaint in command(), so change both
        // together.
        people.setRange({1, 12}).setValue(2);
        // For an owner at 100 that is 600 wide, and a dialog 200 wide, the left edge goes to 100 +
        // (600 - 200) / 2 = 300. A dialog larger than its owner gets a negative offset and sticks
        // out on both sides.
        moveTo(owner->position() + (owner->size() - size()) / IPair(2)); // the middle
        handleEventsFor(this);
        name.setFocus();
    }
    ~BookingDialog() { stopHandlingEventsFor(this); }

    IString wish() const
    {
        // With 4 people, the box checked and the name Ann: "A table at a window for 4, for Ann."
        return "A table" + IString(atWindow.isSelected() ? " at a window" : "") + " for " +
               IString(people.value()) + ", for " + name.text() + ".";
    }

protected:
    // Buttons do nothing by themselves. The dialog stays open until it is dismissed.
    Boolean command(ICommandEvent& event) override
    {
        IEntryField number(ID_PEOPLE, &people); // within the spin button
        const bool isBooked = event.commandId() == ID_OK;
        // Only ID_OK has its entries checked; ID_CANCEL goes on to dismiss, even with an empty
        // name. If both entries are wrong, the user hears of the name first.
        if (isBooked && name.isEmpty())
            complain("Who is the table for?", name);
        else if (isBooked && !people.isValid())
            complain("There are tables for 1 to 12 people.", number);
        else
            dismiss(event.commandId());
        return true;
    }

private:
    // What the user types next takes the place of the wrong entry.
    void complain(const char* what, IEntryField& entry)
    {
        IMessageBox(this).show(what, IMessageBox::okButton | IMessageBox::warningIcon);
        entry.setFocus();
        entry.selectRange({0, IEntryField::endOfText});
    }

    IEntryField name;
    INumericSpinButton people;
    ICheckBox atWindow;
};

class MainWindow : public IFrameWindow, public ICommandHandler
{
public:
    MainWindow()
        : IFrameWindow("Booking", ID_MAIN), canvas(ID_CANVAS, this, this),
          text(ID_TEXT, &canvas, &canvas), book(ID_BOOK, &canvas, &canvas)
    {
        text.setText("No table is booked.");
        book.setText("~Book a table...").enableTabStop();
        canvas.setDeckOrientation(ISetCanvas::vertical).setMargin({20, 20}).setPad({10, 10});
        setClient(&canvas);
        handleEventsFor(this);
        book.setFocus();
        show();
    }
    ~MainWindow() { stopHandlingEventsFor(this); }

protected:
    Boolean command(ICommandEvent& event) override
    {
        if (event.commandId() != ID_BOOK)
            return false;
        BookingDialog dialog(this);
        // A dismissed dialog is off the screen, but its object lives until the end of this block,
        // so its entries can still be read.
        if (dialog.showModally() == ID_OK)
            text.setText(dialog.wish());
        return true;
    }

private:
    // The canvas must stay before the other two: members are made in this order, and both take it
    // as their parent.
    ISetCanvas canvas;
    IStaticText text;
    IPushButton book;
};

int main()
{
    MainWindow window;
    IApplication::current().run();
}
