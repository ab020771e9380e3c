// Compression settings that cairo lacks: recompresses the streams of a finished PDF file, and photographs as JPEG.
#pragma once

#include "platform/graphics/print_service.h"

std::vector<uint8_t> packJpeg(const PagePicture& picture, int quality); // empty on failure
bool hasFewColors(const PagePicture& picture);                          // true for drawings, which JPEG would blur

bool wantsRepacking(const PdfOptions& options);
// Throws the exceptions of the PDF library.
std::string repack(const std::string& file, const PdfOptions& options);
