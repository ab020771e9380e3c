#include "file_dialogs/file_dialogs.h"

#include "file_dialogs/state.h"
#include "platform/base/exported.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"

std::string OsdTitle::in(HMODULE module) const {
    return id ? LoadString(module ? module : ownTexts(), id) : text ? text : "";
}

void OsdSetRegistryRoot(const char* root) {
    if (root) exported([&] { libraryState().root = root; });
}

KpxContext OsdSetKpxContext(KpxContext context) { return libraryState().context = context; }

KpxContext OsdGetKpxContext() { return libraryState().context; }

int OsdDoOpenDialog(UINT, const char*, HWND parent, HMODULE module, OsdTitle title, const char* filter,
                    std::string& path, int* result) {
    return exported(
        [&] {
            std::string folder;
            if (result) *result = 0;
            return GetFileOpen(filter, path, parent, 0, title.in(module).c_str(), folder, nullptr, nullptr);
        },
        IDCANCEL);
}

int OsdDoSaveDialog(UINT, const char*, HWND parent, HMODULE module, OsdTitle title, const char* filter,
                    std::string* text, std::string& path, int* result) {
    return exported(
        [&] {
            std::string folder;
            if (result) *result = 0;
            return GetFileSave(filter, path, text, parent, 0, title.in(module).c_str(), folder, nullptr, nullptr,
                               nullptr, nullptr, nullptr);
        },
        IDCANCEL);
}
