/*
 * Plays each input that opens as a metafile twice, first scaled into a small bitmap, then into a
 * recorder. The lowest bit of the input's size decides whether the recorder takes letters, so both
 * answers get tried.
 */
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/test_shapes.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const HMETAFILE metafile = SetMetaFileBitsEx({data, size});
    if (!metafile) return 0;
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, 64, 64);
    SelectObject(dc, bitmap);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowExtEx(dc, 400, 300);
    SetViewportExtEx(dc, 64, 64);
    PlayMetaFile(dc, metafile);
    DeleteDC(dc);
    DeleteObject(bitmap);

    HeardShapes shapes;
    shapes.wantsLetters = size % 2;
    RecordMetaFile(shapes, metafile, {5000, 5000});
    DeleteMetaFile(metafile);
    return 0;
}
