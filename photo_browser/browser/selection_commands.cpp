// Commands that change the selection.
#include "KPX5Res_browser_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/select_dialog.h"

namespace ids = KPX5Res_ids;

namespace {
// Wraps a member function of the browser as a command. The pointer is captured by value, so it
// remains valid after this function has returned.
WindowCommand<CBrowserWnd> select(UINT id, void (CBrowserWnd::*how)()) {
    return {.id = id, .run = [how](CBrowserWnd& browser) {
                (browser.*how)();
                browser.TakeKeys();
            }};
}

WindowCommand<CBrowserWnd> selectByPattern(UINT id, PatternUse use) {
    return {.id = id, .run = [use](CBrowserWnd& browser) {
                // Declared outside the block, so that the answers can still be read when the modal
                // state has ended.
                CSelectDialog dialog(browser, use);
                {
                    const ModalScope modal(browser);
                    if (dialog.DoModal() != IDOK) return;
                } // returns the focus to the previous window
                // Text without wildcards may occur anywhere in a name: "beach" becomes "*beach*",
                // while "*.jpg" and an empty pattern are passed on unchanged.
                const bool isPart = !dialog.pattern.empty() && dialog.pattern.find_first_of("*?[") == std::string::npos;
                browser.SelectByPattern(dialog.use, isPart ? "*" + dialog.pattern + "*" : dialog.pattern);
                // Must follow the block, whose end would otherwise give the focus back to another
                // window.
                browser.TakeKeys();
            }};
}

const CommandFamily<CBrowserWnd> selectionCommands{
    select(ids::SelectAll, &CBrowserWnd::SelectAll),
    {.id = ids::SelectNone, .run = &CBrowserWnd::DeselectAll, .canRun = &CBrowserWnd::GetNewestSelected},
    select(ids::InvertSelection, &CBrowserWnd::InvertSelection),
    selectByPattern(ids::SelectByName, PatternUse::Only),
    selectByPattern(ids::AddByName, PatternUse::Add),
    selectByPattern(ids::RemoveByName, PatternUse::Remove),
};
} // namespace
