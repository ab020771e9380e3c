// INI files: "[section]" and "key=value" lines. Names match without regard to case. Spaces around names and values are
// dropped, and so is one pair of quotes around a value: "key="A", "B"" gives A", "B.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

// The text of an INI file. Changes leave all other lines as they are.
class IniText {
public:
    explicit IniText(std::string_view text = {});
    std::optional<std::string> value(std::string_view section, std::string_view key) const;
    std::vector<std::string> sections() const;                     // in file order
    std::vector<std::string> keys(std::string_view section) const; // in file order
    struct Entry {
        std::string key, value;
    };
    // For long sections: each call of value() searches from the start.
    std::vector<Entry> entries(std::string_view section) const;
    void set(std::string_view section, std::string_view key, std::string_view value);
    bool removeKey(std::string_view section, std::string_view key);
    bool removeSection(std::string_view section);
    std::string text() const;

private:
    size_t findSection(std::string_view name) const; // the number of its heading's line; lines.size() = not found
    size_t endOfSection(size_t heading) const;
    size_t findKey(std::string_view section, std::string_view key) const;
    std::vector<std::string> lines; // without line ends
    bool unixEnds = false;
};

// The classic profile calls. A file name without a folder means a file in the user's configuration folder. A missing
// file, section or key gives the default. A number is read from the value's leading decimal digits.
std::string GetPrivateProfileString(std::string_view section, std::string_view key, std::string_view missing,
                                    const std::string& file);
int GetPrivateProfileInt(std::string_view section, std::string_view key, int missing, const std::string& file);
// Without a value the key is deleted, without a key the whole section.
Result<void> WritePrivateProfileString(std::string_view section, std::optional<std::string_view> key,
                                       std::optional<std::string_view> value, const std::string& file);
std::string GetProfileString(std::string_view section, std::string_view key, std::string_view missing); // "win.ini"

#pragma GCC visibility pop
