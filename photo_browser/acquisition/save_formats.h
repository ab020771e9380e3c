// Formats for pictures that come from a scanner, each with the few options that the settings keep for it.
#pragma once

#include <string>
#include <vector>

struct SaveFormat {
    int id = 0;            // a PictureFormat
    std::string extension; // ".jpg"
    unsigned offered = 0;  // of the options of CFormatOptionsDialog
    unsigned flags = 0;    // chosen

    bool HasChoice() const; // there is something to ask
};

std::vector<SaveFormat> LoadSaveFormats(); // all that can be written
void KeepFlags(const SaveFormat& format);
int LoadJpegQuality();
void KeepJpegQuality(int quality);
