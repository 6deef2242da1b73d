#include "commandbutton.h"
#include "idmitem.hpp"
#include "itbarbut.hpp"

// Without mnemonic and key.
static IString nameOf(const IString& itemText)
{
    const IString text = IString::change(itemText, "~", "");
    const unsigned key = text.indexOf('\t');
    return key ? text.subString(1, key - 1) : text;
}

// Where the resources have no text for the command, the button takes the menu's.
IToolBarButton* makeCommandButton(const IDMItem& menuItem, IToolBar& toolBar)
{
    const auto command = reinterpret_cast<unsigned long>(menuItem.object());
    auto* button = new IToolBarButton(command, &toolBar, &toolBar);
    button->setAutoDeleteObject();
    if (!button->textLength())
        button->setText(nameOf(menuItem.contents()));
    return button;
}
