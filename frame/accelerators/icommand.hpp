// What a menu item or a key asks for when it is chosen.
#pragma once

struct ICommand
{
    enum ActionType { kCommand, kSystemCommand, kHelp };
    using CommandId = unsigned long;
};
