// The sheet in which the user says what files to look for, or which ones a browser shows. It opens with what was asked
// last time.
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
    // Only OK changes the question and the places. Without places it is a filter, and no folder can be chosen.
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
