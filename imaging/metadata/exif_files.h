// The Exif data of images and files. Objects of an image belong to that image; others must be deleted by the caller.
// Functions return null or 0 if there are no data or after a failure.
#pragma once

#include <stop_token>

#include "imaging/core/exif_data.h"
#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// Returns the data of the image, and creates them if it has none. If image is 0, returns a new object.
CImageExifData* KxlCreateExifSection(HIMAGE image, int withVersion);
CImageExifData* KxlExifGetDataPtr(HIMAGE image);
dsDoubleList<ImageInfoField>* KxlExifGetShortInfo(HIMAGE image);
void KxlExifDeleteShortInfo(dsDoubleList<ImageInfoField>*& list);

// Detects the format by the content. For formats that can't contain Exif data, reads them from a file beside the
// picture, "photo.bmp.exif". If stream is null, opens the path.
CImageExifData* KblGetImageExifData(const char* path, tagSTREAMCB* stream);
CImageExifData* KxlExifLoadExternFile(const char* path);
int KxlExifWriteExternFile(const char* path, const CImageExifData* exif); // path: of the ".exif" file itself

// Only for files named ".jpg" or ".jpeg"; KxlExifJPGUpdateData() accepts other names with anyExtension. It removes the
// data if exif is null. If thumbnail is 0, the old thumbnail stays.
CImageExifData* KxlExifJPGGetData(const char* path, int* hasThumbnail);
int KxlExifJPGUpdateData(const char* path, const CImageExifData* exif, HIMAGE thumbnail, int anyExtension);
// From JPEG files, removes everything except the picture. TIFF files keep their pages unchanged. Detects the format by
// the content.
int KxlExifRemove(const char* path);

// Whether two JPEG files differ at most in their Exif data, texts and other data in front of the picture.
int KblHaveSamePicture(const char* path, const char* otherPath);

int KblSupportsExifPreview(const char* path); // whether it is a JPEG file
HIMAGE KblJPGReadExifPreview(const char* path);
int KblJPGUpdateExifPreview(const char* path); // creates a new thumbnail from the picture
// Moves the Exif data to the beginning, since some programs don't find them elsewhere.
int KxlExifJPGMarkerPositionFix(const char* path);

HIMAGE KblLoadImageWithExif(HWND parent, const char* path, std::stop_token stop = {});
// For a new file, or a new version of the same picture: that keeps the file's time if it is its only date.
int KblSaveImageWithExif(HWND parent, const char* path, HIMAGE image, const tagKxlFormatInfo* info);
}

int KxlExifPresent(HIMAGE image);
int KxlExifPresent(const char* path);

#pragma GCC visibility pop

std::shared_ptr<CImageExifData> loadSideExif(const std::string& imagePath);
