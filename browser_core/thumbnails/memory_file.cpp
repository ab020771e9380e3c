/*
 * Lets the imaging library read and write memory through the function pointers of tagSTREAMCB.
 * Each pointer casts the stream back to its MemoryFile and uses the position `at`, which reading,
 * writing and seeking share and which never exceeds the size of the content.
 */
#include "browser_core/thumbnails/memory_file.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

MemoryFile::MemoryFile()
    : tagSTREAMCB{
          .read = [](tagSTREAMCB* stream, void* buffer, int count) { return of(stream).readBytes(buffer, count); },
          .write = [](tagSTREAMCB* stream, const void* buffer,
                      int count) { return of(stream).writeBytes(buffer, count); },
          .seek = [](tagSTREAMCB* stream, int64_t offset, int origin) { return of(stream).moveTo(offset, origin); },
          .tell = [](tagSTREAMCB* stream) { return int64_t(of(stream).at); },
          .handle = nullptr} {}

MemoryFile::MemoryFile(std::span<const uint8_t> bytes)
    : MemoryFile() {
    borrowed = bytes;
}

int MemoryFile::readBytes(void* buffer, int count) {
    if (count < 0) return -1;
    // The subtraction can't wrap, as `at` is at most the size. With 10 bytes and `at` = 8, a
    // request for 5 copies 2, and the next one returns 0.
    const auto part = content().subspan(at, std::min(size_t(count), content().size() - at));
    if (!part.empty()) std::memcpy(buffer, part.data(), part.size());
    at += part.size();
    return int(part.size());
}

int MemoryFile::writeBytes(const void* buffer, int count) {
    if (count < 0 || borrowed.data()) return -1;
    // Grows only when needed, so writing after a move back replaces bytes and keeps those behind
    // them.
    if (written.size() < at + size_t(count)) written.resize(at + size_t(count));
    if (count > 0) std::memcpy(written.data() + at, buffer, size_t(count));
    at += size_t(count);
    return count;
}

int MemoryFile::moveTo(int64_t offset, int origin) {
    const int64_t base = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? int64_t(at) : int64_t(content().size());
    if (base + offset < 0 || size_t(base + offset) > content().size()) return -1;
    at = size_t(base + offset);
    return int(at);
}
