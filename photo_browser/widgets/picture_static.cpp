/*
 * Finds a picture by its number in the program's data file, and paints a picture over the whole
 * area of a static control. The loader checks the head of the file, takes the picture's offset
 * from a table there and lets the imaging library read from that place. Its result can go straight
 * to SetImage(), as the control shows a plain area for 0.
 */
#include "photo_browser/widgets/picture_static.h"

#include "imaging/core/loading.h"
#include "imaging/effects/painting.h"
#include "interface/lines_and_frames.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/reader.h"
#include "platform/classes/device_contexts.h"
#include "platform/windows/theme.h"

HIMAGE LoadDataFilePicture(int number) {
    // The head consists of the magic number, 64 skipped bytes, the version, the count and 100
    // offsets: 4 + 64 + 4 + 4 + 400 = 476 bytes.
    constexpr size_t headSize = 476, beforeVersion = 64;
    constexpr uint32_t magic = 0x5441444B, version = 200, mostPictures = 100;
    const std::string path = path::join(programFolder(), "kpx5imgs.dat");
    std::vector<uint8_t> head(headSize);
    auto file = File::open(path, FileMode::read);
    if (!file || file->read(head.data(), head.size()).valueOr(0) != headSize) return 0;

    ByteReader reader(head);
    if (reader.u32() != magic) return 0;
    reader.skip(beforeVersion);
    if (reader.u32() != version) return 0;
    // Limiting the count to the size of the table keeps the reader within the head. For number 3,
    // it skips 12 bytes and reads the offset at byte 76 + 12 = 88.
    if (number < 0 || uint32_t(number) >= std::min(reader.u32(), mostPictures)) return 0;
    reader.skip(size_t(number) * sizeof(uint32_t));
    const uint32_t offset = reader.u32();
    if (offset < headSize || offset >= file->size().valueOr(0)) return 0;
    KBLLockBreakLoad(1);
    const HIMAGE picture = KBLLoadImageOffset(nullptr, path.c_str(), offset, nullptr);
    KBLLockBreakLoad(0);
    return picture;
}

const MessageMap& CPictureStatic::GetMessageMap() const {
    static const MessageMap map{CStatic::GetMessageMap(), on<WM_PAINT>(&CPictureStatic::OnPaint)};
    return map;
}

void CPictureStatic::SetImage(HIMAGE newImage) {
    image.reset(newImage);
    // The image may be set before the window exists.
    if (*this) InvalidateRect(*this);
}

void CPictureStatic::OnPaint() {
    const CPaintDC dc(*this);
    const RECT all = GetClientRect(*this);
    if (image)
        paintImage(dc, image.get(), all);
    else
        FillSolidRect(dc, all, GetSysColor(COLOR_BTNFACE));
}
