/*
 * Replaces the items of a list by the templates that match a category. The items only point to the
 * packages in the given template list, which therefore has to outlive them.
 */
#include "photo_browser/publishing/template_rows.h"

#include "platform/base/path.h"

void ShowTemplates(CPreviewList& list, const CTemplateList& templates, const std::string& category) {
    list.DeleteAllItems();
    for (const auto& package : templates.packages) {
        if (!package->MatchesCategory(category)) continue;
        const std::string& file = package->GetSettingsFile();
        // A template without a name is listed under the name of its settings file.
        list.InsertRecord({.text = package->GetName().empty() ? path::baseName(file) : package->GetName(),
                           .path = file, // never loaded, since the icon is given
                           .image = package->GetIcon(),
                           .borrowed = true,
                           .object = package.get()});
    }
    // In an empty list there is no item 0, so nothing is selected.
    list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}
