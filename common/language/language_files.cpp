/*
 * Turns the name of a resource library into the path of the file to load. The path runs from the
 * guide file to the name of a settings value, from there to a language code, and the code becomes
 * the file's extension. Nothing is cached: each lookup reads the disk and the settings again, so a
 * choice made by the selector counts at once.
 */
#include "common/language/language_files.h"

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/settings_store.h"

Result<std::string> LanguageFiles::FindGuideFile() const {
    // A folder that can't be listed is treated like one without a guide. If several files match,
    // the first one listed is used.
    auto files = listFolder(folder, "*.lng");
    if (!files || files->empty()) return Error{-1, "There is no language guide file"};
    return path::join(folder, files->front().name);
}

Result<std::string> LanguageFiles::ReadGuideFile() const {
    auto file = FindGuideFile();
    if (!file) return file;
    auto text = readTextFile(*file);
    if (!text) return text;
    size_t length = 0;
    // The name ends at the first control or non-ASCII character, so "TestLanguage\r\nmore" gives
    // "TestLanguage". The cast rejects bytes from 0x80 where char is unsigned.
    while (length < text->size() && length < 255 && (*text)[length] >= ' ' && uint8_t((*text)[length]) < 0x80)
        ++length;
    if (length < 10) return Error{-1, "The language guide file names no setting"};
    return text->substr(0, length);
}

Result<std::string> LanguageFiles::ReadLanguageCode() const {
    auto name = ReadGuideFile();
    if (!name) return name;
    auto code = SettingsStore::shared().text(SettingsRoot::user, "SOFTWARE\\KAVEX\\Language", *name);
    // The code becomes a part of a file name, so it must not contain a path.
    if (!code || code->empty() || code->find('/') != code->npos) return Error{-1, "No language is chosen"};
    return *code;
}

Result<std::string> LanguageFiles::BuildLanguageResourcePath(const std::string& name) const {
    auto code = ReadLanguageCode();
    if (!code) return code;
    // "AppRes" with the code "ENU" becomes "AppRes.ENU".
    return path::join(folder, name + "." + *code);
}

Result<void> LanguageFiles::RunLanguageSelector(bool silent) const {
    std::vector<std::string> arguments;
    if (silent) arguments.push_back("/silent");
    auto selector = Process::start(path::join(folder, "LangSel5"), arguments);
    if (!selector) return selector.error();
    selector->wait();
    return {};
}

Result<std::string> LanguageFiles::find(const std::string& name) const {
    if (!FindGuideFile()) {
        std::string plain = path::join(folder, name + ".res");
        if (fileExists(plain)) return plain;
        return Error{LanguageError::nothingThere, plain};
    }
    // An unreadable guide or missing code isn't returned as an error here; like a missing file, it
    // leads to the selector.
    auto chosen = BuildLanguageResourcePath(name);
    if (chosen && fileExists(*chosen)) return chosen;
    if (auto selected = RunLanguageSelector(true); !selected)
        return Error{LanguageError::selectorFailed, selected.error().text};
    // The path must be built anew, since the selector may have changed the code.
    chosen = BuildLanguageResourcePath(name);
    if (chosen && fileExists(*chosen)) return chosen;
    return Error{LanguageError::stillMissing, name};
}
