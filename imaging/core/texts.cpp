#include "imaging/core/texts.h"

#include <algorithm>
#include <string>
#include <vector>

#include "common/language/language_files.h"
#include "platform/base/places.h"
#include "platform/windows/resources.h"

namespace {
struct Text {
    int id;
    std::string text;
};

// Loads the texts in the user's language. Missing texts are replaced by built-in ones, so that pictures can be opened
// without the resource library.
std::vector<Text> loadTexts() {
    std::vector<Text> texts = {
#define TEXT(id, text) {id, text},
#include "KXL5Res_texts.inc"
#undef TEXT
    };
    const Result<std::string> file = LanguageFiles(programFolder()).find("KXL5Res");
    const HMODULE library = file ? LoadResourceLibrary(*file) : nullptr;
    if (!library) return texts;
    for (Text& text : texts)
        if (std::string own = LoadString(library, UINT(text.id)); !own.empty()) text.text = std::move(own);
    FreeResourceLibrary(library);
    return texts;
}
} // namespace

std::string_view resourceText(int id) {
    static const std::vector<Text> texts = loadTexts();
    const auto found = std::ranges::lower_bound(texts, id, {}, &Text::id);
    return found == texts.end() || found->id != id ? std::string_view() : found->text;
}
