// A row with the thumbnails of all slides at the upper edge of a slide show. Thumbnails are requested when they become
// visible. A column has a default width until its thumbnail is loaded.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "photo_browser/base/slide_show_params.h"
#include "photo_browser/previews/preview_loader.h"
#include "photo_browser/slides/strip_columns.h"
#include "platform/classes/tool_tip_ctrl.h"

class CSlideStrip : public CWnd {
public:
    static constexpr int Height = 100;

    explicit CSlideStrip(std::function<void(int index)> choose)
        : choose(std::move(choose)) {}
    ~CSlideStrip() override;

    void Show(const SlideList& slides);
    void Hide();
    bool IsShown() const { return GetWindowLong(*this, GWL_STYLE) & WS_VISIBLE; }

    void Select(int index); // also scrolls to it
    void Remove(int index); // keeps the selected index
    bool PreTranslateMessage(MSG& message) override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    struct Entry {
        std::string path;
        HIMAGE image = 0; // in the size in which it is drawn
    };

    void OnSize();
    void OnPaint();
    void OnLButtonDown(UINT keys, POINT point);
    LRESULT OnPreview(WPARAM path);

    RECT cellOf(int index) const; // in client coordinates
    void drawCell(HDC dc, int index);
    void takePreview(int index, HIMAGE preview);
    void dropHidden();
    void showChanged();

    const std::function<void(int)> choose;
    std::vector<Entry> entries;
    StripColumns columns;
    int selected = 0;
    std::unique_ptr<CPreviewLoader> loader;
    CToolTipCtrl toolTip;
    int toolCount = 0;
};
