// The photographs of a gallery, decoded before the script asks for them: always the next ones behind the one that it
// loaded last, and no larger than it has used the ones before.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "photo_browser/publishing/script/picture_workshop.h"

struct PhotoRequest { // how a script has made a photograph smaller
    int width = 0, height = 0;
    bool keepsAspect = false;
};

struct LoadedPhoto {
    PictureWorkshop::PictureRef picture; // 24 bits, upright, perhaps with an alpha; no image: it can't be read
    std::string path;
    SIZE whole{};   // as it lies in the file
    SIZE decoded{}; // smaller when it was decoded for a smaller picture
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
    LoadedPhotoRef load(const std::string& path); // waits for it
    void used(const PhotoRequest& request);       // of the photograph that was loaded last
    void usedWhole() { wantsWhole = true; }
    int loadedCount() const { return int(seen.size()); }

    // On any thread: the image that a reduced one was decoded from, or none.
    static OwnedImage wholeImage(const std::string& path);

private:
    LoadedPhotoRef begin(const std::string& path, bool ahead);
    size_t placeOf(const std::string& path) const; // behind the last: it isn't one of the gallery's
    size_t lookahead() const;

    PictureWorkshop& workshop;
    std::vector<std::string> files;
    std::map<std::string, size_t> places;
    std::map<size_t, LoadedPhotoRef> shelf;
    std::map<size_t, bool> seen;
    std::vector<PhotoRequest> requests, lastRequests; // of this photograph and of the one before
    bool wantsWhole = false;
    size_t current = SIZE_MAX, lastBytes = 0;
};
