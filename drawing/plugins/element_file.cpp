/*
 * Turns element files into a flat list of tokens and reduces it to one language. readElements()
 * makes the tokens without checking that tags match; OpenElements replays them as a stack to tell
 * where a text stands. chooseLanguage() goes over the tokens twice: Languages first collects the
 * declared names, then the blocks of the languages not chosen are dropped.
 */
#include "drawing/plugins/element_file.h"

#include <algorithm>

#include "platform/base/text.h"

ElementTokens readElements(const std::string& bytes) {
    constexpr size_t longestName = 511;
    const std::string content = isUtf8(bytes) ? bytes : toUtf8(bytes);
    ElementTokens tokens;
    for (size_t at = 0;;) {
        const size_t open = content.find('<', at), close = content.find('>', open);
        // Also reached at the normal end of the file. What has been read so far is returned,
        // without any text after the last tag read.
        if (open == content.npos || close == content.npos || close - open - 1 > longestName) return tokens;
        if (open > at) tokens.push_back({ElementToken::text, content.substr(at, open - at)});
        const bool isEnd = content[open + 1] == '/';
        const size_t name = open + 1 + isEnd;
        tokens.push_back({isEnd ? ElementToken::end : ElementToken::start, content.substr(name, close - name)});
        at = close + 1;
    }
}

void OpenElements::take(const ElementToken& token) {
    if (token.kind == ElementToken::start) names.push_back(token.value);
    if (token.kind != ElementToken::end) return;
    const auto opened = std::find(names.rbegin(), names.rend(), token.value);
    // An end tag also closes elements left open inside: with A, B, C open, the end of B leaves A.
    // One without a start changes nothing.
    if (opened != names.rend()) names.erase(opened.base() - 1, names.end());
}

bool OpenElements::are(std::initializer_list<std::string_view> path) const {
    if (names.empty() || path.size() == 0 || names.back() != path.end()[-1]) return false;
    auto wanted = path.begin();
    for (const std::string& name : names)
        if (wanted != path.end() - 1 && name == *wanted) ++wanted;
    return wanted == path.end() - 1;
}

namespace {
struct Languages {
    std::vector<std::string> declared;
    std::string standard;

    explicit Languages(const ElementTokens& tokens) {
        OpenElements open;
        for (const ElementToken& token : tokens) {
            open.take(token);
            if (token.kind != ElementToken::text) continue;
            if (open.are({"ID", "LanguageList", "LanguageDefault"})) standard = token.value;
            if (open.are({"ID", "LanguageList", "Language"})) declared.push_back(token.value);
        }
    }
    bool has(const std::string& name) const { return std::ranges::find(declared, name) != declared.end(); }
    const std::string& nearest(const std::string& wanted) const {
        // Falls back from the wanted language to the file's default and then to the first declared
        // one, so `declared` must not be empty. The result refers to `declared`, not to the copies
        // in this loop.
        for (const std::string& name : {wanted, standard}) {
            const auto found = std::find_if(declared.rbegin(), declared.rend(),
                                            [&](const std::string& each) { return equalNoCase(each, name); });
            if (found != declared.rend()) return *found;
        }
        return declared.front();
    }
};
} // namespace

ElementTokens chooseLanguage(const ElementTokens& tokens, const std::string& language) {
    const Languages languages(tokens);
    if (languages.declared.empty()) return tokens;
    const std::string& chosen = languages.nearest(language);
    ElementTokens kept;
    std::string skipped; // the language of the block that is being skipped
    for (const ElementToken& token : tokens) {
        // The tags of the chosen language are dropped too, so its contents move up into the
        // surrounding element.
        const bool isLanguage = token.kind != ElementToken::text && languages.has(token.value);
        if (!skipped.empty()) {
            if (token.kind == ElementToken::end && token.value == skipped) skipped.clear();
        } else if (!isLanguage) {
            kept.push_back(token);
        } else if (token.value != chosen && token.kind == ElementToken::start) {
            skipped = token.value;
        }
    }
    return kept;
}
