// A column with the files of a dialog. Their previews are loaded in the background.
#pragma once

#include <memory>

#include "interface/file_strip.h"
#include "photo_browser/previews/preview_loader.h"

class CThumbStrip : public CFileStrip {
public:
    CThumbStrip()
        : CFileStrip(Arrangement::Column, 4) {}

    void SetFiles(KpxContext context, const std::vector<std::string>& paths); // can be called before the window exists

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnCreate();
    void makeLoader();
    void OnPreview(WPARAM path);
    HIMAGE GetItemImage(int index) override;

    KpxContext context = nullptr;
    std::unique_ptr<CPreviewLoader> loader;
};
