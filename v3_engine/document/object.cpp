/*
 * Keeps the look of a drawn object, stores it, and derives bounds and path from it. These are
 * calculated on demand and cached; Invalidate() marks them as outdated, here and in all groups
 * around the object. The setters file an undo record with the old value if they get a place.
 * Undoing calls the same setter with that place again, which in turn files the record for the way
 * back.
 */
#include "v3_engine/document/object.h"

#include <mutex>

#include "platform/base/numbers.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/document/document_data.h"

namespace {
const PersistentClass<CV3Object> objects("object");

// A little less than a hundredth: stored drawings were measured with this factor. 10 percent of 1000 are 99.
constexpr float hundredth = 0.01f;
// The float keeps its error when widened: 10 * 1000 * 0.0099999998 is just below 100, and cut()
// drops the fraction. With a double 0.01 it would be 100, and bounds would differ from stored
// ones.
int32_t percentOf(int32_t percent, int32_t whole) { return cut(double(percent) * whole * double(hundredth)); }

// How far an arrow can extend beyond the line.
int32_t arrowMargin(int32_t width) { return cut(5.0 * width + 3175); }
} // namespace

void CV3Object::Exchange(CV3Archive& archive, uint32_t version) {
    // Comes before the records, so that the fill already belongs to the document's pictures when
    // it is read.
    if (archive.IsLoading()) SetDocument(archive.context.document);
    archive.Record(pen);
    archive.Record(fill);
    archive.Record(shadow);
    if (version >= 2) {
        // The flag tells whether a record follows. On loading, an empty fill is created for it to
        // be read into.
        bool isTransparent = transparency != nullptr;
        archive.Flag(isTransparent);
        if (archive.IsLoading()) transparency = isTransparent ? std::make_unique<CV3Fill>() : nullptr;
        if (transparency) archive.Record(*transparency);
        uint32_t size = uint32_t(userData.size());
        archive.Value(size);
        if (size > 0) archive.Counted(userData);
        // When saving, the sizes agree anyway. When loading, this catches data that came out
        // shorter or longer than announced.
        if (userData.size() != size) archive.Fail(ArchiveCode::damaged);
    }
    if (version >= 3) archive.Value(angle);
    if (archive.IsLoading()) {
        // Written as a negation so that a NaN, for which both comparisons are false, would become
        // 0 too. 360 itself is kept.
        if (!(angle >= 0 && angle <= 360)) angle = 0; // from a damaged file
        Invalidate();
    }
    archive.Step();
}

void CV3Object::SetDocument(CV3DocData* to) {
    document = to;
    if (!to) return;
    fill.MoveTo(to->GetPictures());
    if (transparency) transparency->MoveTo(to->GetPictures());
}

// Calls `make` only if the cache is outdated. The mutex is static in a template and each getter
// passes its own lambda type, so each getter has one mutex, shared by all objects. The result is a
// reference into the cache: its content changes when the value is next rebuilt, so callers that
// need the old one must copy it.
template <typename Value, typename Make>
const Value& CV3Object::cached(Cached<Value>& cache, const Make& make) const {
    static std::recursive_mutex making; // recursive, since groups ask for the bounds of their members
    if (cache.isValid) return cache.value;
    const std::lock_guard lock(making);
    // Another thread may have filled the cache while this one waited for the lock.
    if (!cache.isValid) {
        cache.value = make();
        cache.isValid = true;
    }
    return cache.value;
}

const CV3Bounds& CV3Object::GetShapeBounds() const {
    return cached(shapeBounds, [this] { return CalcShapeBounds(); });
}
const CV3Bounds& CV3Object::GetBounds() const {
    // A blended member is reported with the bounds of its whole blend; its own are available from
    // GetOwnBounds().
    const auto blend = membership == Membership::blended ? GetOwner() : nullptr;
    return blend ? (*blend)->GetBounds() : GetOwnBounds();
}
const CV3Bounds& CV3Object::GetOwnBounds() const {
    return cached(bounds, [this] { return CalcBounds(); });
}
const std::vector<POINT>& CV3Object::GetPath() const {
    return cached(path, [this] { return BuildPath(); });
}

void CV3Object::Invalidate() {
    shapeBounds.isValid = bounds.isValid = path.isValid = false;
    // Goes on up through nested groups, since their bounds depend on those of their members.
    if (const auto group = GetOwner()) (*group)->Invalidate();
}

CV3Bounds CV3Object::WithLook(CV3Bounds grown, const CV3Pen& pen, const CV3Shadow& shadow) const {
    if (!grown.valid) return grown;
    if (shadow.type != CV3Shadow::off) {
        const bool isPercent = shadow.kind == CV3Shadow::percent, isUnits = shadow.kind == CV3Shadow::units;
        // Percentages refer to the bare shape, not to the box that is being grown: 10 percent of a
        // width of 2000 give 199. A shadow of any other kind adds nothing.
        const LONG width = GetShapeBounds().Width(), height = GetShapeBounds().Height();
        grown.GrowTowards(isPercent ? percentOf(shadow.offsetX, width)
                          : isUnits ? shadow.offsetX
                                    : 0,
                          isPercent ? percentOf(shadow.offsetY, height)
                          : isUnits ? shadow.offsetY
                                    : 0);
    }
    const bool hasArrows = HasLineEnds() && (pen.startArrow != 0 || pen.endArrow != 0);
    // Applied after the shadow, so that the margin surrounds both. With arrows, a width of 100
    // gives 3675 instead of 100.
    if (pen.style != CV3Pen::noOutline) grown.Inflate(hasArrows ? arrowMargin(pen.width) : pen.width);
    return grown;
}

void CV3Object::FileUndo(const CV3Place* undo, const std::function<WayBack()>& make) const {
    // `make` is called only after this check, so no old value is copied when nothing is recorded.
    if (!undo || !document || !document->IsRecordingUndo()) return;
    // The record captures the place, not `this`, and so works on the object found there at the
    // time of undoing.
    document->AddUndoRecord({*undo, [back = make(), place = *undo] { back(*place.object->object, place); }});
}

void CV3Object::CountByKind(CV3KindCensus& census) const {
    using Census = CV3KindCensus;
    static constexpr std::pair<uint16_t, int32_t Census::*> counters[] = {
        {8, &Census::rectangle},      {9, &Census::bitmap},        {14, &Census::line},          {16, &Census::ellipse},
        {17, &Census::star},          {18, &Census::polygon},      {19, &Census::paragraphText}, {20, &Census::table},
        {21, &Census::embedded},      {27, &Census::artisticText}, {29, &Census::metafile},      {30, &Census::group},
        {31, &Census::combinedGroup}, {32, &Census::blend},
    };
    // Types without an entry in the table aren't counted.
    for (const auto& [type, counter] : counters)
        if (type == GetTypeCode()) ++(census.*counter);
}

void CV3Object::MarkColorsDeleted() {
    pen.color.ConvertToModel(CV3Color::paletteColor);
    fill.color.ConvertToModel(CV3Color::paletteColor);
    for (CV3ColorStop& stop : fill.stops)
        stop.color.ConvertToModel(CV3Color::paletteColor);
}

void CV3Object::TakeLook(const CV3Object& from) {
    pen = from.pen;
    fill = from.fill;
    shadow = from.shadow;
    // Needs a copy of its own, since each object owns its transparency.
    transparency = from.transparency ? std::make_unique<CV3Fill>(*from.transparency) : nullptr;
    angle = from.angle;
    userData = from.userData;
    // Comes after the copies, so that the new fills are moved to that document's pictures as well.
    SetDocument(from.document);
    Invalidate();
}

// Undo calls the function of the base class, since overrides also change the look of letters.
void CV3Object::SetPen(const CV3Pen& with, const CV3Place* undo) {
    // FileUndo() runs this at once, so it must be called before the pen changes. The inner
    // function gets its object as a parameter and keeps only the old pen.
    FileUndo(undo, [this]() -> WayBack {
        return [old = pen](CV3Object& o, const CV3Place& place) { o.CV3Object::SetPen(old, &place); };
    });
    pen = with;
    Invalidate();
}

// Doesn't name the class, unlike undo, so that an override can change the letters too.
void CV3Object::SetPenColor(const CV3Color* color, const CV3Place* undo) { SetPen(pen.WithColor(color), undo); }

void CV3Object::SetFill(const CV3Fill& with, const CV3Place* undo) {
    // The new fill must be in place before the blend is told. The old one is kept for the record,
    // which is filed only afterwards.
    const CV3Fill old = std::exchange(fill, with);
    if (const auto blend = membership == Membership::blended ? GetOwner() : nullptr) (*blend)->OnMemberFilled();
    FileUndo(undo, [&]() -> WayBack { // undone before the blend's record; SetFill() then updates the blend again
        return [old](CV3Object& o, const CV3Place& place) { o.CV3Object::SetFill(old, &place); };
    });
}

void CV3Object::SetShadow(const CV3Shadow& with, const CV3Place* undo) {
    FileUndo(undo, [this]() -> WayBack {
        return [old = shadow](CV3Object& o, const CV3Place& place) { o.CV3Object::SetShadow(old, &place); };
    });
    shadow = with;
    Invalidate();
}

void CV3Object::SetTransparency(const CV3Fill* with, const CV3Place* undo) {
    FileUndo(undo, [this]() -> WayBack {
        // Having had no transparency is a state of its own and is restored by passing null.
        // Otherwise the record keeps a copy, as the present fill is freed below.
        if (!transparency) return [](CV3Object& o, const CV3Place& place) { o.SetTransparency(nullptr, &place); };
        return [old = *transparency](CV3Object& o, const CV3Place& place) { o.SetTransparency(&old, &place); };
    });
    // The copy is finished before the old fill is freed, so `with` may point to the present
    // transparency.
    transparency = with ? std::make_unique<CV3Fill>(*with) : nullptr;
}
