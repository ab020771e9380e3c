// A page of the preferences: a record of values, what the controls show of it, and what was shown at first. Only what
// differs from that is applied, with OK and with Apply.
//
//     struct FolderValues {
//         std::string albums;
//         bool operator==(const FolderValues&) const = default;
//     };
//     class CSetupFoldersPage : public CSetupPageOf<FolderValues> { ... };
#pragma once

#include <array>

#include "interface/check_list.h"
#include "interface/image_button.h"
#include "photo_browser/base/app_context.h"
#include "platform/classes/property_sheet.h"

constexpr UINT SetupDefaults = 25046; // the page's command: show the usual values, without applying them

class CSetupPage : public CPropertyPage {
public:
    CSetupPage(UINT templateId, CAppContext& context);

    bool OnInitDialog() override;
    bool OnApply() override;
    Answer OnCommand(UINT id, int code, HWND control) override;

protected:
    // ---- for each page ----
    virtual void PrepareControls() {} // once: their lists, ranges and pictures
    virtual void ReadValues() = 0;    // as they are now, which is what the page shows at first
    virtual void UseDefaults() = 0;   // as the values to show
    virtual bool IsChanged() const = 0;
    virtual bool ApplyValues() = 0;   // those that differ; false: the user has thought better of it
    virtual void KeepApplied() = 0;   // they are what is shown at first from now on
    virtual void OnValuesChanged() {} // by the user or by the page: what else can be chosen?
    virtual void OnUserChange(int) {} // of this control, by the user: the values are taken already; what else follows?

    void ShowValues();
    void TakeValues(); // from the controls, and whether there is something to apply
    void PrepareBrowseButton(CImageButton& button, int id);
    bool BrowseFor(int field, UINT title); // a folder; false: nothing was chosen

    CAppContext& context;

private:
    bool showing = false; // controls tell what the page itself does to them as well
};

template <typename Values>
class CSetupPageOf : public CSetupPage {
protected:
    using CSetupPage::CSetupPage;
    bool IsChanged() const override { return values != shown; }
    void KeepApplied() override { shown = values; }

    Values values, shown;
};

using CheckStates = std::vector<int>; // of a list, item by item
void DDX_CheckStates(CDataExchange& data, CCheckList& list, CheckStates& states);
