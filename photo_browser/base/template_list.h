// All templates of a folder, and the categories that they name.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "photo_browser/base/template_package.h"

class CTemplateList {
public:
    void Fill(const std::string& folder, std::string_view masks); // "*.kht"; adds to what is there

    std::vector<std::unique_ptr<CTemplatePackage>> packages;
    std::vector<std::string> categories; // in alphabetical order, then the entry for all
};
