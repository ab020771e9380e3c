// A running load or save: reports progress and checks whether it was cancelled.
#pragma once

#include <cstdint>
#include <optional>
#include <stop_token>

#include "imaging/core/image_types.h"
#include "imaging/core/load_budget.h"

struct Progress {
    KblYield yield = nullptr;
    KblProgress progress = nullptr;
    void* user = nullptr;
    std::stop_token stop; // cancels only this load
};

class Transfer {
public:
    // KBLBreakLoad() cancels all running loads, but never a save.
    enum Kind { load, save };
    explicit Transfer(Kind kind, const Progress& progress = {});

    void report(int done, int total) const; // throws KxlError::stopped if the load was cancelled
    void check() const;                     // the same without reporting progress

    static bool stopAll(); // cancels all loads; returns false while that is locked
    // For nested loads that the user hasn't started, so that they can't be cancelled.
    static void lockStops(bool locked);

private:
    Progress progress;
    std::optional<LoadShare> share; // for loads only
    bool stoppable;
    uint32_t stopsBefore;
};
