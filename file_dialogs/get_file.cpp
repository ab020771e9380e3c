#include "common/file_dialogs.h"
#include "platform/base/exported.h"
#include "platform/base/path.h"
#include "platform/classes/file_dialog.h"

namespace {
int ask(CFileDialog::Purpose purpose, const char* filter, std::string& path, HWND parent, const char* title,
        std::string& folder, int* filterIndex) {
    CFileDialog dialog(purpose, parent);
    dialog.title = title ? title : "";
    dialog.path = path;
    dialog.folder = folder;
    dialog.filter = filter ? filter : "";
    if (filterIndex) dialog.filterIndex = std::abs(*filterIndex);
    const int result = dialog.DoModal();
    if (result == IDOK) path = dialog.path;
    if (filterIndex) *filterIndex = dialog.filterIndex;
    folder = path::currentFolder();
    return result;
}
} // namespace

int GetFileOpen(const char* filter, std::string& path, HWND parent, UINT, const char* title, std::string& folder,
                int* filterIndex, int*) {
    return exported([&] { return ask(CFileDialog::Purpose::Open, filter, path, parent, title, folder, filterIndex); },
                    IDCANCEL);
}

int GetFileSave(const char* filter, std::string& path, std::string*, HWND parent, UINT, const char* title,
                std::string& folder, int* filterIndex, int*, int*, int*, int*) {
    return exported([&] { return ask(CFileDialog::Purpose::Save, filter, path, parent, title, folder, filterIndex); },
                    IDCANCEL);
}
