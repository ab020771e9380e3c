// Changes the outline, fill and shadow of one object.
#include "platform/base/numbers.h"
#include "v3_engine/interfaces/objects_part.h"
#include "v3_engine/interfaces/text_tools.h"

namespace {
using Ref = const V3ObjectRef*;

// For texts on a path these return the look of the path, not that of the letters.
const CV3Pen& lookOf(const CV3Object& object, const CV3Pen*) { return object.GetPen(); }
// The second parameter is never read. Its type picks the overload, so the templates below can ask
// for a pen, fill or shadow with a null pointer of that type.
const CV3Fill& lookOf(const CV3Object& object, const CV3Fill*) { return object.GetFill(); }
const CV3Shadow& lookOf(const CV3Object& object, const CV3Shadow*) { return object.GetShadow(); }
// The qualified name calls the version of CV3Object even where a derived class overrides it. What
// is written is thus the same look that lookOf reads.
void setLook(CV3Object& object, const CV3Pen& to, const CV3Place* undo) { object.CV3Object::SetPen(to, undo); }
void setLook(CV3Object& object, const CV3Fill& to, const CV3Place* undo) { object.CV3Object::SetFill(to, undo); }
void setLook(CV3Object& object, const CV3Shadow& to, const CV3Place* undo) { object.CV3Object::SetShadow(to, undo); }

// The setters for looks go through here: a copy of the object's look is taken, `apply` changes it,
// and the whole look is set again with the place for undo. Without a document, a reference or an
// object nothing happens, and no step is begun.
template <typename Look, typename Change>
void change(CV3DocData* data, Ref ref, const Change& apply) {
    const std::shared_ptr<CV3Object> object = data && ref ? ref->Get() : nullptr;
    if (!object) return;
    exported([&] {
        // Lives until the look is set, so the change falls within this step, which also supplies
        // the undo place.
        const V3ObjectStep step(*data, *ref);
        Look changed = lookOf(*object, static_cast<const Look*>(nullptr));
        apply(changed);
        setLook(*object, changed, step.place);
    });
}
// Sets a single field. The type of `value` isn't deduced, so the member pointer alone decides:
// &CV3Fill::color makes Look a CV3Fill and Field a CV3Color, and the value is converted to that.
template <typename Look, typename Field>
void set(CV3DocData* data, Ref ref, Field Look::*field, std::type_identity_t<Field> value) {
    change<Look>(data, ref, [&](Look& look) { look.*field = value; });
}
// Reads a single field as a number, or returns `missing` if there is no document, reference or
// object. Kinds are enumerations and are converted; a colour is read as its RGB value, so RGB(255,
// 0, 0) gives 255.
template <typename Look, typename Field>
int32_t get(const CV3DocData* data, Ref ref, Field Look::*field, int32_t missing = -1) {
    const std::shared_ptr<CV3Object> object = data && ref ? ref->Get() : nullptr;
    if (!object) return missing;
    const Look& look = lookOf(*object, static_cast<const Look*>(nullptr));
    if constexpr (std::is_same_v<Field, CV3Color>)
        return int32_t((look.*field).GetRGB());
    else
        return int32_t(look.*field);
}
} // namespace

void ObjectsPart::SetPenStyle(Ref ref, int32_t style) { set(document.GetData(), ref, &CV3Pen::style, style); }
// The width is in the mapper's units, so without a mapper it can't be converted and the pen stays
// as it is.
void ObjectsPart::SetPenWidth(Ref ref, double width, const CV3Mapper* mapper) {
    if (mapper) set(document.GetData(), ref, &CV3Pen::width, mapper->FromUnitsX(width));
}
// The cap is kept in the pen's startArrow and the join in its endArrow. The getters read the same
// fields, so both sides must be changed together.
void ObjectsPart::SetPenCap(Ref ref, int32_t cap) { set(document.GetData(), ref, &CV3Pen::startArrow, cap); }
void ObjectsPart::SetPenJoin(Ref ref, int32_t join) { set(document.GetData(), ref, &CV3Pen::endArrow, join); }
void ObjectsPart::SetPenColor(Ref ref, COLORREF color) {
    set(document.GetData(), ref, &CV3Pen::color, CV3Color(color));
}
int32_t ObjectsPart::GetPenStyle(Ref ref) { return get(document.GetData(), ref, &CV3Pen::style); }
double ObjectsPart::GetPenWidth(Ref ref, const CV3Mapper* mapper) {
    // The object is checked before the conversion, because the -1 that get() returns for a missing
    // one would otherwise be converted like a width.
    return mapper && ref && ref->Get() ? mapper->ToUnitsX(get(document.GetData(), ref, &CV3Pen::width)) : -1;
}
int32_t ObjectsPart::GetPenCap(Ref ref) { return get(document.GetData(), ref, &CV3Pen::startArrow); }
int32_t ObjectsPart::GetPenJoin(Ref ref) { return get(document.GetData(), ref, &CV3Pen::endArrow); }
int32_t ObjectsPart::GetPenColor(Ref ref) { return get(document.GetData(), ref, &CV3Pen::color); }

void ObjectsPart::SetFillKind(Ref ref, int32_t kind) {
    // Numbers outside the range from none to bitmap are ignored, so the conversion to Kind below
    // only meets values within it.
    if (kind < CV3Fill::none || kind > CV3Fill::bitmap) return;
    change<CV3Fill>(document.GetData(), ref, [&](CV3Fill& fill) { fill.SetKind(CV3Fill::Kind(kind)); });
}
// The four parameters are, in this order, the centre's two coordinates, the angle and the number
// of steps. They are stored as given.
void ObjectsPart::SetFillParam1(Ref ref, int32_t value) { set(document.GetData(), ref, &CV3Fill::centerX, value); }
void ObjectsPart::SetFillParam2(Ref ref, int32_t value) { set(document.GetData(), ref, &CV3Fill::centerY, value); }
void ObjectsPart::SetFillParam3(Ref ref, int32_t value) { set(document.GetData(), ref, &CV3Fill::angle, value); }
void ObjectsPart::SetFillParam4(Ref ref, int32_t value) { set(document.GetData(), ref, &CV3Fill::steps, value); }
void ObjectsPart::SetFillColor(Ref ref, COLORREF color) {
    CV3DocData* data = document.GetData();
    // A paragraph text gets the colour through its text instead of its fill. A null reference or
    // document gives a null pointer here too and goes on to set(), which ignores it.
    auto* text = data && ref ? dynamic_cast<CV3ParaText*>(ref->Get().get()) : nullptr;
    if (!text) return set(data, ref, &CV3Fill::color, CV3Color(color));
    exported([&] {
        // This branch doesn't pass through change(), so it needs a step of its own.
        const V3ObjectStep step(*data, *ref);
        setTextColor(*text, color, step.place);
    });
}
int32_t ObjectsPart::GetFillKind(Ref ref) { return get(document.GetData(), ref, &CV3Fill::kind); }
int32_t ObjectsPart::GetFillParam1(Ref ref) { return get(document.GetData(), ref, &CV3Fill::centerX); }
int32_t ObjectsPart::GetFillParam2(Ref ref) { return get(document.GetData(), ref, &CV3Fill::centerY); }
int32_t ObjectsPart::GetFillParam3(Ref ref) { return get(document.GetData(), ref, &CV3Fill::angle); }
int32_t ObjectsPart::GetFillParam4(Ref ref) { return get(document.GetData(), ref, &CV3Fill::steps); }
int32_t ObjectsPart::GetFillColor(Ref ref) { return get(document.GetData(), ref, &CV3Fill::color); }
void ObjectsPart::AddFillStop(Ref ref, COLORREF color, int32_t position) {
    change<CV3Fill>(document.GetData(), ref, [&](CV3Fill& fill) {
        // Positions are percentages: 120 becomes 100 and then replaces a stop that is already at
        // 100.
        const int32_t at = std::clamp(position, 0, 100);
        std::erase_if(fill.stops, [&](const CV3ColorStop& stop) { return stop.position == at; });
        // Stops at this position were just erased, so keepBoth finds no other one to keep.
        insertStop(fill.stops, CV3Color(color), at, SamePosition::keepBoth);
    });
}
// Only the list of stops is emptied; the kind of the fill and its other fields stay.
void ObjectsPart::ClearFillStops(Ref ref) {
    change<CV3Fill>(document.GetData(), ref, [](CV3Fill& fill) { fill.stops.clear(); });
}

void ObjectsPart::SetShadowKind(Ref ref, int32_t kind) {
    set(document.GetData(), ref, &CV3Shadow::kind, CV3Shadow::OffsetKind(kind));
}
void ObjectsPart::SetShadowParam1(Ref ref, int32_t type) { set(document.GetData(), ref, &CV3Shadow::type, type); }
// Without a mapper the offset counts as already being in the document's own units, unlike the
// pen's width, which is then ignored.
void ObjectsPart::SetShadowParam2(Ref ref, const CV3Mapper* mapper, double offset) {
    set(document.GetData(), ref, &CV3Shadow::offsetX, mapper ? mapper->FromUnitsX(offset) : cut(offset));
}
void ObjectsPart::SetShadowParam3(Ref ref, const CV3Mapper* mapper, double offset) {
    set(document.GetData(), ref, &CV3Shadow::offsetY, mapper ? mapper->FromUnitsY(offset) : cut(offset));
}
void ObjectsPart::SetShadowParam4(Ref ref, int32_t strength) {
    set(document.GetData(), ref, &CV3Shadow::strength, strength);
}
void ObjectsPart::SetShadowColor(Ref ref, COLORREF color) {
    set(document.GetData(), ref, &CV3Shadow::color, CV3Color(color));
}
// For a missing object the getters of the shadow return 0, except that of the colour, which
// returns -1, since 0 is black.
int32_t ObjectsPart::GetShadowKind(Ref ref) { return get(document.GetData(), ref, &CV3Shadow::kind, 0); }
int32_t ObjectsPart::GetShadowParam1(Ref ref) { return get(document.GetData(), ref, &CV3Shadow::type, 0); }
double ObjectsPart::GetShadowParam2(Ref ref, const CV3Mapper* mapper) {
    const int32_t offset = get(document.GetData(), ref, &CV3Shadow::offsetX, 0);
    // The reverse of SetShadowParam2: without a mapper the stored number is returned unconverted.
    return mapper ? mapper->ToUnitsX(offset) : offset;
}
double ObjectsPart::GetShadowParam3(Ref ref, const CV3Mapper* mapper) {
    const int32_t offset = get(document.GetData(), ref, &CV3Shadow::offsetY, 0);
    return mapper ? mapper->ToUnitsY(offset) : offset;
}
int32_t ObjectsPart::GetShadowParam4(Ref ref) { return get(document.GetData(), ref, &CV3Shadow::strength, 0); }
int32_t ObjectsPart::GetShadowColor(Ref ref) { return get(document.GetData(), ref, &CV3Shadow::color); }
