// The pictures of bitmap objects and fills.
#include <cstring>

#include "drawing/document/record_block.h"
#include "drawing/document/style.h"
#include "drawing/objects/picture_record.h"
#include "drawing/painting/picture.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "platform/base/exported.h"
#include "platform/base/file.h"
#include "platform/objects/component.h"

namespace {
// A stored record has the header, a count of 4 bytes and then the bytes of the file. A record with
// a path instead holds at `pathPlace` the offset of the text.
constexpr uint32_t head = sizeof(tagVNXTRANSPORTHEADER), bytesStart = head + 4, pathPlace = 36;
// 268,435,456 bytes. Well below the limit of uint32_t, so record sizes can't overflow after the
// header and padding are added.
constexpr uint32_t largestFile = 256 << 20;

// Photographs aren't decoded, since a document may hold hundreds, of which few are seen at first.
bool canBeShown(const Picture& picture) {
    // Other pictures are tried at a small size; without colors they count as unreadable.
    constexpr SIZE quick = {64, 64};
    return picture.photographWithoutFile() || picture.pixels(quick)->colors;
}

// A null image gives no bytes, which WriteData then rejects by the file size.
std::vector<uint8_t> storedImage(HIMAGE image) { return image ? KblStorePicture(image) : std::vector<uint8_t>(); }

// Holds one picture as the bytes of its file. WriteData replaces it as a whole; until the first
// success, the other methods report failure or an empty result where they need it.
class CBitmapStyle final : public Component<IVnxStyle> {
public:
    HRESULT GetClassID(CLSID* id) override {
        if (!id) return E_INVALIDARG;
        *id = CLSID_VnxBitmapStyle;
        return S_OK;
    }
    // The pointer is only lent: the next successful WriteData destroys the picture it refers to.
    HRESULT GetValue(const void** value) override {
        if (!value) return E_INVALIDARG;
        *value = picture.get();
        return picture ? S_OK : E_UNEXPECTED;
    }
    HRESULT GetImage(HIMAGE* image) override {
        if (!image) return E_INVALIDARG;
        *image = picture ? KblLoadStoredPicture(*picture->file()) : HIMAGE(0);
        return *image ? S_OK : E_FAIL;
    }
    HRESULT GetFlag(uint32_t* flag) override {
        if (!flag) return E_INVALIDARG;
        *flag = 0;
        return S_OK;
    }
    uint32_t GetReferences(const StyleReference** first) override {
        *first = nullptr;
        return 0;
    }

    HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) override {
        if (!record || (record->type & recordCodeMask) != recordBitmapStyle) return E_INVALIDARG;
        return exported(
            [&]() -> HRESULT {
                // Built and checked apart from `picture`, so that a bad record or a lack of memory
                // leaves the old one in place.
                std::unique_ptr<const Picture> read;
                switch (pictureSource(*record)) {
                case PictureSource::image: {
                    int32_t image = 0;
                    // If the record is too short for the handle, `read` stays null and is rejected
                    // below.
                    if (readRecord(*record, bytesStart, image))
                        read = std::make_unique<Picture>(storedImage(HIMAGE(image)));
                    break;
                }
                case PictureSource::path: read = ofFile(*record); break;
                case PictureSource::record: read = std::make_unique<Picture>(bytesIn(*record)); break;
                }
                // The order matters: null, empty and oversized files are ruled out before
                // canBeShown may decode anything.
                if (!read || read->fileSize() == 0 || read->fileSize() > largestFile || !canBeShown(*read))
                    return E_INVALIDARG;
                picture = std::move(read);
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT GetDataSize(uint32_t* size) override {
        if (!size) return E_INVALIDARG;
        if (!picture) return E_UNEXPECTED;
        *size = pictureRecordSize(picture->fileSize());
        return S_OK;
    }
    HRESULT ReadData(uint32_t size, void* record) override {
        uint32_t needed = 0;
        if (const HRESULT result = GetDataSize(&needed); FAILED(result)) return result;
        if (!record || size < needed) return E_INVALIDARG;
        const auto file = picture->file();
        if (file->size() != picture->fileSize()) return E_FAIL; // the temporary file is lost
        writePictureRecord(record, *file);
        return S_OK;
    }

private:
    static std::vector<uint8_t> bytesIn(const tagVNXTRANSPORTHEADER& record) {
        uint32_t count = 0;
        // The size is compared before the subtraction, which would wrap around in unsigned
        // numbers. Comparing with the rest also avoids the sum bytesStart + count, which a huge
        // count could overflow.
        if (!readRecord(record, head, count) || record.size < bytesStart || count > record.size - bytesStart) return {};
        const auto* first = reinterpret_cast<const uint8_t*>(&record) + bytesStart;
        return {first, first + count};
    }

    // Uses the file itself if records may contain its format. Other formats are converted.
    static std::unique_ptr<const Picture> ofFile(const tagVNXTRANSPORTHEADER& record) {
        uint32_t start = 0;
        // The offset counts from the beginning of the record and must be inside it, or the length
        // left for the text would wrap around.
        if (!readRecord(record, pathPlace, start) || start >= record.size) return {};
        const char* text = reinterpret_cast<const char*>(&record) + start;
        // The text may lack a terminating null, so the search for it ends with the record.
        const std::string path(text, strnlen(text, record.size - start));
        auto file = readFile(path, largestFile);
        if (!file) return {};
        auto read = std::make_unique<Picture>(std::move(*file));
        // Loads the file through the image library and stores it again in a format for records. If
        // that fails too, the picture has no bytes, and WriteData rejects it.
        if (!canBeShown(*read))
            read =
                std::make_unique<Picture>(storedImage(OwnedImage(KBLLoadImage(nullptr, path.c_str(), nullptr)).get()));
        return read;
    }

    std::unique_ptr<const Picture> picture; // null before the style is loaded
};

const LibraryClasses classes{{CLSID_VnxBitmapStyle, makeComponent<CBitmapStyle>}};
} // namespace

// Pads the bytes to a multiple of 4: 5 bytes take (5 + 3) / 4 * 4 = 8. The count in the record
// remains 5, so the padding isn't read back as part of the file.
uint32_t pictureRecordSize(size_t bytes) { return bytesStart + (uint32_t(bytes) + 3) / 4 * 4; }

// The caller provides at least pictureRecordSize() bytes. The source is marked as `record`, so
// that WriteData finds the bytes in the record itself when it is loaded again.
void writePictureRecord(void* record, std::span<const uint8_t> file) {
    RecordWriter writer(record, recordBitmapStyle, pictureRecordSize(file.size()));
    writer.header()->reserved = uint32_t(PictureSource::record);
    writer.put(head, uint32_t(file.size()));
    writer.putBytes(bytesStart, file.data(), file.size());
}
