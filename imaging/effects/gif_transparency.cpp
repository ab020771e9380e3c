/*
 * Makes the colour at a position of a GIF file transparent, or removes the transparency, and saves
 * the result to the same path. The format and the number of images are checked before the file is
 * loaded; files with more than one image are rejected.
 */
#include "imaging/core/codec.h"
#include "imaging/core/errors.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/transparency.h"

int KBLSetImageTransparentOrig(const char* path, int x, int y, int clear) {
    constexpr int gif = 20;
    return kxlExported([&] {
        if (!path) return 0;
        tagKblFileInfo info{};
        if (!KBLGetInfoFile(path, &info) || info.format != gif || info.count > 1) return 0;
        const OwnedImage image(
            KblLoadImageFromFile(path, 0, gif, requestAll | requestTransparency, nullptr, nullptr, nullptr));
        // The position has to be inside the image even if clear is set.
        if (!image || x < 0 || y < 0 || x >= KBLWidth(image.get()) || y >= KBLHeight(image.get())) return 0;
        // A negative index switches the transparency off below.
        const int index = clear ? -1 : KBLSuckColorIndex(image.get(), x, y);
        const KblTransparencyEntry entry{.blue = index, .kind = KblTransparencyEntry::index, .seedX = 0, .seedY = 0};
        KBLSetImageTransparent(image.get(), &entry, index >= 0);
        return KBLSaveImage(image.get(), path, gif, 0, 0, nullptr);
    });
}
