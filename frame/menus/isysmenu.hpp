// The system menu of a frame. It stays when the object goes.
//
//   ISystemMenu menu(&frame);
//   menu.disableItem(ISystemMenu::idMinimize);
//
// The menu itself is the button in the title bar. What a program adds goes into the submenu that
// opens there, or it is never seen:
//
//   menu.addText(11, "~Dark colours", ISystemMenu::idSystemMenu);
#pragma once
#include "imenu.hpp"

class IFrameWindow;

class ISystemMenu : public IMenu
{
public:
    static constexpr unsigned long idSize = 0x8000, idMove = 0x8001, idMinimize = 0x8002,
                                   idMaximize = 0x8003, idClose = 0x8004, idSystemMenu = 0x8007,
                                   idRestore = 0x8008, idWindowList = 0x8011, idHide = 0x802A;

    explicit ISystemMenu(IFrameWindow* owner);
};
