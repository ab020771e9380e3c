/*
 * Wraps the open and save dialogs with settings that are remembered per section. Both functions
 * read the folder, file type and preview state, pass them to the dialog as variables that it can
 * change, and store them again only after IDOK. The registry root and the preview context are
 * library-wide state, so they should be set before a dialog opens.
 */
#include "file_dialogs/file_dialogs.h"

#include <fmt/format.h>

#include "file_dialogs/remembered.h"
#include "file_dialogs/state.h"
#include "platform/base/exported.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/settings_store.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"

namespace {
// With a filter, these flags don't change the file types. They only enable information and previews for pictures and
// drawings.
UINT dialogFlags(UINT flags, const char* filter) {
    if (filter && *filter) return OfferBitmapFormats | OfferVectorFormatsToo;
    // The flags can be combined, and each adds its own group of formats. Without any of them the
    // result is 0.
    const std::pair<UINT, UINT> lists[] = {{OsdBitmapFormats, OfferBitmapFormats},
                                           {OsdVectorFormats, OfferVectorFormatsToo},
                                           {OsdResourceFiles, OfferResourceFiles}};
    UINT result = 0;
    for (const auto& [own, offered] : lists)
        if (flags & own) result |= offered;
    return result;
}

// A path without a folder always leads to the remembered one, whatever the flags say. The result
// is empty if that is missing too.
std::string startFolder(UINT flags, const std::string& path, const std::string& last) {
    const std::string own = path::parent(path);
    if (flags & OsdLastFolder || own.empty()) return last;
    return flags & OsdLastFolderFirst && !last.empty() ? last : own;
}

// Counts up from the original name until no such file exists: photo.jpg, photo (1).jpg, photo
// (2).jpg. A name without an extension is returned unchanged, even if the file exists.
std::string uniqueName(const std::string& folder, const std::string& name) {
    const std::string extension = path::extension(name);
    std::string unique = name;
    for (int number = 1; !extension.empty() && fileExists(path::join(folder, unique)); ++number)
        unique = fmt::format("{} ({}){}", path::baseName(name), number, extension);
    return unique;
}

// A check box of the save dialog: the flag that asks for it, the name of its setting, the state if
// nothing is stored yet, and the current state. It stays SaveOptionAbsent unless the flag is
// given.
struct OptionSetting {
    UINT flag;
    const char* name;
    int missing;
    int state = SaveOptionAbsent;
};
} // namespace

// An id takes precedence over a text. Without either, the title is empty.
std::string OsdTitle::in(HMODULE module) const {
    return id ? LoadString(module ? module : ownTexts(), id) : text ? text : "";
}

void OsdSetRegistryRoot(const char* root) {
    if (root) exported([&] { libraryState().root = root; });
}

KpxContext OsdSetKpxContext(KpxContext context) { return libraryState().context = context; }

KpxContext OsdGetKpxContext() { return libraryState().context; }

int OsdDoOpenDialog(UINT flags, const char* section, HWND parent, HMODULE module, OsdTitle title, const char* filter,
                    std::string& path, int* result) {
    return exported(
        [&] {
            const RememberedSettings remembered(section);
            int type = remembered.number("OpenFilter", 1), preview = remembered.number("OpenPreview", 1);
            std::string folder = remembered.text("InitPath");
            if (folder.empty()) folder = path::parent(path);
            // Set before the dialog runs, so the caller finds 0 after a cancel as well.
            if (result) *result = 0;
            const int answer = GetFileOpen(filter, path, parent, dialogFlags(flags, filter), title.in(module).c_str(),
                                           folder, &type, &preview);
            if (answer != IDOK) return answer;
            // Lives until the return and so spans all three writes.
            const SettingsStore::Batch together(SettingsStore::shared());
            remembered.setText("InitPath", folder);
            remembered.setNumber("OpenFilter", type);
            remembered.setNumber("OpenPreview", preview);
            return answer;
        },
        IDCANCEL);
}

int OsdDoSaveDialog(UINT flags, const char* section, HWND parent, HMODULE module, OsdTitle title, const char* filter,
                    std::string* text, std::string& path, int* result) {
    return exported(
        [&] {
            const RememberedSettings remembered(section);
            OptionSetting options[] = {{OsdAskPassword, "SavePassword", SaveOptionOff},
                                       {OsdAskSelected, "SaveSelected", SaveOptionOff},
                                       {OsdAskCompressed, "SaveCompressed", SaveOptionOn}};
            // The names follow the order of the array above, so both must be changed together.
            auto& [password, selected, compressed] = options;
            for (OptionSetting& option : options)
                if (flags & option.flag) option.state = remembered.number(option.name, option.missing);
            int type = remembered.number("SaveFilter", 1), preview = remembered.number("SavePreview", 1);
            // The negative sign asks for the type that matches the name's extension. The number
            // still counts for names without one: "Untitled" with the stored type 1 ends in .pcx.
            if (flags & OsdTypeOfName) type = -type;

            std::string folder = startFolder(flags, path, remembered.text("InitPath")), chosen = path::fileName(path);
            // The search for a free name needs a real folder, so an empty one is replaced by the
            // current folder for this check only.
            if (flags & OsdUniqueName) chosen = uniqueName(folder.empty() ? path::currentFolder() : folder, chosen);
            const int answer = GetFileSave(
                filter, chosen, text, parent, dialogFlags(flags, filter) | ProposeWithoutExtension,
                title.in(module).c_str(), folder, &type, &password.state, &selected.state, &compressed.state, &preview);
            // Filled in before the answer is checked, so it is also valid after a cancel. `path`
            // changes only after IDOK.
            if (result)
                *result = (selected.state == SaveOptionOn ? OsdSelected : 0) |
                          (compressed.state == SaveOptionOn ? OsdCompressed : 0);
            if (answer != IDOK) return answer;

            path = chosen;
            const SettingsStore::Batch together(SettingsStore::shared());
            remembered.setText("InitPath", folder);
            remembered.setNumber("SaveFilter", type);
            remembered.setNumber("SavePreview", preview);
            // Options that weren't asked for keep their stored values. Their state here is
            // SaveOptionAbsent, which must not replace what another call has saved.
            for (const OptionSetting& option : options)
                if (flags & option.flag) remembered.setNumber(option.name, option.state);
            return answer;
        },
        IDCANCEL);
}
