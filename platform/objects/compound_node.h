// The tree inside a compound file, as it stands in memory.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/objects/byte_store.h"

// The bytes of one stream: in memory once they were written to, else where they lie in a file. Several trees may hold
// the same content; who changes it makes a copy first.
struct StreamContent {
    struct Part {
        uint64_t start;  // within the stream
        uint64_t offset; // within the file
        uint64_t length;
    };
    std::shared_ptr<ByteStore> source; // null: in memory
    std::vector<Part> parts;
    std::vector<uint8_t> memory;
    uint64_t size = 0;
    bool damaged = false; // its chain of sectors doesn't hold together

    HRESULT read(uint64_t offset, void* buffer, size_t count, size_t& done) const;
    void addPart(uint64_t offset, uint64_t length); // behind the others; neighbours become one
};

struct CompoundNode {
    std::u16string name;
    bool isStorage = false;
    bool removed = false; // taken out of its tree while somebody has it open
    CLSID classId;
    uint32_t stateBits = 0;
    FILETIME created, modified;
    std::shared_ptr<StreamContent> content;              // streams only
    std::vector<std::shared_ptr<CompoundNode>> children; // in the file format's order of names

    CompoundNode* find(std::u16string_view name) const;
    std::shared_ptr<CompoundNode> findShared(std::u16string_view name) const;
    void add(std::shared_ptr<CompoundNode> child); // replaces an equal name
    bool remove(std::u16string_view name);
    void markRemoved();                         // with all below
    std::shared_ptr<CompoundNode> copy() const; // with all below; contents are shared
    // For writing: in memory, and nobody else's.
    HRESULT ownContent(StreamContent*& out);
};

// Shorter names come first, equally long ones by their capitals.
int compareElementNames(std::u16string_view a, std::u16string_view b);

constexpr uint64_t compoundFileLimit = 0x7FFFFFFF; // beyond it, old readers fail
constexpr int compoundDepthLimit = 200;            // of storages within storages
