#include <algorithm>
#include <cstring>

#include "imaging/core/image_info.h"
#include "imaging/metadata/tiff_file.h"

namespace {
constexpr int imageTags[] = {270, 271, 272, 274, 282, 283, 296, 305, 306, 315, 33432};
constexpr int userComment = 37510, makerNote = 37500, interoperability = 40965;

// Comments in UTF-16 come in the file's byte order, or in the one that their mark tells.
void settleComment(ExifTagEntry& entry, bool bigEndian) {
    if (entry.tag != userComment || !entry.characters().starts_with(std::string_view("UNICODE\0", 8))) return;
    const auto text = std::span(entry.data).subspan(8);
    if (text.size() >= 2 && text[0] + text[1] == 0xFE + 0xFF) bigEndian = text[0] == 0xFE;
    if (bigEndian) swapValues(ExifType::shortNumber, text);
}
} // namespace

class ExifReader {
public:
    explicit ExifReader(ByteStream& stream)
        : tiff(stream)
        , room(stream.size()) {}

    std::shared_ptr<CImageExifData> read() {
        auto result = std::make_shared<CImageExifData>();
        const TiffFile::Directory first = tiff.firstDirectory();
        for (const TiffFile::Entry& entry : first.entries)
            if (std::ranges::find(imageTags, entry.tag) != std::end(imageTags)) take(entry, result->image);
        for (const TiffFile::Entry& entry : tiff.directory(first.value(34665)).entries) {
            const bool dropped = entry.tag == makerNote && entry.isOutside() && !KblExifGetKeepMakerNote();
            if (entry.tag != interoperability && !dropped) take(entry, result->exif);
        }
        for (const TiffFile::Entry& entry : tiff.directory(first.value(34853)).entries)
            take(entry, result->gps);
        const bool empty = result->image.empty() && result->exif.empty() && result->gps.empty();
        return empty ? nullptr : result;
    }

private:
    // A tag that can't be read costs only itself. Tags may share their data, but all together can't be larger than the
    // file.
    void take(const TiffFile::Entry& entry, dsDoubleList<ExifTagEntry>& list) {
        if (entry.size() > room || (entry.isOutside() && entry.value >= 0x80000000)) return;
        try {
            ExifTagEntry loaded = tiff.load(entry);
            settleComment(loaded, tiff.isBigEndian());
            list.push_back(std::move(loaded));
            room -= entry.size();
        } catch (KxlError) {
        }
    }

    TiffFile tiff;
    uint64_t room;
};

std::shared_ptr<CImageExifData> readTiffExif(ByteStream& tiff) {
    const uint64_t start = tiff.position();
    std::shared_ptr<CImageExifData> exif;
    errorOf([&] { exif = ExifReader(tiff).read(); });
    tiff.seek(start);
    return exif;
}

std::shared_ptr<CImageExifData> parseExifBlock(std::span<const uint8_t> block) {
    if (block.size() < 14 || std::memcmp(block.data(), "Exif\0", 5) != 0) return nullptr;
    MemoryStream stream(block.subspan(6));
    return readTiffExif(stream);
}
