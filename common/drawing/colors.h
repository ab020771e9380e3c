// Colours in the form that drawings store.
#pragma once

#include <cstdint>

struct tagCOLORDATALITE {
    int32_t model = 0; // a ColorModel (drawing/services/color.h); 0 = red, green and blue
    uint32_t color = 0;
    uint32_t palette = 0; // for colours that are an entry of an open palette: its id; otherwise 0
};
