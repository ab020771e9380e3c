// The wizard that makes a web gallery: which pictures, which template, its options, and what becomes of the result.
//
//     CHtmlPublishDlg(owner, paths, cache).DoModal();
#pragma once

#include <functional>

#include "photo_browser/publishing/gallery_folder.h"
#include "photo_browser/publishing/script/script_host.h"
#include "photo_browser/publishing/wizard_dlg.h"

class CProgressWnd;
class CTemplatePackage;

class CHtmlPublishDlg : public CWizardDlg {
public:
    static constexpr const char* section = "Dialogs\\HTMLPublish";
    static std::string GetTemplateFolder(); // where packages are looked for

    CHtmlPublishDlg(HWND owner, std::vector<std::string> files, KpxContext previews,
                    std::string templateFolder = GetTemplateFolder());
    ~CHtmlPublishDlg() override;

    std::vector<std::string> leftOut; // names of files that the user has chosen, and that galleries can't show

    // ---- for the pages ----

    // Makes a gallery with the options as they are, below a bar that counts. False: the user knows why.
    bool Generate(CGalleryFolder& target, const std::vector<std::string>& pictures);
    bool MakeAlbum() { return album.IsCurrent() || Generate(album, selected); }

    const std::vector<std::string> candidates;
    const std::string templateFolder;
    const KpxContext previews;

    std::vector<std::string> selected; // of the candidates, in their order
    std::string parameters;            // for the script
    std::vector<std::string> readable; // files and folders that the user has named in the options
    CTemplatePackage* package = nullptr;
    CScriptHost host;
    CGalleryFolder preview, album;
    bool imagesChanged = true, templateChanged = true; // since the options were last shown
    bool skipsImages;                                  // the wizard starts with the templates

protected:
    const MessageMap& GetMessageMap() const override;

private:
    bool OnInitDialog() override;
    void OnDestroy();
    void restorePlace();
    void take(std::vector<std::string> chosen);
    ScriptDialogs dialogs(); // for scripts

    CProgressWnd* progress = nullptr; // while a gallery is made
};

class CHtmlPublishPage : public CWizardPage {
public:
    CHtmlPublishPage(const Step& step, CHtmlPublishDlg& wizard)
        : CWizardPage(step, wizard)
        , wizard(wizard) {}

protected:
    CHtmlPublishDlg& wizard;
};
