/*
 * Holds settings in a sorted map from folded key paths to keys, whose values are mapped by folded
 * name, and converts this to text and back. parse() cuts the text into lines, takes them apart
 * with takeQuoted() and parseValue(), and builds the tree with the same createKey() and set() that
 * callers use. text() writes the form that parse() reads, in the order of the maps, so the order
 * of the changes doesn't show. createKey() adds missing parents, on which subkeys() relies.
 */
#include "platform/base/settings_tree.h"

#include <charconv>

#include "platform/base/text.h"

namespace {
// Line ends and zero bytes become escapes. A value must stay on one line, because parse() splits
// the text at line ends before it looks at quotes.
void appendQuoted(std::string& text, std::string_view value) {
    text += '"';
    for (char c : value) {
        switch (c) {
        case '\n': text += "\\n"; break;
        case '\r': text += "\\r"; break;
        case '\0': text += "\\0"; break;
        case '"':
        // These two get a backslash and then, through the default case, themselves.
        case '\\': text += '\\'; [[fallthrough]];
        default: text += c;
        }
    }
    text += '"';
}

// Removes a quoted text from the front of the line and returns it.
std::optional<std::string> takeQuoted(std::string_view& line) {
    if (!line.starts_with('"')) return std::nullopt;
    std::string value;
    for (size_t i = 1; i < line.size(); ++i) {
        if (line[i] == '"') {
            // The line is shortened only on success. What follows the closing quote is left for
            // the caller to check.
            line.remove_prefix(i + 1);
            return value;
        }
        if (line[i] != '\\') {
            value += line[i];
            continue;
        }
        // A backslash at the very end has nothing to escape. The loop then ends without a closing
        // quote, and the text is refused.
        char next = ++i < line.size() ? line[i] : '\0';
        // Other characters stand for themselves, which covers the escaped quote and backslash.
        value += next == 'n' ? '\n' : next == 'r' ? '\r' : next == '0' ? '\0' : next;
    }
    return std::nullopt;
}

void appendHex(std::string& text, std::string_view bytes) {
    static constexpr char digits[] = "0123456789ABCDEF";
    text += '#';
    for (char byte : bytes) {
        // The cast avoids a negative index where char is signed: the byte FF gives 15 here and 15
        // below, hence "FF".
        text += digits[uint8_t(byte) >> 4];
        text += digits[uint8_t(byte) & 15];
    }
}

// The first character tells the type: a quote for a text, # for bytes, otherwise a decimal number.
// Leftover characters make the value invalid, as in "a"b or 12x.
std::optional<SettingsValue> parseValue(std::string_view text) {
    if (text.starts_with('"')) {
        auto value = takeQuoted(text);
        if (!value || !text.empty()) return std::nullopt;
        return SettingsValue{SettingsValue::text, *value};
    }
    SettingsValue value{SettingsValue::binary, {}};
    if (text.starts_with('#')) {
        for (size_t i = 1; i < text.size(); i += 2) {
            uint8_t byte = 0;
            const char* start = text.data() + i;
            // Each byte needs two digits: #0 ends too early, and #0G stops after one digit. A #
            // alone is an empty value.
            if (i + 2 > text.size() || std::from_chars(start, start + 2, byte, 16).ptr != start + 2)
                return std::nullopt;
            value.bytes += char(byte);
        }
        return value;
    }
    uint32_t number = 0;
    const char* end = text.data() + text.size();
    if (text.empty() || std::from_chars(text.data(), end, number).ptr != end) return std::nullopt;
    return SettingsValue::ofNumber(number);
}

std::string folded(std::string_view text) { return lowerText(text); }
} // namespace

// One invalid line makes the whole text invalid, so the caller gets no half-read tree. A repeated
// key continues the earlier one, and a repeated name replaces the value.
std::optional<SettingsTree> SettingsTree::parse(std::string_view text) {
    SettingsTree tree;
    std::string key;
    while (!text.empty()) {
        // The last line may lack a line end; find then returns npos, and the rest is taken.
        size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = trimText(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.empty() || line[0] == '#') continue;
        if (line[0] == '[') {
            // Refuses [] and a path that starts with a backslash, whose first part would be empty.
            if (line.size() < 3 || line.back() != ']' || line[1] == '\\') return std::nullopt;
            key = line.substr(1, line.size() - 2);
            // Done even if no values follow, so that empty keys survive writing and reading.
            tree.createKey(key);
            continue;
        }
        auto name = takeQuoted(line);
        // A value before the first key has no place in the tree. The name has been cut off the
        // line, so the = must come next, without a space.
        if (!name || key.empty() || !line.starts_with('=')) return std::nullopt;
        auto value = parseValue(line.substr(1));
        if (!value) return std::nullopt;
        tree.set(key, *name, *value);
    }
    return tree;
}

std::string SettingsTree::text() const {
    std::string text = "# Settings. Programs may be running: they read a change at once.\n";
    for (const auto& [folded, key] : keys) {
        text.append("\n[").append(key.path).append("]\n");
        for (const auto& [foldedName, named] : key.values) {
            appendQuoted(text, named.name);
            text += '=';
            switch (named.value.type) {
            case SettingsValue::number: text += std::to_string(named.value.asNumber()); break;
            case SettingsValue::text: appendQuoted(text, named.value.bytes); break;
            case SettingsValue::binary: appendHex(text, named.value.bytes); break;
            }
            text += '\n';
        }
    }
    return text;
}

// The pointer leads into the map. It holds until the value is deleted or the tree is replaced.
const SettingsValue* SettingsTree::value(std::string_view key, std::string_view name) const {
    auto foundKey = keys.find(folded(key));
    if (foundKey == keys.end()) return nullptr;
    auto found = foundKey->second.values.find(folded(name));
    return found == foundKey->second.values.end() ? nullptr : &found->second.value;
}

bool SettingsTree::hasKey(std::string_view key) const { return keys.contains(folded(key)); }

std::vector<std::string> SettingsTree::subkeys(std::string_view key) const {
    std::vector<std::string> names;
    // The backslash keeps neighbours out: user\ab doesn't belong to user\a.
    std::string start = folded(key) + "\\";
    // Descendants lie together in the sorted map, so the walk ends at the first other path. Below
    // user\a, user\a\b has no further backslash and counts, while user\a\b\c is skipped. The name
    // comes from path, which keeps its spelling.
    for (auto next = keys.lower_bound(start); next != keys.end() && next->first.starts_with(start); ++next)
        if (next->first.find('\\', start.size()) == next->first.npos)
            names.push_back(next->second.path.substr(next->second.path.rfind('\\') + 1));
    return names;
}

std::vector<std::string> SettingsTree::valueNames(std::string_view key) const {
    std::vector<std::string> names;
    auto found = keys.find(folded(key));
    if (found != keys.end())
        for (const auto& [folded, named] : found->second.values)
            names.push_back(named.name);
    return names;
}

// Parents are made first, up to one that exists or a path without a backslash. An existing key
// keeps its spelling.
bool SettingsTree::createKey(std::string_view key) {
    if (hasKey(key)) return false;
    size_t above = key.rfind('\\');
    if (above != key.npos) createKey(key.substr(0, above));
    keys[folded(key)].path = key;
    return true;
}

bool SettingsTree::set(std::string_view key, std::string_view name, const SettingsValue& value) {
    const SettingsValue* old = this->value(key, name);
    // Equal in type and bytes, so the store needn't write the file.
    if (old && *old == value) return false;
    // Without this, keys[] below would add a key with an empty path and without parents.
    createKey(key);
    Named& named = keys[folded(key)].values[folded(name)];
    if (!old) named.name = name;
    named.value = value;
    return true;
}

// The key remains, even if this was its last value.
bool SettingsTree::deleteValue(std::string_view key, std::string_view name) {
    auto found = keys.find(folded(key));
    return found != keys.end() && found->second.values.erase(folded(name)) > 0;
}

bool SettingsTree::deleteTree(std::string_view key) {
    std::string path = folded(key);
    if (keys.erase(path) == 0) return false;
    // Confines the removal below to descendants: deleting user\a leaves user\ab.
    path += '\\';
    std::erase_if(keys, [&](const auto& entry) { return entry.first.starts_with(path); });
    return true;
}
