/*
 * Defines the handle tables of the process, one function for each type of handle; a table is
 * created when its function is first called, and later calls return the same one.
 */
#include "platform/graphics/objects.h"

// The tables are never destroyed: handles may be freed until the process ends.
#define SUITE_TABLE(Handle, Object, name)                                                                              \
    HandleTable<Handle, Object>& name() {                                                                              \
        static auto& table = *new HandleTable<Handle, Object>;                                                         \
        return table;                                                                                                  \
    }
// Objects declared const can't be changed through their table; only regions and contexts can.
SUITE_TABLE(HPEN, const Pen, pens)
SUITE_TABLE(HBRUSH, const Brush, brushes)
SUITE_TABLE(HFONT, const Font, fonts)
SUITE_TABLE(HBITMAP, const BitmapObject, bitmaps)
SUITE_TABLE(HRGN, Region, regions)
SUITE_TABLE(HPALETTE, const Palette, palettes)
SUITE_TABLE(HDC, Context, contexts)
#undef SUITE_TABLE
