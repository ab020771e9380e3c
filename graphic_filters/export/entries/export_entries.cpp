// The exported functions of every export filter.
#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/framework/exported_filter.h"

uint32_t JQFGetFilterVersion() { return filterVersion; }

FilterKind GetFilterInfo() {
    return exported([] { return exportFormat.isUsable() ? FilterKind::Export : FilterKind::Unusable; });
}

std::unique_ptr<DeviceDriver> dd_entry() { return exported(exportFormat.makeDriver); }

int ExportGR(const FilterRequest& request, std::span<const GraphicPage> pages) {
    const auto work = [&]() -> int {
        // The file name selects the section of the profile to load.
        const auto profile =
            Profile::load(exportFormat.name, request.profile, exportFormat.sectionFor(request.fileName));
        if (!profile) {
            // Without a session, the caller learns of the failure only from the returned code.
            if (request.session) request.session->message(Severity::Error, noSetup, profile.error().text);
            return noSetup;
        }
        // The temporary driver lives until exportPages() returns, so each export has its own.
        return exportPages(request, pages, *exportFormat.makeDriver(), *profile);
    };
    return exportedFilter(work);
}

int EditSetup(const std::string& fileName, HWND parent) {
    const auto work = [&]() -> int {
        const auto changed = exportFormat.editSettings(fileName, parent);
        // There are three outcomes: an error returns its code, true means filterDone, and false
        // means refused.
        return !changed ? changed.error().code : *changed ? int(filterDone) : int(refused);
    };
    return exportedFilter(work);
}
