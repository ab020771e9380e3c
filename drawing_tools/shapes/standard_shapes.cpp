/*
 * Holds the constant table behind the shape palette and hands it out as a span. Rectangles and
 * ellipses need only their family and the regular flag, while stars also refer to a rim, the
 * outline of one period that is repeated around the centre. In a rim, x runs from 0 to 1 along the
 * period and y from the centre outwards.
 */
#include "drawing_tools/shapes/standard_shapes.h"

#include "KVect5Res_shapes_ids.h"

namespace ids = KVect5Res_ids;

namespace {
// Each rim starts at x = 0 and ends at x = 1 with the same y, so that neighbouring periods join
// without a gap.
constexpr RimNode polygon[] = {{{0, 1}, nodeLine}, {{1, 1}, nodeEnd}};
constexpr RimNode spikes[] = {{{0, 1}, nodeLine}, {{0.5f, 0.5f}, nodeLine}, {{1, 1}, nodeEnd}};
constexpr RimNode petals[] = {{{0, 0.33f}, nodeCurve},    {{0.1f, 1}, nodeControl1}, {{0.4f, 1}, nodeControl2},
                              {{0.5f, 0.66f}, nodeCurve}, {{0.6f, 1}, nodeControl1}, {{0.9f, 1}, nodeControl2},
                              {{1, 0.33f}, nodeEnd}};
constexpr RimNode waves[] = {{{0, 0.25f}, nodeCurve}, {{0.1f, 0.75f}, nodeControl1}, {{0.4f, 0.75f}, nodeControl2},
                             {{0.5f, 1}, nodeCurve},  {{0.6f, 0.75f}, nodeControl1}, {{0.9f, 0.75f}, nodeControl2},
                             {{1, 0.25f}, nodeEnd}};
constexpr RimNode hollows[] = {
    {{0, 1}, nodeCurve}, {{0.25f, 0.5f}, nodeControl1}, {{0.75f, 0.5f}, nodeControl2}, {{1, 1}, nodeEnd}};
// The tip {0, 1} has the same x as the start, which makes the flames lean to one side.
constexpr RimNode flames[] = {{{0, 0.2f}, nodeCurve}, {{0.2f, 0.3f}, nodeControl1}, {{0.1f, 0.8f}, nodeControl2},
                              {{0, 1}, nodeCurve},    {{0.7f, 0.8f}, nodeControl1}, {{0.6f, 0.3f}, nodeControl2},
                              {{1, 0.2f}, nodeEnd}};

// The order matters, as tools use positions in this table; entry 0 is the default of
// CShapeDragTool.
constexpr StandardShape shapes[] = {
    {StandardShape::rectangle, false, ids::DrawRectangleCursor, ids::DrawRectangle},
    {StandardShape::rectangle, true, ids::DrawRectangleCursor, ids::DrawRectangle},
    {StandardShape::ellipse, false, ids::DrawEllipseCursor, ids::DrawEllipse},
    {StandardShape::ellipse, true, ids::DrawEllipseCursor, ids::DrawEllipse},
    {StandardShape::star, false, ids::DrawPolygonCursor, ids::DrawPolygon, polygon},
    {StandardShape::star, false, ids::DrawStarCursor, ids::DrawStar, spikes},
    {StandardShape::star, false, ids::DrawStarCursor, ids::DrawStar, petals},
    {StandardShape::star, false, ids::DrawStarCursor, ids::DrawStar, waves},
    {StandardShape::star, false, ids::DrawStarCursor, ids::DrawStar, hollows},
    {StandardShape::star, false, ids::DrawStarCursor, ids::DrawStar, flames},
};
} // namespace

std::span<const StandardShape> standardShapes() { return shapes; }
