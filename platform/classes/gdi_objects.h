// Classes that own a drawing handle, free it in their destructor, and can be passed wherever the handle is expected.
//
//     CPen line = CreatePen(PS_SOLID, 1, color);
//     Selected pen(dc, line);     // the previous pen is selected again at the end of the scope
#pragma once

#include <utility>

#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/windows/icon.h"
#include "platform/windows/image_list.h"
#include "platform/windows/menu.h"

inline bool freeHandle(HMENU handle) { return DestroyMenu(handle); }
inline bool freeHandle(HACCEL handle) { return DestroyAcceleratorTable(handle); }
inline bool freeHandle(HICON handle) { return DestroyIcon(handle); }
inline bool freeHandle(HIMAGELIST handle) { return ImageList_Destroy(handle); }
inline bool freeHandle(HMETAFILE handle) { return DeleteMetaFile(handle); }
inline bool freeHandle(HENHMETAFILE handle) { return DeleteEnhMetaFile(handle); }
template <typename Handle>
bool freeHandle(Handle handle) {
    return DeleteObject(handle);
}

template <typename Handle>
class Owned {
public:
    Owned(Handle handle = nullptr)
        : handle(handle) {}
    Owned(Owned&& other) noexcept
        : handle(other.release()) {}
    Owned& operator=(Owned other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Owned() {
        if (handle) freeHandle(handle);
    }
    operator Handle() const { return handle; }
    Handle release() { return std::exchange(handle, nullptr); }

private:
    Handle handle;
};

using CPen = Owned<HPEN>;
using CBrush = Owned<HBRUSH>;
using CFont = Owned<HFONT>;
using CBitmap = Owned<HBITMAP>;
using CRgn = Owned<HRGN>;
using CPalette = Owned<HPALETTE>;
using CMenu = Owned<HMENU>;
using CImageList = Owned<HIMAGELIST>;

template <typename Handle>
class Selected {
public:
    Selected(HDC dc, Handle object)
        : dc(dc)
        , before(SelectObject(dc, object)) {}
    Selected(HDC dc, const Owned<Handle>& object)
        : Selected(dc, Handle(object)) {}
    ~Selected() {
        if (before) SelectObject(dc, before);
    }
    Selected(const Selected&) = delete;
    Selected& operator=(const Selected&) = delete;

private:
    HDC dc;
    Handle before;
};
