// The arguments of a command: switches, and names that are followed by a value.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <span>
#include <string>

// Only refers to the words, so their strings must outlive it. Names match whole words, and the
// first match counts.
class Options {
public:
    explicit Options(std::span<const std::string> words)
        : words(words) {}
    bool has(std::string_view name) const { return std::ranges::find(words, name) != words.end(); }
    // Empty if the name is missing or is the last word.
    std::string text(std::string_view name) const {
        const auto found = std::ranges::find(words, name);
        return found == words.end() || found + 1 == words.end() ? std::string() : found[1];
    }
    // A value that doesn't start with a number gives 0, since the usual one only replaces an empty
    // text.
    int number(std::string_view name, int usual) const {
        const std::string value = text(name);
        return value.empty() ? usual : std::atoi(value.c_str());
    }

private:
    const std::span<const std::string> words;
};
