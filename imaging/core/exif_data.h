// The shooting data of an image: the tags that describe the picture, those of the camera, and those of the place.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

class ByteStream;

template <typename T>
using dsDoubleList = std::vector<T>;

// The types of a tag's values, as TIFF files number them.
enum class ExifType : uint16_t {
    byte = 1,
    ascii,
    shortNumber,
    longNumber,
    rational,
    signedByte,
    undefined,
    signedShort,
    signedLong,
    signedRational,
    floating,
    doubleFloating,
    directory // where further tags lie
};

#pragma GCC visibility push(default)

// One tag. Its data are as many values as there are, in the byte order of this machine.
struct ExifTagEntry {
    uint16_t tag = 0;
    ExifType type = ExifType::undefined;
    std::vector<uint8_t> data;

    static ExifTagEntry text(int tag, std::string_view text); // the ending zero is added
    static ExifTagEntry number(int tag, ExifType type, uint32_t value);
    static ExifTagEntry fraction(int tag, uint32_t numerator, uint32_t denominator);
    static ExifTagEntry bytes(int tag, std::string_view bytes);

    size_t count() const { return data.size() / elementSize(type); }
    uint32_t word(size_t index = 0) const; // 0 behind the end; a fraction has two words
    std::string_view characters() const { return {reinterpret_cast<const char*>(data.data()), data.size()}; }
    static size_t elementSize(ExifType type);
};

// A line for users about a tag. Empty texts are none.
struct ImageInfoField {
    std::string label, value;
    std::string extra; // the editor's part of a copyright, the keywords of a comment
};

// How the file wrote its data. What only its camera understands depends on both.
struct ExifOrigin {
    bool bigEndian = false;
    uint32_t makerNoteAt = 0; // counted like the note's own addresses; 0: unknown
};

class CImageExifData {
public:
    const ExifTagEntry* FindImageTag(int tag) const { return find(image, tag); } // null when there is none
    const ExifTagEntry* FindExifTag(int tag) const { return find(exif, tag); }
    const ExifTagEntry* FindGpsTag(int tag) const { return find(gps, tag); }

    // A tag that is there keeps its place. The first tag of the camera brings the version tags with it.
    void SetImageTag(ExifTagEntry entry);
    void SetExifTag(ExifTagEntry entry);
    bool RemoveImageTag(int tag);
    bool RemoveExifTag(int tag);

    const dsDoubleList<ExifTagEntry>& GetImageList() const { return image; }
    const dsDoubleList<ExifTagEntry>& GetExifList() const { return exif; }
    const dsDoubleList<ExifTagEntry>& GetGpsList() const { return gps; }
    // Kept, never shown: the rules for exchanging photographs that the file follows, and what it says of its preview.
    const dsDoubleList<ExifTagEntry>& interoperabilityList() const { return interoperability; }
    const dsDoubleList<ExifTagEntry>& previewList() const { return preview; }
    void standUpright();        // for a picture that was turned, or is written as it is shown
    void exchangeResolutions(); // when its rows have become columns
    void blankMakersPictures(); // for new pixels: some cameras keep a small copy of the old ones in their own data
    const std::optional<ExifOrigin>& cameFrom() const { return origin; } // none: the data were made here

    // Null and unknown tags give empty texts.
    static ImageInfoField FormatTagValue(const ExifTagEntry* entry);
    static ImageInfoField FormatTagDisplayValue(const ExifTagEntry* entry); // with the second part on its own
    dsDoubleList<ImageInfoField> GetAllTagTextList() const;
    dsDoubleList<ImageInfoField> GetTagTextList() const;   // without dates, comments and versions
    dsDoubleList<ImageInfoField> GetShortInfoTags() const; // always the same eight lines, or none
    dsDoubleList<ImageInfoField> GetGpsTextList() const;

private:
    friend class ExifReader;
    static const ExifTagEntry* find(const dsDoubleList<ExifTagEntry>& list, int tag);
    dsDoubleList<ExifTagEntry> image, exif, gps, interoperability, preview;
    std::optional<ExifOrigin> origin;
};

#pragma GCC visibility pop

// Users may choose that saved pictures leave out what only the camera's maker understands.
enum class MakerNotes { asChosen, all };

// Null when nothing can be read: a picture is worth more than its Exif data. A block begins with "Exif", 0, 0.
std::shared_ptr<CImageExifData> parseExifBlock(std::span<const uint8_t> block, MakerNotes notes = MakerNotes::asChosen);
// The file stands at its beginning, and does so again.
std::shared_ptr<CImageExifData> readTiffExif(ByteStream& tiff);
// Of any page: it is known by the place where the file says where the page lies, and leads to the next one.
constexpr uint64_t firstTiffPage = 4;
std::shared_ptr<CImageExifData> readTiffExif(ByteStream& tiff, uint64_t& page, MakerNotes notes = MakerNotes::asChosen);

// A copy with what readers need to know of a JPEG picture of this size.
std::shared_ptr<CImageExifData> exifOfPicture(const CImageExifData& exif, int width, int height);
void setDateOfChange(CImageExifData& exif);    // to now
void standUpright(std::vector<uint8_t>& tiff); // upright in data as they lie in a file
bool dropPreview(std::vector<uint8_t>& tiff);  // the small picture in such data; false: there is none

// The small picture in a block, with what is said of it.
struct ExifPreview {
    dsDoubleList<ExifTagEntry> tags;
    std::vector<uint8_t> picture; // its parts one after the other
};
ExifPreview previewOf(std::span<const uint8_t> block); // as it lies there; empty when there is none

// At most 65533 bytes: the preview is left out when there is no room, and the result is empty when the rest is too
// long. A maker's note stays where it was, since it holds addresses. The size may be 0, and so may the image that a new
// preview is made from.
std::vector<uint8_t> buildExifBlock(const CImageExifData& exif, int width, int height, const ExifPreview& preview);
std::vector<uint8_t> buildExifBlock(const CImageExifData& exif, int width, int height, HIMAGE thumbnail);
// Texts that other programs put into a page, as they are: XMP and IPTC.
dsDoubleList<ExifTagEntry> readTiffTexts(ByteStream& tiff, uint64_t page);
// Into a page of a finished TIFF file. Gives the next page.
uint64_t addExifToTiff(ByteStream& tiff, const CImageExifData& exif, const dsDoubleList<ExifTagEntry>& texts = {},
                       uint64_t page = firstTiffPage);
