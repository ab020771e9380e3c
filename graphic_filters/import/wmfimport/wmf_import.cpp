// The player, by which export filters get pages as operations.
#include <cmath>

#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/framework/exported_filter.h"
#include "graphic_filters/import/wmfimport/picture_player.h"
#include "graphic_filters/import/wmfimport/picture_scan.h"

namespace {
constexpr double unitsPerInch = 7200, millimetersPerInch = 25.4;

// What the first pass learns of a page. The page is held by reference, so the caller's pages must
// stay in place until play returns.
struct Scanned {
    const GraphicPage& page;
    SIZE size; // in units
    int calls = 0;
    bool seesThrough = false, inverts = false;
};

// Plays a page in the second pass: the picture's head goes straight to the device, then
// RecordEnhMetaFile feeds the drawing to the player. The first nonzero result is returned at once,
// and EndPicture isn't sent then.
int playPage(const Scanned& scanned, DeviceDriver& device, FontUse& fonts, const std::function<bool(int)>& progress) {
    const double width = scanned.size.cx, height = scanned.size.cy;
    const Points box{{0, 0}, {width, height}};
    for (const Operation& operation :
         {Operation{Element::BeginPicture, scanned.page.name}, Operation{Element::ColorSelectionMode, 1},
          Operation{Element::VdcExtent, box},
          Operation{Element::ViewportMode, ViewportUnit{1, millimetersPerInch / unitsPerInch}},
          Operation{Element::DeviceViewport, box},
          Operation{Element::BackgroundColor, ColorValue::rgb(scanned.page.paper)},
          Operation{Element::BeginPictureBody}, Operation{Element::TextAlignment, Alignment{1, 4}}})
        if (const int error = device.perform(operation)) return error;
    int heard = 0;
    PicturePlayer player(device, fonts,
                         {.width = width,
                          .height = height,
                          .paper = scanned.page.paper,
                          .seesThrough = scanned.seesThrough,
                          .inverts = scanned.inverts,
                          .goesOn = [&] { return progress(heard += 64); }});
    RecordEnhMetaFile(player, scanned.page.picture, scanned.size);
    if (const int error = player.finish()) return error;
    return device.perform({Element::EndPicture});
}

// Goes through the pages twice. FontList is sent ahead of the first picture, so the fonts of all
// pages must be collected before it; the first pass also counts the calls by which progress is
// measured.
int play(std::span<const GraphicPage> pages, DeviceDriver& device, HostSession* session) {
    FontUse fonts;
    std::vector<Scanned> all;
    int calls = 0;
    for (const GraphicPage& page : pages) {
        const auto units = [&](int length) {
            // 400 pixels at 96 per inch become 400 * 7200 / 96 = 30000 units. A resolution below 1
            // counts as 1, which avoids a division by zero, and a side is at least 1 unit long.
            return std::max(int(std::lround(double(length) * unitsPerInch / std::max(page.unitsPerInch, 1))), 1);
        };
        PictureScan scan(fonts);
        Scanned scanned{page, {units(page.box.width()), units(page.box.height())}};
        RecordEnhMetaFile(scan, page.picture, scanned.size);
        scanned.calls = scan.calls;
        scanned.seesThrough = scan.seesThrough;
        scanned.inverts = scan.inverts;
        calls += scan.calls;
        all.push_back(scanned);
    }
    if (const int error = device.perform({Element::BeginMetafile})) return error;
    if (const int error = device.perform({Element::FontList, fonts.names()})) return error;
    int done = 0;
    for (const Scanned& scanned : all) {
        const auto progress = [&](int heard) {
            // The calls heard grow in steps of 64 and can pass the page's count: of 128 heard on a
            // page with 100, 100 are taken, so progress doesn't fall back when the next page
            // starts.
            const int part = done + std::min(heard, scanned.calls);
            // The product is formed in 64 bits, as part * 100 can overflow an int. Without a
            // session, playing just goes on.
            return !session || session->progress(int(int64_t(part) * 100 / std::max(calls, 1)));
        };
        if (!progress(0)) return cancelledByUser;
        if (const int error = playPage(scanned, device, fonts, progress)) return error;
        done += scanned.calls;
    }
    return device.perform({Element::EndMetafile});
}
} // namespace

int ImportFile(std::span<const GraphicPage> pages, DeviceDriver& device, HostSession* session) {
    return exportedFilter([&] { return play(pages, device, session); });
}
