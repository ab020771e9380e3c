// The dialog for the criteria of a search or of a browser's filter. A filter opens with its own criteria.
//
//     CSearchSheet sheet(browser, question, &places, context, folder);
//     if (sheet.DoModal() == IDOK) search(question, places);
#pragma once

#include "interface/resize_property_sheet.h"
#include "photo_browser/search/search_date_page.h"
#include "photo_browser/search/search_file_page.h"
#include "photo_browser/search/search_text_page.h"

class CSearchSheet : public CResizePropertySheet {
public:
    // The question and the places change only with OK. If `places` is null, the dialog edits a filter and shows no
    // folders.
    CSearchSheet(HWND parent, SearchQuestion& question, SearchPlaces* places, CAppContext& context,
                 std::optional<ItemIdList> startFolder = {}, int firstPage = 0);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnReset();

    const bool isSearch;
    CSearchFilePage file;
    CSearchDatePage date;
    CSearchExifPage texts;
    CButton reset;
};
