// The search page for file names and the folders to search.
#pragma once

#include "photo_browser/search/search_page.h"
#include "photo_browser/widgets/folder_combo.h"
#include "photo_browser/widgets/history_combo.h"

class CSearchFilePage : public CSearchPage {
public:
    // If `places` is null, the page can't choose folders: it then edits the filter of the current folder.
    CSearchFilePage(SearchQuestion& question, SearchPlaces* places, CAppContext& context,
                    std::optional<ItemIdList> startFolder);
    void Reset() override;
    void FocusName() const { SetFocus(names); }

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnOK() override;

    SearchPlaces* const places;
    CAppContext& context;
    const std::optional<ItemIdList> startFolder;
    CFolderCombo folders;
    CHistoryCombo names;
    bool subFolders = true;
};
