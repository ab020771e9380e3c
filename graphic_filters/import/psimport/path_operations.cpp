/*
 * Walks once through the steps of an outline and hands each subpath, transformed and cut into
 * polylines and splines, to a callback that wraps it in the operations for an area or a line.
 * FigureMaker gathers the points, driven by start(), add() and take() in the order of the steps.
 * Subpaths without any line or curve produce no operations.
 */
#include "graphic_filters/import/psimport/path_operations.h"

namespace {
// A subpath as operations.
struct Figure {
    std::vector<Operation> pieces; // polylines and splines, each from the end of the previous one
    bool isClosed = false;
};

class FigureMaker {
public:
    explicit FigureMaker(const Matrix& matrix)
        : matrix(matrix) {}

    void start(const RealPoint& point) {
        first = matrix(point);
        points = {first};
    }
    void add(const RealPoint* next, int count) {
        const bool isCurve = count == 3;
        // A change between lines and curves ends the piece. A move, two lines and a curve give a
        // polyline of 3 points and a spline of 4, which repeats the polyline's last point.
        if (isCurve != areCurves) endPiece();
        areCurves = isCurve;
        for (int i = 0; i < count; ++i)
            points.push_back(matrix(next[i]));
    }
    Figure take(bool isClosed) {
        endPiece();
        points = {first}; // after a closed subpath, the next one may begin at its start without a "moveto"
        Figure figure{std::move(pieces), isClosed};
        pieces.clear();
        return figure;
    }

private:
    void endPiece() {
        // A single point is only the start of a piece and must stay for the next one.
        if (points.size() < 2) return;
        const RealPoint last = points.back();
        if (areCurves)
            pieces.push_back({Element::Primitive, Shape{Shape::Spline, std::move(points)}});
        else
            pieces.push_back({Element::Polyline, std::move(points)});
        points = {last};
    }

    // Only a reference, so the matrix must outlive the maker.
    const Matrix& matrix;
    std::vector<Operation> pieces;
    Points points;
    RealPoint first;
    bool areCurves = false;
};

template <typename Use>
void forEachFigure(const Outline& path, const Matrix& matrix, Use use) {
    FigureMaker maker(matrix);
    const auto finish = [&](bool isClosed) {
        const Figure figure = maker.take(isClosed);
        if (!figure.pieces.empty()) use(figure);
    };
    const RealPoint* next = path.points.data();
    for (const Outline::Step step : path.steps) {
        if (step == Outline::Move) {
            // Ends the previous subpath. At the first move there is none, and its empty figure is
            // skipped.
            finish(false);
            maker.start(*next++);
        } else if (step == Outline::Close) {
            finish(true);
        } else {
            // A curve has three points, a line one and a closing step none, so `next` stays in
            // line with the steps.
            const int count = step == Outline::Curve ? 3 : 1;
            maker.add(next, count);
            next += count;
        }
    }
    finish(false);
}
} // namespace

void performArea(OperationDevice& device, const Outline& path, const Matrix& matrix) {
    forEachFigure(path, matrix, [&](const Figure& figure) {
        device.perform({Element::NewRegion});
        for (const Operation& piece : figure.pieces)
            device.perform(piece);
    });
}

void performLines(OperationDevice& device, const Outline& path, const Matrix& matrix) {
    forEachFigure(path, matrix, [&](const Figure& figure) {
        // A closed subpath needs the compound line even for a single piece, because the NewRegion
        // that closes it must be inside.
        const bool isSimple = figure.pieces.size() == 1 && !figure.isClosed;
        if (!isSimple) device.perform({Element::BeginCompoundLine});
        for (const Operation& piece : figure.pieces)
            device.perform(piece);
        if (figure.isClosed) device.perform({Element::NewRegion});
        if (!isSimple) device.perform({Element::EndCompoundLine});
    });
}

void performOneLine(OperationDevice& device, const Outline& path, const Matrix& matrix) {
    device.perform({Element::BeginCompoundLine});
    forEachFigure(path, matrix, [&](const Figure& figure) {
        // Begins a new contour; otherwise the dashes would be connected.
        device.perform({Element::DisjointPolyline, Points()});
        for (const Operation& piece : figure.pieces)
            device.perform(piece);
    });
    device.perform({Element::EndCompoundLine});
}
