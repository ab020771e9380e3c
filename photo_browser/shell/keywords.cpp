/*
 * Keeps the program's keywords in a set of the imaging library and as one text in the settings.
 * LoadKeywords() fills the set and remembers its text; SaveKeywords() compares with that text and
 * merges with the settings before it writes.
 */
#include "photo_browser/shell/keywords.h"

#include <algorithm>

#include "KPX5Res_main_frame_ids.h"
#include "imaging/core/keywords.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/shared_lists.h"

std::string KeywordSetToText(int set) {
    std::string text;
    for (unsigned long at = KblGetFirstKeywordPos(set); at; at = KblGetNextKeywordPos(set, at))
        text.append(text.empty() ? "" : ";").append(KblGetKeywordAtPos(set, at));
    return text;
}

static std::vector<std::string> keywordsIn(std::string_view text) {
    std::vector<std::string> keywords;
    while (!text.empty()) {
        // In "Lake;Sea", end is 4 and five characters go. For "Sea" find() gives npos, so end is 3
        // and the second min() keeps remove_prefix within the text.
        const size_t end = std::min(text.find(';'), text.size());
        // Skips empty parts: "a;;b" gives two keywords.
        if (end > 0) keywords.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return keywords;
}

void KeywordSetFromText(int set, std::string_view text) {
    for (const std::string& keyword : keywordsIn(text))
        KblAddKeyword(set, keyword.c_str());
}

std::string MergeKeywords(const std::string& own, const std::string& last, const std::string& stored) {
    std::string text;
    for (const std::string& keyword : WithChangesOfOthers(keywordsIn(own), keywordsIn(last), keywordsIn(stored)))
        text.append(text.empty() ? "" : ";").append(keyword);
    return text;
}

static std::string storedKeywords; // this program's keywords when they were read or stored last

static std::string readKeywords() {
    return SettingsReadString("Preferences", "Keywords", GetAppText(KPX5Res_ids::FirstKeywords));
}

bool LoadKeywords() {
    int& set = GetApplicationState().keywords;
    set = KblCreateKeywordSet();
    if (!set) return false;
    KeywordSetFromText(set, readKeywords());
    // Read back from the set, because SaveKeywords() compares texts made the same way.
    storedKeywords = KeywordSetToText(set);
    return true;
}

void SaveKeywords() {
    const std::string now = KeywordSetToText(GetApplicationState().keywords);
    if (now == storedKeywords) return;
    SettingsWriteString("Preferences", "Keywords", MergeKeywords(now, storedKeywords, readKeywords()));
    // Not the merged text: the set lacks what others added, and the next merge would take that for
    // a deletion.
    storedKeywords = now;
}
