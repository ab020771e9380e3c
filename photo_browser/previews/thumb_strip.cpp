#include "photo_browser/previews/thumb_strip.h"

void CThumbStrip::SetFiles(KpxContext cache, const std::vector<std::string>& paths) {
    context = cache;
    std::vector<CThumbItem> files;
    for (const std::string& path : paths)
        files.push_back({path, {}});
    SetItems(std::move(files));
}
