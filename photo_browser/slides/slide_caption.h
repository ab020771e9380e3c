// A text at the upper or lower edge of a slide show. Its size depends on the text.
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
    void SetEdge(int position); // position of that edge in the parent
    bool IsShown() const { return GetWindowLong(*this, GWL_STYLE) & WS_VISIBLE; }
    void Show(bool on) { ShowWindow(*this, on ? SW_SHOWNA : SW_HIDE); }

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    int OnNcHitTest() { return HTTRANSPARENT; } // clicks are handled by the viewer below
    void place();

    const Edge edge;
    int position = 0;
    SlideCaptionParams look;
    CFont font;
    std::vector<std::string> lines;
};
