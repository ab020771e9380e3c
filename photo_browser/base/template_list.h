// All templates of a folder, and their categories.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "photo_browser/base/template_package.h"

class CTemplateList {
public:
    // Masks: for example "*.kht"; adds to the existing list.
    void Fill(const std::string& folder, std::string_view masks);

    std::vector<std::unique_ptr<CTemplatePackage>> packages;
    std::vector<std::string> categories; // in alphabetical order, followed by the entry for all templates
};
