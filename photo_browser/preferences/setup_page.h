// The base classes of the preferences pages. A page has a record of values, which its controls show, and a copy of
// their initial state. Only changed values are applied, with OK and with Apply.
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

constexpr UINT SetupDefaults = 25046; // command of the pages: shows the default values without applying them

class CSetupPage : public CPropertyPage {
public:
    CSetupPage(UINT templateId, CAppContext& context);

    bool OnInitDialog() override;
    bool OnApply() override;
    Answer OnCommand(UINT id, int code, HWND control) override;

protected:
    // ---- implemented by each page ----
    virtual void PrepareControls() {} // fills lists and sets ranges and pictures; called once
    virtual void ReadValues() = 0;    // reads the current preferences into `values`
    virtual void UseDefaults() = 0;   // sets `values` to the defaults
    virtual bool IsChanged() const = 0;
    virtual bool ApplyValues() = 0;   // applies changed values; false if the user has cancelled
    virtual void KeepApplied() = 0;   // makes the applied values the new initial state
    virtual void OnValuesChanged() {} // called after each change of the values; enables and disables controls
    virtual void OnUserChange(int) {} // called after the user has changed this control, when `values` is up to date

    void ShowValues();
    void TakeValues(); // reads the controls and enables Apply if anything has changed
    void PrepareBrowseButton(CImageButton& button, int id);
    bool BrowseFor(int field, UINT title); // lets the user choose a folder for the field; returns false if cancelled

    CAppContext& context;

private:
    bool showing = false; // ignores notifications that the page causes itself while it sets the controls
};

template <typename Values>
class CSetupPageOf : public CSetupPage {
protected:
    using CSetupPage::CSetupPage;
    bool IsChanged() const override { return values != shown; }
    void KeepApplied() override { shown = values; }

    Values values, shown;
};

using CheckStates = std::vector<int>; // one for each item of a list
void DDX_CheckStates(CDataExchange& data, CCheckList& list, CheckStates& states);
