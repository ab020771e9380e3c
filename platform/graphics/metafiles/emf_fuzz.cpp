/*
 * Runs a fuzzer's bytes through reading, drawing and converting enhanced metafiles. Input that
 * SetEnhMetaFileBits rejects ends at once; the rest is played to a bitmap, recorded as shapes and
 * played into a metafile of each kind.
 */
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/test_shapes.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const HENHMETAFILE metafile = SetEnhMetaFileBits({data, size});
    if (!metafile) return 0;
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, 64, 64);
    SelectObject(dc, bitmap);
    PlayEnhMetaFile(dc, metafile, {0, 0, 64, 64});
    DeleteDC(dc);
    DeleteObject(bitmap);

    HeardShapes shapes;
    // The size's parity chooses the variant, so no input byte is spent on it.
    shapes.wantsLetters = size % 2;
    RecordEnhMetaFile(shapes, metafile, {5000, 5000});
    const HDC old = CreateMetaFile(), copy = CreateEnhMetaFile(nullptr, nullptr);
    for (const HDC target : {old, copy})
        PlayEnhMetaFile(target, metafile, {0, 0, 500, 500});
    DeleteMetaFile(CloseMetaFile(old));
    DeleteEnhMetaFile(CloseEnhMetaFile(copy));
    DeleteEnhMetaFile(metafile);
    return 0;
}
