// Bounds-checked reading of bytes from outside. After an attempt to read past the end, all functions return 0 and
// failed() is true, so a parser can read a whole record and check once.
#pragma once

#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

class ByteReader {
public:
    explicit ByteReader(std::span<const uint8_t> bytes, bool bigEndian = false)
        : all(bytes)
        , big(bigEndian) {}

    size_t size() const { return all.size(); }
    size_t position() const { return at; }
    size_t left() const { return all.size() - at; }
    bool failed() const { return broken; }
    void setBigEndian(bool on) { big = on; }

    bool seek(size_t position) {
        if (position > all.size()) return fail();
        at = position;
        return true;
    }
    bool skip(size_t count) { return count <= left() ? seek(at + count) : fail(); }

    uint8_t u8() { return uint8_t(number(1)); }
    uint16_t u16() { return uint16_t(number(2)); }
    uint32_t u32() { return uint32_t(number(4)); }
    uint64_t u64() { return number(8); }
    int16_t i16() { return int16_t(u16()); }
    int32_t i32() { return int32_t(u32()); }

    // A view of the next bytes. If fewer are left, it is empty and failed() is true.
    std::span<const uint8_t> bytes(size_t count) {
        if (count > left()) {
            fail();
            return {};
        }
        auto part = all.subspan(at, count);
        at += count;
        return part;
    }
    std::string_view text(size_t count) {
        auto part = bytes(count);
        return {reinterpret_cast<const char*>(part.data()), part.size()};
    }

private:
    uint64_t number(size_t width) {
        auto part = bytes(width);
        uint64_t value = 0;
        for (size_t i = 0; i < part.size(); ++i)
            value |= uint64_t(part[i]) << 8 * (big ? width - 1 - i : i);
        return value;
    }
    bool fail() {
        broken = true;
        at = all.size();
        return false;
    }

    std::span<const uint8_t> all;
    size_t at = 0;
    bool big = false, broken = false;
};
