// What an export filter is made of: it defines exportFormat with the two texts of filter_interface.h. The exported
// functions stand in export/entries, which is compiled into each export filter.
#pragma once

#include <memory>

#include "graphic_filters/driver_support/device_driver.h"
#include "graphic_filters/framework/filter_interface.h"
#include "graphic_filters/framework/output_file.h"
#include "graphic_filters/framework/profile.h"

// For the driver, from its open to its close.
struct OpenRecord {
    std::string name; // as the user gave it: formats differ by its extension, titles show it
    OutputFile& output;
    const Profile& profile;
    HostSession* session = nullptr;
};

struct ExportFormat {
    std::string_view name; // of the filter and its profile file
    std::unique_ptr<DeviceDriver> (*makeDriver)() = nullptr;
    // Of the profile file, by the file that is written; none: the filter's name.
    std::string_view (*sectionFor)(std::string_view fileName) = [](std::string_view) { return std::string_view(); };
    // Lets the user change the profiles for such a file. False: he cancelled.
    Result<bool> (*editSettings)(std::string_view fileName, HWND parent) = nullptr;
    bool (*isUsable)() = [] { return true; }; // on this machine
};
extern const ExportFormat exportFormat;

// The player hands the pages to the driver, which writes. 0, or the first error: then the old file stays.
int exportPages(const FilterRequest& request, std::span<const GraphicPage> pages, DeviceDriver& driver,
                const Profile& profile);

#pragma GCC visibility push(default)
extern "C" {
// Of "wmfimport": plays the pages on an opened device. 0, or the first error.
int ImportFile(std::span<const GraphicPage> pages, DeviceDriver& device, HostSession* session);

// Export filters.
int ExportGR(const FilterRequest& request, std::span<const GraphicPage> pages);
int EditSetup(const std::string& fileName, HWND parent); // FilterResult; refused when the user cancelled
std::unique_ptr<DeviceDriver> dd_entry();                // for a filter that has another one write a part of its file
}
#pragma GCC visibility pop
