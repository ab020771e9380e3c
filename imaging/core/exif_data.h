// The Exif data of an image: tags that describe the picture, the camera settings, and the GPS position.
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

// The types of values, numbered as in TIFF files.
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
    directory // position of another directory
};

#pragma GCC visibility push(default)

// A tag. The data contain all its values in the byte order of this machine.
struct ExifTagEntry {
    uint16_t tag = 0;
    ExifType type = ExifType::undefined;
    std::vector<uint8_t> data;

    static ExifTagEntry text(int tag, std::string_view text); // appends the terminating zero
    static ExifTagEntry number(int tag, ExifType type, uint32_t value);
    static ExifTagEntry fraction(int tag, uint32_t numerator, uint32_t denominator);
    static ExifTagEntry bytes(int tag, std::string_view bytes);

    size_t count() const { return data.size() / elementSize(type); }
    uint32_t word(size_t index = 0) const; // 0 if there is no such value; a fraction takes two words
    std::string_view characters() const { return {reinterpret_cast<const char*>(data.data()), data.size()}; }
    static size_t elementSize(ExifType type);
};

// A tag as text for users. All texts may be empty.
struct ImageInfoField {
    std::string label, value;
    std::string extra; // the editor's part of a copyright, or the keywords of a comment
};

// How the data were stored in the file. Maker's notes can only be read with this information.
struct ExifOrigin {
    bool bigEndian = false;
    uint32_t makerNoteAt = 0; // the position that the addresses in the note are relative to; 0: unknown
};

class CImageExifData {
public:
    const ExifTagEntry* FindImageTag(int tag) const { return find(image, tag); } // null if there is none
    const ExifTagEntry* FindExifTag(int tag) const { return find(exif, tag); }
    const ExifTagEntry* FindGpsTag(int tag) const { return find(gps, tag); }

    // An existing tag keeps its position in the list. Setting the first Exif tag also adds the tags of the versions.
    void SetImageTag(ExifTagEntry entry);
    void SetExifTag(ExifTagEntry entry);
    bool RemoveImageTag(int tag);
    bool RemoveExifTag(int tag);

    const dsDoubleList<ExifTagEntry>& GetImageList() const { return image; }
    const dsDoubleList<ExifTagEntry>& GetExifList() const { return exif; }
    const dsDoubleList<ExifTagEntry>& GetGpsList() const { return gps; }
    // Tags that are written back but never shown: the interoperability directory, and the properties of the thumbnail.
    const dsDoubleList<ExifTagEntry>& interoperabilityList() const { return interoperability; }
    const dsDoubleList<ExifTagEntry>& previewList() const { return preview; }
    void standUpright();        // resets the orientation, for a picture that was turned or is saved as it is displayed
    void exchangeResolutions(); // to be called after a turn by a quarter
    void takeResolutions(const CImageExifData& other);
    void takeAll(const CImageExifData& other); // keeps the tags that `other` lacks
    // Only the tags that tell that the picture has the colours of Adobe RGB, for which cameras embed no profile.
    // Without them, other programs show it too pale. Empty if there are none.
    CImageExifData adobeColors() const;
    // To be called if the pixels have changed: some maker's notes contain a thumbnail of the old ones.
    void blankMakersPictures();
    // Nothing if the data weren't read from a file.
    const std::optional<ExifOrigin>& cameFrom() const { return origin; }

    // Returns empty texts if entry is null or its tag is unknown.
    static ImageInfoField FormatTagValue(const ExifTagEntry* entry);
    // Keeps the second part of the text in `extra`.
    static ImageInfoField FormatTagDisplayValue(const ExifTagEntry* entry);
    dsDoubleList<ImageInfoField> GetAllTagTextList() const;
    dsDoubleList<ImageInfoField> GetTagTextList() const;   // omits dates, comments and versions
    dsDoubleList<ImageInfoField> GetShortInfoTags() const; // always eight lines, or none
    dsDoubleList<ImageInfoField> GetGpsTextList() const;

private:
    friend class ExifReader;
    static const ExifTagEntry* find(const dsDoubleList<ExifTagEntry>& list, int tag);
    dsDoubleList<ExifTagEntry> image, exif, gps, interoperability, preview;
    std::optional<ExifOrigin> origin;
};

#pragma GCC visibility pop

// asChosen: follows the user's setting, which can omit maker's notes from saved pictures.
enum class MakerNotes { asChosen, all };

// Returns null if nothing can be read, since a picture should load even if its Exif data are damaged. A block begins
// with "Exif", 0, 0.
std::shared_ptr<CImageExifData> parseExifBlock(std::span<const uint8_t> block, MakerNotes notes = MakerNotes::asChosen);
// The stream must be at the beginning of the file, and is returned there.
std::shared_ptr<CImageExifData> readTiffExif(ByteStream& tiff);
// For any page. `page` is the position in the file that contains the offset of the page's directory; it is changed to
// that of the next page.
constexpr uint64_t firstTiffPage = 4;
std::shared_ptr<CImageExifData> readTiffExif(ByteStream& tiff, uint64_t& page, MakerNotes notes = MakerNotes::asChosen);

// Returns a copy with the tags that a JPEG picture of this size must have.
std::shared_ptr<CImageExifData> exifOfPicture(const CImageExifData& exif, int width, int height);
bool knowsDateTaken(const CImageExifData& exif); // cameras whose clock isn't set store a date of blanks or zeros
// Sets it to the current time if the date taken is known. Otherwise it may be the picture's only date, by which other
// programs sort.
void setDateOfChange(CImageExifData& exif);
void standUpright(std::vector<uint8_t>& tiff); // resets the orientation in unparsed data
bool dropPreview(std::vector<uint8_t>& tiff);  // removes the thumbnail from unparsed data; false: there is none

// The thumbnail in a block, and the tags that describe it.
struct ExifPreview {
    dsDoubleList<ExifTagEntry> tags;
    std::vector<uint8_t> picture; // all parts joined
};
ExifPreview previewOf(std::span<const uint8_t> block); // the tags are unchanged; empty if there is no thumbnail

// Returns at most 65533 bytes: omits the thumbnail if it doesn't fit, and returns nothing if the other data are too
// long. The maker's note keeps its position, since it contains addresses. width, height and the image for a new
// thumbnail may be 0.
std::vector<uint8_t> buildExifBlock(const CImageExifData& exif, int width, int height, const ExifPreview& preview);
std::vector<uint8_t> buildExifBlock(const CImageExifData& exif, int width, int height, HIMAGE thumbnail);
// Omits the maker's note, too, if nothing fits with it, since raw converters leave longer ones in TIFF files. Not for
// photographs that are changed in place: they would lose their notes.
std::vector<uint8_t> buildExifOfNewFile(CImageExifData exif, int width, int height, HIMAGE thumbnail);
// The texts that other programs have stored in a page, unchanged: XMP and IPTC.
dsDoubleList<ExifTagEntry> readTiffTexts(ByteStream& tiff, uint64_t page);
// Adds the data to a page of a complete TIFF file. Returns the position of the next page, as for readTiffExif().
uint64_t addExifToTiff(ByteStream& tiff, const CImageExifData& exif, const dsDoubleList<ExifTagEntry>& texts = {},
                       uint64_t page = firstTiffPage);
