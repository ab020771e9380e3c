// Parses files that consist of elements, "<Name>text</Name>", without attributes, comments or entities.
#pragma once

#include <string>
#include <vector>

struct ElementToken {
    enum Kind { start, end, text } kind;
    std::string value; // including white space
};
using ElementTokens = std::vector<ElementToken>;

ElementTokens readElements(const std::string& bytes); // stops at the first syntax error

// The stack of elements that are open at the current position.
class OpenElements {
public:
    void take(const ElementToken& token);
    // Whether the innermost element is the last one of `path`, and the others surround it in this order. Other elements
    // may be between them.
    bool are(std::initializer_list<std::string_view> path) const;

private:
    std::vector<std::string> names;
};

// Elements whose name is a language contain text in this language only. Returns the contents for the user's language
// or, if there are none, for the next best language in the file.
ElementTokens chooseLanguage(const ElementTokens& tokens, const std::string& language);
