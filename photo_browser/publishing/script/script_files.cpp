/*
 * Checks and converts the paths that scripts use, and moves texts between files and UTF-8 strings.
 * native() makes a script's path absolute, compares it with the places given to allow() and
 * returns "" for a refusal. Both sides are compared with links resolved, so a link inside an
 * allowed folder gives no access to what lies outside. loadScriptText() and saveScriptText() don't
 * check places themselves; they take a path that has been decided on before, and reading treats ""
 * as refused.
 */
#include "photo_browser/publishing/script/script_files.h"

#include <algorithm>

#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"

namespace {
// Stands for a backslash in a file name. This character is for private use and doesn't occur in other texts.
constexpr std::string_view hiddenBackslash = "\xEF\x81\x9C";

// The search goes on behind the inserted text, so it ends even if `to` contains `from`.
std::string replaced(std::string text, std::string_view from, std::string_view to) {
    for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

// Goes up to the nearest folder that exists, then down again, taking the spelling on the disk for
// each name. With "/t/Parts/Frame.txt" on the disk, "/t/parts/FRAME.txt" first becomes "/t/Parts".
// A name that isn't found stays as it is, so new files can be created.
std::string foundWithoutCase(const std::string& path) {
    if (path::isRoot(path) || fileInfo(path)) return path;
    const std::string folder = foundWithoutCase(path::parent(path));
    const std::string name = path::findInFolder(folder, path::fileName(path));
    return path::join(folder, name.empty() ? path::fileName(path) : path::fileName(name));
}

// Returns the code page that a page declares near its beginning. UTF-8 if there is none or it is unknown.
UINT codePageOf(std::string_view text) {
    const std::string_view head = text.substr(0, 4096);
    const size_t found = findNoCase(head, "charset=");
    if (found == std::string_view::npos) return CP_UTF8;
    const std::string_view name = trimText(head.substr(found + 8, 16), "\"' ");
    if (startsWithNoCase(name, "iso-8859-1")) return 1252;
    if (!startsWithNoCase(name, "windows-125") || name.size() < 12) return CP_UTF8;
    // "windows-125" has 11 characters, so name[11] is the last digit: "windows-1250" gives 1250 +
    // 0.
    const UINT page = 1250 + UINT(name[11] - '0');
    return isKnownCodePage(page) ? page : CP_UTF8;
}

// Writes characters that the code page doesn't have as HTML entities.
std::string encoded(const std::string& text, UINT codePage) {
    if (codePage == CP_UTF8) return text;
    std::string bytes;
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const char32_t code = nextCodePoint(text, at);
        // A result of "?" means that the code page lacks the character, unless it was a question
        // mark itself.
        const std::string one = fromUtf8(std::string_view(text).substr(start, at - start), codePage);
        bytes += one == "?" && code != '?' ? "&#" + std::to_string(uint32_t(code)) + ";" : one;
    }
    return bytes;
}
} // namespace

// Real backslashes are hidden first; otherwise those made from slashes would be hidden, too.
std::string toScriptPath(const std::string& path) { return replaced(replaced(path, "\\", hiddenBackslash), "/", "\\"); }
std::string toNativePath(const std::string& path) { return replaced(replaced(path, "\\", "/"), hiddenBackslash, "\\"); }

void ScriptFiles::allow(const std::string& path, FileUse use) {
    if (!path.empty()) allowed.push_back({realPath(path), use});
}

bool ScriptFiles::isAllowed(const std::string& path, FileUse use) const {
    const std::string real = realPath(path);
    return std::ranges::any_of(allowed, [&](const Place& place) {
        return (use == FileUse::read || place.use == FileUse::write) && path::isWithin(real, place.path);
    });
}

std::string ScriptFiles::native(const std::string& path, FileUse use) const {
    // System functions end a path at a null character, so they would open another file than the
    // one checked.
    if (path.empty() || path.find('\0') != std::string::npos) return "";
    const std::string whole = path::normalized(path::join(home, toNativePath(path)));
    if (!isAllowed(whole, use)) return "";
    const std::string found = foundWithoutCase(whole);
    // Ignoring case can lead to another file or link than the one checked, so the result is
    // checked again.
    return found == whole || isAllowed(found, use) ? found : "";
}

Result<std::string> loadScriptText(const std::string& file) {
    if (file.empty()) return Error{-1, "It may not be read."};
    auto read = readTextFile(file, longestScriptText);
    if (!read) return read;
    std::string text = std::move(*read);
    text.resize(std::min(text.size(), text.find('\0')));
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    if (isUtf8(text)) return text;
    const UINT own = codePageOf(text);
    // The text isn't valid UTF-8, so a page declaring UTF-8 or nothing is read in the default code
    // page.
    return toUtf8(text, own == CP_UTF8 ? CP_ACP : own);
}

Result<void> saveScriptText(const std::string& file, const std::string& text) {
    auto replacing = ReplaceFile::openInPlaceOf(file);
    if (!replacing) return replacing.error();
    replacing->skipSync(); // a gallery has thousands of files and can be made again
    const auto written = replacing->write(encoded(text.substr(0, text.find('\0')), codePageOf(text)));
    return written ? replacing->commit() : written;
}
