/*
 * Offers the TIFF export to the program through one record: its name, a factory that makes a new
 * driver on each call, and the editor for its profiles.
 */
#include "graphic_filters/export/tiffexport/tiff_driver.h"
#include "graphic_filters/settings/profile_window.h"

const char FileDescription[] = "TIF Graphic Export Filter";
const char FilterDefinitions[] = "Tag Image File Format,1,.TIF";

const ExportFormat exportFormat{
    .name = "tiffexport",
    .makeDriver = []() -> std::unique_ptr<DeviceDriver> { return std::make_unique<TiffDriver>(); },
    .editSettings = [](std::string_view, HWND parent) { return editProfiles(tiffProfiles, parent); },
};
