// The objects behind the handles of pens, brushes, bitmaps, regions and palettes. They don't change after they were
// created, except for regions and the pixels of bitmaps. A context shares the ownership of selected objects, so they
// exist even after their handles were deleted.
#pragma once

#include <memory>
#include <vector>

#include "platform/base/handle_table.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/pens_and_brushes.h"
#include "platform/graphics/region.h"

class Font; // defined in font.h
class Context;

struct Palette {
    std::vector<PALETTEENTRY> entries;
};

HandleTable<HPEN, const Pen>& pens();
HandleTable<HBRUSH, const Brush>& brushes();
HandleTable<HFONT, const Font>& fonts();
HandleTable<HBITMAP, const BitmapObject>& bitmaps();
HandleTable<HRGN, Region>& regions();
HandleTable<HPALETTE, const Palette>& palettes();
HandleTable<HDC, Context>& contexts();

template <typename Handle, typename Object>
struct SelectedObject {
    Handle handle = nullptr;
    std::shared_ptr<Object> object;
    Object* operator->() const { return object.get(); }
    explicit operator bool() const { return object != nullptr; }
};
