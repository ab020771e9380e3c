// The wizard that prints pictures on pages. Its steps: choose pictures, choose a template, place the pictures, and
// print, save, export or edit the pages.
//
//     CPublishSheet(owner, paths, context).Run();
#pragma once

#include "photo_browser/layouts/publish_composer.h"
#include "photo_browser/publishing/wizard_dlg.h"

class CPublishSheet : public CWizardDlg {
public:
    static constexpr const char* section = "Dialogs\\Publish";
    static std::string GetTemplateFolder(); // where template packages are searched

    CPublishSheet(HWND owner, std::vector<std::string> files, CAppContext& context, KpxContext previews,
                  std::string templateFolder = GetTemplateFolder());
    ~CPublishSheet() override;

    void Run(); // only shows an error if the drawing library isn't available

    // ---- for the steps ----
    const std::vector<std::string> candidates;
    CAppContext& context;
    const KpxContext previews;
    const std::string templateFolder;

    std::vector<std::string> chosen; // the chosen candidates, in the same order
    CPublishComposer composer;
    PictureFit::Size usualFit = PictureFit::trimmed; // chosen together with the template
    enum PlaceMethod : int { inOrder, turnedToFit, byHand };
    int placeMethod;
    bool isFirstPageHeld = false; // until a view shows the page
    bool hasHandwork = false;     // the user has arranged pages
    bool areKept = false;         // the present pages were printed, saved or exported
    void NoteHandwork();
    bool goesOnInEditor = false;             // the editor has taken over the pages
    bool Save();                             // false if the pages weren't saved
    bool ReadAhead(const std::string& path); // waits until a picture is read; false if the user cancels
    bool MayLeave();                         // asks whether to save the pages; false if the user wants to stay

protected:
    const MessageMap& GetMessageMap() const override;

private:
    bool OnInitDialog() override;
    void OnCancel() override;
    void OnDestroy();
    void OnEndSession();
    void restoreSize();

    const HWND owner;
    bool skipsImages; // whether the wizard starts with the choice of a template
};

class CPublishPage : public CWizardPage {
public:
    CPublishPage(const Step& step, CPublishSheet& wizard)
        : CWizardPage(step, wizard)
        , wizard(wizard) {}

protected:
    CPublishSheet& wizard;
};

// The steps that follow the choice of pictures. Each has its own source file.
std::unique_ptr<CWizardPage> MakeTemplateStep(CPublishSheet& wizard);
std::unique_ptr<CWizardPage> MakePlaceStep(CPublishSheet& wizard);
std::unique_ptr<CWizardPage> MakePagesStep(CPublishSheet& wizard);
