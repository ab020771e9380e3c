// What becomes of pictures of the screen.
#pragma once

#include <string>

#include "imaging/core/image_types.h"

struct CaptureSettings {
    std::string folder, prefix;
    bool opensEditor = true; // else they are saved
    bool asksName = true;    // else they are numbered
    bool hasPointer = false;
    int start = 0, step = 1, digits = 3;
    tagKxlFormatInfo format;
    int depth = 24, palette = 0, dithering = 0;

    void Load(); // all but the folder
    void Save() const;
};
void KeepCaptureStart(int number);
