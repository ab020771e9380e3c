// Loads the photographs of a gallery before the script asks for them: those that follow the last loaded one, decoded
// only as large as the script has needed the previous ones.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "photo_browser/publishing/script/picture_workshop.h"

struct PhotoRequest { // the size to which a script has reduced a photograph
    int width = 0, height = 0;
    bool keepsAspect = false;
};

struct LoadedPhoto {
    // 24 bits, upright, maybe with an alpha channel; without an image if the file can't be read.
    PictureWorkshop::PictureRef picture;
    std::string path;
    SIZE whole{};   // size of the photograph in the file
    SIZE decoded{}; // size in memory, smaller if a reduced version was decoded
    int format = 0;
    size_t bytes() const { return size_t(decoded.cx) * size_t(decoded.cy) * 3; }
};
using LoadedPhotoRef = std::shared_ptr<LoadedPhoto>;

SIZE fittedSize(const PhotoRequest& request, SIZE size);

class PhotoShelf {
public:
    explicit PhotoShelf(PictureWorkshop& workshop)
        : workshop(workshop) {}

    void setFiles(const std::vector<std::string>& paths);
    LoadedPhotoRef load(const std::string& path); // waits until it is decoded
    void used(const PhotoRequest& request);       // tells how the photograph loaded last was reduced
    void usedWhole() { wantsWhole = true; }
    int loadedCount() const { return int(seen.size()); }

    // Decodes the photograph in full size; empty if it can't be read. Can be called on any thread.
    static OwnedImage wholeImage(const std::string& path);

private:
    LoadedPhotoRef begin(const std::string& path, bool ahead);
    size_t placeOf(const std::string& path) const; // files.size() if it isn't a photograph of the gallery
    size_t lookahead() const;

    PictureWorkshop& workshop;
    std::vector<std::string> files;
    std::map<std::string, size_t> places;
    std::map<size_t, LoadedPhotoRef> shelf;
    std::map<size_t, bool> seen;
    std::vector<PhotoRequest> requests, lastRequests; // for the current and the previous photograph
    bool wantsWhole = false;
    size_t current = SIZE_MAX, lastBytes = 0;
};
