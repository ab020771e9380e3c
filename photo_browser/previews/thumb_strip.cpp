/*
 * Shows the files of a dialog as strip items and takes their images from a preview loader, which
 * is replaced with each new list and reports finished previews by a message that triggers
 * repainting.
 */
#include "photo_browser/previews/thumb_strip.h"

#include "interface/own_messages.h"

const MessageMap& CThumbStrip::GetMessageMap() const {
    static const MessageMap map{CFileStrip::GetMessageMap(), on<WM_CREATE>(&CThumbStrip::OnCreate),
                                on(MSG_PREVIEW_LIST, &CThumbStrip::OnPreview)};
    return map;
}

void CThumbStrip::SetFiles(KpxContext cache, const std::vector<std::string>& paths) {
    context = cache;
    // Without a window nobody could receive the previews; OnCreate() makes the loader then, from
    // the context kept here.
    if (*this) makeLoader();
    std::vector<CThumbItem> files;
    for (const std::string& path : paths)
        files.push_back({path, {}});
    SetItems(std::move(files));
}

void CThumbStrip::OnCreate() {
    Default();
    makeLoader();
}

void CThumbStrip::makeLoader() {
    loader = std::make_unique<CPreviewLoader>(context, *this, SIZE{itemWidth, itemHeight});
    loader->SetRunning(true);
}

HIMAGE CThumbStrip::GetItemImage(int index) {
    const std::string& path = GetItems()[size_t(index)].path;
    // A file whose preview failed isn't requested again.
    return loader->HasFailed(path) ? HIMAGE(0) : loader->GetOrRequest(path);
}

void CThumbStrip::OnPreview(WPARAM) { InvalidateRect(*this, nullptr, false); }
