/*
 * Joins the pages for files, dates and texts in one property sheet, where they all work on the
 * same question. Whether `places` is given makes it a search or a filter, which decides the titles
 * and the folder controls. OnInitDialog adds the button for OnReset, which lets each page clear
 * its own part.
 */
#include "photo_browser/search/search_sheet.h"

#include "KPX5Res_search_ids.h"
#include "photo_browser/base/application.h"

using namespace KPX5Res_ids;

CSearchSheet::CSearchSheet(HWND parent, SearchQuestion& question, SearchPlaces* places, CAppContext& context,
                           std::optional<ItemIdList> startFolder, int firstPage)
    : CResizePropertySheet(GetAppText(places ? SearchTitle : FilterTitle), parent, firstPage)
    , isSearch(places != nullptr)
    , file(question, places, context, std::move(startFolder))
    , date(question)
    , texts(question, GetApplicationState().keywords) {
    flags |= PSH_NOAPPLYNOW;
    for (CSearchPage* page : std::initializer_list<CSearchPage*>{&file, &date, &texts}) {
        // The pages use this text as the section of their settings, so they all share one.
        page->SetText("Dialogs\\Search");
        AddPage(*page);
    }
}

const MessageMap& CSearchSheet::GetMessageMap() const {
    static const MessageMap map{CResizePropertySheet::GetMessageMap(), command(ResetSearch, &CSearchSheet::OnReset)};
    return map;
}

bool CSearchSheet::OnInitDialog() {
    CResizePropertySheet::OnInitDialog();
    RECT place = GetWindowRect(GetDlgItem(*this, IDCANCEL));
    const int left = GetWindowRect(GetTabControl()).left;
    // The button gets the size and height of Cancel, but at the left edge of the tabs. These are
    // screen coordinates until MapWindowPoints converts both corners.
    place = {left, place.top, left + place.width(), place.bottom};
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&place), 2);
    reset.Create(*this, ResetSearch, place, WS_CHILD | WS_VISIBLE | WS_TABSTOP, GetAppText(ResetSearch));
    SetDlgItemText(*this, IDOK, GetAppText(isSearch ? SearchTitle : FilterTitle));

    // Creates the windows of all pages, since OK ignores pages without one.
    const int first = GetActiveIndex();
    for (int i = 0; i < GetPageCount(); ++i)
        SetActivePage(i);
    SetActivePage(first);
    if (first == 0) file.FocusName();
    // False keeps Windows from setting the focus to the first control, away from the name.
    return false;
}

void CSearchSheet::OnReset() {
    for (CSearchPage* page : std::initializer_list<CSearchPage*>{&file, &date, &texts})
        page->Reset();
}
