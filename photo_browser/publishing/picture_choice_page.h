// The first step of a wizard: the user chooses pictures.
#pragma once

#include <functional>
#include <string>

#include "interface/own_messages.h"
#include "photo_browser/previews/preview_list.h"
#include "photo_browser/publishing/wizard_dlg.h"

// A step that different wizards can use: Controls names the controls of its dialog, and Choice
// holds the data and receives the result.
class CPictureChoicePage : public CWizardPage {
public:
    struct Controls {
        Step step;
        UINT pictures, count, markAll, markNone, skip; // skip: the checkbox that leaves out this step next time
    };
    // The two references must stay valid as long as the page. The candidates must not change
    // meanwhile either, since OnWizardNext() looks them up by the index of their items.
    struct Choice {
        const std::vector<std::string>& candidates;
        KpxContext previews;
        bool& skipsNextTime;
        std::function<void(std::vector<std::string> chosen)> take; // called with the chosen files, in their order
    };
    // The map belongs to the object and isn't static, because the ids of its buttons come from the
    // caller and may differ between pages.
    CPictureChoicePage(CWizardDlg& dialog, const Controls& controls, Choice choice)
        : CWizardPage(controls.step, dialog)
        , dialog(dialog)
        , controls(controls)
        , choice(std::move(choice))
        , map{CWizardPage::GetMessageMap(), on<MSG_PREVIEW_LIST>(&CPictureChoicePage::OnMarkChanged),
              command(controls.markAll, &CPictureChoicePage::OnMarkAll),
              command(controls.markNone, &CPictureChoicePage::OnMarkNone)} {}

    // Keeps the user here while nothing is marked, so that take() isn't called with an empty list.
    bool CanGoOn() const override { return images.CountMarked() > 0; }
    bool OnWizardNext() override;

private:
    const MessageMap& GetMessageMap() const override { return map; }
    bool OnInitDialog() override;
    // Although the choice is const, the checkbox can be stored, since skipsNextTime refers to a
    // variable of the caller.
    void DoDataExchange(CDataExchange& data) override { DDX_Check(data, controls.skip, choice.skipsNextTime); }
    void markAll(int mark);
    void OnMarkAll() { markAll(1); }
    void OnMarkNone() { markAll(0); }
    void OnMarkChanged() { showCount(); }
    void showCount();

    CWizardDlg& dialog;
    const Controls controls;
    const Choice choice;
    const MessageMap map;
    CPreviewList images;
};
