// Files of other programs as pages, and pages as such files. The filters stand behind the library "FltGdi32", which is
// opened by name:
//
//     Result<GraphicFilters*> filters = graphicFilters();
//     Result<GraphicFile> file = (*filters)->read("poster.eps", {});
//
// Any thread may call. Several files are read at once; who writes waits while the filter writes another one.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/module.h"
#include "platform/classes/gdi_objects.h"

struct GraphicFormat {
    std::string extension; // in small letters, with its dot
    std::string name;
    bool canRead = false, canWrite = false;
};

struct GraphicPage {
    Owned<HENHMETAFILE> picture; // its frame is the box
    RECT box;                    // in units, y downwards
    int unitsPerInch = 0;
    std::string name;
    COLORREF paper = RGB(255, 255, 255); // for files that are to have a background of their own
};

struct GraphicFile {
    std::vector<GraphicPage> pages;
    std::vector<std::string> messages; // about pages that are missing or not whole
};

// Hears how far the work is, in percent, and ends it with false. Called on the caller's thread.
using FilterProgress = std::function<bool(int percent)>;

// What a document may take: its program comes from anywhere and could go on for ever.
struct ReadLimits {
    unsigned seconds = 60; // of its program's work
    uint64_t memory = 4ull << 30;
};

struct ReadOptions {
    std::vector<int> pages;   // the wanted ones, from 1; empty: all
    bool keepsSource = false; // the file itself goes along in the first page, for filters that write it unchanged
    ReadLimits limits;
    FilterProgress progress;
};

struct WriteOptions {
    std::string profile; // of the format's settings; empty: the current one
    FilterProgress progress;
};

class GraphicFilters {
public:
    static constexpr int cancelled = 61; // the code of the error when the progress gave false

    // Only what works on this machine, each extension once.
    virtual std::vector<GraphicFormat> formats() = 0;
    // At least one page, or an error. Metafiles (EMF and WMF) have one.
    virtual Result<GraphicFile> read(const std::string& path, const ReadOptions& options) = 0;
    // By the path's extension. After a failure an existing file is as it was.
    virtual Result<void> write(const std::string& path, std::span<const GraphicPage> pages,
                               const WriteOptions& options) = 0;
    // Lets the user choose and change how files with this extension are written. False: he cancelled.
    virtual Result<bool> editSettings(const std::string& extension, HWND parent) = 0;

protected:
    ~GraphicFilters() = default;
};

// Lives as long as the program.
inline Result<GraphicFilters*> graphicFilters() {
    const auto library = loadModule("FltGdi32");
    if (!library) return library.error();
    auto* get = procAddress<GraphicFilters*()>(*library, "GetGraphicFilters");
    if (!get) return Error{-1, "The library FltGdi32 is damaged."};
    return get();
}
