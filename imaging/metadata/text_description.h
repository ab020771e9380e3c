// What an image file tells of itself, found out without decoding it.
#pragma once

#include <string>

#include "platform/base/types.h"

// Empty and 0: the file says nothing. Times are 0 then.
struct KblImageTextDescription {
    std::string description, artist;
    std::string copyright, copyrightEditor;
    std::string comment, keywords;
    std::string dateTaken; // as the user writes dates
    int32_t reserved = 0;
    int32_t flash = 0;                                      // the three bits that tell whether it fired
    int32_t exposureNumerator = 0, exposureDenominator = 0; // seconds
    int32_t isoSpeed = 0;
    FILETIME timeTaken, timeDigitized, timeModified;
    double fNumber = 0, focalLength = 0; // millimetres
};

#pragma GCC visibility push(default)

extern "C" {
// 1, or 0 when the file can't be read. Outputs may be null; without any it only tells whether the file exists.
int KblDetectImageExtensions(const char* path, int* hasText, int* hasExif, int* hasAudio,
                             KblImageTextDescription* description);
int KblFreeImageTextDescriptionStrings(KblImageTextDescription* description); // empties all
}

std::string KblExposureText(const KblImageTextDescription& shot); // "1/125", "0.6" or "2"; empty when it is unknown

#pragma GCC visibility pop
