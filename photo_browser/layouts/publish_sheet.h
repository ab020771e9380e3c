// The wizard that prints: which pictures, which template, where each picture stands, and what becomes of the pages.
//
//     CPublishSheet(owner, paths, context).Run();
#pragma once

#include "photo_browser/layouts/publish_composer.h"
#include "photo_browser/publishing/wizard_dlg.h"

class CPublishSheet : public CWizardDlg {
public:
    static constexpr const char* section = "Dialogs\\Publish";
    static std::string GetTemplateFolder(); // where packages are looked for

    CPublishSheet(HWND owner, std::vector<std::string> files, CAppContext& context, KpxContext previews,
                  std::string templateFolder = GetTemplateFolder());
    ~CPublishSheet() override;

    void Run();                       // doesn't open when no pages can be made, and tells why
    std::vector<std::string> leftOut; // names of files that the user has chosen, and that can't come onto pages

    // ---- for the steps ----
    const std::vector<std::string> candidates;
    CAppContext& context;
    const KpxContext previews;
    const std::string templateFolder;

    std::vector<std::string> chosen; // of the candidates, in their order
    CPublishComposer composer;
    PictureFit::Size usualFit = PictureFit::trimmed; // what the template is used with
    enum PlaceMethod : int { inOrder, turnedToFit, byHand };
    int placeMethod;
    bool isFirstPageHeld = false;            // until a view shows it
    bool hasHandwork = false;                // the user has changed pages since they were made or kept
    bool goesOnInEditor = false;             // the pages are there now
    bool Save();                             // false: the pages are nowhere else yet
    bool ReadAhead(const std::string& path); // before it is placed; false: the user doesn't want to wait for it
    bool MayLeave();                         // asks whether pages that weren't kept are to be saved

protected:
    const MessageMap& GetMessageMap() const override;

private:
    bool OnInitDialog() override;
    void OnCancel() override;
    void OnDestroy();
    void OnEndSession();
    void restoreSize();

    const HWND owner;
    bool skipsImages; // the wizard starts with the templates
};

class CPublishPage : public CWizardPage {
public:
    CPublishPage(const Step& step, CPublishSheet& wizard)
        : CWizardPage(step, wizard)
        , wizard(wizard) {}

protected:
    CPublishSheet& wizard;
};

// The steps behind the choice of pictures. Each stands in a file of its own.
std::unique_ptr<CWizardPage> MakeTemplateStep(CPublishSheet& wizard);
std::unique_ptr<CWizardPage> MakePlaceStep(CPublishSheet& wizard);
std::unique_ptr<CWizardPage> MakePagesStep(CPublishSheet& wizard);
