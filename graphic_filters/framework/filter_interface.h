// What crosses between the host "FltGdi32" and a filter, which is a library that it opens by name. All filters export
// FileDescription, FilterDefinitions, JQFGetFilterVersion and GetFilterInfo, and then what they are for. Import filters
// serve several runs at once; the host lets one at a time into the others.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "common/graphic_filters.h"
#include "graphic_filters/framework/filter_results.h"

constexpr uint32_t filterVersion = 0x02000006; // the higher half changes when filters of the other one don't fit

enum class Severity { Information = 1, Warning, Error };

// The run as the caller sees it. Both give false when he wants it to end.
class HostSession {
public:
    static constexpr int asBefore = -1; // percent: only asks
    virtual ~HostSession() = default;
    virtual bool progress(int percent) = 0;
    virtual bool message(Severity severity, int code, const std::string& text) = 0; // no text: the code's own
};

struct FilterRequest {
    std::string fileName;                    // to read or to write
    std::span<const uint8_t> memory;         // without a name: the bytes to read
    std::vector<uint8_t>* written = nullptr; // and where those go that are written
    uint64_t start = 0;                      // where the picture begins in a file that holds more
    std::vector<int> pages;                  // the wanted ones, from 1; empty: all
    bool keepsSource = false;
    ReadLimits limits;
    std::string profile; // of the settings; empty: the current one
    HostSession* session = nullptr;
};

using GR = std::vector<GraphicPage>; // a picture with all its pages

enum class FilterKind : int { Unusable = 0, Import = 2, Export = 4 }; // unusable: a program that it needs is missing

#pragma GCC visibility push(default)
extern "C" {
extern const char FileDescription[];
extern const char FilterDefinitions[]; // "name,0,.PS.AI.EPS;name,1,.PS": 0 reads, 1 writes
uint32_t JQFGetFilterVersion();
FilterKind GetFilterInfo();

// Import filters. Pages that are whole count as success; the session hears what is wrong with others.
int ImportGR(const FilterRequest& request, GR& out);
}
#pragma GCC visibility pop
