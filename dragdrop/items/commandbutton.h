// What a menu item becomes that is dropped on a tool bar. The button deletes itself.
#pragma once

class IDMItem;
class IToolBar;
class IToolBarButton;

IToolBarButton* makeCommandButton(const IDMItem& menuItem, IToolBar& toolBar);
