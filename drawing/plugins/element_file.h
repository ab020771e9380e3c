// Text in elements, "<Name>text</Name>", without attributes, comments or references.
#pragma once

#include <string>
#include <vector>

struct ElementToken {
    enum Kind { start, end, text } kind;
    std::string value; // white space included
};
using ElementTokens = std::vector<ElementToken>;

ElementTokens readElements(const std::string& bytes); // as far as it makes sense

// The elements that are open at a place of the file.
class OpenElements {
public:
    void take(const ElementToken& token);
    // The last one is the innermost; the others lie around it in this order, whatever else does.
    bool are(std::initializer_list<std::string_view> path) const;

private:
    std::vector<std::string> names;
};

// Elements named like a language hold what is for that one only. Gives what is for the user's language, or the next
// best that the file has.
ElementTokens chooseLanguage(const ElementTokens& tokens, const std::string& language);
