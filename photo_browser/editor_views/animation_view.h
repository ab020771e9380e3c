// Shows an animation in the editor. It is played by a viewer and can't be changed.
#pragma once

#include "photo_browser/editor_views/editor_view.h"
#include "photo_browser/viewer/viewer_wnd.h"

class CKpxEditorViewAnim : public CKpxEditorView {
public:
    CKpxEditorViewAnim()
        : CKpxEditorView({}) {}
    ~CKpxEditorViewAnim() override;

    static bool CanOpenType(int imageType) { return imageType == KpxAnimatedGif || imageType == KpxFlic; }
    bool OpenFile(const std::string& path) override;
    void CloseDocument() override;

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;

private:
    int OnCreate();
    void OnSize(int kind, SIZE client);
    void OnDestroy();

    CViewerWnd viewer;
};
