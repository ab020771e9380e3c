// Compression settings that cairo lacks: recompresses the streams of a finished PDF file, and photographs as JPEG.
#pragma once

#include <cstdio>
#include <functional>

#include "platform/graphics/print_service.h"

std::vector<uint8_t> packJpeg(const PagePicture& picture, int quality); // empty on failure
bool hasFewColors(const PagePicture& picture);                          // true for drawings, which JPEG would blur

bool wantsRepacking(const PdfOptions& options);
// Passes the new file to `write` in pieces; false: it takes no more. Throws std::exception then, and if the file can't
// be read.
void repack(std::FILE* file, const PdfOptions& options, const std::function<bool(const uint8_t*, size_t)>& write);
