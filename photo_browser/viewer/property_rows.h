// What is known of a file, line by line.
#pragma once

#include <string>
#include <vector>

#include "browser_core/events.h"

struct PropertyRow {
    std::string name, value; // both empty: a gap between groups
};

std::vector<PropertyRow> GetFileRows(const std::string& path);
// What the loaded content adds, with a gap in front.
std::vector<PropertyRow> GetContentRows(const std::string& path, const KpxLoadedImage& loaded);
