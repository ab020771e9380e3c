/*
 * Draws, copies and merges shapes made of several pieces, which derived classes supply through
 * pieces(). Each method holds the shared pointer while it works, so the list survives even if its
 * owner replaces it meanwhile. Painting goes from the bottom piece to the top, with letters drawn
 * as text where possible and as outlines otherwise.
 */
#include "drawing/objects/composed_shape.h"

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/fill_pack.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/painting/draw_context.h"
#include "platform/base/exported.h"

HRESULT CComposedShape::GetShapes(std::vector<StyledShape>* shapes) {
    if (!shapes) return E_INVALIDARG;
    return exported(
        [&] {
            const Pieces all = pieces();
            // Roles count from 1, the array of ids from 0.
            int32_t shadow = ids[shadowRole - 1];
            for (const ShapePiece& piece : *all) {
                shapes->push_back({OutlineHolder(CopyMegaPPLine(piece.outline.get())),
                                   {piece.fill, piece.pen, shadow, ids[transparencyRole - 1]}});
                if (hasGround()) shadow = IVnxStyleList::noStyle; // else the shadow would be visible on the background
            }
            return all->empty() ? S_FALSE : S_OK;
        },
        E_OUTOFMEMORY);
}

// Counts the lines of all pieces first, so that a single allocation holds the copies. Without any
// lines, the outline is left unset.
void CComposedShape::getOutline(Outline& outline) const {
    const Pieces all = pieces();
    int32_t count = 0;
    for (const ShapePiece& piece : *all)
        count += piece.outline->count;
    if (count == 0) return;
    outline.made = newOutline<tagMEGAPPLINE>(count);
    tagMEGAPLINE* out = outline.made->lines;
    for (const ShapePiece& piece : *all)
        for (const tagMEGAPLINE& line : *piece.outline)
            copyLine(*out++, line);
}

HRESULT CComposedShape::paint(IVnxDrawContext& context, const POINT* offset) const {
    const Pieces all = pieces();
    for (size_t i = 0; i < all->size(); ++i) {
        const ShapePiece& piece = (*all)[i];
        const FillPack fill(styles.get(), piece.fill);
        const PenPack pen(styles.get(), piece.pen, PenPack::Ends::plain); // lines of tables have no arrows
        if (!fill.get()->fill && !pen.get()) continue;
        // Only letters without a pen can be drawn as text; those with one go through their
        // outlines.
        if (const PieceLetters* line = pen.get() ? nullptr : piece.letters.get()) {
            const LetterLine letters = {line->text,  &line->font, line->advances, line->em,
                                        line->start, line->along, line->down};
            if (context.DrawLetters(&letters, fill.get(), offset) == S_OK) {
                // The text covers all pieces of these letters. With five pieces from index 2, i
                // becomes 6 and the loop continues at 7. If drawing as text doesn't succeed, the
                // pieces are drawn one by one.
                i += line->pieces - 1;
                continue;
            }
        }
        const HRESULT result = context.DrawOutline(piece.outline.get(), fill.get(), pen.get(), offset);
        if (FAILED(result)) return result;
    }
    return S_OK;
}

void CComposedShape::setArea(Outline& area, const POINT (&corners)[4]) {
    Path around;
    around.closed = true;
    for (const POINT corner : corners)
        around.add(corner, nodeLine);
    // The first corner is added again to end the closed line.
    around.add(corners[0], nodeEnd);
    area.made = toOutline(around);
}
