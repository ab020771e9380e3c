#include "imaging/core/texts.h"

#include <algorithm>
#include <iterator>

namespace {
struct Text {
    int id;
    std::string_view text;
};
constexpr Text texts[] = {
#define TEXT(id, text) {id, text},
#include "resources/KXL5Res/texts.inc"
#undef TEXT
};
} // namespace

std::string_view resourceText(int id) {
    const auto found =
        std::find_if(std::begin(texts), std::end(texts), [&](const Text& text) { return text.id == id; });
    return found == std::end(texts) ? std::string_view() : found->text;
}
