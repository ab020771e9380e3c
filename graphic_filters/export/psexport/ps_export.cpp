/*
 * Describes the export format to the program: one driver serves all three file types, and the
 * extension ".ai" alone decides which settings apply.
 */
#include "graphic_filters/export/psexport/previewed_driver.h"
#include "graphic_filters/settings/profile_window.h"
#include "platform/base/path.h"

const char FileDescription[] = "PS Graphic Export Filter";
const char FilterDefinitions[] =
    "Postscript File,1,.PS;Encapsulated Postscript File,1,.EPS;Adobe Illustrator File,1,.AI";

namespace {
bool isIllustrator(std::string_view fileName) { return path::hasExtension(fileName, ".ai"); }
} // namespace

const ExportFormat exportFormat{
    .name = "psexport",
    .makeDriver = []() -> std::unique_ptr<DeviceDriver> { return std::make_unique<PreviewedDriver>(); },
    .sectionFor = [](std::string_view fileName) -> std::string_view {
        // This choice and the one in `editSettings` must agree, or the user would edit other
        // profiles than those that are used.
        return isIllustrator(fileName) ? "aiexport" : "psexport";
    },
    .editSettings =
        [](std::string_view fileName, HWND parent) {
            return editProfiles(isIllustrator(fileName) ? illustratorProfiles : epsProfiles, parent);
        },
};
