// The dialogs for callers that store the settings themselves.
#include "common/file_dialogs.h"
#include "file_dialogs/file_types.h"
#include "file_dialogs/kfile_dialog.h"
#include "platform/base/exported.h"
#include "platform/base/path.h"

namespace {
std::string typesOf(const CFormatListSet& lists, CFileDialog::Purpose purpose, const char* filter) {
    return filter && *filter ? filter : lists.types(purpose);
}

// Shows the dialog. On success, `path` becomes the chosen file; `folder` and `filterIndex` are always updated.
int run(CKFileDialog& dialog, const char* title, std::string& path, std::string& folder, int* filterIndex,
        int* preview) {
    dialog.title = title ? title : "";
    dialog.folder = folder;
    dialog.preview = !preview || *preview;
    const int result = dialog.DoModal() == IDOK ? IDOK : IDCANCEL;
    if (result == IDOK) path = dialog.path;
    if (filterIndex) *filterIndex = dialog.filterIndex;
    if (preview) *preview = dialog.preview;
    folder = path::currentFolder();
    return result;
}
} // namespace

int GetFileOpen(const char* filter, std::string& path, HWND parent, UINT flags, const char* title, std::string& folder,
                int* filterIndex, int* preview) {
    return exported(
        [&] {
            const CFormatListSet lists(flags);
            CKFileDialog dialog(CFileDialog::Purpose::Open, parent, lists);
            dialog.filter = withAllTypes(typesOf(lists, CFileDialog::Purpose::Open, filter));
            dialog.filterIndex = filterIndex ? *filterIndex : 1;
            return run(dialog, title, path, folder, filterIndex, preview);
        },
        IDCANCEL);
}

int GetFileSave(const char* filter, std::string& path, std::string* text, HWND parent, UINT flags, const char* title,
                std::string& folder, int* filterIndex, int* password, int* selected, int* compressed, int* preview) {
    return exported(
        [&] {
            const CFormatListSet lists(flags);
            CKFileDialog dialog(CFileDialog::Purpose::Save, parent, lists);
            dialog.filter = typesOf(lists, CFileDialog::Purpose::Save, filter);
            const int wanted = filterIndex ? *filterIndex : 1;
            const int named = wanted < 0 ? typeOfExtension(dialog.filter, path) : 0;
            dialog.filterIndex = named ? named : std::abs(wanted);
            const bool losesExtension = flags & ProposeWithoutExtension && dialog.HasKnownExtension(path);
            dialog.path = losesExtension ? path::withExtension(path, "") : path;
            if (text) dialog.information = *text;
            const std::pair<int*, int&> options[] = {
                {password, dialog.password}, {selected, dialog.selected}, {compressed, dialog.compressed}};
            for (const auto& [caller, state] : options)
                if (caller) state = *caller;
            const int result = run(dialog, title, path, folder, filterIndex, preview);
            for (const auto& [caller, state] : options)
                if (caller) *caller = state;
            if (text && result == IDOK) *text = dialog.shownInformation;
            return result;
        },
        IDCANCEL);
}
