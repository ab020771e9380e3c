// What cairo doesn't let one choose: how the parts of a finished PDF file are packed, and photographs as JPEG.
#pragma once

#include "platform/graphics/print_service.h"

std::vector<uint8_t> packJpeg(const PagePicture& picture, int quality); // empty: it can't be done
bool hasFewColors(const PagePicture& picture);                          // as drawings, which JPEG would blur

bool wantsRepacking(const PdfOptions& options);
// Throws what the PDF library does.
std::string repack(const std::string& file, const PdfOptions& options);
