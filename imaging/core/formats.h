// The formats that the library supports, and functions that detect the format of a file. Pictures have the ids of
// PictureFormat, drawings 1000 to 1999, films 2000 to 2999, sounds 3000 to 3999.
#pragma once

#include <array>
#include <vector>

#include "imaging/core/image_types.h"

enum PictureFormat : int32_t { // 0 = none
    pcxFormat = 10,
    gifFormat = 20,
    tiffFormat = 30,
    bmpFormat = 40,
    wpgFormat = 50,
    icoFormat = 60,
    macFormat = 70,
    tgaFormat = 80,
    jpegFormat = 90,
    pngFormat = 100,
    bmiFormat = 110, // the library's own
    pcdFormat = 120,
    psdFormat = 130
};

// What files of a format can store.
struct [[gnu::visibility("default")]] PictureAbilities {
    enum Colors : uint32_t { twoColors = 1, sixteenColors = 2, palettes = 4, greys = 8, trueColors = 16, all = 31 };
    enum class Transparency { none, oneColor, alpha };
    uint32_t colors = all;
    Transparency transparency = Transparency::none;
    bool saved = false; // can be saved, so dialogs offer it
    // The options of KBLSaveImage() that are available for 1, 4, 8 and 24 bits a pixel, as bits.
    std::array<uint8_t, 4> options{};
    uint8_t usualOption = 0;

    bool holds(int bitsPerPixel, bool isGrey) const;
    uint32_t optionsFor(int bitsPerPixel) const;
    uint32_t allOptions() const { return options[0] | options[1] | options[2] | options[3]; }
};

struct KblFormatRecord {
    char extension[8]; // lower case, with the dot
    int32_t id;
    char name[52]; // for users
};

struct tagKblFileInfo {
    int32_t format;
    char description[64];
    int32_t width, height; // pixels
    int32_t xDpi, yDpi;    // 0 if unknown
    int32_t bpp;           // 1, 4, 8, 24 or 32
    int32_t fileSize;      // bytes; 0 for GIF and streams
    int32_t imageSize;     // bytes that the pixels take in memory
    int32_t count;         // images or frames in the file
    int32_t rotateAngle;   // the rotation that the file demands for display
};

#pragma GCC visibility push(default)

extern "C" {
int KBLCountImportFormats();
int KBLCountExportFormats();
int KBLEnumerateImportFormats(int index, KblFormatRecord* out); // returns 0 after the last one
int KBLEnumerateExportFormats(int index, KblFormatRecord* out);
int KBLGetFormatName(int id, KblFormatRecord* out);

int KBLGetFormatFileNDA(const char* path); // by the extension alone
int KBLGetFormatFileExt(const char* path); // the same; also accepts "*.bmp"
int KBLGetFormatFile(const char* path);    // by the first bytes, if the extension belongs to a picture format
int KBLGetFormatFileOffset(const char* path, int64_t offset); // of a picture that is embedded in another file

int KBLGetInfoFile(const char* path, tagKblFileInfo* info);
int KBLGetInfoFileOffset(const char* path, int64_t offset, tagKblFileInfo* info);
int KBLGetInfoFileStreamCB(tagSTREAMCB* stream, tagKblFileInfo* info);

int KBLSupportGifLicenseText(char* buffer, int size);
}

#pragma GCC visibility pop

#pragma GCC visibility push(default)
PictureAbilities abilitiesOf(int format); // for an unknown format: all colours, nothing else
#pragma GCC visibility pop

class ByteStream;
const std::vector<KblFormatRecord>& pictureFormats();
const std::vector<KblFormatRecord>& videoFormats();
const std::vector<KblFormatRecord>& audioFormats();

int formatOfExtension(const char* path);                          // 0 if it isn't the extension of a picture format
int formatOfContent(const char* path, int64_t offset, int guess); // guess: the format of the extension
int formatOfContent(ByteStream& stream, int guess, bool isInside = false); // the same for a stream, from its beginning
// Detects BMP and BMI, the formats that may be stored in component streams; otherwise returns 0. The position of the
// stream doesn't change.
int formatOfStream(ByteStream& stream);
