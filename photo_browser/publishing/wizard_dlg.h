// Base class of wizards: a dialog with a heading, the page of the current step, and the buttons Back and Next.
#pragma once

#include <memory>
#include <vector>

#include "browser_core/events.h"
#include "interface/sizeable_property_sheet.h"

class CPreviewList;
class CWizardDlg;

class CWizardPage : public CSizeablePropertyPage {
public:
    struct Step {
        UINT page, title, description; // ids in the resource library
    };
    CWizardPage(const Step& step, CWizardDlg& dialog)
        : CSizeablePropertyPage(step.page)
        , step(step)
        , dialog(dialog) {}

    virtual bool OnWizardNext() { return true; } // false: stays on this page; the same for OnWizardBack()
    virtual bool OnWizardBack() { return true; }
    virtual bool CanGoOn() const { return true; }
    virtual HWND GetFirstField() const { // gets the focus when the page is shown; null: the first control
        return nullptr;
    }
    bool OnSetActive() override;
    const Step& GetStep() const { return step; }

private:
    const Step step;
    CWizardDlg& dialog;
};

class CWizardDlg : public CDialog {
public:
    struct Controls {
        UINT title, description, line, pages, back, next;
    };
    CWizardDlg(UINT templateId, HWND owner, const Controls& controls)
        : CDialog(templateId, owner)
        , controls(controls) {}
    ~CWizardDlg() override;

    std::vector<std::string> leftOut; // chosen files that the wizard can't use; the first step that is shown names them

    void ShowButtons(); // also updates title and description
    // Sets up a list for the files of the wizard.
    static void SetUpPictures(CPreviewList& list, HWND control, KpxContext previews, bool checkBoxes);

protected:
    const MessageMap& GetMessageMap() const override;
    void AddStep(std::unique_ptr<CWizardPage> page) { pages.push_back(std::move(page)); }
    void CreateSteps();   // to be called after all calls of AddStep()
    void SkipFirstStep(); // to be called after CreateSteps()
    void OnOK() override { OnNext(); }
    void OnBack();
    void OnNext(); // after the last step, ends the dialog with IDOK
    void ShowPage(int index);

private:
    void OnSize(int kind, SIZE client);
    CWizardPage* getPage() const { return static_cast<CWizardPage*>(sheet.GetActivePage()); }
    void placeSheet();

    const Controls controls;
    std::vector<std::unique_ptr<CWizardPage>> pages;
    int firstShown = 0; // index of a step
    CSizeablePropertySheet sheet;
};
