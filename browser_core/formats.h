// Types of files, and lists of extensions for filters.
#pragma once

#include "browser_core/filters.h"

enum KpxFormatKind : uint32_t {
    KpxFlicFormat = 3,
    KpxVideoFormat = 0x80000003,
    KpxAudioFormat = 0x80000004,
    KpxBitmapFormat = 0x40000001,
    KpxDrawingFormat = 0x20000002,
};

#pragma GCC visibility push(default)
extern "C" {
int KpxGetImageType(const char* path); // returns a KpxImageType; 0 also if the file doesn't exist

int KpxFormatGetCount();
const char* KpxFormatGetInfo(int index, uint32_t* kind); // returns for example "JPG"; null if the index is too large

KpxExtFilter* KpxFormatCreateExtFilter();
KpxExtFilter* KpxFormatAddExtension(KpxExtFilter* filter, const char* extension); // without the dot
KpxExtFilter* KpxFormatDuplicateExtFilter(const KpxExtFilter* filter);
void KpxFormatDeleteExtFilter(KpxExtFilter* filter);
}
#pragma GCC visibility pop
