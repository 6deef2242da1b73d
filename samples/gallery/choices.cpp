// One of many: lists, and fields that lead through what there is.
#include "pages.h"
#include <icombobx.hpp>
#include <ilistbox.hpp>
#include <imcelcv.hpp>
#include <ispinnum.hpp>
#include <ispintxt.hpp>
#include <istattxt.hpp>

// The list box and the combination box are both filled from cities, so a new city shows up in
// both.
static const char* const cities[] = {"Amsterdam", "Bergen", "Cork", "Dresden", "Evora", "Florence"};
static const char* const days[] = {"Monday", "Tuesday",  "Wednesday", "Thursday",
                                   "Friday", "Saturday", "Sunday"};

// Puts each label in the row right above its control: the list on the left, the three fields below
// one another on the right.
class ChoicesPage : public IMultiCellCanvas
{
public:
    explicit ChoicesPage(IWindow* parent)
        : IMultiCellCanvas(1, parent, parent), listLabel(10, this, this), list(11, this, this),
          comboLabel(12, this, this), combo(13, this, this), numberLabel(14, this, this),
          number(15, this, this), textLabel(16, this, this), text(17, this, this)
    {
        listLabel.setText("IListBox");
        // Index 0 puts the cities at the front. The count goes along because the array arrives as
        // a mere pointer.
        list.add(0, cities, std::size(cities));
        // Indexes count from 0, so this is Cork.
        list.select(2);
        comboLabel.setText("IComboBox");
        combo.add(0, cities, std::size(cities));
        combo.select(0);
        numberLabel.setText("INumericSpinButton");
        // The range comes first, as 12 must lie within it.
        number.setRange({1, 99}).spinTo(12);
        textLabel.setText("ITextSpinButton");
        text.add(days, 0, std::size(days));
        text.spinTo(4);
        list.enableTabStop();
        combo.enableTabStop();
        number.enableTabStop();
        text.enableTabStop();

        // One column wide and seven rows high, the list covers rows 3 to 9 and so ends level with
        // the last field.
        addToCell(&listLabel, 2, 2).addToCell(&list, 2, 3, 1, 7);
        addToCell(&comboLabel, 4, 2).addToCell(&combo, 4, 3);
        addToCell(&numberLabel, 4, 5).addToCell(&number, 4, 6);
        addToCell(&textLabel, 4, 8).addToCell(&text, 4, 9);
    }

private:
    IStaticText listLabel;
    IListBox list;
    IStaticText comboLabel;
    IComboBox combo;
    IStaticText numberLabel;
    INumericSpinButton number;
    IStaticText textLabel;
    ITextSpinButton text;
};

Page choicesPage(IWindow* parent) { return std::make_unique<ChoicesPage>(parent); }
