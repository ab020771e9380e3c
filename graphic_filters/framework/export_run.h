// What an export filter defines: exportFormat, and the two texts of filter_interface.h. The exported functions are in
// export/entries, which is compiled into each export filter.
#pragma once

#include <memory>

#include "graphic_filters/driver_support/device_driver.h"
#include "graphic_filters/framework/filter_interface.h"
#include "graphic_filters/framework/output_file.h"
#include "graphic_filters/framework/profile.h"

// The output and settings of a driver, valid until it is closed.
struct OpenRecord {
    std::string name; // as given by the user: its extension selects the format, and titles show it
    OutputFile& output;
    const Profile& profile;
    HostSession* session = nullptr;
};

struct ExportFormat {
    std::string_view name; // also the name of its profile file
    std::unique_ptr<DeviceDriver> (*makeDriver)() = nullptr;
    // The section of the profile file for a file name; empty: that with the filter's name.
    std::string_view (*sectionFor)(std::string_view fileName) = [](std::string_view) { return std::string_view(); };
    // Lets the user change the profiles for a file name. False: the user cancelled.
    Result<bool> (*editSettings)(std::string_view fileName, HWND parent) = nullptr;
    bool (*isUsable)() = [] { return true; }; // false if a program that the filter needs is missing
};
extern const ExportFormat exportFormat;

// Writes the pages: the player ("wmfimport") performs their operations on the driver. Returns 0 or the first error,
// after which an existing file remains unchanged.
int exportPages(const FilterRequest& request, std::span<const GraphicPage> pages, DeviceDriver& driver,
                const Profile& profile);

#pragma GCC visibility push(default)
extern "C" {
// Exported by "wmfimport": performs the operations of the pages on an open driver. Returns 0 or the first error.
int ImportFile(std::span<const GraphicPage> pages, DeviceDriver& device, HostSession* session);

// Exported by each export filter.
int ExportGR(const FilterRequest& request, std::span<const GraphicPage> pages);
int EditSetup(const std::string& fileName, HWND parent); // returns a FilterResult; `refused`: the user cancelled
std::unique_ptr<DeviceDriver> dd_entry();                // for filters that let this one write a part of their file
}
#pragma GCC visibility pop
