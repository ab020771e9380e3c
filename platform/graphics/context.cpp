/*
 * Keeps the current drawing state of a context, a stack of saved copies of it, and the path being
 * built. A figure goes to the sink together with the state, unless a path is open; then only its
 * contours are collected. The sink is told when the clip or a restored bitmap changes, and a new
 * sink gets the clip at once.
 */
#include "platform/graphics/context.h"

#include "platform/graphics/ellipse.h"

namespace {

template <typename Handle, typename Object>
void select(SelectedObject<Handle, const Object>& place, Handle handle, HandleTable<Handle, const Object>& table) {
    place = {handle, table.find(handle)};
}

} // namespace

Context::Context(std::unique_ptr<Sink> sink, std::shared_ptr<Recorder> recorder)
    : output(std::move(sink))
    , listener(std::move(recorder)) {
    select(state.pen, GetStockPen(StockPen::Black), pens());
    select(state.brush, GetStockBrush(StockBrush::White), brushes());
}

Context::~Context() = default;

void Context::replaceSink(std::unique_ptr<Sink> sink) {
    output = std::move(sink);
    output->clipChanged(state);
}

int Context::save() {
    saved.push_back(state);
    return int(saved.size());
}

bool Context::restore(int number) {
    // Negative numbers count back from the latest save: with two saved states, -1 becomes 2 and -2
    // becomes 1. A result below 1 is refused.
    if (number < 0) number += int(saved.size()) + 1;
    if (number < 1 || size_t(number) > saved.size()) return false;
    auto bitmap = state.bitmap.object;
    state = std::move(saved[size_t(number) - 1]);
    // Drops the restored entry, whose content was moved out, and all later ones.
    saved.resize(size_t(number) - 1);
    if (state.bitmap.object != bitmap && state.bitmap) output->selectBitmap(*state.bitmap.object);
    output->clipChanged(state);
    return true;
}

void Context::setClip(std::shared_ptr<const Region> clip) {
    state.clip = std::move(clip);
    output->clipChanged(state);
}

void Context::Path::moveTo(FixedPoint point) {
    // A contour of one point is only a MoveTo() without a line.
    if (!contours.empty() && contours.back().points.size() == 1 && !contours.back().closed) contours.pop_back();
    contours.push_back({{point}});
}

bool Context::draw(const Figure& figure, Paint parts) {
    if (!makesPath()) return output->draw(state, figure, parts);
    path->contours.insert(path->contours.end(), figure.contours.begin(), figure.contours.end());
    return true;
}

bool Context::draw(const RoundBox& box, Paint parts) {
    if (!makesPath()) return output->draw(state, box, parts);
    path->contours.push_back(contourOf(box));
    return true;
}
