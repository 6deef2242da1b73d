// Texts to read and to write.
#include "pages.h"
#include <ientryfd.hpp>
#include <ifont.hpp>
#include <imcelcv.hpp>
#include <imle.hpp>
#include <istattxt.hpp>

// A form with labels in column 2 and fields in column 4, in rows 4, 6 and 8. The title spans
// columns 2 to 4 above them.
class TextsPage : public IMultiCellCanvas
{
public:
    // The style of the password field adds unreadable to the default style; given alone, it would
    // replace the defaults.
    explicit TextsPage(IWindow* parent)
        : IMultiCellCanvas(1, parent, parent), title(10, this, this), nameLabel(11, this, this),
          name(12, this, this), passwordLabel(13, this, this),
          password(14, this, this, {}, IEntryField::defaultStyle() | IEntryField::unreadable),
          letterLabel(15, this, this), letter(16, this, this)
    {
        // The font is set on the title alone, so the labels and fields keep theirs.
        title.setText("IStaticText, IEntryField, IMultiLineEdit")
            .setFont(IFont().setPointSize(14).setBold());
        nameLabel.setText("Name:");
        // Only the three fields are tab stops, so the Tab key passes over the title and the
        // labels.
        name.setText("Ada").enableTabStop();
        passwordLabel.setText("Password:");
        password.setText("secret").enableTabStop();
        letterLabel.setText("Letter:");
        letter.setText(
            "Dear Ada,\n\nthis field breaks long lines, scrolls, and takes back what was "
            "changed last.");
        letter.enableTabStop();

        // Columns and rows count from 1. Odd ones here are the space between the others.
        addToCell(&title, 2, 2, 3);
        addToCell(&nameLabel, 2, 4).addToCell(&name, 4, 4);
        addToCell(&passwordLabel, 2, 6).addToCell(&password, 4, 6);
        addToCell(&letterLabel, 2, 8).addToCell(&letter, 4, 8);
        setColumnWidth(4, 0, true).setRowHeight(8, 0, true); // get the room that is left
        // Nothing lies in column 5 and row 9. They keep the growing letter field off the right and
        // lower edges.
        setColumnWidth(5, 20).setRowHeight(9, 20);
    }

private:
    IStaticText title, nameLabel;
    IEntryField name;
    IStaticText passwordLabel;
    IEntryField password;
    IStaticText letterLabel;
    IMultiLineEdit letter;
};

Page textsPage(IWindow* parent) { return std::make_unique<TextsPage>(parent); }
