/*
 * Stores, changes, draws and hit-tests letters set along a polyline. The path comes from the base
 * class, while text, placement, text style and letter look are kept here. Letter outlines are
 * derived from these and cached as shapes while the shape bounds are computed, so setters that
 * affect the outlines call Invalidate, and readers go through getShapes. Setters file the old
 * value for undo before they replace it, naming themselves as the way back.
 */
#include "v3_engine/texts/art_text.h"

#include <algorithm>
#include <cmath>

#include "v3_engine/base/archive.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/objects/group.h"

namespace {
const PersistentClass<CV3ArtText> texts("artistic text");

// The scale if the proportions change by less than a twentieth, else 1.
double growth(const RECT& from, const RECT& to) {
    const double width = double(from.right) - from.left, height = double(from.bottom) - from.top;
    const double newWidth = double(to.right) - to.left, newHeight = double(to.bottom) - to.top;
    // Compares the proportions, not the sizes. From 100 by 50 to 200 by 100 the quotient is 1 and
    // the result 2; to 200 by 50 it is 0.5 and the result 1. A rectangle without width or height
    // gives 0, infinity or no number, none of which passes the test below, so the result is 1.
    const double change = std::abs(width / height / (newWidth / newHeight));
    return std::abs(change - 1) < 0.05 ? std::abs(newWidth / width) : 1;
}
} // namespace

void CV3ArtText::Exchange(CV3Archive& archive, uint32_t version) {
    CV3Polyline::Exchange(archive, version);
    archive.Value(placement.fixedAngle);
    archive.Flag(placement.followsPath);
    archive.Flag(placement.hidesPath);
    // The style is looked up in the document's collection. Without a document there is none to
    // pass.
    style.Exchange(archive, GetDocument() ? GetDocument()->GetTextStyles() : nullptr);
    archive.Counted(text);
    uint8_t end = 0;
    archive.Value(end);
    archive.Record(letterLook.pen);
    archive.Record(letterLook.fill);
    archive.Record(letterLook.shadow);
    if (archive.IsLoading()) Invalidate();
}

// Pictures and text styles belong to a document, so the letters' fill and the style have to move
// to the collections of the new one.
void CV3ArtText::SetDocument(CV3DocData* to) {
    CV3Polyline::SetDocument(to);
    if (!to) return;
    letterLook.fill.MoveTo(to->GetPictures());
    CV3TextStyleMove(to->GetTextStyles())(style);
}

void CV3ArtText::SetText(std::string to, const CV3Place* undo) {
    FileUndo(undo, &CV3ArtText::SetText, text);
    text = std::move(to);
    Invalidate();
}

void CV3ArtText::WrapToPath(const CV3Place* undo) {
    const std::vector<POINT>& path = GetPath();
    const CV3TextStyle* look = GetTextStyle();
    if (!look || path.size() < 2) return;
    // Cuts the length to whole units, so a line is never allowed more than the path offers.
    std::string wrapped = CV3PathLetters(*look).Wrap(text, std::floor(PolylineLength(path.data(), int(path.size()))));
    // If no break was added, nothing changes and no undo record is filed.
    if (wrapped != text) SetText(std::move(wrapped), undo);
}

void CV3ArtText::SetPlacement(const Placement& to, const CV3Place* undo) {
    FileUndo(undo, &CV3ArtText::SetPlacement, placement);
    placement = to;
    Invalidate();
}

const CV3TextStyle* CV3ArtText::GetTextStyle() const {
    const CV3TextStyleEntry* entry = style.GetEntry();
    return entry ? entry->value.get() : nullptr;
}

// The text must be in a document, whose collection takes the style. If it can't be added, its
// handle is 0 and the old style stays.
void CV3ArtText::SetTextStyle(const CV3TextStyle& to, const CV3Place* undo) {
    const CV3TextStyleUse added = addTextStyle(GetDocument()->GetTextStyles(), to);
    if (added.GetHandle() != 0) setTextStyle(added, undo);
}
// Undo records hold the style's use rather than its values, so taking back needs no new entry in
// the collection.
void CV3ArtText::setTextStyle(const CV3TextStyleUse& to, const CV3Place* undo) {
    FileUndo(undo, &CV3ArtText::setTextStyle, style);
    style = to;
    Invalidate();
}

void CV3ArtText::SetLooks(const Looks& to, const CV3Place* undo) {
    // One record covers path and letters together. The setters below therefore get no undo place.
    // They must be those of the base class, since the overrides here call SetLooks and would
    // recurse without end.
    FileUndo(undo, &CV3ArtText::SetLooks, GetLooks());
    CV3Polyline::SetPen(to.pen, nullptr);
    CV3Polyline::SetFill(to.fill, nullptr);
    CV3Polyline::SetShadow(to.shadow, nullptr);
    letterLook = to.letters;
}
void CV3ArtText::SetLetterLook(const CV3LetterLook& look, const CV3Place* undo) {
    SetLooks({GetPen(), GetFill(), GetShadow(), look}, undo);
}
void CV3ArtText::SetPen(const CV3Pen& with, const CV3Place* undo) {
    // Letter looks are listed as fill, pen, shadow, unlike Looks, which starts with the pen.
    SetLooks({with, GetFill(), GetShadow(), {letterLook.fill, with, letterLook.shadow}}, undo);
}
void CV3ArtText::SetPenColor(const CV3Color* color, const CV3Place* undo) {
    // Path and letters can have different pens, so each keeps its own and only gets the new color.
    Looks looks = GetLooks();
    looks.pen = looks.pen.WithColor(color);
    looks.letters.pen = looks.letters.pen.WithColor(color);
    SetLooks(looks, undo);
}
void CV3ArtText::SetFill(const CV3Fill& with, const CV3Place* undo) {
    SetLooks({GetPen(), with, GetShadow(), {with, letterLook.pen, letterLook.shadow}}, undo);
}
void CV3ArtText::SetShadow(const CV3Shadow& with, const CV3Place* undo) {
    SetLooks({GetPen(), GetFill(), with, {letterLook.fill, letterLook.pen, with}}, undo);
}

void CV3ArtText::ReadGeometry(Geometry& geometry) const {
    CV3Polyline::ReadGeometry(geometry);
    // WriteGeometry finds this angle at the index ownDegrees, so it has to be added right after
    // those of the base class.
    geometry.degrees.push_back(letterLook.fill.angle);
}
void CV3ArtText::WriteGeometry(const Geometry& geometry) {
    CV3Polyline::WriteGeometry(geometry);
    letterLook.fill.angle = geometry.degrees[Geometry::ownDegrees];
}

void CV3ArtText::MapRect(const RECT& from, const RECT& to, const CV3Place* undo) {
    const double grown = growth(from, to);
    if (const CV3TextStyle* look = GetTextStyle(); look && grown != 1 && grown > 0) {
        // The style is shared through the collection, so a changed copy is added instead. From 100
        // by 100 to 150 by 150, a size of 12 becomes 18.
        CV3TextStyle changed = *look;
        changed.size = float(changed.size * grown);
        SetTextStyle(changed, undo);
    }
    CV3Polyline::MapRect(from, to, undo);
}

std::vector<std::vector<NodePath>> CV3ArtText::getOutlines() const {
    const CV3TextStyle* look = GetTextStyle();
    if (!look || text.empty()) return {};
    const CV3PathLetters letters(*look);
    // Without a fixed angle, the letters turn with the path.
    return letters.GetOutlines(letters.Place(text, GetPath(), placement.followsPath ? nullptr : &placement.fixedAngle));
}

CV3Bounds CV3ArtText::CalcShapeBounds() const {
    CV3Bounds bounds = CV3Polyline::CalcShapeBounds();
    // Fills the cache although the method is const. It can't use getShapes here, which would ask
    // for the very bounds being computed.
    shapes = letterShapes(text, getOutlines());
    for (const V3LetterShape& letter : shapes)
        bounds.AddRect(letter.box);
    return bounds;
}

const std::vector<V3LetterShape>& CV3ArtText::getShapes() const {
    // Called for its effect: if the bounds are outdated, computing them also renews the shapes.
    GetShapeBounds();
    return shapes;
}

CV3Bounds CV3ArtText::CalcBounds() const {
    CV3Bounds bounds = CV3Polyline::CalcBounds();
    // Letters have a pen and a shadow of their own, which can reach further than those of the
    // path.
    bounds.AddRect(WithLook(GetShapeBounds(), letterLook.pen, letterLook.shadow));
    return bounds;
}

// Returns the path, then the letters: each is a line, or several contours followed by a combined group of them.
std::vector<std::shared_ptr<CV3Object>> CV3ArtText::ConvertToCurves() const {
    std::vector<std::shared_ptr<CV3Object>> made = CV3Polyline::Create({GetNodes(), IsClosedShape()}, *this);
    // A hidden path is still returned, but without pen, fill or transparency.
    if (!made.empty() && placement.hidesPath) {
        made[0]->SetPen({}, nullptr);
        made[0]->SetFill({}, nullptr);
        made[0]->SetTransparency(nullptr, nullptr);
    }
    // Carries the look that all letters share. The user data is cleared, so it isn't repeated in
    // every letter.
    CV3Object look;
    look.TakeLook(*this);
    look.userData.clear();
    look.SetPen(letterLook.pen, nullptr);
    look.SetFill(letterLook.fill, nullptr);
    look.SetShadow(letterLook.shadow, nullptr);
    for (const auto& letter : getOutlines()) {
        std::vector<std::shared_ptr<CV3Object>> contours;
        for (const NodePath& contour : letter)
            std::ranges::move(CV3Polyline::Create(contour, look), std::back_inserter(contours));
        // The contours are copied before they are moved into the group, so list and group share
        // the same objects. An "O" with two contours adds three entries: both contours, then their
        // group.
        made.insert(made.end(), contours.begin(), contours.end());
        if (contours.size() < 2) continue;
        const auto group = std::make_shared<CV3CombinedGroup>();
        group->TakeLook(look);
        group->SetComingMembers(std::move(contours));
        made.push_back(group);
    }
    return made;
}

void CV3ArtText::AddLinesTo(Lines& lines) const {
    CV3Polyline::AddLinesTo(lines);
    for (const V3LetterShape& letter : getShapes())
        lines.insert(lines.end(), letter.contours.begin(), letter.contours.end());
}

bool CV3ArtText::Draw(CV3Painter& painter) const {
    // Without text, not even a visible path is drawn.
    if (text.empty()) return true;
    const std::span<const POINT> path = GetPath();
    if (!placement.hidesPath && !path.empty())
        painter.DrawWithShadow(GetShadow(), GetShapeBounds(), GetFill(), GetPen(),
                               [&](const CV3Fill& fill, const CV3Pen& pen, POINT offset) {
                                   painter.DrawShape({&path, 1}, fill, pen, offset);
                               });
    painter.DrawWithShadow(letterLook.shadow, GetShapeBounds(), letterLook.fill, letterLook.pen,
                           [&](const CV3Fill& fill, const CV3Pen& pen, POINT offset) {
                               drawLetters(painter, getShapes(), fill, pen, offset);
                           });
    return true;
}

V3Hit CV3ArtText::HitTest(const V3Pointer& pointer) const {
    // A visible path comes before the letters, even where they cover it.
    if (!placement.hidesPath && CV3Polyline::HitTest(pointer) != V3Hit::nothing) return V3Hit::textPath;
    if (!isAround(GetOwnBounds(), pointer)) return V3Hit::nothing;
    constexpr int small = 20; // pixels; for smaller letters the whole box counts, since their strokes are hard to hit
    for (const V3LetterShape& letter : getShapes()) {
        if (!isAround(letter.box, pointer)) continue;
        // If a pixel is 10 units, this applies to letters less than 200 units high.
        if (letter.box.Height() < small * pointer.pixel) return V3Hit::inside;
        bool isInside = false;
        for (const std::vector<POINT>& contour : letter.contours) {
            if (isOnLine(contour, letterLook.pen, pointer)) return V3Hit::letterOutline;
            // Each contour around the point flips the result, so the hole of an "O", which lies
            // within two contours, counts as outside.
            isInside ^= isPointInPath(contour, pointer.point);
        }
        if (!isInside) continue;
        if (letterLook.fill.kind != CV3Fill::none) return V3Hit::inside;
        // Otherwise the search goes on, as another letter may overlap this one.
        if (pointer.findsEmpty) return V3Hit::emptyInside;
    }
    return V3Hit::nothing;
}
