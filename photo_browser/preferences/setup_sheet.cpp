/*
 * Assembles the preferences pages in one dialog and adds a button for the default values. The
 * pages write to the shared context, and the sheet decides when the context announces the changes.
 */
#include "photo_browser/preferences/setup_sheet.h"

#include "KPX5Res_preferences_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"

CSetupSheet::CSetupSheet(std::string caption, HWND parent, int firstPage, CAppContext& context)
    : CPropertySheet(std::move(caption), parent, firstPage)
    , context(context) {
    // The order gives each page its index. OnDestroy saves such an index, so another order would
    // make a saved one mean a different page.
    for (CPropertyPage* page :
         std::initializer_list<CPropertyPage*>{&general, &formats, &cache, &editor, &folders, &fileTypes})
        AddPage(*page);
}

const MessageMap& CSetupSheet::GetMessageMap() const {
    static const MessageMap map{
        CPropertySheet::GetMessageMap(),
        command(SetupDefaults, &CSetupSheet::OnDefaults),
        command(ID_APPLY_NOW, &CSetupSheet::OnApplyNow),
        on<WM_DESTROY>(&CSetupSheet::OnDestroy),
    };
    return map;
}

bool CSetupSheet::OnInitDialog() {
    // The new button gets the size and height of OK but starts at the left edge of the tabs. With
    // OK from 200 to 275 and the tabs at 10, it extends from 10 to 85. These are screen
    // coordinates until MapWindowPoints.
    RECT place = GetWindowRect(GetDlgItem(*this, IDOK));
    const int left = GetWindowRect(GetTabControl()).left;
    place = {left, place.top, left + place.width(), place.bottom};
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&place), 2);
    defaults.Create(*this, SetupDefaults, place, WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                    GetAppText(KPX5Res_ids::DefaultsText));
    // From here on, the context collects only changes made while the dialog is open, which
    // OnDestroy asks for.
    context.ClearChanges();
    return false;
}

void CSetupSheet::OnDefaults() {
    // Only the visible page shows its defaults, and nothing is applied yet.
    if (const CPropertyPage* page = GetActivePage()) SendMessage(*page, WM_COMMAND, SetupDefaults);
}

void CSetupSheet::OnApplyNow() {
    if (Apply()) context.ApplyChanges();
}

void CSetupSheet::OnDestroy() {
    // The index is read before Default lets the base class handle the message.
    SettingsWriteInt("Preferences", "PreferencesActPage", GetActiveIndex());
    Default();
    if (context.GetChanges()) context.ApplyChanges();
}
