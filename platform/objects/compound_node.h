// The tree of storages and streams of a compound file in memory.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/objects/byte_store.h"

// The bytes of a stream: in memory after it was written to, otherwise at their place in the file. Several trees may
// share the same content, and it is copied before a change.
struct StreamContent {
    struct Part {
        uint64_t start;  // offset in the stream
        uint64_t offset; // offset in the file
        uint64_t length;
    };
    std::shared_ptr<ByteStore> source; // null: the bytes are in memory
    std::vector<Part> parts;
    std::vector<uint8_t> memory;
    uint64_t size = 0;
    bool damaged = false; // the chain of sectors is invalid

    HRESULT read(uint64_t offset, void* buffer, size_t count, size_t& done) const;
    // Appends a part, or extends the last one if the new part follows it directly.
    void addPart(uint64_t offset, uint64_t length);
};

struct CompoundNode {
    std::u16string name;
    bool isStorage = false;
    bool removed = false; // deleted while a storage or stream object still uses it
    CLSID classId;
    uint32_t stateBits = 0;
    FILETIME created, modified;
    std::shared_ptr<StreamContent> content;              // only for streams
    std::vector<std::shared_ptr<CompoundNode>> children; // sorted by name, in the order that the file format requires

    CompoundNode* find(std::u16string_view name) const;
    std::shared_ptr<CompoundNode> findShared(std::u16string_view name) const;
    void add(std::shared_ptr<CompoundNode> child); // replaces a child with the same name
    bool remove(std::u16string_view name);
    void markRemoved();                         // including all descendants
    std::shared_ptr<CompoundNode> copy() const; // including all descendants; the contents are shared
    // Returns the content for writing: in memory and not shared.
    HRESULT ownContent(StreamContent*& out);
};

// Shorter names come first; names of equal length are compared in upper case.
int compareElementNames(std::u16string_view a, std::u16string_view b);

constexpr uint64_t compoundFileLimit = 0x7FFFFFFF; // other programs can't read larger files
constexpr int compoundDepthLimit = 200;            // of nested storages
