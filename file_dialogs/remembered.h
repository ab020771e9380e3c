// What a dialog remembers for one place of the program: a section below the root that the program has set.
#pragma once

#include <string>

class RememberedSettings {
public:
    explicit RememberedSettings(const char* section); // null = the root itself

    int number(const char* name, int missing) const;
    std::string text(const char* name) const;
    void setNumber(const char* name, int value) const;
    void setText(const char* name, const std::string& value) const;

private:
    const std::string key;
};
