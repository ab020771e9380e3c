/*
 * Picks and constructs the editor for drawing a new object, for changing an existing one, or for a
 * press while nothing is edited. Two constant tables pair a drawing kind or a type code with a
 * function that constructs the editor, and the editorFor() functions search them. Nothing is
 * started here, but the base constructor already registers each new editor as a listener of the
 * document, until it is destroyed.
 */
#include "v3_engine/editing/editors.h"

#include "v3_engine/editing/blend_editor.h"
#include "v3_engine/editing/frame_editor.h"
#include "v3_engine/editing/guide_drag.h"
#include "v3_engine/editing/heading_editor.h"
#include "v3_engine/editing/heading_maker.h"
#include "v3_engine/editing/line_maker.h"
#include "v3_engine/editing/picture_maker.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/editing/polygon_editor.h"
#include "v3_engine/editing/polygon_maker.h"
#include "v3_engine/editing/selection_drag.h"
#include "v3_engine/editing/selection_summary.h"
#include "v3_engine/editing/shape_makers.h"
#include "v3_engine/editing/table_editor.h"
#include "v3_engine/editing/text_editor.h"
#include "v3_engine/editing/text_makers.h"
#include "v3_engine/objects/bitmap.h"
#include "v3_engine/objects/blend.h"
#include "v3_engine/objects/ellipse.h"
#include "v3_engine/objects/embedded_object.h"
#include "v3_engine/objects/metafile.h"
#include "v3_engine/objects/polygon_shape.h"
#include "v3_engine/objects/rectangle.h"
#include "v3_engine/texts/art_text.h"

namespace {
using MakeNew = std::shared_ptr<V3Editor> (*)(CV3DocData&, V3EditView&);
using MakeFor = std::shared_ptr<V3Editor> (*)(CV3DocData&, V3EditView&, const CV3Place&);

// Gives different constructors one plain function type, so that their addresses fit into a
// constexpr table. Editor must derive from V3Editor and accept these two arguments.
template <typename Editor>
std::shared_ptr<V3Editor> make(CV3DocData& document, V3EditView& view) {
    return std::make_shared<Editor>(document, view);
}
template <typename Editor>
std::shared_ptr<V3Editor> change(CV3DocData& document, V3EditView& view, const CV3Place& place) {
    return std::make_shared<Editor>(document, view, place);
}

// One row for each kind that can be drawn.
constexpr std::pair<V3Making, MakeNew> makers[] = {
    {V3Making::line, make<V3LineMaker>},
    {V3Making::rectangle, make<V3RectangleMaker>},
    {V3Making::ellipse, make<V3EllipseMaker>},
    {V3Making::star, make<V3StarMaker>},
    {V3Making::polygon, make<V3PolygonMaker>},
    {V3Making::frameText, make<V3FrameTextMaker>},
    {V3Making::artisticText, make<V3HeadingMaker>},
    {V3Making::table, make<V3TableMaker>},
    {V3Making::picture, makePicture},
};

// One row for each kind of object that has an editor, by its type code.
constexpr std::pair<uint16_t, MakeFor> changers[] = {
    {CV3Polyline::typeCode, change<V3NodeEditor>},  {CV3Polygon::typeCode, change<V3PolygonEditor>},
    {CV3Star::typeCode, change<V3PolygonEditor>},   {CV3ArtText::typeCode, change<V3HeadingEditor>},
    {CV3Blend::typeCode, change<V3BlendEditor>},    {CV3Rectangle::typeCode, change<V3FrameEditor>},
    {CV3Ellipse::typeCode, change<V3FrameEditor>},  {CV3Bitmap::typeCode, change<V3FrameEditor>},
    {CV3Metafile::typeCode, change<V3FrameEditor>}, {CV3OleObject::typeCode, change<V3FrameEditor>},
    {CV3ParaText::typeCode, change<V3TextEditor>},  {CV3Table::typeCode, change<V3TableEditor>},
};
} // namespace

std::shared_ptr<V3Editor> editorFor(V3Making kind, CV3DocData& document, V3EditView& view) {
    // The page must be tested first, because the call of canDraw() dereferences it.
    if (!view.GetPage() || !canDraw(document, *view.GetPage())) return nullptr;
    for (const auto& [made, make] : makers)
        if (made == kind && make) return make(document, view);
    return nullptr;
}

// Type codes are compared exactly, so a kind with a code of its own needs its own row, even if it
// shares an editor with others. The pointers in the place are followed without a test and must be
// set.
std::shared_ptr<V3Editor> editorFor(const CV3Place& object, CV3DocData& document, V3EditView& view) {
    for (const auto& [code, make] : changers)
        if (code == object.object->object->GetTypeCode() && make) return make(document, view, object);
    return nullptr;
}

std::shared_ptr<V3Editor> editorAt(const V3Mouse& mouse, V3Guides guides, CV3DocData& document, V3EditView& view) {
    // Both ends are converted with this view's mapper, so the pages must be the same: the ends of
    // a line on another page could otherwise seem to lie under the pointer.
    if (const auto line = V3SelectionSummary(document.selection).line;
        line && document.selection.GetPage() == view.GetPage())
        for (const POINT end : {line->first, line->second})
            if (isNearPixel(view.GetMapper().DocToDevicePoint(end), mouse.pixel))
                return editorFor(document.selection.GetObjects().front(), document, view);
    // Created before the search for a guide line, because it tells whether the press is on an
    // empty part of the page. If a guide line is found, this editor is destroyed on return and
    // leaves the document's listeners.
    auto selecting = std::make_shared<V3SelectionDrag>(document, view);
    if (guides == V3Guides::shown && selecting->IsOnEmptyPage(mouse))
        if (std::shared_ptr<V3Editor> guide = grabGuide(document, view, mouse.point)) return guide;
    return selecting;
}
