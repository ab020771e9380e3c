// Colours as drawings store them, and the printing plates that show a part of each.
#pragma once

#include <cstdint>

struct tagCOLORDATALITE {
    int32_t model = 0; // ColorModel (drawing/services/color.h); 0 red, green and blue
    uint32_t color = 0;
    uint32_t palette = 0; // the id of a living palette, for colours that are an entry of one; else 0
};

namespace ColorPlate {
enum : int32_t { all = 1, cyan = 2, magenta = 3, yellow = 4, black = 5 }; // a single plate shows as grey
}
