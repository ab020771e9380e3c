/*
 * Rules out files of different sizes without reading them, then compares the others in pieces of 1
 * MiB.
 */
#include "platform/base/same_content.h"

#include "platform/base/file.h"

bool haveSameContent(const std::string& one, const std::string& other, const std::function<bool()>& goesOn) {
    const auto first = fileInfo(one), second = fileInfo(other);
    if (!first || !second || first->size != second->size) return false;
    auto from = File::open(one), to = File::open(other);
    constexpr size_t room = 1 << 20;
    std::string piece(room, '\0'), twin(room, '\0');
    while (from && to && (!goesOn || goesOn())) {
        const auto count = from->read(piece.data(), room), twins = to->read(twin.data(), room);
        // Whole buffers can be compared even after a short read: behind it, both hold equal
        // leftovers or zeros.
        if (!count || !twins || *count != *twins || piece != twin) return false;
        if (*count < room) return true;
    }
    return false;
}
