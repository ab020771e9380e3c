/*
 * Lets a window's command handlers set the state of menu items, or answers whether one command is
 * enabled without needing a menu.
 */
#include "photo_browser/base/menu_updates.h"

#include "platform/classes/cmd_ui.h"
#include "platform/classes/wnd.h"
#include "platform/windows/window.h"

void UpdateMenuCmdUI(HMENU menu, HWND commandWindow) {
    if (CWnd* target = CWnd::FromHandle(commandWindow)) UpdateMenu(menu, *target);
}

bool IsCommandEnabled(HWND commandWindow, UINT id) {
    struct Question : CCmdUI {
        using CCmdUI::CCmdUI;
        void Enable(bool on) override { enabled = on; }
        void SetCheck(int) override {}
        void SetText(std::string_view) override {}
        // Stays true if the handler never calls Enable; the other overrides ignore changes that
        // don't matter here.
        bool enabled = true;
    };
    CWnd* const target = CWnd::FromHandle(commandWindow);
    if (!target) return false;
    Question question(id);
    question.DoUpdate(*target);
    return question.enabled;
}
