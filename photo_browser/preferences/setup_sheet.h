// The dialog for the user's preferences. Only pages that were shown are applied. The panes are notified of changes with
// Apply and when the dialog closes.
#pragma once

#include "photo_browser/preferences/setup_cache_page.h"
#include "photo_browser/preferences/setup_editor_page.h"
#include "photo_browser/preferences/setup_file_types_page.h"
#include "photo_browser/preferences/setup_folders_page.h"
#include "photo_browser/preferences/setup_formats_page.h"
#include "photo_browser/preferences/setup_general_page.h"

class CSetupSheet : public CPropertySheet {
public:
    CSetupSheet(std::string caption, HWND parent, int firstPage, CAppContext& context);

    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;

private:
    void OnDefaults();
    void OnApplyNow();
    void OnDestroy();

    CAppContext& context;
    CSetupGeneralPage general{context};
    CSetupFormatsPage formats{context};
    CSetupCachePage cache{context};
    CSetupEditorPage editor{context};
    CSetupFoldersPage folders{context};
    CSetupFileTypesPage fileTypes{context};
    CButton defaults;
};
