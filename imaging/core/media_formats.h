// Sound and film files that are listed beside pictures: their names, and which format a file has. All give 0 for
// failures and for files of other kinds.
#pragma once

#include "imaging/core/formats.h"

struct KmlFileInfo {
    int32_t format;
    char description[64];
    int32_t fileSize;
};

#pragma GCC visibility push(default)

extern "C" {
int KMLSupportActiveMovie(); // 1: sound and film can be played here. Without it only the first three formats count.

// Films, then sounds. Formats that don't count are told all the same.
int KMLACountImportFormats();
int KMLACountExportFormats();
int KMLAEnumerateImportFormats(int index, KblFormatRecord* out);
int KMLAEnumerateExportFormats(int index, KblFormatRecord* out);
int KMLSCountImportFormats();
int KMLSCountExportFormats();
int KMLSEnumerateImportFormats(int index, KblFormatRecord* out);
int KMLSEnumerateExportFormats(int index, KblFormatRecord* out);
int KMLGetFormatName(int id, KblFormatRecord* out);

int KMLGetFormatFile(const char* path);                   // by the first bytes and the extension
int KMLAGetInfoFile(const char* path, KmlFileInfo* info); // both for either kind
int KMLSGetInfoFile(const char* path, KmlFileInfo* info);
}

#pragma GCC visibility pop
