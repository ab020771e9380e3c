#include "platform/base/settings_tree.h"

// Every text that is accepted must be the same after writing and reading it again.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    auto tree = SettingsTree::parse(std::string_view(reinterpret_cast<const char*>(data), size));
    if (!tree) return 0;
    std::string text = tree->text();
    auto again = SettingsTree::parse(text);
    if (!again || again->text() != text) __builtin_trap();
    return 0;
}
