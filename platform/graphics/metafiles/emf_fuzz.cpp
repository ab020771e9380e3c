#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const HENHMETAFILE metafile = SetEnhMetaFileBits({data, size});
    if (!metafile) return 0;
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, 64, 64);
    SelectObject(dc, bitmap);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowExtEx(dc, 400, 300);
    SetViewportExtEx(dc, 64, 64);
    PlayEnhMetaFile(dc, metafile, {0, 0, 64, 64});
    DeleteDC(dc);
    DeleteObject(bitmap);
    DeleteEnhMetaFile(metafile);
    return 0;
}
