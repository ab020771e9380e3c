// The frames of the floating galleries.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "photo_browser/docking/float_bar.h"

class CGalleryList {
public:
    CGalleryFloatBar* Add(GalleryKind kind); // creates a hidden frame without a gallery; null if that fails
    void Remove(CGalleryFloatBar& frame);    // also destroys it
    void DestroyAll();
    std::vector<CGallery*> GetGalleries() const;

    void Save(const std::string& section) const;
    // makeGallery creates the galleries; if it returns null, that gallery is skipped.
    void Load(const std::string& section, const std::function<CGallery*(GalleryKind)>& makeGallery);

    void UpdateCmdUI() const; // updates the state of their toolbars
    void OnSkinChanged() const;

private:
    void tellAll(UINT message, WPARAM wParam = 0) const;

    std::vector<CGalleryFloatBar*> frames;
};
