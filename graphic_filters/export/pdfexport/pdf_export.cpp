/*
 * Describes the filter to the framework: its names, a factory that makes a fresh PdfDriver at each
 * call, and the window that edits the PDF profiles.
 */
#include "graphic_filters/export/pdfexport/pdf_driver.h"
#include "graphic_filters/settings/profile_window.h"

const char FileDescription[] = "PDF Graphic Export Filter";
const char FilterDefinitions[] = "Portable Document Format (Acrobat 2.1),1,.PDF";

const ExportFormat exportFormat{
    .name = "pdfexport",
    .makeDriver = []() -> std::unique_ptr<DeviceDriver> { return std::make_unique<PdfDriver>(); },
    .editSettings = [](std::string_view, HWND parent) { return editProfiles(pdfProfiles, parent); },
};
