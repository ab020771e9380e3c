// A dialog that leads through steps, with what they have in common: a heading, the open step's page, Back and Next.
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
        UINT page, title, description; // of the resource library
    };
    CWizardPage(const Step& step, CWizardDlg& dialog)
        : CSizeablePropertyPage(step.page)
        , step(step)
        , dialog(dialog) {}

    virtual bool OnWizardNext() { return true; } // false: the page stays, as with the next one
    virtual bool OnWizardBack() { return true; }
    virtual bool CanGoOn() const { return true; }
    virtual HWND GetFirstField() const {
        return nullptr;
    } // gets the focus when the page comes; null: the first there is
    bool OnSetActive() override;
    const Step& GetStep() const { return step; }
    virtual std::string GetDescription() const; // stands under the step's title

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

    void ShowButtons(); // and what the open page says above itself
    // Of the files that the wizard works with.
    static void SetUpPictures(CPreviewList& list, HWND control, KpxContext previews, bool checkBoxes);

protected:
    const MessageMap& GetMessageMap() const override;
    void AddStep(std::unique_ptr<CWizardPage> page) { pages.push_back(std::move(page)); }
    void CreateSteps(); // when all are added
    void OnOK() override { OnNext(); }
    void OnBack();
    void OnNext(); // ends the dialog with IDOK behind the last step
    void ShowPage(int index);

private:
    void OnSize(int kind, SIZE client);
    CWizardPage* getPage() const { return static_cast<CWizardPage*>(sheet.GetActivePage()); }
    void placeSheet();

    const Controls controls;
    std::vector<std::unique_ptr<CWizardPage>> pages;
    CSizeablePropertySheet sheet;
};
