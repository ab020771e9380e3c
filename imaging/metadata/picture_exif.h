// The Exif data of a picture file, wherever they are stored: in a segment of a JPEG file, in the tags of a TIFF file,
// or in a file beside the picture, "photo.png.exif". Only single tags are changed; everything else in the file stays as
// it is, and pixels aren't decoded.
#pragma once

#include <string>
#include <vector>

#include "imaging/core/exif_data.h"
#include "platform/base/result.h"

struct TagChange;

#pragma GCC visibility push(default)

class KblPictureExif {
public:
    // Returns an error if there are data that can't be read, since these must not be overwritten.
    static Result<KblPictureExif> Open(const std::string& path);
    KblPictureExif(KblPictureExif&& other) noexcept;
    KblPictureExif& operator=(KblPictureExif&& other) noexcept;
    ~KblPictureExif();

    // Including the changes; null if there are no data.
    const CImageExifData* Get() const { return data ? &*data : nullptr; }
    bool HasThumbnail() const { return thumbnail; } // whether the data contain a thumbnail

    // An entry without data removes the tag.
    void SetImageTag(ExifTagEntry entry); // tags of the picture: texts, copyright
    void SetExifTag(ExifTagEntry entry);  // tags of the camera: comment, dates, sound
    bool HasChanges() const { return !changes.empty(); }

    // Applies the changes to the current contents of the file. Changes that couldn't be written are kept. Fails if the
    // file has another date taken than before, since another photograph may have got its name meanwhile. If a
    // photograph had no Exif data, `picture` is used for a thumbnail.
    Result<void> Write(HIMAGE picture = 0);

private:
    KblPictureExif();
    void remember(int place, ExifTagEntry entry);

    std::string path;
    std::optional<CImageExifData> data;
    std::vector<uint8_t> taken; // the date in the file, without the changes; empty if there is none
    bool thumbnail = false;
    std::vector<TagChange> changes; // at most one for each tag
};

#pragma GCC visibility pop
