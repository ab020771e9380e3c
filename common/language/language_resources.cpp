/*
 * Loads the resource library that LanguageFiles finds in the program's folder, and reports
 * failures. An error code from the search travels unchanged to ShowLanguageError(), where it
 * selects the message; the text goes to stderr and into a message box before the process ends.
 */
#include "common/language/language_resources.h"

#include <cstdio>
#include <cstdlib>

#include "common/language/language_files.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"

namespace {
// Only used for the message text; it has no influence on which file is loaded.
HMODULE baseModule = nullptr;
} // namespace

void SetLanguageModule(HMODULE module) { baseModule = module; }

HRESULT LoadLanguageResources(const std::string& name, HMODULE* out) {
    if (!out) return E_POINTER;
    *out = nullptr;
    auto file = LanguageFiles(programFolder()).find(name);
    if (file) *out = LoadResourceLibrary(*file);
    if (*out) return S_OK;
    // A file that was found but couldn't be loaded is reported with its path, otherwise the search
    // supplies code and detail. This call doesn't return, because it ends the process.
    ShowLanguageError(file ? LanguageError::unreadable : file.error().code, AfterError::endProcess,
                      file ? *file : file.error().text);
    return E_FAIL;
}

HRESULT LoadModuleLanguageResources(const std::string& modulePath, HMODULE* out) {
    return LoadLanguageResources(path::baseName(modulePath) + "Res", out);
}

HRESULT FreeLanguageResources(HMODULE module) {
    if (module) FreeResourceLibrary(module);
    return S_OK;
}

std::string languageErrorText(int code, const std::string& detail) {
    // The index is the error code, so the order must match the values of LanguageError: 2, 7, 8
    // and 9 are used there.
    static constexpr const char* texts[] = {
        "Unknown error",
        "Language enumeration guide file not found! (extension: %s)",
        "Failed to start language setting application!",
        "Error when generating unique registry key!",
        "Error enumerating language packs!",
        "No language pack instaled!",
        "Error when writing extension to registry!",
        "Failed to load resources!",
        "GuideFile and DefaultResources(.dll) are missing!",
        "Failed to load resource file: %s",
        "Failed to locate module (HINSTANCE=%s) for which to load load resource in resInitFromModule",
    };
    // Zero, negative codes and those from 11 on give "Unknown error".
    std::string text = texts[code > 0 && size_t(code) < std::size(texts) ? code : 0];
    // Texts without a placeholder drop the detail, as with code 8.
    if (size_t place = text.find("%s"); place != text.npos) text.replace(place, 2, detail);
    text += "\nCurrent module:" + programPath();
    text += "\nBasePath extract from HINSTANCE = " + modulePath(baseModule);
    return text + " (HINSTANCE=" + std::to_string(reinterpret_cast<intptr_t>(baseModule)) + ")";
}

void ShowLanguageError(int code, AfterError after, const std::string& detail) {
    std::string text = languageErrorText(code, detail);
    std::fprintf(stderr, "%s\n", text.c_str()); // for systems without a display
    MessageBox(nullptr, text, "", MB_ICONERROR);
    // Ends at once, without running destructors or exit handlers.
    if (after == AfterError::endProcess) std::_Exit(-1);
}
