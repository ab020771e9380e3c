// Options for captured pictures of the screen.
#pragma once

#include <string>

#include "imaging/core/image_types.h"

struct CaptureSettings {
    std::string folder, prefix;
    bool opensEditor = true; // otherwise the pictures are saved to files
    bool asksName = true;    // otherwise the files are numbered
    bool hasPointer = false;
    int start = 0, step = 1, digits = 3;
    tagKxlFormatInfo format;
    int depth = 24, palette = 0, dithering = 0;

    void Load(); // reads everything except the folder
    void Save() const;
};
void KeepCaptureStart(int number);
