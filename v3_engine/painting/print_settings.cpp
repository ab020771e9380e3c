/*
 * Translates the record of flags and numbers into a print job, then either measures it or prints
 * it. jobOf() does the translation; V3PrintDocument() adjusts the job, and writes results of
 * measuring back into the caller's record.
 */
#include "v3_engine/painting/print_settings.h"

#include <algorithm>

namespace {
using Settings = V3PrintSettings;

// Larger numbers would turn negative in an int, so they end at INT32_MAX.
int pageOf(uint32_t number) { return int(std::min<uint32_t>(number, INT32_MAX)); }

uint32_t marksOf(uint32_t flags) {
    return (flags & Settings::texts ? pageInformation | dateAndTime : 0u) |
           (flags & Settings::marks ? registrationMarks | cropMarks | colorBars : 0u);
}

V3PrintJob jobOf(const Settings& settings, const DrawDevice& device) {
    const uint32_t flags = settings.flags;
    V3PrintJob job;
    PrintRequest& request = job.request;
    request.firstPage = pageOf(settings.firstPage);
    request.lastPage = pageOf(settings.lastPage);
    request.copies = pageOf(settings.copies);
    request.onlySelected = flags & Settings::onlySelected;
    request.scale = settings.scale;
    request.fitToSheet = flags & Settings::fitted;
    request.centered = flags & Settings::centered;
    request.spread = flags & Settings::poster;
    if (flags & Settings::oneSheet) request.sheets = {{settings.column, settings.row}};
    if (flags & Settings::cutAtCrosses) request.cutMarks = PrintRequest::CutMarks::crosses;
    // Without the flag, the device's own plate is the only one. With it, the list holds just the
    // selected plates and may stay empty, which V3PrintDocument() handles.
    if (!(flags & Settings::plates)) request.plates = {device.plate};
    // The shift needs plate numbers in the same order as the flags: three steps after cyan, 0x2 <<
    // 3 is 0x10, the flag for black.
    for (int32_t plate = ColorPlate::cyan; plate <= ColorPlate::black; ++plate)
        if (flags & Settings::plates && flags & Settings::cyan << (plate - ColorPlate::cyan))
            request.plates.push_back(plate);
    request.quality = device.quality;
    request.textAsCurves = device.has(DrawDevice::textAsCurves);
    if (settings.resolution > 0) request.resolution = pageOf(settings.resolution);
    job.hasFrame = flags & Settings::frame;
    job.marks = marksOf(flags);
    job.isPartOfAnother = flags & Settings::partOfAnother;
    return job;
}
} // namespace

HRESULT V3PrintDocument(const CV3DocData& document, HDC printer, const DrawDevice& device, V3PrintSettings& settings,
                        const std::string& name, const std::function<bool(double)>& progress) {
    if (!printer) return E_INVALIDARG;
    // The caller sees this change: 0 copies come back as 1.
    settings.copies = std::max(settings.copies, 1u);
    V3PrintJob job = jobOf(settings, device);
    if (settings.flags & Settings::onlyMeasure) {
        // Measuring covers one copy of the first page, whatever range was requested.
        job.request.copies = 1;
        job.request.lastPage = job.request.firstPage;
        // If both counting flags are set, this one wins. An empty list of plates gives 0 without
        // asking countSheets().
        if (settings.flags & Settings::countPasses)
            settings.column = job.request.plates.empty() ? 0 : int32_t(countSheets(document, printer, job));
        else if (settings.flags & Settings::countSheets) {
            const SheetGrid grid = posterSheets(document, printer);
            settings.column = grid.columns;
            settings.row = grid.rows;
        }
        return S_OK;
    }
    if (job.request.plates.empty()) return S_OK; // no plate was selected
    job.request.title = name;
    job.progress = progress;
    return printPages(document, printer, job);
}
