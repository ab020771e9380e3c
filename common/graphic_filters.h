// Converts files of other programs to pages, and pages to such files. The filters are in the library "FltGdi32", which
// is opened by name:
//
//     Result<GraphicFilters*> filters = graphicFilters();
//     Result<GraphicFile> file = (*filters)->read("poster.eps", {});
//
// Thread-safe. Several files can be read at once; write() waits while the same filter writes another file.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/module.h"
#include "platform/classes/gdi_objects.h"

struct GraphicFormat {
    std::string extension; // in lower case, with its dot
    std::string name;
    bool canRead = false, canWrite = false;
};

struct GraphicPage {
    Owned<HENHMETAFILE> picture; // its frame is the same as `box`
    RECT box;                    // in units, y downwards
    int unitsPerInch = 0;
    std::string name;
    COLORREF paper = RGB(255, 255, 255); // the background, for formats that have one
};

struct GraphicFile {
    std::vector<GraphicPage> pages;
    std::vector<std::string> messages; // about missing or incomplete pages
};

// Reports the progress in percent, on the caller's thread. Returning false cancels the work.
using FilterProgress = std::function<bool(int percent)>;

// Limits for a document whose program may come from anywhere and may never end.
struct ReadLimits {
    unsigned seconds = 60; // of processor time for its program
    uint64_t memory = 4ull << 30;
};

struct ReadOptions {
    std::vector<int> pages;   // numbers from 1; empty: all pages
    bool keepsSource = false; // stores the file itself in the first page, for filters that write it unchanged
    ReadLimits limits;
    FilterProgress progress;
};

struct WriteOptions {
    std::string profile; // of the format's settings; empty: the current profile
    FilterProgress progress;
};

class GraphicFilters {
public:
    static constexpr int cancelled = 61; // the error code if the progress function returned false

    // The formats that are available on this machine, with one entry for each extension.
    virtual std::vector<GraphicFormat> formats() = 0;
    // Returns at least one page, or an error. Metafiles (EMF and WMF) have one page.
    virtual Result<GraphicFile> read(const std::string& path, const ReadOptions& options) = 0;
    // The path's extension selects the format. After an error, an existing file is unchanged.
    virtual Result<void> write(const std::string& path, std::span<const GraphicPage> pages,
                               const WriteOptions& options) = 0;
    // Lets the user choose and change the settings for files with this extension. False: the user cancelled.
    virtual Result<bool> editSettings(const std::string& extension, HWND parent) = 0;

protected:
    ~GraphicFilters() = default;
};

// The object lives as long as the program.
inline Result<GraphicFilters*> graphicFilters() {
    const auto library = loadModule("FltGdi32");
    if (!library) return library.error();
    auto* get = procAddress<GraphicFilters*()>(*library, "GetGraphicFilters");
    if (!get) return Error{-1, "The library FltGdi32 is damaged."};
    return get();
}
