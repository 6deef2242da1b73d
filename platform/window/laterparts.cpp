// Stand in until dialogs and resources are there: nothing can be loaded yet.
#include "platform/window/errors.h"
#include "platform/window/resources.h"

[[gnu::weak]] WindowHandle WinEnumDlgItem(WindowHandle, WindowHandle, uint32_t)
{
    return fail(WINERR_NOT_FOUND);
}
[[gnu::weak]] bool WinDismissDlg(WindowHandle, uint32_t) { return fail(WINERR_NOT_FOUND); }
[[gnu::weak]] WindowHandle WinLoadMenu(WindowHandle, ModuleHandle, uint32_t)
{
    return fail(WINERR_RESOURCE_NOT_FOUND);
}
[[gnu::weak]] PointerHandle WinLoadPointer(WindowHandle, ModuleHandle, uint32_t)
{
    return fail(WINERR_RESOURCE_NOT_FOUND);
}
[[gnu::weak]] AccelTableHandle WinLoadAccelTable(AnchorBlock, ModuleHandle, uint32_t)
{
    return fail(WINERR_RESOURCE_NOT_FOUND);
}
[[gnu::weak]] bool WinSetAccelTable(AnchorBlock, AccelTableHandle, WindowHandle)
{
    return fail(WINERR_NOT_FOUND);
}
[[gnu::weak]] bool WinDestroyAccelTable(AccelTableHandle) { return fail(WINERR_NOT_FOUND); }
