// Fills the list of templates in wizards.
#pragma once

#include "photo_browser/base/template_list.h"
#include "photo_browser/previews/preview_list.h"

// Shows the templates of a category and selects the first one. The object of each item is its CTemplatePackage.
void ShowTemplates(CPreviewList& list, const CTemplateList& templates, const std::string& category);
