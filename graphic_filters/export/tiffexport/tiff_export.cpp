#include "graphic_filters/export/tiffexport/tiff_driver.h"

const char FileDescription[] = "TIF Graphic Export Filter";
const char FilterDefinitions[] = "Tag Image File Format,1,.TIF";

const ExportFormat exportFormat{"tiffexport",
                                []() -> std::unique_ptr<DeviceDriver> { return std::make_unique<TiffDriver>(); }};
