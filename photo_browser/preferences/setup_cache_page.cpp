/*
 * Edits where and how thumbnails are stored, and replaces the cache file once the user agrees.
 * ReadValues takes the values from the open cache, DoDataExchange moves them between values and
 * the controls, and OnValuesChanged adapts the size list and sliders. ApplyValues and emptyCache
 * both go through changeCache, which asks for a new cache file. Edits stay in values until they
 * are applied, while shown serves as the state to compare with.
 */
#include "photo_browser/preferences/setup_cache_page.h"

#include <algorithm>

#include <fmt/format.h>

#include "KPX5Res_preferences_ids.h"
#include "imaging/core/formats.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/text.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr const char* section = "Preferences\\Cache";
constexpr SIZE usualSizes[] = {{48, 48}, {72, 54}, {92, 69}, {120, 90}, {160, 120}};
constexpr int ownSizePlace = int(std::size(usualSizes));
constexpr int leastSide = 48, longestSide = 250;

// A size that isn't in the table gives the end of the table, which is ownSizePlace: 120 x 90 gives
// 3, 100 x 80 gives 5.
int placeOfSize(SIZE size) { return int(std::ranges::find(usualSizes, size) - usualSizes); }
std::string cacheFile(const std::string& folder) { return path::join(folder, "KPX5Cache.dat"); }
} // namespace

CSetupCachePage::CSetupCachePage(CAppContext& context)
    : CSetupPageOf(ids::CacheSetupPage, context) {}

void CSetupCachePage::DoDataExchange(CDataExchange& data) {
    DDX_Control(data, ids::CacheCapacity, capacity);
    DDX_Control(data, ids::CacheQuality, quality);
    DDX_Control(data, ids::ThumbnailSize, sizes);
    DDX_Text(data, ids::CacheFolder, values.folder);
    DDX_NumberEdit(data, capacity, values.capacity);
    DDX_ExtSlider(data, width, values.width);
    DDX_ExtSlider(data, height, values.height);
    DDX_Check(data, ids::SaveSpace, values.jpeg);
    DDX_NumberEdit(data, quality, values.quality);
}

void CSetupCachePage::PrepareControls() {
    PrepareBrowseButton(browse, ids::BrowseCacheFolder);
    capacity.SetRange(500, 20000, 100);
    capacity.SetFormat("%5.0f");
    quality.SetRange(1, 100, 1);
    quality.SetFormat("%3.0f");
    width.Attach(ids::ThumbnailWidth, *this, leastSide, longestSide, 1, 92, "%3.0f", ExtSliderEdit | ExtSliderWideEdit);
    height.Attach(ids::ThumbnailHeight, *this, leastSide, longestSide, 1, 69, "%3.0f",
                  ExtSliderEdit | ExtSliderWideEdit);
    // The entries must follow the order of usualSizes, with the own size last, because places in
    // the list are used as indexes into the table.
    for (const SIZE& size : usualSizes)
        sizes.AddString(fmt::format("{} x {}", size.cx, size.cy));
    sizes.AddString(GetAppText(ids::OwnSize));
}

void CSetupCachePage::ReadValues() {
    KpxPreviewParams params;
    // If the cache can't tell its parameters, only the capacity comes from the settings: 2000 by
    // default, within 500 to 20000.
    if (!KpxContextGetCacheInfo_V5(GetApplicationState().cache, &params))
        params.capacity = SettingsReadInt(section, "Size", 2000, 500, 20000);
    values = {.folder = context.GetCachePath(),
              .capacity = params.capacity,
              .width = params.width,
              .height = params.height,
              .jpeg = params.storage == jpegFormat,
              .quality = params.quality};
    ownSize = placeOfSize({values.width, values.height}) == ownSizePlace;
    showUsage();
}

void CSetupCachePage::UseDefaults() {
    // The other members take the defaults of CacheValues, among them 92 x 69, which is a usual
    // size.
    values = {.folder = GetAppDataFolder()};
    ownSize = false;
}

void CSetupCachePage::OnValuesChanged() {
    const int place = placeOfSize({values.width, values.height});
    // Only ever switches the flag on. If a slider passes 120 x 90 on its way, the list stays at
    // the own size and the sliders stay enabled.
    ownSize |= place == ownSizePlace;
    sizes.SetCurSel(ownSize ? ownSizePlace : place);
    for (const int label : {ids::ThumbnailWidthLabel, ids::ThumbnailHeightLabel})
        EnableWindow(GetDlgItem(*this, label), ownSize);
    width.EnableIfWindow(ownSize);
    height.EnableIfWindow(ownSize);
    EnableWindow(quality, values.jpeg);
}

void CSetupCachePage::OnUserChange(int control) {
    switch (control) {
    case ids::BrowseCacheFolder: browseForFolder(); break;
    case ids::EmptyCache: emptyCache(); break;
    case ids::ThumbnailSize: chooseSize(sizes.GetCurSel()); break;
    }
}

void CSetupCachePage::chooseSize(int place) {
    ownSize = place == ownSizePlace;
    // An own size starts from what the sliders show. A negative place means that nothing is
    // selected in the list.
    if (ownSize || place < 0) return;
    values.width = usualSizes[place].cx;
    values.height = usualSizes[place].cy;
    ShowValues();
}

// ---- the cache file -------------------------------------------------------------------------------------------------

void CSetupCachePage::browseForFolder() {
    std::string folder = values.folder;
    // Asks again until the folder is writable or the user cancels, which leaves the field as it
    // was.
    while (BrowseForFolder(*this, ids::ChooseCacheFolder, folder)) {
        if (!CheckFolderWritable(folder, *this)) continue; // the user was told why and chooses again
        SetDlgItemText(*this, ids::CacheFolder, path::withSeparator(folder));
        return;
    }
}

bool CSetupCachePage::changeCache(const CacheValues& to) const {
    const KpxPreviewParams params{.capacity = to.capacity,
                                  .width = to.width,
                                  .height = to.height,
                                  .storage = to.jpeg ? jpegFormat : 0,
                                  .quality = to.quality};
    // The reach of the folder is tested first, so the cache isn't asked to open a file on a disk
    // that doesn't respond.
    return !isOutOfReach(to.folder) &&
           KpxContextChangeCache_V5(GetApplicationState().cache, cacheFile(to.folder).c_str(), &params);
}

void CSetupCachePage::emptyCache() {
    // Uses shown and not values: the cache is emptied with its present parameters, and edits that
    // haven't been applied stay out of it.
    if (!changeCache(shown)) AppMessageBox(*this, formatText(GetAppText(ids::CacheNotUsable), {shown.folder}));
    showUsage();
}

void CSetupCachePage::showUsage() {
    int used = 0, most = 0;
    // The test of most also guards the division below. 500 of 2000 thumbnails are shown as 25
    // percent.
    const bool known = KpxContextGetCacheInfo(GetApplicationState().cache, &used, &most) && most > 0;
    const std::string& folder = context.GetCachePath();
    // A folder out of reach or a missing file counts as size 0.
    const uint64_t size = isOutOfReach(folder) ? 0 : fileInfo(cacheFile(folder)).valueOr({}).size;
    const double megabytes = double(size) / (1 << 20);
    const std::string usage =
        known ? formatText(GetAppText(ids::ThumbnailsInUse), {used, 100.0 * used / most}) : std::string();
    SetDlgItemText(*this, ids::CacheUsage, usage);
    SetDlgItemText(*this, ids::CacheFileSize, formatText(GetAppText(ids::ThumbnailsOnDisk), {megabytes}));

    // Places the second text directly behind the first, so that they read as one.
    SIZE extent{0, 0};
    GetTextExtentPoint(CClientDC(*this), usage.empty() ? usage : usage + ' ', &extent);
    const HWND first = GetDlgItem(*this, ids::CacheUsage), second = GetDlgItem(*this, ids::CacheFileSize);
    // Spans both controls, from the left of the first to the right of the second. If that is 20 to
    // 320 and the first text is 120 wide, the first control gets 20 to 140 and the second the
    // remaining 180.
    RECT place = GetWindowRect(first);
    place.right = GetWindowRect(second).right;
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&place), 2);
    MoveWindow(first, place.left, place.top, extent.cx, place.height(), true);
    MoveWindow(second, place.left + extent.cx, place.top, place.width() - extent.cx, place.height(), true);
}

bool CSetupCachePage::ApplyValues() {
    // Returning false here keeps the dialog open with the cache untouched.
    if (AppMessageBoxId(*this, ids::ThumbnailsAnew, MB_YESNO) != IDYES) return false;
    values.folder = path::withSeparator(values.folder.empty() ? GetAppDataFolder() : values.folder);
    if (!path::isAbsolute(values.folder) || !changeCache(values)) {
        // Remembers the refused folder for the message while the default folder takes its place in
        // values.
        const std::string refused = std::exchange(values.folder, GetAppDataFolder());
        changeCache(values);
        AppMessageBox(*this, formatText(GetAppText(ids::CacheFolderReplaced), {refused, values.folder}));
    }
    // Stored only now, because the folder may have been replaced above.
    context.SetCachePath(values.folder);
    SettingsWriteInt(section, "Size", values.capacity);
    // Used for a new file if this one is lost.
    SettingsWriteInt(section, "PreviewWidth", values.width);
    SettingsWriteInt(section, "PreviewHeight", values.height);
    // Only another thumbnail size is announced; a new folder, capacity or quality isn't.
    if (values.width != shown.width || values.height != shown.height) context.MarkCacheChanged();
    // The folder may have gained a separator or been replaced, so the field is brought up to date.
    ShowValues();
    showUsage();
    return true;
}
