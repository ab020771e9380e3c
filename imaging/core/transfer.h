// One running load or save: whom it tells of its progress, and whether somebody asked to stop it.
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
    std::stop_token stop; // ends this load alone
};

class Transfer {
public:
    // A load ends when KBLBreakLoad is called while it runs; a save never does.
    enum Kind { load, save };
    explicit Transfer(Kind kind, const Progress& progress = {});

    void report(int done, int total) const; // throws KxlError::stopped when the load is to end
    void check() const;                     // the same without telling anybody

    static bool stopAll();              // false while stops are locked out
    static void lockStops(bool locked); // for a load inside a load that the user didn't ask for

private:
    Progress progress;
    std::optional<LoadShare> share; // of loads
    bool stoppable;
    uint32_t stopsBefore;
};
