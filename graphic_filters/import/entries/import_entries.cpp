// The exported functions of every import filter.
#include "graphic_filters/framework/exported_filter.h"
#include "graphic_filters/framework/import_format.h"

uint32_t JQFGetFilterVersion() { return filterVersion; }

// Tells the host before any import whether this filter can work at all.
FilterKind GetFilterInfo() {
    return exported([] { return importFormat.isUsable() ? FilterKind::Import : FilterKind::Unusable; });
}

int ImportGR(const FilterRequest& request, GR& out) {
    const auto work = [&] {
        const auto profile = Profile::load(importFormat.name, request.profile);
        if (!profile) {
            if (request.session) request.session->message(Severity::Error, noSetup, profile.error().text);
            return int(noSetup);
        }
        ImportRun run(request, *profile);
        const int result = importFormat.importFile(run);
        // Here true means cancelled, unlike in a session's progress(). `out` is then left
        // untouched.
        if (result == cancelledByUser || run.progress(100)) return int(cancelledByUser);
        // Pages outweigh errors: an import that fails after some pages still succeeds with those.
        // Only without pages does the result or first error count.
        out = run.takePages();
        if (!out.empty()) return int(filterDone);
        return result ? result : run.firstError() ? run.firstError() : int(missingData);
    };
    return exportedFilter(work);
}
