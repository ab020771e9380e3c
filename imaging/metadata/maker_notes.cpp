#include "imaging/metadata/maker_notes.h"

#include <string_view>

#include "imaging/core/exif_data.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

namespace {
// Beginnings of notes, and the positions of their directories.
constexpr struct {
    std::string_view name;
    size_t directoryAt;
} kinds[] = {
    {"Panasonic", 12}, {"SONY", 12},   {"OLYMP", 8}, {"EPSON", 8}, {"SANYO", 8}, {"Ricoh", 8}, {"RICOH", 8},
    {"SIGMA", 10},     {"FOVEON", 10}, {"AOC", 6},   {"QVC", 6},   {"Nikon", 8}, {"LEICA", 8},
};

size_t directoryAt(std::span<const uint8_t> note) {
    const std::string_view text = asText(note);
    for (const auto& kind : kinds)
        if (text.starts_with(kind.name)) return kind.directoryAt;
    return 0; // for Canon and others, the note begins with the directory
}

struct Address {
    size_t place; // position in the note
    uint32_t value;
};

// Returns the addresses of all data outside the directory. Empty unless all entries are valid in this byte order and
// their data are inside the note, which was written at the address `start`.
std::vector<Address> addressesIn(std::span<const uint8_t> note, size_t at, uint32_t start, bool bigEndian) {
    ByteReader reader(note, bigEndian);
    reader.seek(at);
    std::vector<Address> addresses;
    for (int count = reader.u16(); count > 0; --count) {
        reader.skip(2);
        const auto type = ExifType(reader.u16());
        const uint64_t size = uint64_t(reader.u32()) * ExifTagEntry::elementSize(type);
        const Address address{reader.position(), reader.u32()};
        const bool known = type >= ExifType::byte && type <= ExifType::directory;
        if (reader.failed() || !known) return {};
        if (size <= 4) continue;
        if (address.value < start || address.value + size > uint64_t(start) + note.size()) return {};
        addresses.push_back(address);
    }
    return addresses;
}

// Canon's notes end with the address at which they were written.
constexpr size_t footSize = 8;
bool hasFoot(std::span<const uint8_t> note, uint32_t start, bool bigEndian) {
    if (note.size() < footSize) return false;
    ByteReader foot(note.last(footSize), bigEndian);
    return foot.text(2) == (bigEndian ? "MM" : "II") && foot.u16() == 42 && foot.u32() == start;
}
} // namespace

bool isWholeMakerNote(std::span<const uint8_t> note, uint32_t at) {
    return !addressesIn(note, directoryAt(note), at, false).empty() ||
           !addressesIn(note, directoryAt(note), at, true).empty();
}

void moveMakerNote(std::span<uint8_t> note, uint32_t from, uint32_t to) {
    if (from == 0 || from == to) return;
    for (const bool bigEndian : {false, true}) {
        std::vector<Address> addresses = addressesIn(note, directoryAt(note), from, bigEndian);
        if (hasFoot(note, from, bigEndian)) addresses.push_back({note.size() - 4, from});
        for (const Address& address : addresses) {
            const uint32_t moved = address.value - from + to;
            for (size_t i = 0; i < 4; ++i)
                note[address.place + i] = uint8_t(moved >> 8 * (bigEndian ? 3 - i : i));
        }
        if (!addresses.empty()) return;
    }
}
