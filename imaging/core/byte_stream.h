// The streams that codecs read from and write to: files, memory, component streams and callbacks.
//
// Position 0 is the beginning of the picture, even if it is embedded in a larger file. Failures are thrown as KxlError.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/core/file_sync.h"
#include "imaging/core/image_types.h"
#include "platform/base/file.h"
#include "platform/objects/unknown.h"

class ByteStream {
public:
    ByteStream() = default;
    ByteStream(const ByteStream&) = delete;
    virtual ~ByteStream() = default;

    size_t read(void* to, size_t count); // returns fewer bytes only at the end
    void readExactly(void* to, size_t count);
    // Returns as many bytes as exist, so a wrong length doesn't allocate much.
    std::vector<uint8_t> readBlock(size_t count);
    int getByte() { // -1 at the end
        if (!pending && at >= bufferAt && at - bufferAt < filled) return buffer[at++ - bufferAt];
        uint8_t byte;
        return read(&byte, 1) == 1 ? byte : -1;
    }

    void write(const void* from, size_t count);
    void putByte(uint8_t byte) { write(&byte, 1); }

    void seek(uint64_t position) { at = position; }
    void skip(int64_t count) { at += uint64_t(count); }
    uint64_t position() const { return at; }
    uint64_t size();
    virtual bool isForAllThreads() const { return true; } // whether any thread may use the stream, one at a time
    // Whether a read has failed. Readers that go on nevertheless, as with damaged files, may miss a part.
    bool hasFailed() const { return failed; }

    // Writes buffered data, and moves the underlying stream to the current position. To be called at the end of each
    // save.
    void settle();

protected:
    virtual size_t readAt(uint64_t position, void* to, size_t count) = 0;
    virtual void writeAt(uint64_t position, const void* from, size_t count) = 0;
    virtual uint64_t length() = 0;
    virtual void moveTo(uint64_t) {}

private:
    void flush();
    size_t fetch(uint64_t position, void* to, size_t count);

    static constexpr size_t capacity = 64 << 10;
    std::unique_ptr<uint8_t[]> buffer;
    uint64_t at = 0, bufferAt = 0;
    size_t filled = 0;
    bool pending = false; // the buffer contains bytes that aren't written yet
    bool failed = false;
};

class FileStream : public ByteStream {
public:
    // For reading; calls the host's file hooks (file_sync.h).
    explicit FileStream(const std::string& path, uint64_t offset = 0);
    explicit FileStream(File& file); // for reading and writing; the caller keeps the ownership

private:
    size_t readAt(uint64_t position, void* to, size_t count) override;
    void writeAt(uint64_t position, const void* from, size_t count) override;
    uint64_t length() override;
    void place(uint64_t position);

    std::unique_ptr<FileAccess> access;
    File own;
    File& file;
    uint64_t offset = 0, filePosition = 0;
};

class MemoryStream : public ByteStream {
public:
    MemoryStream() = default; // for writing; grows as needed
    explicit MemoryStream(std::span<const uint8_t> bytes)
        : borrowed(bytes) {}
    std::vector<uint8_t> take() {
        settle();
        return std::move(written);
    }

private:
    std::span<const uint8_t> content() const { return borrowed.data() ? borrowed : written; }
    size_t readAt(uint64_t position, void* to, size_t count) override;
    void writeAt(uint64_t position, const void* from, size_t count) override;
    uint64_t length() override { return content().size(); }

    std::span<const uint8_t> borrowed;
    std::vector<uint8_t> written;
};

// Position 0 of this stream and the next one is the current position of the caller's stream.
class ComponentStream : public ByteStream {
public:
    explicit ComponentStream(IStream* stream);
    bool isForAllThreads() const override { return false; } // since it runs the caller's code

private:
    size_t readAt(uint64_t position, void* to, size_t count) override;
    void writeAt(uint64_t position, const void* from, size_t count) override;
    uint64_t length() override;
    void moveTo(uint64_t position) override;

    Holder<IStream> stream;
    uint64_t start = 0;
};

class CallbackStream : public ByteStream {
public:
    explicit CallbackStream(tagSTREAMCB* stream);
    bool isForAllThreads() const override { return false; } // since it runs the caller's code

private:
    size_t readAt(uint64_t position, void* to, size_t count) override;
    void writeAt(uint64_t position, const void* from, size_t count) override;
    uint64_t length() override;
    void moveTo(uint64_t position) override;

    tagSTREAMCB* stream;
    int64_t start = 0;
};
