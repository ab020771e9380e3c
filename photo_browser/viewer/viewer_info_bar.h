// Shows two lines with data of the picture. The user can fold the bar.
#pragma once

#include "photo_browser/viewer/viewer_bar.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/tool_tip_ctrl.h"

class CViewerInfoBar : public CViewerBar {
public:
    explicit CViewerInfoBar(CViewerWnd& viewer);
    ~CViewerInfoBar() override;
    bool Applies() const override;
    int GetHeight() const override; // 0 if it is folded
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

    // Draws a small arrow, since the toolbar pictures are too large.
    class FoldButton : public CButton {
    public:
        void Show(bool folded, const std::string& tip);

    protected:
        const MessageMap& GetMessageMap() const override;

    private:
        void OnDrawItem(const DRAWITEMSTRUCT& item);
        CToolTipCtrl toolTip;
        bool isFolded = false;
    };

    void showFolded();

    bool isFolded;
    std::string size, changed, pixels, format; // including their labels
    FoldButton foldButton;
};
