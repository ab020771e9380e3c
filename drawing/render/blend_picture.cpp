#include "drawing/render/blend_picture.h"

#include <algorithm>
#include <cmath>

#include "drawing/document/draw_context.h"
#include "drawing/document/record_block.h"
#include "drawing/geometry/bounds.h"

namespace {
// Behind the header of a blend's record.
struct BlendRecord {
    uint32_t size = 0;
    uint32_t self = 0;
    uint32_t stops = 0;
    uint32_t firstStop = 0; // from the block's start
    int32_t steps = 0;
    float angle = 0; // radians
};
constexpr uint32_t blockStart = sizeof(tagVNXTRANSPORTHEADER);
constexpr int mostSteps = 10'000;
} // namespace

BlendPicture::End::End(IVnxDrawObject* object, IVnxStyleList* styles)
    : object(object)
    , fill(styles, object->GetStyle(fillRole))
    , pen(styles, object->GetStyle(penRole)) {
    object->GetShapes(&shapes);
}

BlendPicture::BlendPicture(const CStdNode& container, IVnxStyleList* styles) {
    std::vector<IVnxDrawObject*> members;
    for (const CStdNode* member = firstMember(&container); member; member = nextMember(member))
        if (IVnxDrawObject* object = objectOf(member)->implementation()) members.push_back(object);
    if (members.size() < 2) return;
    start.emplace(members.front(), styles);
    end.emplace(members.back(), styles);
    if (members.size() > 2) members[1]->GetShapes(&path);

    IVnxDrawObject* const blend = objectOf(&container)->implementation();
    uint32_t size = 0;
    if (!blend || FAILED(blend->GetDataSize(recordBlendBegin, &size, 0))) return;
    RecordBlock block(size);
    BlendRecord record;
    if (FAILED(blend->ReadData(recordBlendBegin, size, block.data(), 0)) ||
        !readRecord(*block.header(), blockStart, record))
        return;
    steps = std::clamp(record.steps, 0, mostSteps);
    angle = std::isfinite(record.angle) ? record.angle : 0;
    tagFILLSTOP stop;
    for (uint32_t i = 0; i < record.stops; ++i) {
        const uint64_t at = uint64_t(blockStart) + record.firstStop + uint64_t(i) * sizeof stop;
        if (!readRecord(*block.header(), at, stop)) break;
        colors.push_back(stop);
    }
}

template <typename Visit>
void BlendPicture::eachStep(Visit visit) const {
    if (!start || start->shapes.empty() || end->shapes.empty()) return;
    const BlendEnd from = start->look(), to = end->look();
    std::vector<tagFILLSTOP> ramp = colors;
    const auto isSolid = [](const tagVNXFILLSTYLEDATA* fill) {
        return fill && fill->kind == tagVNXFILLSTYLEDATA::solid;
    };
    if (!ramp.empty() && isSolid(from.fill) && isSolid(to.fill)) {
        ramp.insert(ramp.begin(), {from.fill->color(), 0});
        ramp.push_back({to.fill->color(), 1});
    }
    BlendSteps({from, to, path.empty() ? nullptr : path[0].outline.get(), steps, angle, ramp},
               [&](const BlendEnd& shape) {
                   if (shape.outline != from.outline && shape.outline != to.outline) visit(shape);
                   return true;
               });
}

void BlendPicture::draw(IVnxDrawContext& context) const {
    if (!start) return;
    start->object->Draw(&context);
    eachStep([&](const BlendEnd& shape) {
        const tagFillStylePack fill = {shape.fill};
        context.DrawOutline(shape.outline, &fill, shape.pen, nullptr);
    });
    end->object->Draw(&context);
}

bool BlendPicture::getBounds(RECT* bounds) const {
    RECT sum;
    auto add = [&](const RECT& part) { addRect(sum, part); };
    for (const std::optional<End>* side : {&start, &end})
        if (RECT part; *side && (*side)->object->GetBounds(&part, IVnxDrawObject::withShadow) == S_OK) add(part);
    eachStep([&](const BlendEnd& shape) {
        RECT part;
        GetMPPLineBounds(shape.outline, shape.pen, nullptr, &part);
        add(part);
    });
    *bounds = sum;
    return sum != RECT();
}
