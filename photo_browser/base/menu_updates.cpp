#include "photo_browser/base/menu_updates.h"

#include "platform/classes/cmd_ui.h"
#include "platform/classes/wnd.h"
#include "platform/windows/window.h"

void UpdateMenuCmdUI(HMENU menu, HWND commandWindow) {
    if (CWnd* target = CWnd::FromHandle(commandWindow)) UpdateMenu(menu, *target);
}
