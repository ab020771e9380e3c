// Colours as drawings store them.
#pragma once

#include <cstdint>

struct tagCOLORDATALITE {
    int32_t model = 0; // ColorModel (drawing/services/color.h); 0 red, green and blue
    uint32_t color = 0;
    uint32_t palette = 0; // the id of a living palette, for colours that are an entry of one; else 0
};
