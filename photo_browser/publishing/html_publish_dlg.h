// The wizard that makes a web gallery. Its steps: choose pictures, choose a template, set its options, and show, save
// or upload the gallery.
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
    static std::string GetTemplateFolder(); // where template packages are searched

    CHtmlPublishDlg(HWND owner, std::vector<std::string> files, KpxContext previews,
                    std::string templateFolder = GetTemplateFolder());
    ~CHtmlPublishDlg() override;

    // ---- for the pages ----

    // Makes a gallery with the present options and shows the progress. Returns false if it fails or is cancelled; the
    // user has been told why.
    bool Generate(CGalleryFolder& target, const std::vector<std::string>& pictures);
    bool MakeAlbum() { return album.IsCurrent() || Generate(album, selected); }

    const std::vector<std::string> candidates;
    const std::string templateFolder;
    const KpxContext previews;

    std::vector<std::string> selected; // the chosen candidates, in the same order
    std::string parameters;            // declarations for the script
    std::vector<std::string> readable; // files and folders that the user has chosen in the options
    CTemplatePackage* package = nullptr;
    CScriptHost host;
    CGalleryFolder preview, album;
    bool imagesChanged = true, templateChanged = true; // since the options were last shown
    bool skipsImages;                                  // whether the wizard starts with the choice of a template

protected:
    const MessageMap& GetMessageMap() const override;

private:
    bool OnInitDialog() override;
    void OnDestroy();
    void restorePlace();
    void take(std::vector<std::string> chosen);
    ScriptDialogs dialogs(); // passed to scripts

    CProgressWnd* progress = nullptr; // only while a gallery is being made
};

class CHtmlPublishPage : public CWizardPage {
public:
    CHtmlPublishPage(const Step& step, CHtmlPublishDlg& wizard)
        : CWizardPage(step, wizard)
        , wizard(wizard) {}

protected:
    CHtmlPublishDlg& wizard;
};
