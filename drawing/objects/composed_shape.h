// Shapes that show several outlines, each with looks of its own: texts and tables.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "drawing/objects/shape.h"
#include "platform/graphics/text.h"

// What some pieces are letters of.
struct PieceLetters {
    std::string text;
    LOGFONT font;
    std::vector<int> advances;
    double em = 0;
    POINT start, along, down; // as in LetterLine
    size_t pieces = 0;
};

struct ShapePiece {
    OutlineHolder outline;
    int32_t fill = IVnxStyleList::noStyle, pen = IVnxStyleList::noStyle;
    std::shared_ptr<const PieceLetters> letters = nullptr; // of the first one of them
};

class CComposedShape : public CShape {
public:
    HRESULT GetShapes(std::vector<StyledShape>* shapes) override;

protected:
    using CShape::CShape;
    using Pieces = std::shared_ptr<const std::vector<ShapePiece>>;
    virtual Pieces pieces() const = 0;               // in the document's units, the lowest first
    virtual bool hasGround() const { return false; } // the lowest piece lies under all others

    void getOutline(Outline& outline) const override;
    bool isFilled() const override { return true; }
    HRESULT paint(IVnxDrawContext& context, const POINT* offset) const override;
    static void setArea(Outline& area, const POINT (&corners)[4]);
};

// What takes a while to make, and is made once for all threads that paint.
template <typename Value>
class Made {
public:
    using Pointer = std::shared_ptr<const Value>;
    template <typename Make>
    Pointer get(Make make) {
        const std::lock_guard guard(making);
        if (!latest) latest = make();
        return latest;
    }
    void forget() {
        const std::lock_guard guard(making);
        latest.reset();
    }

private:
    std::mutex making;
    Pointer latest;
};
