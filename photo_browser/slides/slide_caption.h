// A text over the pictures of a slide show, as large as its lines, at the upper or the lower edge.
#pragma once

#include <vector>

#include "photo_browser/base/slide_show_params.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"

class CSlideCaption : public CWnd {
public:
    enum class Edge { Upper, Lower };
    explicit CSlideCaption(Edge edge)
        : edge(edge) {}

    void SetLook(const SlideCaptionParams& params);
    void SetText(const std::string& text);
    void SetEdge(int position); // where in the parent its fixed edge lies
    bool IsShown() const { return GetWindowLong(*this, GWL_STYLE) & WS_VISIBLE; }
    void Show(bool on) { ShowWindow(*this, on ? SW_SHOWNA : SW_HIDE); }

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    int OnNcHitTest() { return HTTRANSPARENT; } // a click on it is one on the picture
    void place();

    const Edge edge;
    int position = 0;
    SlideCaptionParams look;
    CFont font;
    std::vector<std::string> lines;
};
