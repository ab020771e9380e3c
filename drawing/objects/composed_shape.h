// Shapes that consist of several outlines with styles of their own: texts and tables.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "drawing/objects/shape.h"
#include "platform/graphics/text.h"

// The text whose letters some of the pieces show.
struct PieceLetters {
    std::string text;
    LOGFONT font;
    std::vector<int> advances;
    double em = 0;
    POINT start, along, down; // like those of LetterLine
    size_t pieces = 0;
};

struct ShapePiece {
    OutlineHolder outline;
    int32_t fill = IVnxStyleList::noStyle, pen = IVnxStyleList::noStyle;
    std::shared_ptr<const PieceLetters> letters = nullptr; // set for the first piece of these letters only
};

class CComposedShape : public CShape {
public:
    HRESULT GetShapes(std::vector<StyledShape>* shapes) override;

protected:
    using CShape::CShape;
    using Pieces = std::shared_ptr<const std::vector<ShapePiece>>;
    virtual Pieces pieces() const = 0;               // in document units, from the bottom to the top
    virtual bool hasGround() const { return false; } // the lowest piece is a background for all others

    void getOutline(Outline& outline) const override;
    bool isFilled() const override { return true; }
    HRESULT paint(IVnxDrawContext& context, const POINT* offset) const override;
    static void setArea(Outline& area, const POINT (&corners)[4]);
};

// Caches a value that takes long to compute, for all threads that paint.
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
