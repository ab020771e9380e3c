// The content of a settings file, and its text form:
//
//   [user\Software\KAVEX]
//   "number"=12
//   "text"="with \"quotes\", \\ and \n"
//   "bytes"=#00FF
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/settings_store.h"

class SettingsTree {
public:
    static std::optional<SettingsTree> parse(std::string_view text); // empty if the text is damaged
    std::string text() const;

    const SettingsValue* value(std::string_view key, std::string_view name) const;
    bool hasKey(std::string_view key) const;
    std::vector<std::string> subkeys(std::string_view key) const;
    std::vector<std::string> valueNames(std::string_view key) const;

    // These return true if something has changed.
    bool createKey(std::string_view key);
    bool set(std::string_view key, std::string_view name, const SettingsValue& value);
    bool deleteValue(std::string_view key, std::string_view name);
    bool deleteTree(std::string_view key);

private:
    struct Named {
        std::string name; // spelled as when it was first written
        SettingsValue value;
    };
    struct Key {
        std::string path;
        std::map<std::string, Named> values;
    };
    Key* find(std::string_view key);
    // The keys, sorted by their path in folded case. The children of a key follow it, their paths beginning with its
    // own and a backslash.
    std::map<std::string, Key> keys;
};
