// Any bytes as an ItemIdList from settings, and as a link file.
#include <cstdlib>

#include "platform/objects/shell_link.h"
#include "platform/shell/special_folders.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // Bytes that don't make a list are skipped. For a list, finding its path only has to end
    // without a crash, as the result isn't used.
    if (auto place = ItemIdList::fromBytes({data, size})) {
        SHGetPathFromIDList(*place);
        ItemIdList rebuilt;
        for (ItemId element : place->elements())
            rebuilt = rebuilt + ItemIdList(element);
        // Both ways of taking a list apart must give the same list when it is put together again.
        if (rebuilt != *place || place->parent() + place->last() != *place) std::abort();
    }
    auto link = parseShellLink({reinterpret_cast<const char*>(data), size});
    if (link && (link->target.empty() || link->target[0] != '/')) std::abort();
    return 0;
}
