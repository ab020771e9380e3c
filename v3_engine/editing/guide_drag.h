// Moves a guide line. The editing ends when the button is released.
#pragma once

#include "v3_engine/editing/editor.h"

class V3GuideDrag final : public V3Editor {
public:
    using GuideNode = CV3Node<CV3GuideBase>;
    V3GuideDrag(CV3DocData& document, V3EditView& view, std::shared_ptr<GuideNode> guide);

    bool Press(const V3Mouse& mouse) override;
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override { isDone = true; }
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse&) const override;
    bool IsOver() const override { return isDone || !guide->GetList(); }

private:
    const CV3GuideLine& line() const { return static_cast<CV3GuideLine&>(*guide->object); }

    const std::shared_ptr<GuideNode> guide;
    std::optional<POINT> pressed; // pixels
    LONG position;
    bool isDone = false;
};

// Returns an editor for the nearest guide line under the pointer, on the view's page or the master page. Null if none
// can be moved.
std::shared_ptr<V3Editor> grabGuide(CV3DocData& document, V3EditView& view, POINT point);
