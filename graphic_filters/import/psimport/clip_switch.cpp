#include "graphic_filters/import/psimport/clip_switch.h"

namespace {
bool isSame(const ClipArea& a, const ClipArea& b) { return a.group == b.group && a.path == b.path; }

bool isLevel(const Affine& matrix) { return (matrix.b == 0 && matrix.c == 0) || (matrix.a == 0 && matrix.d == 0); }
} // namespace

void ClipSwitch::startPage() {
    active.clear();
    rectangle = Bounds::everything();
}

void ClipSwitch::useRectangle(const Bounds& wanted, const Bounds& painted) {
    if (wanted == rectangle) return;
    const bool isNeeded = !wanted.contains(painted);
    if (!isNeeded && rectangle.contains(painted)) return;
    const bool wasOn = !(rectangle == Bounds::everything());
    if (isNeeded) {
        // A unit more on each side, so that rounding cuts nothing off.
        device.perform(
            {Element::ClipRectangle, Points{{wanted.left - 1, wanted.bottom - 1}, {wanted.right + 1, wanted.top + 1}}});
        if (!wasOn) device.perform({Element::ClipIndicator, 1});
    } else if (wasOn) {
        device.perform({Element::ClipIndicator, 0});
    }
    rectangle = isNeeded ? wanted : Bounds::everything();
}

void ClipSwitch::use(const std::vector<ClipArea>& areas, const Bounds& painted) {
    use(areas, Bounds::everything(), painted);
}
void ClipSwitch::useBox(const std::vector<ClipArea>& areas, const Bounds& box) {
    use(areas, box, Bounds::everything());
}

void ClipSwitch::use(const std::vector<ClipArea>& areas, const Bounds& box, const Bounds& painted) {
    Bounds inner = box;
    std::vector<ClipArea> others;
    for (const ClipArea& area : areas) {
        if (area.path->isRectangle() && isLevel(area.matrix))
            inner = inner.within(area.path->bounds().under(area.matrix));
        else
            others.push_back(area);
    }
    useRectangle(inner, painted);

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
