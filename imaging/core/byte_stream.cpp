/*
 * Puts one buffered reading and writing position over files, memory, component streams and
 * callbacks. Reads and writes share a single buffer, which holds either fetched bytes or, while
 * pending is set, bytes that still have to be written. The derived classes move the bytes through
 * readAt, writeAt and length, at positions that the base class passes in. That logical position is
 * separate from the source's own, so settle has to run before other code continues with the
 * source. Failures are thrown as KxlError.
 */
#include "imaging/core/byte_stream.h"

#include <algorithm>
#include <cstring>

#include "imaging/core/refusals.h"

// Notes the failure in the stream before passing the error on, so it can still be seen after the
// exception was handled.
size_t ByteStream::fetch(uint64_t position, void* to, size_t count) {
    try {
        return readAt(position, to, count);
    } catch (KxlError) {
        failed = true;
        throw;
    }
}

size_t ByteStream::read(void* to, size_t count) {
    // Pending bytes must reach the target before the buffer is used for reading, and may be among
    // those asked for.
    flush();
    auto* out = static_cast<uint8_t*>(to);
    size_t done = 0;
    while (done < count) {
        if (at >= bufferAt && at - bufferAt < filled) {
            const size_t part = std::min(count - done, size_t(bufferAt + filled - at));
            std::memcpy(out + done, buffer.get() + (at - bufferAt), part);
            done += part;
            at += part;
        } else if (count - done >= capacity) {
            // Large requests go straight to their destination. One call is enough, as a short
            // result is taken as the end of the data.
            const size_t part = fetch(at, out + done, count - done);
            done += part;
            at += part;
            break;
        } else {
            if (!buffer) buffer = std::make_unique_for_overwrite<uint8_t[]>(capacity);
            // Emptied before the fetch, so if that throws, no old bytes pass for those at the new
            // position.
            filled = 0;
            bufferAt = at;
            filled = fetch(at, buffer.get(), capacity);
            if (filled == 0) break;
        }
    }
    return done;
}

void ByteStream::readExactly(void* to, size_t count) {
    if (read(to, count) != count) throw KxlError::read;
}

// The block is no larger than what is left in the stream, so a huge count from a damaged file
// can't claim huge memory: 1000 bytes asked for 10 bytes before the end give a block of 10.
std::vector<uint8_t> ByteStream::readBlock(size_t count) {
    const uint64_t end = size();
    std::vector<uint8_t> block(size_t(std::min<uint64_t>(count, end > at ? end - at : 0)));
    block.resize(read(block.data(), block.size()));
    return block;
}

void ByteStream::write(const void* from, size_t count) {
    if (count == 0) return;
    // Bytes can be appended only to pending ones that end exactly at the current position and
    // leave enough room. Otherwise the buffer starts anew here, which also drops bytes that were
    // read ahead.
    if (!pending || at != bufferAt + filled || count > capacity - filled) {
        flush();
        filled = 0;
        bufferAt = at;
    }
    // The buffer is empty at this point, since pending bytes would have left too little room for
    // such a count and been flushed above.
    if (count >= capacity) {
        writeAt(at, from, count);
        bufferAt += count;
    } else {
        if (!buffer) buffer = std::make_unique_for_overwrite<uint8_t[]>(capacity);
        std::memcpy(buffer.get() + filled, from, count);
        filled += count;
        pending = true;
    }
    at += count;
}

void ByteStream::flush() {
    // Both fields are reset before writing, so a write that throws is not tried again by a later
    // flush.
    if (!std::exchange(pending, false)) return;
    const size_t count = std::exchange(filled, 0);
    writeAt(bufferAt, buffer.get(), count);
}

uint64_t ByteStream::size() {
    // Pending bytes may lie beyond the present end and count towards the size.
    flush();
    return length();
}

// Reading ahead and delayed writing leave the source at another position than the caller's, so
// this brings the two together.
void ByteStream::settle() {
    flush();
    moveTo(at);
}

FileStream::FileStream(const std::string& path, uint64_t offset)
    : access(std::make_unique<FileAccess>(FileAccess::read))
    , file(own)
    , offset(offset) {
    Result<File> opened = File::open(path);
    if (!opened) throw KxlError::cannotOpen;
    // The reference file was bound to own above, so it refers to the opened file from here on.
    own = std::move(*opened);
}

// The file is borrowed and has to outlive the stream.
FileStream::FileStream(File& file)
    : file(file) {}

// Seeks only if the file isn't already there, which spares sequential access a seek per block.
// Every transfer must therefore keep filePosition up to date.
void FileStream::place(uint64_t position) {
    if (offset + position != filePosition && !file.seek(int64_t(offset + position))) throw KxlError::read;
    filePosition = offset + position;
}

size_t FileStream::readAt(uint64_t position, void* to, size_t count) {
    place(position);
    const Result<size_t> done = file.read(to, count);
    if (!done) throwRefused(KxlError::read, done.error());
    filePosition += *done;
    return *done;
}

void FileStream::writeAt(uint64_t position, const void* from, size_t count) {
    place(position);
    if (!isDone(file.write(from, count))) throw KxlError::write;
    filePosition += count;
}

uint64_t FileStream::length() {
    const Result<uint64_t> size = file.size();
    if (!size) throw KxlError::read;
    // A file that ends before the offset counts as empty; the subtraction would wrap around.
    return *size > offset ? *size - offset : 0;
}

size_t MemoryStream::readAt(uint64_t position, void* to, size_t count) {
    const auto bytes = content();
    // Checked first, so the subtraction below can't wrap around.
    if (position >= bytes.size()) return 0;
    count = std::min(count, bytes.size() - size_t(position));
    std::memcpy(to, bytes.data() + position, count);
    return count;
}

void MemoryStream::writeAt(uint64_t position, const void* from, size_t count) {
    // Borrowed memory can only be read.
    if (borrowed.data()) throw KxlError::write;
    // A gap before the position is filled with zeros: 4 bytes written at position 10 of an empty
    // stream make 14.
    if (position + count > written.size()) written.resize(size_t(position) + count);
    std::memcpy(written.data() + position, from, count);
}

ComponentStream::ComponentStream(IStream* stream)
    : stream(stream) {
    if (!stream) throw KxlError::badArgument;
    // The place where the caller's stream stands now becomes position 0.
    if (FAILED(stream->Seek(0, STREAM_SEEK_CUR, &start))) throw KxlError::read;
}

void ComponentStream::moveTo(uint64_t position) {
    if (FAILED(stream->Seek(int64_t(start + position), STREAM_SEEK_SET, nullptr))) throw KxlError::read;
}

size_t ComponentStream::readAt(uint64_t position, void* to, size_t count) {
    moveTo(position);
    size_t done = 0;
    while (done < count) {
        uint32_t part = 0;
        // Read takes a 32-bit count, so large blocks are split into parts of at most 1 GiB. The
        // loop also joins short reads, and only a part of 0 bytes counts as the end.
        const auto wanted = uint32_t(std::min<size_t>(count - done, 1 << 30));
        if (FAILED(stream->Read(static_cast<uint8_t*>(to) + done, wanted, &part))) throw KxlError::read;
        if (part == 0) break;
        done += part;
    }
    return done;
}

void ComponentStream::writeAt(uint64_t position, const void* from, size_t count) {
    moveTo(position);
    for (size_t done = 0; done < count;) {
        uint32_t part = 0;
        const auto wanted = uint32_t(std::min<size_t>(count - done, 1 << 30));
        // Success with 0 bytes written is an error too, or the loop would never finish.
        if (FAILED(stream->Write(static_cast<const uint8_t*>(from) + done, wanted, &part)) || part == 0)
            throw KxlError::write;
        done += part;
    }
}

uint64_t ComponentStream::length() {
    uint64_t end = 0;
    // This leaves the stream at its end, which does no harm as readAt and writeAt move to their
    // position first.
    if (FAILED(stream->Seek(0, STREAM_SEEK_END, &end))) throw KxlError::read;
    return end > start ? end - start : 0;
}

CallbackStream::CallbackStream(tagSTREAMCB* stream)
    : stream(stream) {
    // The write callback may be absent, in which case only writeAt fails.
    if (!stream || !stream->read || !stream->seek || !stream->tell) throw KxlError::badArgument;
    start = stream->tell(stream);
}

void CallbackStream::moveTo(uint64_t position) {
    if (stream->seek(stream, start + int64_t(position), SEEK_SET) < 0) throw KxlError::read;
}

size_t CallbackStream::readAt(uint64_t position, void* to, size_t count) {
    moveTo(position);
    size_t done = 0;
    while (done < count) {
        const int wanted = int(std::min<size_t>(count - done, 1 << 30));
        const int part = stream->read(stream, static_cast<uint8_t*>(to) + done, wanted);
        // A callback that claims more than was asked for would push done past count.
        if (part < 0 || part > wanted) throw KxlError::read;
        if (part == 0) break;
        done += size_t(part);
    }
    return done;
}

void CallbackStream::writeAt(uint64_t position, const void* from, size_t count) {
    if (!stream->write) throw KxlError::write;
    moveTo(position);
    for (size_t done = 0; done < count;) {
        const int wanted = int(std::min<size_t>(count - done, 1 << 30));
        // Unlike a component stream, the callback has to take each part whole; a short write is an
        // error.
        if (stream->write(stream, static_cast<const uint8_t*>(from) + done, wanted) != wanted) throw KxlError::write;
        done += size_t(wanted);
    }
}

uint64_t CallbackStream::length() {
    if (stream->seek(stream, 0, SEEK_END) < 0) throw KxlError::read;
    const int64_t end = stream->tell(stream);
    return end > start ? uint64_t(end - start) : 0;
}
