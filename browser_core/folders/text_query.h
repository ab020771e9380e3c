// A search for words in a text: "sunset and not beach", "\"red car\" or bike", "sun*set".
#pragma once

#include <string>
#include <string_view>
#include <vector>

class TextQuery {
public:
    struct Options {
        bool caseSensitive = false, wholeWords = false;
    };
    explicit TextQuery(const char* text = nullptr);
    bool empty() const { return terms.empty(); } // an empty query accepts every text
    // Terms are evaluated strictly from left to right: "a or b and c" is true as soon as the text contains a.
    bool matches(std::string_view text, const Options& options) const;

private:
    enum Kind { word, negated, oneCharacter, anyCharacters };
    enum Connector { last, both, either, follows };
    struct Term {
        Kind kind;
        std::string text;
        Connector next = last; // the connection to the following term
        bool isSign() const { return kind == oneCharacter || kind == anyCharacters; }
    };
    void add(Kind kind, std::string_view text, Connector joint);
    void addWord(std::string_view word, bool isNegated, Connector joint);
    static bool holds(const Term& term, const Term* previous, std::string_view text, const Options& options,
                      size_t& position);
    std::vector<Term> terms;
};
