// The bytes of a resource library and where its entries lie. Translators and broken disks may have touched the file, so
// every entry is read within its bounds.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/base/reader.h"
#include "platform/base/types.h"

class ResourceFile {
public:
    enum Type : uint32_t { String = 1, Menu, Dialog, Keys, Picture };

    static std::shared_ptr<const ResourceFile> parse(std::vector<uint8_t> bytes); // null when damaged
    std::span<const uint8_t> find(Type type, uint32_t id) const;                  // empty when missing

private:
    struct Entry {
        uint32_t type, id;
        size_t offset, size;
    };
    std::vector<uint8_t> bytes;
    std::vector<Entry> entries; // sorted by type and id
};

std::shared_ptr<const ResourceFile> resourceFile(HMODULE module); // null for a module without resources

// A text with its length in front.
inline std::string readText(ByteReader& reader) { return std::string(reader.text(reader.u32())); }
