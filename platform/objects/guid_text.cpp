#include <sys/random.h>

#include "platform/objects/classes.h"

namespace {
int hexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

// The numbers before the dashes are stored in little-endian order; byteOrder gives the position of each byte.
constexpr int byteOrder[16] = {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15};
constexpr char pattern[] = "{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}";
} // namespace

HRESULT CoCreateGuid(GUID* out) {
    if (!out) return E_POINTER;
    if (getrandom(out, sizeof *out, 0) != ssize_t(sizeof *out)) return E_FAIL;
    out->Data3 = uint16_t((out->Data3 & 0x0FFF) | 0x4000); // the version number of random identifiers
    out->Data4[0] = uint8_t((out->Data4[0] & 0x3F) | 0x80);
    return S_OK;
}

HRESULT CLSIDFromString(std::string_view text, GUID* out) {
    if (!out) return E_POINTER;
    *out = {};
    if (text.size() != sizeof pattern - 1) return CO_E_CLASSSTRING;
    GUID guid;
    auto* bytes = reinterpret_cast<uint8_t*>(&guid);
    int digits = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (pattern[i] != 'x') {
            if (text[i] != pattern[i]) return CO_E_CLASSSTRING;
            continue;
        }
        int digit = hexDigit(text[i]);
        if (digit < 0) return CO_E_CLASSSTRING;
        uint8_t& byte = bytes[byteOrder[digits++ / 2]];
        byte = uint8_t(byte << 4 | digit);
    }
    *out = guid;
    return S_OK;
}

std::string StringFromGUID(const GUID& guid) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(&guid);
    std::string text = pattern;
    int digits = 0;
    for (char& c : text)
        if (c == 'x') {
            uint8_t byte = bytes[byteOrder[digits / 2]];
            c = "0123456789ABCDEF"[digits++ % 2 ? byte & 15 : byte >> 4];
        }
    return text;
}
