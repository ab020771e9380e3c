// The list of templates in wizards.
#pragma once

#include "photo_browser/base/template_list.h"
#include "photo_browser/previews/preview_list.h"

// Those of a category, the first one selected. Each item's object is its CTemplatePackage.
void ShowTemplates(CPreviewList& list, const CTemplateList& templates, const std::string& category);
