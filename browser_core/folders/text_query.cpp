#include "browser_core/folders/text_query.h"

#include "platform/base/searched_text.h"
#include "platform/base/text.h"

namespace {
constexpr std::string_view blanks = " \t\r\n\v\f";

bool isWordBorder(char character) {
    const auto byte = static_cast<unsigned char>(character);
    return byte <= ' ' ||
           (byte < 0x80 && !(byte >= '0' && byte <= '9') && !((byte | 0x20) >= 'a' && (byte | 0x20) <= 'z'));
}

size_t findPart(std::string_view text, std::string_view part, size_t from, const TextQuery::Options& options) {
    for (;; from = nextBorder(text, from)) {
        from = options.caseSensitive ? text.find(part, from) : findNoCase(text, part, from);
        if (from == text.npos) return from;
        const size_t end = from + part.size();
        const bool isWhole =
            (from == 0 || isWordBorder(text[from - 1])) && (end >= text.size() || isWordBorder(text[end]));
        if (!options.wholeWords || isWhole) return from;
    }
}
} // namespace

TextQuery::TextQuery(const char* query) {
    const std::string all = searchedText(query ? query : "");
    const std::string_view text = all;
    bool isNegated = false;
    Connector joint = both;
    for (size_t at = 0; (at = text.find_first_not_of(blanks, at)) != text.npos;) {
        if (text[at] == '"') {
            const size_t end = text.find('"', at + 1);
            if (end == text.npos) break;
            if (end > at + 1) add(isNegated ? negated : word, text.substr(at + 1, end - at - 1), joint);
            at = end + 1;
        } else {
            const size_t end = std::min(text.find_first_of(blanks, at), text.size());
            const std::string_view token = text.substr(at, end - at);
            at = end;
            if (equalAsciiNoCase(token, "not")) {
                isNegated = true;
                continue;
            }
            if (equalAsciiNoCase(token, "and") || equalAsciiNoCase(token, "or")) {
                joint = equalAsciiNoCase(token, "or") ? either : both;
                isNegated = false;
                continue;
            }
            if (token == "*" || token == "?") continue; // would match every text
            addWord(token, isNegated, joint);
        }
        isNegated = false;
        joint = both;
    }
}

void TextQuery::add(Kind kind, std::string_view text, Connector joint) {
    if (!terms.empty()) terms.back().next = joint;
    terms.push_back({kind, std::string(text)});
}

void TextQuery::addWord(std::string_view token, bool isNegated, Connector joint) {
    for (size_t at = 0; at < token.size();) {
        const size_t end = std::min(token.find_first_of("?*", at), token.size());
        if (end > at)
            add(isNegated ? negated : word, token.substr(at, end - at), joint);
        else
            add(token[at] == '?' ? oneCharacter : anyCharacters, {}, joint);
        at = end > at ? end : at + 1;
        isNegated = false;
        joint = follows;
    }
}

bool TextQuery::holds(const Term& term, const Term* previous, std::string_view text, const Options& options,
                      size_t& position) {
    const bool isJoined = previous && previous->next == follows;
    if (term.isSign()) {
        if (position >= text.size()) return false;
        if (term.kind == oneCharacter) position = nextBorder(text, position);
        return true;
    }
    const size_t found = findPart(text, term.text, isJoined ? position : 0, options);
    const bool isFound = found != text.npos && (!isJoined || previous->kind == anyCharacters || found == position);
    if (isFound) position = found + term.text.size();
    return isFound != (term.kind == negated);
}

bool TextQuery::matches(std::string_view given, const Options& options) const {
    const std::string text = searchedText(given);
    size_t position = 0;
    const Term* previous = nullptr;
    for (const Term& term : terms) {
        // * and ? are only allowed behind a word.
        if (term.isSign() && !(previous && previous->next == follows)) return false;
        const bool isTrue = holds(term, previous, text, options, position);
        if (term.next == last) return isTrue;
        if (term.next == either ? isTrue : !isTrue) return isTrue;
        previous = &term;
    }
    return true;
}
