/*
 * Numbers clipboard formats by name. The place of a name in a list that only grows gives its
 * number, so numbers stay valid, and both functions lock the list.
 */
#include <mutex>
#include <vector>

#include "platform/base/text.h"
#include "platform/objects/clipboard.h"

namespace {
constexpr UINT firstRegistered = 0xC000;
constexpr size_t mostRegistered = 0x4000;

struct Names {
    std::mutex lock;
    std::vector<std::string> all;
};
Names& names() {
    static Names table;
    return table;
}
} // namespace

UINT RegisterClipboardFormat(std::string_view name) {
    if (name.empty()) return 0;
    std::lock_guard guard(names().lock);
    auto& all = names().all;
    for (size_t i = 0; i < all.size(); ++i)
        if (equalNoCase(all[i], name)) return firstRegistered + UINT(i);
    // The last number is 0xC000 + 0x3FFF = 0xFFFF; after that, registering a new name gives 0.
    if (all.size() == mostRegistered) return 0;
    all.emplace_back(name);
    return firstRegistered + UINT(all.size() - 1);
}

std::string GetClipboardFormatName(UINT format) {
    std::lock_guard guard(names().lock);
    const auto& all = names().all;
    // The first comparison keeps the unsigned subtraction from wrapping round.
    return format >= firstRegistered && format - firstRegistered < all.size() ? all[format - firstRegistered] : "";
}
