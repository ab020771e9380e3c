// Offers the tools of this library to documents: those that each document starts, and ten shapes to be drawn.
#pragma once

#include "platform/objects/unknown.h"

constexpr CLSID CLSID_ShapeToolProvider = {
    0xC68B44E6, 0x1DF7, 0x4CFB, {0xBA, 0xE9, 0x5E, 0xE6, 0xD6, 0x2D, 0x97, 0x1B}};
