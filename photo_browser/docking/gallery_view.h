// A gallery with its pane: the tree, the viewer, a browser or an editor.
#pragma once

#include "interface/modal_state.h"
#include "photo_browser/docking/gallery.h"

class CGalleryView : public CGallery {
public:
    using CGallery::CGallery;

    bool Create(); // with its pane, which the program's context knows from then on
    Pane* GetContent() const { return pane.get(); }
    void ResetDefaults();     // a tree shows all folders
    bool UpdateModeCaption(); // after the pane has changed its mode. False: it has none

    bool CanClose() override; // not while a dialog is open over it; editors ask about changes
    void SetShown(bool on) override;
    void SaveContent(const std::string& section) const override;
    void LoadContent(const std::string& section) override;

    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;

protected:
    void OnFullScreenChanged() override;

private:
    bool leadThroughFolder(int key);
    LRESULT OnSetText(WPARAM, LPARAM text);
    void OnSize();
    void OnSetFocus();
    void OnDestroy();
    LRESULT OnQueryModalState(WPARAM out);

    ModalState modal;
    std::unique_ptr<Pane> pane;
};
