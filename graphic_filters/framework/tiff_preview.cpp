/*
 * Prepares a preview: loads the module of the TIFF filter, gets a driver from it, derives its
 * settings from those of the vector file and opens it with an output in memory. The caller
 * receives either an object that is ready for perform() or an error.
 */
#include "graphic_filters/framework/tiff_preview.h"

Result<std::unique_ptr<TiffPreview>> TiffPreview::open(const PsSettings& wanted, HostSession* session) {
    const auto filter = loadModule("tiffexport");
    if (!filter) return Error{noDriver, filter.error().text};
    auto* makeDriver = procAddress<decltype(dd_entry)>(*filter, "dd_entry");
    auto driver = makeDriver ? makeDriver() : nullptr;
    auto output = OutputFile::create({});
    if (!driver || !output) return Error{noDriver, {}};

    TiffSettings settings{.colors = wanted.colors,
                          .pixels = wanted.pixels,
                          .resolution = wanted.resolution,
                          .dotsPerInchX = wanted.dotsPerInchX,
                          .dotsPerInchY = wanted.dotsPerInchY,
                          .compression = wanted.compression};
    constexpr int least = 32, most = 400, usual = 72;
    // A value outside the range isn't moved to the nearest limit but replaced, so 600 becomes 72.
    // Each direction is checked by itself.
    for (int* const dots : {&settings.dotsPerInchX, &settings.dotsPerInchY})
        if (*dots < least || *dots > most) *dots = usual;
    // A photograph on the page may have far more pixels than a preview needs.
    if (settings.resolution == ResolutionMode::Source) settings.resolution = ResolutionMode::Own;
    // Made before the driver is opened, because open() is given the preview's own members. They
    // stay at the same address when the pointer is returned.
    std::unique_ptr<TiffPreview> preview(new TiffPreview(std::move(*output), std::move(driver)));
    preview->profile = profileOf(settings);
    if (const int error = preview->driver->open({{}, preview->output, preview->profile, session}))
        return Error{error, {}};
    return preview;
}
