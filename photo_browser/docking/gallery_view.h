// A gallery with its pane: the tree, the viewer, a browser or an editor.
#pragma once

#include "interface/modal_state.h"
#include "photo_browser/docking/gallery.h"

class CGalleryView : public CGallery {
public:
    using CGallery::CGallery;

    bool Create(); // also creates the pane and registers it in the context
    Pane* GetContent() const { return pane.get(); }
    void ResetDefaults();     // lets a tree show all folders
    bool UpdateModeCaption(); // to be called after the pane's mode has changed; returns false if it has no modes

    bool CanClose() override; // returns false if a dialog is open over the pane; editors ask the user about changes
    void SetShown(bool on) override;
    void SaveContent(const std::string& section) const override;
    void LoadContent(const std::string& section) override;

    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;

protected:
    void OnFullScreenChanged() override;

private:
    bool leadThroughFolder(const MSG& message);
    bool passToBrowser(MSG& message);
    bool coversBrowser() const;
    void uncoverBrowser(const BrowserPane& browser);
    LRESULT OnSetText(WPARAM, LPARAM text);
    void OnSize();
    void OnSetFocus();
    void OnDestroy();
    LRESULT OnQueryModalState(WPARAM out);

    ModalState modal;
    std::unique_ptr<Pane> pane;
};
