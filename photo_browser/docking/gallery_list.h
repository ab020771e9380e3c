// The frames that float.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "photo_browser/docking/float_bar.h"

class CGalleryList {
public:
    CGalleryFloatBar* Add(GalleryKind kind); // hidden and empty; null when there is no window for it
    void Remove(CGalleryFloatBar& frame);    // and destroys it
    void DestroyAll();
    std::vector<CGallery*> GetGalleries() const;

    static void Save(const std::string& section, const std::vector<CGallery*>& galleries);
    // Its galleries come from makeGallery; null leaves one out.
    void Load(const std::string& section, const std::function<CGallery*(GalleryKind)>& makeGallery);

    void UpdateCmdUI() const; // what their toolbars show
    void OnSkinChanged() const;

private:
    void tellAll(UINT message, WPARAM wParam = 0) const;

    std::vector<CGalleryFloatBar*> frames;
};
