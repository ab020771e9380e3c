// The interface between the host "FltGdi32" and the filters, which are libraries that it opens by name. All filters
// export FileDescription, FilterDefinitions, JQFGetFilterVersion and GetFilterInfo, and the functions of their kind.
// Import filters may run several times at once; of an export filter, the host calls one function at a time.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "common/graphic_filters.h"
#include "graphic_filters/framework/filter_results.h"

constexpr uint32_t filterVersion = 0x02000006; // filters with another higher half are incompatible

enum class Severity { Information = 1, Warning, Error };

// The caller's side of a run. Both functions return false if the run is to be cancelled.
class HostSession {
public:
    static constexpr int asBefore = -1; // for progress(): no change, only asks whether to continue
    virtual ~HostSession() = default;
    virtual bool progress(int percent) = 0;
    // No text: the default text of the code.
    virtual bool message(Severity severity, int code, const std::string& text) = 0;
};

struct FilterRequest {
    std::string fileName;                    // to be read or written
    std::span<const uint8_t> memory;         // without a file name: the bytes to be read
    std::vector<uint8_t>* written = nullptr; // without a file name: receives the written bytes
    uint64_t start = 0;                      // the picture's offset in a file that contains more than it
    std::vector<int> pages;                  // numbers from 1; empty: all pages
    bool keepsSource = false;
    ReadLimits limits;
    std::string profile; // empty: the current profile
    HostSession* session = nullptr;
};

using GR = std::vector<GraphicPage>; // a picture with all its pages

// Unusable: a program that the filter needs is missing.
enum class FilterKind : int { Unusable = 0, Import = 2, Export = 4 };

#pragma GCC visibility push(default)
extern "C" {
extern const char FileDescription[];
extern const char FilterDefinitions[]; // "name,0,.PS.AI.EPS;name,1,.PS": 0 reads, 1 writes
uint32_t JQFGetFilterVersion();
FilterKind GetFilterInfo();

// Exported by import filters. Succeeds if at least one page is complete; errors of other pages are reported to the
// session.
int ImportGR(const FilterRequest& request, GR& out);
}
#pragma GCC visibility pop
