// Constants of the compound file format. A file consists of sectors; an allocation table contains the next sector of
// each chain.
#pragma once

#include <cstddef>
#include <cstdint>

namespace compound {

constexpr uint8_t signature[8] = {0xD0, 0xCF, 0x11, 0xE0, 0xA1, 0xB1, 0x1A, 0xE1};
constexpr size_t headerSize = 512;
// The header lists the first sectors of the table; further ones are listed in sectors of their own.
constexpr size_t headerTableEntries = 109;
constexpr size_t entrySize = 128;     // of the directory
constexpr size_t nameUnits = 32;      // including the final zero
constexpr size_t miniSectorSize = 64; // small streams are stored together in the root entry's stream, in small sectors
constexpr uint64_t miniLimit = 4096;

// From this value on, entries of the table aren't sector numbers.
constexpr uint32_t lastSector = 0xFFFFFFFA;
constexpr uint32_t tableListSector = 0xFFFFFFFC;
constexpr uint32_t tableSector = 0xFFFFFFFD;
constexpr uint32_t endOfChain = 0xFFFFFFFE;
constexpr uint32_t freeSector = 0xFFFFFFFF;
constexpr uint32_t noEntry = 0xFFFFFFFF;

enum EntryKind : uint8_t { unusedEntry = 0, storageEntry = 1, streamEntry = 2, rootEntry = 5 };

} // namespace compound
