/*
 * Keeps images as packed bytes and decodes them on demand. An image made from a bitmap is packed
 * at once and keeps its decoded form too, while one made from bytes is decoded by GetImage. Equals
 * needs the decoded form of both images.
 */
#include "v3_engine/document/pictures.h"

#include <mutex>

#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/effects/picture_tools.h"
#include "platform/objects/streams.h"
#include "v3_engine/document/streams.h"

namespace {
const PersistentClass<CV3Picture> pictures("picture");
constexpr int storedFormat = 110; // the imaging library's own format
} // namespace

CV3Image::CV3Image(std::vector<uint8_t> packed) {
    if (!packed.empty()) stored = std::make_shared<const Picture>(std::move(packed));
}

CV3Image::CV3Image(OwnedImage from) {
    Holder<IStream> stream;
    if (!from || FAILED(CreateStreamOnHGlobal(nullptr, true, stream.out()))) return;
    if (!KBLSaveImageOleStream(from.get(), stream.get(), storedFormat)) return;
    std::vector<uint8_t> packed;
    if (FAILED(readStream(*stream, packed)) || packed.empty()) return;
    // Both members are set only after packing succeeded, so a failure at any step above leaves an
    // image that converts to false.
    stored = std::make_shared<const Picture>(std::move(packed));
    image = std::move(from);
}

HIMAGE CV3Image::GetImage() const {
    // One lock serves all images, because this const method fills in `image`. After a failed
    // decoding `image` stays empty, and the next call tries again.
    static std::mutex decoding;
    const std::lock_guard lock(decoding);
    if (image || !stored) return image.get();
    const auto file = stored->file();
    Holder<IStream> stream;
    if (SUCCEEDED(CreateStreamOnMemory(*file, stream.out())))
        image = OwnedImage(KBLLoadImageOleStream(nullptr, stream.get(), nullptr));
    return image.get();
}

void CV3Picture::Exchange(CV3Archive& archive, uint32_t) { archive.Value(uses); }

bool CV3Picture::Equals(const CV3Image& image) const {
    return value && KBLCompareImages(value.GetImage(), image.GetImage());
}

CV3PictureUse movePicture(CV3PictureUse picture, const std::shared_ptr<CV3Pictures>& to) {
    const CV3Picture* entry = picture.GetEntry();
    if (!entry || picture.GetPool() == to) return picture;
    // The new image shares the packed bytes with the old one but not its decoded form.
    return {to, to->AddValue(CV3Image(entry->value.GetStored()))};
}

CV3PictureUse addPicture(const std::shared_ptr<CV3Pictures>& pictures, OwnedImage image) {
    CV3Image stored(std::move(image));
    return stored ? CV3PictureUse(pictures, pictures->AddValue(std::move(stored))) : CV3PictureUse();
}
