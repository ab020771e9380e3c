// Moves a guide that somebody has grabbed, and ends when it is let go.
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

// The nearest guide under the pointer, of the view's page or of the one that carries the guides of all. Null: none that
// can be moved.
std::shared_ptr<V3Editor> grabGuide(CV3DocData& document, V3EditView& view, POINT point);
