// What streams, byte arrays and compound files stand on: bytes that are read and written by their place.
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
    virtual HRESULT read(uint64_t offset, void* buffer, size_t count, size_t& done) = 0; // fewer only at the end
    virtual HRESULT write(uint64_t offset, const void* bytes, size_t count) = 0;         // all, or a failure
    virtual HRESULT setSize(uint64_t size) = 0;
    virtual uint64_t size() = 0;
    virtual HRESULT flush() { return S_OK; }
    virtual void describe(STATSTG&) {} // name and times, where there are any
};

HRESULT storageResult(const Error& error); // of a file's failure

Result<std::shared_ptr<ByteStore>> openFileStore(const std::string& path, uint32_t mode);
std::shared_ptr<ByteStore> memoryStore(std::vector<uint8_t> bytes);   // to read only, as the next one
std::shared_ptr<ByteStore> viewStore(std::span<const uint8_t> bytes); // which must stay as long

IStream* newStream(std::shared_ptr<ByteStore> store); // with one reference
