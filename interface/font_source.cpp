/*
 * Answers questions about fonts from one of two sources, settled once in the constructor: the
 * manager component if it could be created, otherwise the sorted list of the desktop's fonts. An
 * index is a position in that source. Symbols and notifications exist only with the manager.
 */
#include "interface/font_source.h"

#include <algorithm>

#include "common/components/component_calls.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"

namespace {
constexpr float sampleSize = 36;
constexpr int anyCharSet = 1;

// The list is built on the first call and then kept, so an index keeps its meaning; fonts
// installed later don't appear.
const std::vector<LOGFONT>& desktopFonts() {
    static const std::vector<LOGFONT> all = [] {
        std::vector<LOGFONT> found;
        EnumFontFamilies(CClientDC(nullptr), {}, [&](const FontFamily& family) {
            found.push_back(family.font);
            return true;
        });
        std::ranges::sort(found, {}, &LOGFONT::lfFaceName);
        return found;
    }();
    return all;
}
} // namespace

FontSource::FontSource() {
    KceCreateInstance(CLSID_VnxFontManager, nullptr, 1, IVnxFontManager::iid, manager.outVoid());
}

int FontSource::count() const { return manager ? manager->GetFontCount() : int(desktopFonts().size()); }

std::string FontSource::name(int index) const {
    if (!manager) return desktopFonts().at(size_t(index)).lfFaceName;
    std::string text;
    manager->GetFontName(index, &text);
    return text;
}

HBITMAP FontSource::symbol(int index) const {
    HBITMAP picture = nullptr;
    if (manager) manager->GetTypeSymbol(index, &picture);
    return picture;
}

bool FontSource::describe(int index, LOGFONT& font) const {
    // This check covers both sources; the access to the desktop list below has none of its own.
    if (index < 0 || index >= count()) return false;
    if (manager) return manager->FillLogFont(index, sampleSize, anyCharSet, &font) >= 0;
    font = desktopFonts()[size_t(index)];
    font.lfHeight = -px(int(sampleSize));
    return true;
}

int FontSource::advise(IVnxFontChanges& changes) const {
    int cookie = -1;
    if (manager) manager->Advise(&changes, &cookie);
    return cookie;
}

void FontSource::unadvise(int cookie) const {
    if (manager) manager->Unadvise(cookie);
}
