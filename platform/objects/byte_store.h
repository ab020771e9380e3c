// The basis of streams, byte arrays and compound files: bytes that are read and written at given offsets.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/objects/streams.h"

class ByteStore {
public:
    virtual ~ByteStore() = default;
    // Reads fewer bytes only at the end.
    virtual HRESULT read(uint64_t offset, void* buffer, size_t count, size_t& done) = 0;
    virtual HRESULT write(uint64_t offset, const void* bytes, size_t count) = 0; // writes all bytes or fails
    virtual HRESULT setSize(uint64_t size) = 0;
    virtual uint64_t size() = 0;
    virtual HRESULT flush() { return S_OK; }
    virtual void describe(STATSTG&) {} // sets the name and times if there are any
};

HRESULT storageResult(const Error& error); // converts the error of a file operation

Result<std::shared_ptr<ByteStore>> openFileStore(const std::string& path, uint32_t mode);
std::shared_ptr<ByteStore> memoryStore(std::vector<uint8_t> bytes);   // read-only, like the next one
std::shared_ptr<ByteStore> viewStore(std::span<const uint8_t> bytes); // the bytes must exist as long as the store

IStream* newStream(std::shared_ptr<ByteStore> store); // returns a stream with one reference
