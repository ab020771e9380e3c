// The rows of a file's property list.
#pragma once

#include <string>
#include <vector>

#include "browser_core/events.h"

struct PropertyRow {
    std::string name, value; // both are empty in the rows that separate groups
};

std::vector<PropertyRow> GetFileRows(const std::string& path);
// Rows for data of the loaded content, beginning with a separator.
std::vector<PropertyRow> GetContentRows(const std::string& path, const KpxLoadedImage& loaded);
