// Sound and film files that the suite lists together with pictures: the names of formats, and their detection. All
// functions return 0 after failures and for other files.
#pragma once

#include "imaging/core/formats.h"

struct KmlFileInfo {
    int32_t format;
    char description[64];
    int32_t fileSize;
};

#pragma GCC visibility push(default)

extern "C" {
int KMLSupportActiveMovie(); // 1: sound and films can be played. If not, only the first three formats are supported.

// Films come first, then sounds. Unsupported formats are included.
int KMLACountImportFormats();
int KMLACountExportFormats();
int KMLAEnumerateImportFormats(int index, KblFormatRecord* out);
int KMLAEnumerateExportFormats(int index, KblFormatRecord* out);
int KMLSCountImportFormats();
int KMLSCountExportFormats();
int KMLSEnumerateImportFormats(int index, KblFormatRecord* out);
int KMLSEnumerateExportFormats(int index, KblFormatRecord* out);
int KMLGetFormatName(int id, KblFormatRecord* out);

int KMLGetFormatFile(const char* path);                   // detected by the first bytes and the extension
int KMLAGetInfoFile(const char* path, KmlFileInfo* info); // for films and sounds
int KMLSGetInfoFile(const char* path, KmlFileInfo* info);
}

#pragma GCC visibility pop
