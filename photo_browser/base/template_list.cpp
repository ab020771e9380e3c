/*
 * Turns each matching entry of a folder into a package and merges its categories into one sorted
 * list.
 */
#include "photo_browser/base/template_list.h"

#include "KPX5Res_program_ids.h"
#include "photo_browser/base/application.h"
#include "platform/base/file.h"
#include "platform/base/path.h"

void CTemplateList::Fill(const std::string& folder, std::string_view masks) {
    const std::string all = GetAppText(KPX5Res_ids::AllTemplates);
    // MergeCategories() needs a sorted list, so this entry leaves before the loop and returns to
    // the end after it.
    std::erase(categories, all);
    for (const FileInfo& entry : listFolder(folder, masks).valueOr({})) {
        auto package = std::make_unique<CTemplatePackage>(path::join(folder, entry.name));
        package->LoadDetails();
        package->MergeCategories(categories);
        packages.push_back(std::move(package));
    }
    categories.push_back(all);
}
