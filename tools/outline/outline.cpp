// Calls the geometry functions of the drawing library by hand. Shapes are pushed onto a stack, operations change the
// top shape or join the two top ones, and the remaining shapes are printed as SVG. For example:
//   outline rect 0 0 9000 6000 star 2000 1000 7000 6000 5 0.4 subtract turn 20 > star.svg
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/boolean.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/measure.h"
#include "drawing/geometry/shapes.h"
#include "drawing/geometry/star.h"

namespace {
using Numbers = std::vector<double>;
using Stack = std::vector<OutlineHolder>;

// The corners are in the order left top, right top, right bottom, left bottom. "bend" pairs the
// corners of two frames by index, so its numbers must follow the same order.
struct Frame {
    POINT c[4];
};
Frame frameOf(const RECT& r) { return {{{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}}}; }
// Reads just the first four numbers, so a shape can take its own numbers after them. The casts
// drop fractions: 2.7 becomes 2.
Frame frameOf(const Numbers& n) { return frameOf(RECT{LONG(n[0]), LONG(n[1]), LONG(n[2]), LONG(n[3])}); }

RECT boundsOf(const tagMEGAPPLINE* outline) {
    RECT bounds;
    GetMPPLineBoundRect(outline, &bounds, 0);
    return bounds;
}

// "rect" comes with four numbers and gets the ratio 0. The other kinds of corners require a fifth
// number.
tagMEGAPPLINE* corners(const Numbers& n, CornerKind kind) {
    const Frame f = frameOf(n);
    return CreateMegaPPLineAsRectangle(f.c, f.c + 1, f.c + 2, f.c + 3, kind, n.size() > 4 ? float(n[4]) : 0);
}

// Serves "ellipse" and "pie". Without the two extra numbers both angles are 0. Otherwise degrees
// become radians, so 90 is passed as about 1.571.
tagMEGAPPLINE* pie(const Numbers& n) {
    const Frame f = frameOf(n);
    const double degree = M_PI / 180;
    const bool part = n.size() > 4;
    return CreateMegaPPLineAsCircle(f.c, f.c + 1, f.c + 2, f.c + 3, part ? float(n[4] * degree) : 0,
                                    part ? float(n[5] * degree) : 0, 0);
}

tagMEGAPPLINE* star(const Numbers& n) {
    const Frame f = frameOf(n);
    // The sharpness goes into the middle point: the example at the top of the file gives {0.5,
    // 0.4} and 5 tips. The segment only points to these arrays, so they must exist until the call
    // below returns.
    tagFPOINT points[] = {{0, 1}, {0.5f, float(n[5])}, {1, 1}};
    int32_t flags[] = {nodeLine, nodeLine, nodeEnd};
    const tagFMEGAPLINE segment = {points, flags, 3, 0};
    return CreateMegaPPLineAsStar(f.c, f.c + 1, f.c + 2, f.c + 3, &segment, uint32_t(n[4]));
}

// A smoothed spiral of n[3] freehand points.
tagMEGAPPLINE* stroke(const Numbers& n) {
    std::vector<POINT> points;
    for (int i = 0; i < int(n[3]); ++i) {
        // The radius grows in proportion to i. With the radius 1000 and 100 points, point 50 is
        // 500 away from the start at an angle of 5 radians, and the last one 990.
        const double angle = i * 0.1, radius = n[2] * i / n[3];
        points.push_back({LONG(n[0] + radius * std::cos(angle)), LONG(n[1] + radius * std::sin(angle))});
    }
    // SmoothIt fills the single line of this outline. Releasing the holder passes the ownership to
    // run(), which puts the shape into a holder on the stack.
    auto outline = newOutline<tagMEGAPPLINE>(1);
    SmoothIt(points.data(), int(points.size()), int(n[4]), outline->lines);
    return outline.release();
}

// The shape turns around its own centroid. The angle is passed on in degrees, as typed, while
// pie() converts its angles.
void turn(tagMEGAPPLINE* outline, const Numbers& n) {
    POINT center;
    GetCentroid(outline, &center, 0);
    tagTRANSFORMMATRIX2D matrix;
    mtMakeRotationMatrix(&matrix, nullptr, center.x, center.y, n[0]);
    mtTransformMegalineInplace(outline, &matrix);
}

void bend(tagMEGAPPLINE* outline, const Numbers& n) {
    // The bounds must be taken before the loop below moves the first point, since they describe
    // the unchanged shape. All points are mapped, including those that control curves. The target
    // of the right bottom corner, i = 2, comes from n[4] and n[5].
    const Frame from = frameOf(boundsOf(outline));
    Frame to;
    for (int i = 0; i < 4; ++i)
        to.c[i] = {LONG(n[size_t(2 * i)]), LONG(n[size_t(2 * i + 1)])};
    for (tagMEGAPLINE& line : *outline)
        for (int i = 0; i < line.count; ++i)
            line.points[i] = MapPointBetweenFrames(from.c, to.c, line.points + i);
}

void tellHit(tagMEGAPPLINE* outline, const Numbers& n) {
    const POINT at = {LONG(n[0]), LONG(n[1])};
    int line, start;
    POINT foot;
    // The line, node and foot are read only after a hit. The answer goes to stderr, so that it
    // doesn't get into an SVG redirected from stdout.
    const int hit = mpplIsPointOnMPPL(outline, &at, int(n[2]), &line, &start, &foot);
    if (hit)
        fmt::print(stderr, "hit: line {}, node {}, at {} {}\n", line, start, foot.x, foot.y);
    else
        fmt::print(stderr, "no hit\n");
}
void tellLength(tagMEGAPPLINE* outline, const Numbers&) { fmt::print(stderr, "length: {}\n", mpplLength(outline)); }

// A row sets either `make` or `change`, or neither of them for a join. `join` is read only if both
// are null, so the {} in the other rows has no effect. `count` must match the typed numbers
// exactly, which lets the functions index them without checks.
struct Command {
    const char* name;
    const char* numbers;
    size_t count;
    tagMEGAPPLINE* (*make)(const Numbers&);         // creates a shape
    void (*change)(tagMEGAPPLINE*, const Numbers&); // or changes the top shape
    MPLOP_OP join;                                  // or joins the two top shapes
};
const Command commands[] = {
    {"rect", "left top right bottom", 4, [](const Numbers& n) { return corners(n, cornerPlain); }, nullptr, {}},
    {"round", "left top right bottom ratio", 5, [](const Numbers& n) { return corners(n, cornerRound); }, nullptr, {}},
    {"scoop",
     "left top right bottom ratio",
     5,
     [](const Numbers& n) { return corners(n, cornerInvertedRound); },
     nullptr,
     {}},
    {"chamfer",
     "left top right bottom ratio",
     5,
     [](const Numbers& n) { return corners(n, cornerChamfer); },
     nullptr,
     {}},
    {"ellipse", "left top right bottom", 4, pie, nullptr, {}},
    {"pie", "left top right bottom start end", 6, pie, nullptr, {}},
    {"star", "left top right bottom tips sharpness", 6, star, nullptr, {}},
    {"spiral", "x y radius points tolerance", 5, stroke, nullptr, {}},
    {"turn", "degrees", 1, nullptr, turn, {}},
    {"bend", "x y of four corners", 8, nullptr, bend, {}},
    {"hit", "x y tolerance", 3, nullptr, tellHit, {}},
    {"length", "", 0, nullptr, tellLength, {}},
    {"unite", "", 0, nullptr, nullptr, opUnite},
    {"subtract", "", 0, nullptr, nullptr, opSubtract},
    {"intersect", "", 0, nullptr, nullptr, opIntersect},
};

bool run(const Command& command, const Numbers& numbers, Stack& stack) {
    if (command.make) {
        // The stack owns the new shape from here on. A null result stays on top, but the false
        // returned for it makes main() stop.
        stack.emplace_back(command.make(numbers));
        return stack.back() != nullptr;
    }
    if (stack.size() < (command.change ? 1 : 2)) return false;
    if (command.change) {
        command.change(stack.back().get(), numbers);
        return true;
    }
    // The upper shape is the second operand: "rect ... star ... subtract" takes the star from the
    // rectangle.
    const OutlineHolder second = std::move(stack.back());
    stack.pop_back();
    // The operation runs before reset() frees the first operand, so both inputs still exist while
    // it works.
    stack.back().reset(MegaPPLineBoolean(stack.back().get(), second.get(), command.join));
    // A join without a result removes both shapes and still counts as done, so the stack holds no
    // null that writeSvg() would dereference.
    if (!stack.back()) stack.pop_back();
    return true;
}

std::string pathData(const tagMEGAPPLINE& outline) {
    std::string data;
    for (const tagMEGAPLINE& line : outline) {
        for (int i = 0, next = 0; i < line.count; i += next) {
            const POINT* p = line.points + i;
            if (i == 0) data += fmt::format("M{} {}", p->x, p->y);
            // The number of points to the end of the segment, 1 for a straight line. p[0] is
            // already written, as the end of the previous segment or by "M", so the loop below
            // starts with p[1]. A 0 ends the line, as i wouldn't advance any more.
            next = segmentLength(line, i);
            if (next == 0) break;
            data += next == 1 ? 'L' : 'C';
            for (int k = 1; k <= next; ++k)
                data += fmt::format("{} {} ", p[k].x, p[k].y);
        }
        if (line.closed) data += 'Z';
    }
    return data;
}

void writeSvg(const Stack& stack) {
    RECT all;
    // The last argument is 0 for the first shape, since `all` has no value yet, and 1 for the
    // others, which extend it.
    for (size_t i = 0; i < stack.size(); ++i)
        GetMPPLineBoundRect(stack[i].get(), &all, i > 0);
    // The margin and the pen follow the size of the drawing. Bounds of 9000 x 6000 give a margin
    // of 451 and a stroke width of 57.
    const int margin = std::max(all.width(), all.height()) / 20 + 1;
    fmt::print("<svg xmlns='http://www.w3.org/2000/svg' width='800' viewBox='{} {} {} {}'>\n", all.left - margin,
               all.top - margin, all.width() + 2 * margin, all.height() + 2 * margin);
    static const char* colors[] = {"#3d6fb4", "#c0603a", "#4c9a6a", "#8a5fa8"};
    for (size_t i = 0; i < stack.size(); ++i)
        fmt::print(
            "<path d='{0}' fill='{1}' fill-opacity='0.35' fill-rule='evenodd' stroke='{1}' stroke-width='{2}'/>\n",
            pathData(*stack[i]), colors[i % std::size(colors)], margin / 8 + 1);
    fmt::print("</svg>\n");
}
} // namespace

int main(int count, char** arguments) {
    Stack stack;
    for (int i = 1; i < count;) {
        const std::string name = arguments[i++];
        Numbers numbers;
        // Takes words as numbers up to the first one that isn't entirely a number. This word, such
        // as "star" or "5x", stays at index i and becomes the name of the next command.
        for (char* end; i < count; ++i) {
            const double number = std::strtod(arguments[i], &end);
            if (end == arguments[i] || *end) break;
            numbers.push_back(number);
        }
        const auto* command =
            std::find_if(std::begin(commands), std::end(commands), [&](const Command& c) { return name == c.name; });
        // The order matters: the row is only used once it is found, and the command only runs with
        // the right count of numbers.
        if (command == std::end(commands) || numbers.size() != command->count || !run(*command, numbers, stack)) {
            fmt::print(stderr, "outline: can't do \"{}\". Commands and their numbers:\n", name);
            for (const Command& c : commands)
                fmt::print(stderr, "  {} {}\n", c.name, c.numbers);
            return 1;
        }
    }
    // Reached only if each command succeeded, so a failure leaves no partial SVG on stdout.
    writeSvg(stack);
}
