// Commands that open pictures in an editor.
#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_wnd.h"
#include "platform/objects/clipboard.h"

namespace ids = KPX5Res_ids;

namespace {
// tool: the editor's mode; 0 keeps the current one.
WindowCommand<CBrowserWnd> edit(UINT id, bool inPlace, int tool = 0) {
    // Running and asking go through the same call, which differs only in queryOnly. So a command
    // is enabled under the same conditions under which it opens the focused item, and the two
    // can't drift apart.
    const auto open = [=](CBrowserWnd& browser, bool queryOnly) {
        return browser.OpenItem(browser.GetFocusedItem(),
                                {.inPlace = inPlace, .filesOnly = true, .queryOnly = queryOnly, .imageMode = tool});
    };
    // Both functions hold their own copy of `open` with the mode in it, as they are called long
    // after edit() has returned.
    return {.id = id,
            .run = [open](CBrowserWnd& browser) { open(browser, false); },
            .canRun = [open](CBrowserWnd& browser) { return open(browser, true); }};
}

void pasteIntoEditor(CBrowserWnd& browser) {
    // The holder releases the data at the end. If the clipboard can't be read, nothing happens.
    Holder<IDataObject> data;
    if (SUCCEEDED(OleGetClipboard(data.out()))) browser.GetContext().OpenDataObjectInEditor(data.get(), false, 0);
}

const CommandFamily<CBrowserWnd> editCommands{
    edit(ids::OpenInEditor, true),
    edit(ids::OpenInNewEditor, false),
    edit(ids::EditInMode3, true, 3),
    edit(ids::EditInMode4, true, 4),
    edit(ids::EditInMode5, true, 5),
    edit(ids::EditInMode6, true, 6),
    {.id = ids::PasteIntoEditor,
     .run = pasteIntoEditor,
     .canRun = [](CBrowserWnd&) { return HasPane(PaneKind::Editor) && IsClipboardFormatAvailable(CF_DIB); }},
};
} // namespace
