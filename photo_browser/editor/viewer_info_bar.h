// Two lines about the picture above, which the user can fold away.
#pragma once

#include "photo_browser/editor/viewer_bar.h"
#include "photo_browser/widgets/image_button.h"

class CViewerInfoBar : public CViewerBar {
public:
    explicit CViewerInfoBar(CViewerWnd& viewer);
    ~CViewerInfoBar() override;
    bool Applies() const override;
    int GetHeight() const override; // 0 when folded
    void Fill() override;
    void MoveInto(const RECT& client) override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    int OnCreate();
    void OnSize();
    void OnPaint();
    void OnToggle();
    void OnSkinChanged() { InvalidateRect(*this); }

    bool isFolded;
    std::string size, changed, pixels, format; // each with its name
    CImageButton foldButton;
};
