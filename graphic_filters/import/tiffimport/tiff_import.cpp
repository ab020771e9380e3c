// The pages of TIFF files.
#include "graphic_filters/framework/import_format.h"

const char FileDescription[] = "TIF Graphic Import Filter";
const char FilterDefinitions[] = "Tag Image File Format,0,.TIF";

const ImportFormat importFormat{"tiffimport", [](ImportRun&) { return int(missingData); }};
