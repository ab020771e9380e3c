// File formats for scanned pictures, with their options in the settings.
#pragma once

#include <string>
#include <vector>

struct SaveFormat {
    int id = 0;                        // a PictureFormat
    std::string extension;             // for example ".jpg"
    unsigned offered = 0;              // available options, flags of CFormatOptionsDialog
    unsigned flags = 0;                // chosen options
    static constexpr unsigned fax = 8; // of TIFF files

    bool HasChoice() const; // whether there is more than one option
};

std::vector<SaveFormat> LoadSaveFormats(); // all formats that can be written
void KeepFlags(const SaveFormat& format);
int LoadJpegQuality(); // at least the usual one
void KeepJpegQuality(int quality);
