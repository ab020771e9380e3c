#include "graphic_filters/export/psexport/previewed_driver.h"
#include "platform/base/path.h"

const char FileDescription[] = "PostScript Graphic Export Filter";
const char FilterDefinitions[] =
    "Postscript File,1,.PS;Encapsulated Postscript File,1,.EPS;Adobe Illustrator File,1,.AI";

const ExportFormat exportFormat{
    .name = "psexport",
    .makeDriver = []() -> std::unique_ptr<DeviceDriver> { return std::make_unique<PreviewedDriver>(); },
    .sectionFor = [](std::string_view fileName) -> std::string_view {
        return path::hasExtension(fileName, ".ai") ? "aiexport" : "psexport";
    },
};
