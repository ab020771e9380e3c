// Handlers for the desktop's verbs "edit", "find" and "print".
#include "photo_browser/browser/item_verbs.h"

#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/files/list_files.h"
#include "platform/base/file.h"
#include "platform/shell/context_menu.h"
#include "platform/shell/special_folders.h"

namespace {
using Paths = std::vector<std::string>;

// Needs a browser window as owner and an editor pane, else the verb counts as not implemented. A
// file that fails doesn't stop the others, but makes the whole result E_FAIL.
HRESULT edit(HWND owner, const Paths& paths) {
    const auto* browser = objectOf<CBrowserWnd>(owner);
    if (!browser || !HasPane(PaneKind::Editor)) return E_NOTIMPL;
    HRESULT result = S_OK;
    for (const std::string& path : paths)
        if (!browser->GetContext().OpenFileInEditor(path, paths.size() == 1, 0)) result = E_FAIL;
    return result;
}

HRESULT find(HWND owner, const Paths& paths) {
    auto* browser = objectOf<CBrowserWnd>(owner);
    if (!browser) return E_NOTIMPL;
    // Only the first path counts. If it is a folder, the search is offered there; for a file or an
    // empty list no place is passed.
    const bool isFolder = !paths.empty() && folderExists(paths[0]);
    browser->GetSearch().AskAndStart(isFolder ? SHParseDisplayName(paths[0]) : std::nullopt);
    return S_OK;
}

// Builds one line for each file, such as "*a.jpg", and leaves out folders.
HRESULT print(HWND owner, const Paths& paths) {
    std::string lines;
    for (const std::string& path : paths)
        // The asterisk marks the file as selected.
        if (!folderExists(path)) lines.append("*").append(path).append("\n");
    return PrintList(owner, lines) ? S_OK : E_FAIL;
}
} // namespace

void RegisterItemVerbs() {
    setVerb("edit", edit);
    setVerb("find", find);
    setVerb("print", print);
}
