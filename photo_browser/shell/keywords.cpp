#include "photo_browser/shell/keywords.h"

#include <algorithm>

#include "imaging/core/keywords.h"

std::string KeywordSetToText(int set) {
    std::string text;
    for (unsigned long at = KblGetFirstKeywordPos(set); at; at = KblGetNextKeywordPos(set, at))
        text.append(text.empty() ? "" : ";").append(KblGetKeywordAtPos(set, at));
    return text;
}

void KeywordSetFromText(int set, std::string_view text) {
    while (!text.empty()) {
        const size_t end = std::min(text.find(';'), text.size());
        if (end > 0) KblAddKeyword(set, std::string(text.substr(0, end)).c_str());
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}
