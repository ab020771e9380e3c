// Required speed on one core: 50 million mapped points and 10 million flattened points per second; uniting two outlines
// of 1,000 segments in 20 ms.
#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

#include "drawing/geometry/boolean.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/shapes.h"

#if __has_include(<boost/geometry.hpp>)
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized" // in templates of Boost
#include <boost/geometry.hpp>
#include <boost/geometry/geometries/point_xy.hpp>
#include <boost/geometry/geometries/polygon.hpp>
// uniteWithBoost is built only where the headers of Boost are found.
#define HAS_RIVAL 1
#endif

namespace {
// A wavy ring with that many segments.
Path ring(int segments, double x, bool curves) {
    Path path;
    auto at = [&](double part) {
        // The radius swings between 370,000 and 430,000 in 40 waves, so with 1,000 segments each
        // wave has 25 of them.
        const double angle = 2 * M_PI * part / segments, radius = 400'000 + 30'000 * std::sin(angle * 40);
        return POINT{LONG(x + radius * std::cos(angle)), LONG(500'000 + radius * std::sin(angle))};
    };
    for (int i = 0; i < segments; ++i)
        if (curves)
            path.addCurve(at(i), at(i + 1 / 3.0), at(i + 2 / 3.0));
        else
            path.add(at(i), nodeLine);
    // The start is repeated as the end node, because the loop adds only the start of each segment.
    path.add(path.points[0], nodeEnd);
    path.closed = true;
    return path;
}

void mapPoints(benchmark::State& state) {
    std::vector<POINT> points(10'000, {12345, 67890});
    tagTRANSFORMMATRIX2D turn;
    mtMakeRotationMatrix(&turn, nullptr, 50'000, 50'000, 1);
    for (auto _ : state) {
        // Works on the same array over and over, so each round maps the result of the previous
        // one.
        mtTransformPointInplace(points.data(), uint32_t(points.size()), &turn);
        // Makes the compiler treat the written points as used, so that it can't drop the work.
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * int64_t(points.size()));
}
BENCHMARK(mapPoints);

void mapPointsPlainly(benchmark::State& state) {
    // A yardstick for mapPoints: as many points, but stored as doubles and mapped by a formula
    // that is written out.
    std::vector<RealPoint> points(10'000, {12345, 67890});
    for (auto _ : state) {
        // The factors shrink distances, since 0.9 * 0.9 + 0.4 * 0.4 = 0.97, so the values stay
        // bounded however many rounds are run.
        for (RealPoint& p : points)
            p = {0.9 * p.x - 0.4 * p.y + 10, 0.4 * p.x + 0.9 * p.y + 20};
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * int64_t(points.size()));
}
BENCHMARK(mapPointsPlainly);

void flatten(benchmark::State& state) {
    const OutlineHolder outline = toOutline(ring(1000, 500'000, true));
    // Counts the points produced, not the curves read, because the required speed is given in
    // flattened points.
    size_t points = 0;
    for (auto _ : state)
        points += MegaPPLineToMSPPOLY(outline.get()).points.size();
    state.SetItemsProcessed(int64_t(points));
}
BENCHMARK(flatten);

void unite(benchmark::State& state) {
    // The centres are 200,000 apart and the radii at least 370,000, so the outlines overlap. The
    // argument chooses between straight segments (0) and curves (1).
    const OutlineHolder a = toOutline(ring(1000, 500'000, state.range(0))),
                        b = toOutline(ring(1000, 700'000, state.range(0)));
    for (auto _ : state)
        Delete(MegaPPLineBoolean(a.get(), b.get(), opUnite));
}
BENCHMARK(unite)->ArgName("curves")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// Each spike crosses hundreds of spikes of the other star. In total there are 300,000 crossings.
void subtractDeepStars(benchmark::State& state) {
    // The fixed seed gives the same stars in every run. Both stars draw from this one generator in
    // turn, so they differ from each other.
    std::mt19937 random(5);
    const auto star = [&](int x) {
        Path path;
        for (int i = 0; i < 3000; ++i) {
            // Radii between 20,000 and 400,000 that jump from one point to the next form the
            // spikes.
            const double angle = 2 * M_PI * i / 3000, radius = 4000.0 * double(5 + random() % 96);
            path.add({x + LONG(radius * std::cos(angle)), 500'000 + LONG(radius * std::sin(angle))}, nodeLine);
        }
        path.add(path.points[0], nodeEnd);
        path.closed = true;
        return toOutline(path);
    };
    const OutlineHolder a = star(500'000), b = star(700'000);
    for (auto _ : state)
        Delete(MegaPPLineBoolean(a.get(), b.get(), opSubtract));
}
BENCHMARK(subtractDeepStars)->Name("stars of 3,000 spikes, limit 1,000 ms")->Unit(benchmark::kMillisecond);

// Ellipses in a square, separate or overlapping their neighbours, or in a row, where the united outline grows with each
// of them.
enum Layout { apart, overSquare, overRow };
void uniteMany(benchmark::State& state) {
    const int count = int(state.range(0)), step = 20'000;
    // In a square, 400 shapes take 20 columns and 800 take 29.
    const int columns = state.range(1) == overRow ? count : int(std::ceil(std::sqrt(count)));
    // A size of 16,000 leaves gaps of 4,000 between neighbours, and 24,000 makes their boxes
    // overlap by 4,000.
    const int size = state.range(1) == apart ? step * 4 / 5 : step * 6 / 5;
    std::vector<OutlineHolder> shapes;
    std::vector<tagMEGAPPLINE*> all;
    // `shapes` keeps the outlines for the whole benchmark, while `all` merely lists their pointers
    // in the form that CreateOutput() takes.
    for (int i = 0; i < count; ++i) {
        const int x = i % columns * step, y = i / columns * step;
        const POINT corners[] = {{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}};
        shapes.emplace_back(CreateMegaPPLineAsCircle(corners, corners + 1, corners + 2, corners + 3, 0, 0, 0));
        all.push_back(shapes.back().get());
    }
    for (auto _ : state)
        Delete(MEGAPPLINE_Operator().CreateOutput(all.data(), count, nullptr, 0, opUnite));
}
BENCHMARK(uniteMany)
    ->ArgNames({"shapes", "layout"})
    ->ArgsProduct({{400, 800}, {apart, overSquare, overRow}})
    ->Unit(benchmark::kMillisecond);

#ifdef HAS_RIVAL
void uniteWithBoost(benchmark::State& state) {
    using Polygon = boost::geometry::model::polygon<boost::geometry::model::d2::point_xy<double>>;
    // The same rings as in unite with straight segments, so that the two times can be compared.
    Polygon polygons[2];
    for (int i : {0, 1}) {
        for (POINT p : ring(1000, 500'000 + 200'000 * i, false).points)
            boost::geometry::append(polygons[i].outer(), boost::geometry::model::d2::point_xy<double>(p.x, p.y));
        // union_ expects closed rings that run in the direction of the polygon type; correct()
        // brings them into this form.
        boost::geometry::correct(polygons[i]);
    }
    for (auto _ : state) {
        // Starts empty each time, since union_ appends to the vector it is given.
        std::vector<Polygon> result;
        boost::geometry::union_(polygons[0], polygons[1], result);
        benchmark::DoNotOptimize(result);
    }
}
BENCHMARK(uniteWithBoost)->Unit(benchmark::kMillisecond);
#endif
} // namespace
