/*
 * Reads single values or whole sections from an INI file, which is loaded anew by each call. A
 * missing file counts as an empty one, so the caller gets the default or an empty text.
 */
#include "photo_browser/base/ini_readers.h"

#include <optional>

#include "platform/base/file.h"
#include "platform/base/locale.h"

namespace {
constexpr std::string_view lineEnd = "\r\n";

// Returns the text after the section's heading.
std::optional<std::string_view> afterHeading(std::string_view text, std::string_view section) {
    // The line end belongs to the heading, so a heading followed by other text on its line isn't
    // found.
    const std::string heading = "[" + std::string(section) + "]\r\n";
    const size_t start = text.find(heading);
    if (start == std::string_view::npos) return {};
    // This view points into the caller's text, which must outlive it.
    return text.substr(start + heading.size());
}

std::optional<std::string> find(std::string_view section, std::string_view key, const std::string& file) {
    const std::string text = readTextFile(file).valueOr({});
    auto rest = afterHeading(text, section);
    while (rest && !rest->empty()) {
        const size_t end = std::min(rest->find(lineEnd), rest->size());
        const std::string_view line = rest->substr(0, end);
        // For "Size=12" and the key "Size", the character at 4 must be "=", so "Sizes=12" doesn't
        // match. The length is checked first to keep that index valid.
        if (line.size() > key.size() && line[key.size()] == '=' && line.starts_with(key))
            return std::string(line.substr(key.size() + 1));
        // The last line may have no line end; the minimum stops at the end of the text.
        rest->remove_prefix(std::min(end + lineEnd.size(), rest->size()));
    }
    return {};
}
} // namespace

std::string IniFileReadSection(std::string_view section, const std::string& file) {
    const std::string text = readTextFile(file).valueOr({});
    const auto rest = afterHeading(text, section);
    return rest ? std::string(rest->substr(0, rest->find('['))) : std::string();
}

std::string IniFileReadString(std::string_view section, std::string_view key, std::string_view missing,
                              const std::string& file) {
    return find(section, key, file).value_or(std::string(missing));
}

int IniFileReadInt(std::string_view section, std::string_view key, int missing, const std::string& file) {
    const auto text = find(section, key, file);
    // "Size=" counts as missing here, while IniFileReadString returns its empty value.
    return text && !text->empty() ? parseInteger(*text) : missing;
}
