/*
 * Keeps an INI text as a list of lines and answers each question by scanning that list, so a
 * change touches single lines and the rest is written back as read. Lookups run from findSection()
 * through endOfSection() to findKey(), and lines.size() means "not found" in all of them. The
 * profile functions at the end read the file anew on every call. Writing reads, changes and
 * replaces the file under one lock.
 */
#include "platform/base/ini_file.h"

#include <algorithm>
#include <mutex>

#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"

namespace {
// Left in the text, these bytes would hide a heading on the first line, since that line would no
// longer begin with "[".
constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";

// The name in a line "[name]"; text after the bracket is ignored.
std::optional<std::string_view> headingOf(std::string_view line) {
    line = trimText(line);
    if (!line.starts_with('[')) return std::nullopt;
    // Without a "]" the length wraps to a huge number and substr() takes the rest of the line:
    // "[open" gives "open".
    return trimText(line.substr(1, line.find(']') - 1));
}

// Gives nothing for lines without "=", with an empty name or with ";" in front. Such lines are
// skipped by lookups but stay in the file.
std::optional<std::string_view> keyOf(std::string_view line) {
    size_t equals = line.find('=');
    std::string_view key = trimText(line.substr(0, equals));
    if (equals == line.npos || key.empty() || key[0] == ';') return std::nullopt;
    return key;
}

std::string_view withoutQuotes(std::string_view value) {
    // The size check keeps a single quote character from counting as both ends of a pair.
    bool quoted = value.size() >= 2 && value.front() == value.back() && (value[0] == '"' || value[0] == '\'');
    return quoted ? value.substr(1, value.size() - 2) : value;
}

std::string valueOf(std::string_view line) {
    // Only the first "=" separates: "a=b=c" gives "b=c". Blanks are trimmed before the quotes go,
    // so blanks inside quotes survive.
    return std::string(withoutQuotes(trimText(line.substr(line.find('=') + 1))));
}

// Replaces line ends in a value, since the rest of it would otherwise be read as lines of their own.
std::string oneLine(std::string_view text) {
    std::string line(text);
    std::ranges::replace_if(
        line, [](char c) { return c == '\r' || c == '\n' || c == '\0'; }, ' ');
    return line;
}

std::string profilePath(const std::string& file) {
    return file.find('/') == file.npos ? path::join(configFolder(), file) : file;
}

// Any failure to read counts as an empty file, which makes the callers return their defaults.
IniText load(const std::string& file) { return IniText(readTextFile(profilePath(file)).valueOr({})); }
} // namespace

IniText::IniText(std::string_view text) {
    if (text.starts_with(byteOrderMark)) text.remove_prefix(byteOrderMark.size());
    // One "\r\n" anywhere is enough for text() to write "\r\n" after every line. A text without
    // line ends gets "\r\n" too.
    unixEnds = text.find('\n') != text.npos && text.find("\r\n") == text.npos;
    while (!text.empty()) {
        size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        if (line.ends_with('\r')) line.remove_suffix(1);
        lines.emplace_back(line);
        // The last line may have no line end; then end + 1 would lie beyond the text.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}

// The first matching heading wins. A later section of the same name is listed by sections() but
// never searched.
size_t IniText::findSection(std::string_view name) const {
    name = trimText(name);
    auto found = std::ranges::find_if(lines, [&](const std::string& line) {
        auto heading = headingOf(line);
        return heading && equalNoCase(*heading, name);
    });
    return size_t(found - lines.begin());
}

// For a heading that wasn't found this returns lines.size(), so the callers' loops, which start at
// heading + 1, do nothing.
size_t IniText::endOfSection(size_t heading) const {
    size_t end = std::min(heading + 1, lines.size());
    while (end < lines.size() && !headingOf(lines[end]))
        ++end;
    return end;
}

size_t IniText::findKey(std::string_view section, std::string_view name) const {
    // Names in the file are trimmed by keyOf(), so the wanted one must be as well, or "  7" would
    // never match.
    name = trimText(name);
    size_t heading = findSection(section), end = endOfSection(heading);
    for (size_t i = heading + 1; i < end; ++i)
        if (auto key = keyOf(lines[i]); key && equalNoCase(*key, name)) return i;
    return lines.size();
}

std::optional<std::string> IniText::value(std::string_view section, std::string_view key) const {
    size_t line = findKey(section, key);
    if (line == lines.size()) return std::nullopt;
    return valueOf(lines[line]);
}

std::vector<std::string> IniText::sections() const {
    std::vector<std::string> names;
    for (const std::string& line : lines)
        if (auto heading = headingOf(line)) names.emplace_back(*heading);
    return names;
}

// A repeated key appears once for each of its lines, while value() sees only the first.
std::vector<IniText::Entry> IniText::entries(std::string_view section) const {
    std::vector<Entry> all;
    size_t heading = findSection(section), end = endOfSection(heading);
    for (size_t i = heading + 1; i < end; ++i)
        if (auto key = keyOf(lines[i])) all.push_back({std::string(*key), valueOf(lines[i])});
    return all;
}

std::vector<std::string> IniText::keys(std::string_view section) const {
    std::vector<std::string> names;
    for (Entry& entry : entries(section))
        names.push_back(std::move(entry.key));
    return names;
}

void IniText::set(std::string_view section, std::string_view key, std::string_view value) {
    std::string line = oneLine(key) + "=" + oneLine(value);
    size_t place = findKey(section, key);
    if (place < lines.size()) {
        // The whole line is replaced, so the key takes the caller's spelling and quotes around the
        // old value are gone.
        lines[place] = line;
        return;
    }
    size_t heading = findSection(section);
    // The new heading lands at the index that meant "not found", so heading is valid from here on
    // without another search.
    if (heading == lines.size()) lines.push_back("[" + oneLine(section) + "]");
    size_t end = endOfSection(heading);
    // With "[A]", "x=1", "", "[B]" the end moves from 3 to 2, and the new line follows "x=1". The
    // limit keeps it below the heading even if the section holds only blank lines.
    while (end > heading + 1 && trimText(lines[end - 1]).empty())
        --end; // blank lines before the next section stay there
    lines.insert(lines.begin() + long(end), line);
}

// Only the first line with this key goes; a second one then becomes the value that is found.
bool IniText::removeKey(std::string_view section, std::string_view key) {
    size_t place = findKey(section, key);
    if (place == lines.size()) return false;
    lines.erase(lines.begin() + long(place));
    return true;
}

bool IniText::removeSection(std::string_view section) {
    size_t heading = findSection(section);
    if (heading == lines.size()) return false;
    // Comments and blank lines up to the next heading go with the section.
    lines.erase(lines.begin() + long(heading), lines.begin() + long(endOfSection(heading)));
    return true;
}

std::string IniText::text() const {
    std::string text;
    // The last line gets an end even if it had none when read. A byte order mark is not written
    // again.
    for (const std::string& line : lines)
        text.append(line).append(unixEnds ? "\n" : "\r\n");
    return text;
}

std::string GetPrivateProfileString(std::string_view section, std::string_view key, std::string_view missing,
                                    const std::string& file) {
    return load(file).value(section, key).value_or(std::string(missing));
}

int GetPrivateProfileInt(std::string_view section, std::string_view key, int missing, const std::string& file) {
    auto value = load(file).value(section, key);
    // The default is only for a missing key: a value without leading digits gives 0.
    return value ? parseInteger(*value) : missing;
}

Result<void> WritePrivateProfileString(std::string_view section, std::optional<std::string_view> key,
                                       std::optional<std::string_view> value, const std::string& file) {
    // Without the lock, two threads could read the same old text, and the later replacement would
    // undo the earlier change. It works within this process only.
    static std::mutex lock;
    std::lock_guard guard(lock);
    std::string path = profilePath(file);
    auto old = readTextFile(path);
    if (!old && old.error().code != ENOENT) return old.error(); // a file that can't be read must not be replaced
    IniText text(old ? *old : std::string());
    bool changed = true;
    if (!key)
        changed = text.removeSection(section);
    else if (!value)
        changed = text.removeKey(section, *key);
    else
        text.set(section, *key, *value);
    // Deleting something that doesn't exist succeeds without writing the file. Setting a value
    // always writes it, even if it is the same.
    return changed ? replaceFile(path, text.text()) : Result<void>();
}

std::string GetProfileString(std::string_view section, std::string_view key, std::string_view missing) {
    return GetPrivateProfileString(section, key, missing, "win.ini");
}
