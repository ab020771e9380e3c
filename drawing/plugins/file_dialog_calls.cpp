/*
 * Shows the file and export dialogs of a separately loaded library and remembers their settings in
 * the registry. Each of the four functions goes through withDialogs(), which loads the library,
 * runs the given code and unloads it again. That code reads the stored values, calls the dialog
 * and, if the result is IDOK, writes the values back; nothing is saved for a cancelled dialog. The
 * export dialogs do this with tables of settings, the others value by value.
 */
#include "drawing/plugins/file_dialog_calls.h"

#include "KVect5Res_editing_ids.h"
#include "drawing/services/host.h"
#include "drawing/services/registry_settings.h"
#include "imaging/core/formats.h"
#include "platform/base/exported.h"
#include "platform/base/module.h"

namespace {
enum class Kind { number, flag };
// Ties a name in the registry to a member of the record, so that load() and save() work from the
// same table.
template <typename Record>
struct Setting { // a setting that is restored in the next dialog
    const char* name;
    int32_t Record::*value;
    Kind kind = Kind::number;
    bool isOnlyWritten = false;
};

using Wmf = tagWMFEXPORTOPTIONS;
constexpr Setting<Wmf> wmfSettings[] = {{"posTab", &Wmf::posTab},
                                        {"isPlaceableHeader", &Wmf::isPlaceableHeader, Kind::flag},
                                        {"isSeparateColor", &Wmf::isSeparateColor, Kind::flag},
                                        {"colorSeparate", &Wmf::colorSeparate}};
using Bmp = tagBMPEXPORTOPTIONS;
// The tab position is written but not read back, so the dialog opens with the value that
// FileDlgDoExportBmpDialog() sets, 1.
constexpr Setting<Bmp> bmpSettings[] = {{"posTab", &Bmp::posTab, Kind::number, true},
                                        {"isSizeXY", &Bmp::isSizeXY, Kind::flag},
                                        {"sizeX", &Bmp::sizeX},
                                        {"sizeY", &Bmp::sizeY},
                                        {"isProportion", &Bmp::isProportion, Kind::flag},
                                        {"isSizeDPI", &Bmp::isSizeDPI, Kind::flag},
                                        {"sizeDPI", &Bmp::sizeDPI},
                                        {"bpp", &Bmp::bpp},
                                        {"dithering", &Bmp::dithering},
                                        {"grayScale", &Bmp::grayScale, Kind::flag},
                                        {"ditherPalette", &Bmp::ditherPalette},
                                        {"compress", &Bmp::compress},
                                        {"jpegQuality", &Bmp::jpegQuality},
                                        {"isSeparateColor", &Bmp::isSeparateColor, Kind::flag},
                                        {"colorSeparate", &Bmp::colorSeparate},
                                        {"antialiasing", &Bmp::antialiasing, Kind::flag},
                                        {"transparent", &Bmp::transparent, Kind::flag},
                                        {"isbkgndcolor", &Bmp::isbkgndcolor, Kind::flag}};
// The background colour is converted between COLORREF and int, so it is loaded and saved apart
// from the table of int32_t members.
constexpr const char *wmfSection = "Dialogs\\ExportWmf", *bmpSection = "Dialogs\\ExportBmp", *groundName = "bkgndcolor";

int loadNumber(const std::string& section, const char* name, int missing) {
    return LoadRegInt(section, name, missing, 0, 0);
}

// The record's initial values are the defaults.
template <typename Record, size_t count>
void load(const char* section, const Setting<Record> (&settings)[count], Record& record) {
    for (const auto& [name, value, kind, isOnlyWritten] : settings)
        if (!isOnlyWritten)
            record.*value = kind == Kind::flag ? LoadRegBOOL(section, name, record.*value)
                                               : loadNumber(section, name, record.*value);
}
template <typename Record, size_t count>
void save(const char* section, const Setting<Record> (&settings)[count], const Record& record) {
    // Settings that are only written are included here, unlike in load().
    for (const auto& [name, value, kind, isOnlyWritten] : settings)
        kind == Kind::flag ? SaveRegBOOL(section, name, record.*value) : SaveRegInt(section, name, record.*value);
}

// Loads the dialogs' library and calls one of its functions.
template <typename Function, typename Run>
int withDialogs(const char* name, Run run) {
    return exported(
        [&]() -> int {
            // The library stays loaded just for the call, so `run` must not keep anything that
            // points into it.
            const auto library = loadModule("FileDlg5");
            auto* function = library ? procAddress<Function>(*library, name) : nullptr;
            constexpr UINT warning = 48;
            // Without the library or the function the user gets a message, and the caller sees the
            // same result as for a cancelled dialog.
            if (!function) KmfMessageBox(KVect5Res_ids::FileDialogsMissing, warning, 0);
            const int result = function ? run(function) : IDCANCEL;
            if (library) freeModule(*library);
            return result;
        },
        IDCANCEL);
}

UINT dialogFlags(uint32_t flags, const char* filter) {
    constexpr UINT withExtraButton = 0x8000;
    UINT wanted = flags & extraButton ? withExtraButton : 0;
    // A filter of the caller replaces the choice by flags: bitmap and vector formats are both
    // offered, and `resourceFiles` has no effect.
    if (filter) return wanted | OfferBitmapFormats | OfferVectorFormatsToo;
    if (flags & bitmapFormats) wanted |= OfferBitmapFormats;
    if (flags & vectorFormats) wanted |= OfferVectorFormatsToo;
    if (flags & resourceFiles) wanted |= OfferResourceFiles;
    return wanted;
}

std::string titleText(const char* title) {
    constexpr uintptr_t ids = 0x10000;
    const auto id = reinterpret_cast<uintptr_t>(title);
    // A value below 0x10000 is the number of a text and not a pointer: 0x1234 loads text 4660.
    // Null gives an empty title.
    return id >= ids ? title : id ? libraryText(uint32_t(id)) : "";
}
} // namespace

int FileDlgDoSaveDialog(uint32_t flags, const char* sectionName, HWND parent, const char* title, const char* filter,
                        std::string* text, std::string& path, int* options) {
    // Set first, so that the caller finds 0 after a cancelled dialog or if the library is missing.
    if (options) *options = 0;
    return withDialogs<decltype(GetFileSave)>("GetFileSave", [&](auto* ask) {
        const std::string section = sectionName ? sectionName : "", caption = titleText(title);
        struct Choice {
            uint32_t flag;
            const char* name;
            int value;
        } choices[] = {{askPassword, "SavePassword", SaveOptionOff},
                       {askSelected, "SaveSelected", SaveOptionOff},
                       {askCompressed, "SaveCompressed", SaveOptionOn}};
        // References to the array's elements: the loop below changes the values that the dialog
        // gets and returns.
        auto& [password, selected, compressed] = choices;
        // Choices that were not asked for are marked absent and, further down, not saved. The
        // others start with the stored value or, without one, with the default from the array.
        for (Choice& each : choices)
            each.value = flags & each.flag ? loadNumber(section, each.name, each.value) : int(SaveOptionAbsent);
        int type = loadNumber(section, "SaveFilter", 1), preview = LoadRegBOOL(section, "SavePreview", true);
        std::string folder = LoadRegString(section, "InitPath", "");
        const int result = ask(filter, path, text, parent, dialogFlags(flags, filter), caption.c_str(), folder, &type,
                               &password.value, &selected.value, &compressed.value, &preview);
        if (result != IDOK) return result;
        SaveRegString(section, "InitPath", folder);
        SaveRegInt(section, "SaveFilter", type);
        SaveRegBOOL(section, "SavePreview", preview);
        for (const Choice& each : choices)
            if (flags & each.flag) SaveRegInt(section, each.name, each.value);
        // Bit 0 stands for the selection and bit 1 for compression, so both give 3. The password
        // choice is stored but not reported here.
        if (options) *options = (selected.value == SaveOptionOn) + 2 * (compressed.value == SaveOptionOn);
        return result;
    });
}

int FileDlgDoOpenDialog(uint32_t flags, const char* sectionName, HWND parent, const char* title, const char* filter,
                        std::string& path, int* options) {
    if (options) *options = 0;
    return withDialogs<decltype(GetFileOpen)>("GetFileOpen", [&](auto* ask) {
        const std::string section = sectionName ? sectionName : "", caption = titleText(title);
        int type = loadNumber(section, "OpenFilter", 1), preview = LoadRegBOOL(section, "OpenPreview", true);
        // The folder has the same name in the registry as in the save dialog, so with equal
        // section names both dialogs share it. Filter and preview are separate.
        std::string folder = LoadRegString(section, "InitPath", "");
        const int result =
            ask(filter, path, parent, dialogFlags(flags, filter), caption.c_str(), folder, &type, &preview);
        if (result != IDOK) return result;
        SaveRegString(section, "InitPath", folder);
        SaveRegInt(section, "OpenFilter", type);
        SaveRegBOOL(section, "OpenPreview", preview);
        return result;
    });
}

int FileDlgDoExportWmfDialog(HWND parent, const char* path, tagWMFEXPORTOPTIONS* options) {
    if (!options) return IDCANCEL;
    return withDialogs<decltype(DoDlgExportWmf)>("DoDlgExportWmf", [&](auto* ask) {
        *options = {.path = path ? path : ""};
        // Comes after the assignment, which resets the whole record; members without a stored
        // value keep these defaults. After a cancelled dialog the record is not set back to what
        // the caller passed.
        load(wmfSection, wmfSettings, *options);
        const int result = ask(parent, options);
        if (result == IDOK) save(wmfSection, wmfSettings, *options);
        return result;
    });
}

int FileDlgDoExportBmpDialog(HWND parent, const char* path, int left, int top, int right, int bottom,
                             tagBMPEXPORTOPTIONS* options) {
    if (!options) return IDCANCEL;
    return withDialogs<decltype(DoDlgExportBmp)>("DoDlgExportBmp", [&](auto* ask) {
        *options = {.path = path ? path : "", .box = {left, top, right, bottom}, .posTab = 1};
        // Needs the path that was just assigned, since the format follows from its extension. A
        // format set by the caller is overwritten.
        options->format = KBLGetFormatFileExt(options->path.c_str());
        load(bmpSection, bmpSettings, *options);
        options->bkgndcolor = COLORREF(loadNumber(bmpSection, groundName, int(options->bkgndcolor)));
        const int result = ask(parent, options, nullptr);
        if (result != IDOK) return result;
        save(bmpSection, bmpSettings, *options);
        SaveRegInt(bmpSection, groundName, int(options->bkgndcolor));
        return result;
    });
}
