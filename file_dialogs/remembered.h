// The remembered settings of one caller: a section of the root key.
#pragma once

#include <string>

class RememberedSettings {
public:
    explicit RememberedSettings(const char* section); // null = the root key itself

    int number(const char* name, int missing) const;
    std::string text(const char* name) const;
    void setNumber(const char* name, int value) const;
    void setText(const char* name, const std::string& value) const;

private:
    const std::string key;
};
