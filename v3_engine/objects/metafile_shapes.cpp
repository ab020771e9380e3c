/*
 * Replays a metafile into a recording device context and turns what it draws into rectangles,
 * lines and bitmaps. shapesOf() chooses a grid of pixels for the frame and maps the metafile to
 * it. The recorder then passes outlines and pictures to ShapeMaker in these pixels, and place()
 * carries them over to the frame, which may be rotated or mirrored. The objects gather in `made`,
 * which is handed out at the end.
 */
#include "v3_engine/objects/metafile_shapes.h"

#include <algorithm>
#include <cmath>

#include "platform/geometry/plane.h"
#include "platform/graphics/metafiles/outline_recorder.h"
#include "v3_engine/objects/bitmap.h"
#include "v3_engine/objects/polyline.h"
#include "v3_engine/objects/rectangle.h"

namespace {
// Keeps its own copy of the frame. The document may be null, if the objects are used just for
// their lines.
class ShapeMaker final : public OutlineRecorder {
public:
    ShapeMaker(const Frame& frame, SIZE pixels, CV3DocData* document)
        : frame(frame)
        , pixels(pixels)
        , document(document) {}

    std::vector<std::shared_ptr<CV3Object>> made;

    // A line can't have holes. So the contours of a shape without an outline are joined to one line, whose connections
    // are invisible.
    void shape(DrawnShape&& shape) override {
        // Serves only to carry fill and pen to the objects that add() makes; it isn't part of the
        // result.
        CV3Object look;
        if (shape.inside) look.SetFill(fillOf(*shape.inside), nullptr);
        if (shape.line) look.SetPen(penOf(*shape.line), nullptr);
        look.SetDocument(document);
        NodePath joined;
        const bool isOne = shape.outline.countContours() == 1;
        for (const Outline::Contour& contour : shape.outline.contours()) {
            NodePath path = pathOf(contour, shape.inside.has_value());
            // With an outline, connections between contours would be visible, so each contour
            // becomes an object of its own.
            if (shape.line || isOne)
                add(std::move(path), look);
            else
                join(joined, path);
        }
        if (!joined.nodes.empty()) add(std::move(joined), look);
    }

    void picture(DrawnPicture&& picture) override {
        const auto bitmap = std::make_shared<CV3Bitmap>();
        bitmap->SetDocument(document);
        const POINT first = place(picture.upperLeft), right = place(picture.upperRight),
                    down = place(picture.lowerLeft);
        // Three corners are known; the fourth completes the parallelogram, so sheared and mirrored
        // pictures keep their form.
        bitmap->SetCorners({first, right, moved(right, first, down), down}, nullptr);
        if (bitmap->SetImage(imageOf(picture.pixels, picture.hasAlpha))) made.push_back(bitmap);
    }

private:
    // Goes along the upper and the left side of the frame by the shares of the point in the grid.
    // With corners at (100, 0), (1100, 0) and (100, 500) and 1000 x 500 pixels, (250, 100) gives
    // shares of 0.25 and 0.2, and so (350, 100).
    POINT place(RealPoint point) const {
        const double across = point.x / pixels.cx, down = point.y / pixels.cy;
        const auto along = [&](LONG start, LONG right, LONG below) {
            return roundHalfAway(start + across * (double(right) - start) + down * (double(below) - start));
        };
        return withinReach(POINT{along(frame[0].x, frame[1].x, frame[3].x), along(frame[0].y, frame[1].y, frame[3].y)});
    }

    static CV3Fill fillOf(const DrawnFill& inside) {
        CV3Fill fill;
        fill.kind = CV3Fill::solid;
        fill.color = CV3Color(inside.color);
        return fill;
    }
    CV3Pen penOf(const DrawnLine& line) const {
        CV3Pen pen;
        pen.style = 0;
        // Scales by the upper side. If that is 100000 long, the grid ends at 65536 pixels, and a
        // width of 10 becomes 15.
        pen.width = roundHalfAway(line.width * distance(frame[0], frame[1]) / pixels.cx);
        pen.color = CV3Color(line.color);
        return pen;
    }

    NodePath pathOf(const Outline::Contour& contour, bool isFilled) const {
        NodePath path = nodePathOf(
            contour, [this](const RealPoint& point) { return place(point); }, EmptyLines::Kept);
        // A filled contour is closed even if it was drawn open. The closing line is then added as
        // a node, so a box has five nodes, as boxOf() expects.
        path.closed = contour.isClosed || isFilled;
        if (path.closed && path.nodes.back().point != path.nodes.front().point) path.lineTo(path.nodes.front().point);
        return path;
    }

    // Adds a contour, and returns to the start of the first one.
    static void join(NodePath& to, const NodePath& part) {
        if (to.nodes.empty()) {
            to = part;
            return;
        }
        // A further contour is reached from here and left to here again. The way there and the way
        // back coincide, so the connection adds no area to the fill.
        const POINT home = to.nodes.front().point;
        to.lineTo(part.nodes.front().point);
        // The new node stands for the first one of the part, which is skipped below. It must take
        // over its outgoing link, or a curve would start as a straight line.
        to.nodes.back().out = part.nodes.front().out;
        to.nodes.insert(to.nodes.end(), part.nodes.begin() + 1, part.nodes.end());
        to.lineTo(home);
    }

    void add(NodePath path, const CV3Object& look) {
        if (const auto frame = boxOf(path)) {
            const auto box = std::make_shared<CV3Rectangle>();
            box->SetCorners(*frame, nullptr);
            box->TakeLook(look);
            made.push_back(box);
            return;
        }
        const auto line = CV3Polyline::Create(std::move(path), look).front();
        if (!line->IsDegenerate()) made.push_back(line);
    }
    static std::optional<Frame> boxOf(const NodePath& path) {
        const auto& nodes = path.nodes;
        CV3Bounds box;
        for (const PathNode& node : nodes)
            box.AddPoint(node.point);
        // Sides 0 and 2 must be horizontal, 1 and 3 vertical, and none may have length 0. So (0,
        // 0), (100, 0), (100, 50), (0, 50), (0, 0) is a box, while the same corners beginning with
        // the vertical side stay a line.
        const auto isSide = [&](size_t i) {
            const POINT a = nodes[i].point, b = nodes[i + 1].point;
            return nodes[i].out == NodeLink::straight && (i % 2 == 0) == (a.y == b.y) && (i % 2 == 1) == (a.x == b.x);
        };
        // The number of nodes is checked first, since isSide(3) reads the fifth node.
        if (nodes.size() != 5 || !path.closed || !(isSide(0) && isSide(1) && isSide(2) && isSide(3))) return {};
        return Frame{POINT{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
    }

    const Frame frame;
    const SIZE pixels;
    CV3DocData* const document;
};
} // namespace

std::vector<std::shared_ptr<CV3Object>> shapesOf(HMETAFILE metafile, const RECT& extent, const Frame& frame,
                                                 CV3DocData* document) {
    constexpr int finest = 1 << 16; // limit for the pixels of a side
    // About one pixel for each unit of the frame. At least 1, since place() divides by these
    // numbers.
    const SIZE pixels = {std::clamp(cut(distance(frame[0], frame[1])), 1, finest),
                         std::clamp(cut(distance(frame[0], frame[3])), 1, finest)};
    ShapeMaker shapes(frame, pixels, document);
    const HDC dc = CreateRecordingDC(shapes, pixels);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowOrgEx(dc, extent.left, extent.top);
    if (!extent.empty()) SetWindowExtEx(dc, extent.width(), extent.height());
    SetViewportExtEx(dc, pixels.cx, pixels.cy);
    PlayMetaFile(dc, metafile);
    // The device context records into `shapes`, so it has to go before the result is moved out.
    DeleteDC(dc);
    return std::move(shapes.made);
}
