// Which drawing formats there are, and what the first bytes of a file say.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "common/drawing/formats.h"
#include "imaging/core/formats.h"
#include "platform/objects/storage.h"

// The beginning of a drawing file.
class DrawingHead {
public:
    explicit DrawingHead(const char* path); // throws KxlError::cannotOpen
    explicit DrawingHead(std::span<const uint8_t> bytes);

    bool isPlacedMetafile() const; // begins with its size
    bool isMetafile() const;
    bool isKbr() const;
    bool isCompound() const;
    bool isZip() const;
    bool isPlainKmf() const; // with a header of its own, neither a compound file nor packed

    uint16_t u16(size_t at) const;
    uint32_t u32(size_t at) const;
    bool holds(size_t count) const { return count <= size; }

private:
    std::array<uint8_t, 92> bytes{};
    size_t size = 0;
};

// One stream of a compound file, empty when there is no such file or stream.
Holder<IStream> compoundStream(const char* path, const char* name);
// The header of a suite drawing in a compound file.
constexpr size_t kmfHeaderSize = 84;
std::optional<std::array<uint8_t, kmfHeaderSize>> compoundKmfHeader(const char* path);
