// INI files: "[section]" and "key=value" lines. Names match without regard to case; blanks around names and values and
// one pair of quotes around a value are dropped, so "key="A", "B"" gives A", "B.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

// The text of a file, kept as it is except for the lines that change.
class IniText {
public:
    explicit IniText(std::string_view text = {});
    std::optional<std::string> value(std::string_view section, std::string_view key) const;
    std::vector<std::string> sections() const;                     // in file order
    std::vector<std::string> keys(std::string_view section) const; // in file order
    struct Entry {
        std::string key, value;
    };
    std::vector<Entry> entries(std::string_view section) const; // for long sections: value() searches each time
    void set(std::string_view section, std::string_view key, std::string_view value);
    bool removeKey(std::string_view section, std::string_view key);
    bool removeSection(std::string_view section);
    std::string text() const;

private:
    size_t findSection(std::string_view name) const; // the line of its heading; lines.size() = missing
    size_t endOfSection(size_t heading) const;
    size_t findKey(std::string_view section, std::string_view key) const;
    std::vector<std::string> lines; // without their ends
    bool unixEnds = false;
};

// The profile calls. A bare file name lies in the user's configuration folder. A missing file, section or key gives the
// default; numbers are decimal, their leading digits count.
std::string GetPrivateProfileString(std::string_view section, std::string_view key, std::string_view missing,
                                    const std::string& file);
int GetPrivateProfileInt(std::string_view section, std::string_view key, int missing, const std::string& file);
// No value deletes the key, no key the section.
Result<void> WritePrivateProfileString(std::string_view section, std::optional<std::string_view> key,
                                       std::optional<std::string_view> value, const std::string& file);
std::string GetProfileString(std::string_view section, std::string_view key, std::string_view missing); // "win.ini"

#pragma GCC visibility pop
