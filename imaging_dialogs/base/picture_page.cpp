/*
 * Collects the makers of pages in a map, whose sorted keys give makeAll() the order of the tabs.
 */
#include "imaging_dialogs/base/picture_page.h"

#include <map>

namespace {
std::map<PicturePages, PicturePageEntry::Make>& entries() {
    static std::map<PicturePages, PicturePageEntry::Make> all;
    return all;
}
} // namespace

// A second entry for the same place replaces the first.
PicturePageEntry::PicturePageEntry(PicturePages place, Make make) { entries()[place] = std::move(make); }

std::vector<std::unique_ptr<CPicturePage>> PicturePageEntry::makeAll() {
    std::vector<std::unique_ptr<CPicturePage>> pages;
    for (const auto& [place, make] : entries())
        pages.push_back(make());
    return pages;
}
