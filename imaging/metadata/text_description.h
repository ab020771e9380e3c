// Reads the description of an image file without decoding the picture.
#pragma once

#include <string>

#include "imaging/core/image_types.h"
#include "platform/base/types.h"

// Members are empty or 0 if the file doesn't contain them.
struct KblImageTextDescription {
    std::string description, artist;
    std::string copyright, copyrightEditor;
    std::string comment, keywords;
    std::string dateTaken; // in the user's date format
    int32_t reserved = 0;
    int32_t flash = 0; // the three lowest bits of the Exif tag, which tell whether the flash fired
    int32_t exposureNumerator = 0, exposureDenominator = 0; // seconds
    int32_t isoSpeed = 0;
    FILETIME timeTaken, timeDigitized, timeModified;
    double fNumber = 0, focalLength = 0; // millimetres
};

#pragma GCC visibility push(default)

extern "C" {
// Returns 1, or 0 if the file can't be read. The outputs may be null; if all are, it only checks whether the file
// exists.
int KblDetectImageExtensions(const char* path, int* hasText, int* hasExif, int* hasAudio,
                             KblImageTextDescription* description);
int KblFreeImageTextDescriptionStrings(KblImageTextDescription* description); // clears all texts
// Whether the file of the image contains a title, keywords or a description that other programs have written, other
// than in the Exif data of the image.
int KblHoldsForeignTexts(HIMAGE image);
}

std::string KblExposureText(const KblImageTextDescription& shot); // "1/125", "0.6" or "2"; empty if unknown

#pragma GCC visibility pop
