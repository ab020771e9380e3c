// Access to the entries of a resource library. The file may have been damaged or edited by translators, so all entries
// are read with bounds checks.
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

    static std::shared_ptr<const ResourceFile> parse(std::vector<uint8_t> bytes); // null if it is damaged
    std::span<const uint8_t> find(Type type, uint32_t id) const;                  // empty if there is no such entry

private:
    struct Entry {
        uint32_t type, id;
        size_t offset, size;
    };
    std::vector<uint8_t> bytes;
    std::vector<Entry> entries; // sorted by type and id
};

std::shared_ptr<const ResourceFile> resourceFile(HMODULE module); // null for modules without resources

// A text that is preceded by its length.
inline std::string readText(ByteReader& reader) { return std::string(reader.text(reader.u32())); }
