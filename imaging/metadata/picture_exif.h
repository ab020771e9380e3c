// The Exif data of a picture file, wherever they live: in a segment of a JPEG file, among the tags of a TIFF file, or
// in a file beside it, "photo.png.exif". Tags are changed one by one: all else in the file stays as it is, and nothing
// is decoded.
#pragma once

#include <string>
#include <vector>

#include "imaging/core/exif_data.h"
#include "platform/base/result.h"

struct TagChange;

#pragma GCC visibility push(default)

class KblPictureExif {
public:
    // An error when there are data that can't be read: they must not be replaced.
    static Result<KblPictureExif> Open(const std::string& path);
    KblPictureExif(KblPictureExif&& other) noexcept;
    KblPictureExif& operator=(KblPictureExif&& other) noexcept;
    ~KblPictureExif();

    const CImageExifData* Get() const { return data ? &*data : nullptr; } // with the changes; null: there are none
    bool HasThumbnail() const { return thumbnail; }                       // inside the data

    // An entry without data takes the tag out.
    void SetImageTag(ExifTagEntry entry); // of the picture: texts, copyright
    void SetExifTag(ExifTagEntry entry);  // of the camera: comment, dates, sound
    bool HasChanges() const { return !changes.empty(); }

    // Into the file as it is now. Changes that couldn't be written are kept. A photograph that had no data gets a
    // thumbnail made from this picture.
    Result<void> Write(HIMAGE picture = 0);

private:
    KblPictureExif();
    void remember(int place, ExifTagEntry entry);

    std::string path;
    std::optional<CImageExifData> data;
    bool thumbnail = false;
    std::vector<TagChange> changes; // one for each tag
};

#pragma GCC visibility pop
