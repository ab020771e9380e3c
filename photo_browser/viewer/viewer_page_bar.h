// Steps through the pages of drawings with several pages.
#pragma once

#include "interface/image_button.h"
#include "photo_browser/viewer/viewer_bar.h"

// Keeps no copy of the page or the count. After the page was changed by other means than these
// buttons, Fill() must be called, or the buttons and the text stay as they were.
class CViewerPageBar : public CViewerBar {
public:
    using CViewerBar::CViewerBar;
    bool Applies() const override;
    int GetHeight() const override;
    void Fill() override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    int OnCreate();
    void OnSize();
    void OnPaint();
    void OnPreviousPage() { step(-1); }
    void OnNextPage() { step(1); }
    void OnSkinChanged() { InvalidateRect(*this); }
    void step(int pages);

    CImageButton previousButton, nextButton;
};
