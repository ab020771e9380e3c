/*
 * Converts between bytes and Base64 text by collecting bits in `group`, 24 at a time for encoding
 * and 6 at a time for decoding.
 */
#include "photo_browser/transfer/base64.h"

#include <cstdint>

namespace {
constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
}

std::string Base64EncodeText(std::string_view bytes) {
    std::string text;
    for (size_t at = 0; at < bytes.size(); at += 3) {
        const size_t count = std::min<size_t>(3, bytes.size() - at);
        uint32_t group = 0;
        for (size_t i = 0; i < 3; ++i)
            group = group << 8 | (i < count ? uint8_t(bytes[at + i]) : 0);
        // `count` bytes fill count + 1 letters, and the rest is padding: "a" becomes "YQ==".
        for (size_t i = 0; i < 4; ++i)
            text += i <= count ? alphabet[group >> (18 - 6 * i) & 63] : '=';
    }
    return text;
}

std::optional<std::string> Base64Decode(std::string_view text) {
    std::string bytes;
    uint32_t group = 0;
    int bits = 0;
    for (const char letter : text.substr(0, text.find('='))) {
        if (std::string_view(" \t\r\n").find(letter) != std::string_view::npos) continue;
        const size_t value = alphabet.find(letter);
        if (value == std::string_view::npos) return {};
        group = group << 6 | uint32_t(value);
        bits += 6;
        if (bits < 8) continue;
        bits -= 8;
        // Older bits stay in `group` above the new byte; the cast to char drops them. "YQ" brings
        // 12 bits, which give one byte and leave 4 unused.
        bytes += char(group >> bits);
    }
    if (bits == 6) return {}; // a single character remains, which isn't a whole byte
    return bytes;
}
