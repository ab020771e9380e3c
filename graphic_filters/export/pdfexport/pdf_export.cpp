#include "graphic_filters/export/pdfexport/pdf_driver.h"

const char FileDescription[] = "PDF Graphic Export Filter";
const char FilterDefinitions[] = "Portable Document Format (Acrobat 2.1),1,.PDF";

const ExportFormat exportFormat{"pdfexport",
                                []() -> std::unique_ptr<DeviceDriver> { return std::make_unique<PdfDriver>(); }};
