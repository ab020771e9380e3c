/*
 * Remembers the clip that was last sent to the device and sends the differences to the next one.
 * Level rectangles are intersected to a single clip rectangle; other areas become numbered
 * protection regions, which work like a stack. startPage() resets the remembered state without
 * sending anything, so it must be called when the device starts without a clip.
 */
#include "graphic_filters/import/psimport/clip_switch.h"

namespace {
bool isSame(const ClipArea& a, const ClipArea& b) { return a.group == b.group && a.path == b.path; }

// True if the matrix keeps level rectangles level, as scaling and quarter turns do.
bool isLevel(const Matrix& matrix) {
    return (matrix.m12 == 0 && matrix.m21 == 0) || (matrix.m11 == 0 && matrix.m22 == 0);
}
} // namespace

void ClipSwitch::startPage() {
    active.clear();
    rectangle = RealBox::everything();
}

void ClipSwitch::useRectangle(const RealBox& wanted, const RealBox& painted) {
    if (wanted == rectangle) return;
    const bool isNeeded = !wanted.contains(painted);
    // The old rectangle may stay although it isn't the wanted one, since neither cuts the object.
    if (!isNeeded && rectangle.contains(painted)) return;
    const bool wasOn = !(rectangle == RealBox::everything());
    if (isNeeded) {
        // One unit more on each side, so that rounding errors hide nothing.
        device.perform({Element::ClipRectangle,
                        Points{{wanted.lower.x - 1, wanted.lower.y - 1}, {wanted.upper.x + 1, wanted.upper.y + 1}}});
        if (!wasOn) device.perform({Element::ClipIndicator, 1});
    } else if (wasOn) {
        device.perform({Element::ClipIndicator, 0});
    }
    // Stored without the margin, so that the comparison at the top recognizes the same request
    // again.
    rectangle = isNeeded ? wanted : RealBox::everything();
}

void ClipSwitch::use(const std::vector<ClipArea>& areas, const RealBox& painted) {
    use(areas, RealBox::everything(), painted);
}
void ClipSwitch::useBox(const std::vector<ClipArea>& areas, const RealBox& box) {
    use(areas, box, RealBox::everything());
}

void ClipSwitch::use(const std::vector<ClipArea>& areas, const RealBox& box, const RealBox& painted) {
    RealBox inner = box;
    std::vector<ClipArea> others;
    for (const ClipArea& area : areas) {
        if (area.path->isRectangle() && isLevel(area.matrix))
            inner = inner.within(area.matrix.around(area.path->controlBounds()));
        else
            others.push_back(area);
    }
    useRectangle(inner, painted);

    // Regions at the start of both lists stay. If A, B, C are active and A, D are wanted, `same`
    // is 1: regions 3 and 2 are switched off, and D becomes the new region 2.
    size_t same = 0;
    while (same < active.size() && same < others.size() && isSame(active[same], others[same]))
        ++same;
    for (size_t i = active.size(); i > same; --i)
        device.perform({Element::RegionIndicator, RegionSwitch{int(i), 1}});
    for (size_t i = same; i < others.size(); ++i) {
        const int index = int(i) + 1;
        device.perform({Element::FillMode, others[i].isEvenOdd ? 0 : 1});
        device.perform({Element::BeginProtectionRegion, index});
        performArea(device, *others[i].path, others[i].matrix);
        device.perform({Element::EndProtectionRegion});
        device.perform({Element::RegionIndicator, RegionSwitch{index, 2}});
    }
    active = std::move(others);
}
