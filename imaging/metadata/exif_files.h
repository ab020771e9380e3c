// The shooting data of images and files. An object that belongs to an image stays the image's; others are the caller's
// to delete. Null and 0: there is none, or it failed.
#pragma once

#include "imaging/core/exif_data.h"
#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// The image's own, made when it has none; a new one without an image.
CImageExifData* KxlCreateExifSection(HIMAGE image, int withVersion);
CImageExifData* KxlExifGetDataPtr(HIMAGE image);
dsDoubleList<ImageInfoField>* KxlExifGetShortInfo(HIMAGE image);
void KxlExifDeleteShortInfo(dsDoubleList<ImageInfoField>*& list);

// By what the file holds; formats without Exif data have them in a file beside it, "photo.bmp.exif". Without a stream
// the path is opened.
CImageExifData* KblGetImageExifData(const char* path, tagSTREAMCB* stream);
CImageExifData* KxlExifLoadExternFile(const char* path);
int KxlExifWriteExternFile(const char* path, const CImageExifData* exif); // the path of the ".exif" file itself

// Only for files named ".jpg" or ".jpeg", the second with anyExtension for others as well. Without exif it takes the
// data out; an image becomes the new thumbnail, without one the old stays.
CImageExifData* KxlExifJPGGetData(const char* path, int* hasThumbnail);
int KxlExifJPGUpdateData(const char* path, const CImageExifData* exif, HIMAGE thumbnail, int anyExtension);
// A JPEG file loses all that isn't the picture. A TIFF file keeps its pages as they are.
int KxlExifRemove(const char* path);

int KblSupportsExifPreview(const char* path); // is it a JPEG file?
HIMAGE KblJPGReadExifPreview(const char* path);
int KblJPGUpdateExifPreview(const char* path);     // makes the thumbnail anew from the picture
int KxlExifJPGMarkerPositionFix(const char* path); // puts the Exif data in front, where some programs look only

HIMAGE KblLoadImageWithExif(HWND parent, const char* path);
int KblSaveImageWithExif(HWND parent, const char* path, HIMAGE image, const tagKxlFormatInfo* info);
}

int KxlExifPresent(HIMAGE image);
int KxlExifPresent(const char* path);

#pragma GCC visibility pop

std::shared_ptr<CImageExifData> loadSideExif(const std::string& imagePath);
