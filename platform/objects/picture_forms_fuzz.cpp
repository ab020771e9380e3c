// Fuzzes pictures from the clipboard, which other programs provide.
#include "platform/objects/picture_forms.h"
#include "platform/objects/png.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::span<const uint8_t> bytes(data, size);
    readPng(bytes);
    pixelsFromBmp(bytes);
    pixelsFromDib(bytes);
    return 0;
}
