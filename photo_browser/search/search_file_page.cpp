/*
 * Edits the pattern for file names and, in a search, the folders to look in. OnInitDialog shows
 * the text AnyFileName for an empty name, and OnOK turns that text back into an empty name. A null
 * `places` means a filter, which hides the folder controls and stores nothing about them.
 */
#include "photo_browser/search/search_file_page.h"

#include "KPX5Res_search_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"

using namespace KPX5Res_ids;

CSearchFilePage::CSearchFilePage(SearchQuestion& question, SearchPlaces* places, CAppContext& context,
                                 std::optional<ItemIdList> startFolder)
    : CSearchPage(KPX5Res_ids::SearchFilePage, question)
    , places(places)
    , context(context)
    , startFolder(std::move(startFolder)) {}

bool CSearchFilePage::OnInitDialog() {
    names.Attach(GetDlgItem(*this, SearchName));
    names.LoadHistory("SearchFileName", AnyFileName);
    // The name of the last search would go unseen while the user looks at another page.
    SetWindowText(names, question.name.empty() ? GetAppText(AnyFileName) : question.name);
    folders.Attach(GetDlgItem(*this, SearchFolder));
    if (places) {
        folders.FillSearchRoots(&context);
        if (startFolder) folders.SelectFolder(*startFolder);
    } else {
        for (const int control : {SearchFolderLabel, SearchFolder, SearchSubFolders})
            ShowWindow(GetDlgItem(*this, control), SW_HIDE); // a filter applies to the current folder only
    }
    subFolders = SettingsReadInt(text, "SubFolders", 1) != 0;
    return CSearchPage::OnInitDialog();
}

void CSearchFilePage::DoDataExchange(CDataExchange& data) { DDX_Check(data, SearchSubFolders, subFolders); }

void CSearchFilePage::Reset() {
    // A name left in a filter would go on hiding files. In a search it stays.
    if (!places) SetWindowText(names, GetAppText(AnyFileName));
    subFolders = true;
    UpdateData(Exchange::Load);
}

void CSearchFilePage::OnOK() {
    UpdateData(Exchange::Save);
    question.name = GetWindowText(names);
    if (question.name == GetAppText(AnyFileName)) question.name.clear(); // stands for no condition
    names.SaveHistory();
    // A filter leaves the setting alone, so its hidden box can't change whether the next search
    // includes subfolders.
    if (!places) return;
    SettingsWriteInt(text, "SubFolders", subFolders);
    *places = {folders.GetSelectedFolders(), subFolders};
}
