// The F9 key gives a command in the whole thread, or in one window, until the end of the scope.
#pragma once
#include "platform/window/accelerators.h"

class KeyForCommand
{
public:
    explicit KeyForCommand(uint16_t command, WindowHandle window = 0) : window(window)
    {
        const struct
        {
            AcceleratorTable table;
            Accelerator key;
        } keys{{1, 0}, {AF_VIRTUALKEY, VK_F1 + 8, command}};
        table = WinCreateAccelTable(0, &keys.table);
        WinSetAccelTable(0, table, window);
    }
    ~KeyForCommand()
    {
        WinSetAccelTable(0, before, window);
        WinDestroyAccelTable(table);
    }
    KeyForCommand(const KeyForCommand&) = delete;

private:
    const WindowHandle window;
    const AccelTableHandle before = WinQueryAccelTable(0, window);
    AccelTableHandle table;
};
