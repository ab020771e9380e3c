// Text objects, in a frame or along a path. For painting, hit tests and bounds they use the outlines of their letters.
#include <algorithm>
#include <cmath>

#include "common/drawing/draw_device.h"
#include "common/drawing/mapper.h"
#include "drawing/document/document_settings.h"
#include "drawing/document/object_data.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/path.h"
#include "drawing/geometry/reach.h"
#include "drawing/objects/composed_shape.h"
#include "drawing/objects/outline_pack.h"
#include "drawing/objects/styles.h"
#include "drawing/objects/text_layout.h"
#include "drawing/objects/text_placement.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/draw_context.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"

namespace {
constexpr uint32_t rolesOfTexts[] = {textRole, transparencyRole, shadowRole};
const ShapeClass textClass = {CLSID_VnxTextObject, classIds::object(0x1BE7FFE1), ObjectKind::text,
                              recordParagraphText, recordArtisticText,           rolesOfTexts};

// The result is at least 1, so that a side without length still gives a size that one can divide
// by and that fitFrame() accepts.
int32_t sizeOf(double length) { return std::max(cutHalf(length), 1); }
// Fill and pen aren't styles of the object itself. They belong to the fonts within the text, so
// GetStyle() and SetStyle() have to treat them apart from the other roles.
bool isOfLetters(uint32_t role) { return role == fillRole || role == penRole; }

// The text itself is a style, found by its id in the list of the document. Placement is held in
// `frame`, `flags`, `own` and `path`; the outlines of letters are derived from all of these on
// demand and kept in `made` until forgetMade().
class CTextObject final : public CComposedShape {
public:
    CTextObject()
        : CComposedShape(textClass) {}

    int32_t GetStyle(uint32_t role) override {
        // The index is role - 1, so outlineStyles() must give fill and pen first, in the order of
        // their roles. If the letters differ, the answer is that of the first run.
        return isOfLetters(role) ? outlineStyles()[role - 1] : CShape::GetStyle(role);
    }
    HRESULT SetStyle(uint32_t role, int32_t id) override {
        if (!isOfLetters(role)) return CShape::SetStyle(role, id);
        // changeLook() ends in SetStyle() again, but with textRole, which takes the branch above
        // and so doesn't come back here.
        return write(0, ObjectChange::News::told, [&] { return changeLook(role, id); });
    }

private:
    bool isInFrame() const { return TextPlace::breaksLines(flags); }
    void forgetMade() override { made.forget(); }

    // ---- the text ---------------------------------------------------------------------------------------------------

    StyledText text() const { return readText(styles.get(), ids[textRole - 1]); }
    HRESULT setText(const StyledText& changed) {
        // `added` holds the new style until SetStyle() has returned; before that the object
        // doesn't refer to it. If the text can't be stored, the object keeps its old one.
        const AddedStyle added(styles.get(), makeText(changed));
        return FAILED(added.error()) ? added.error() : SetStyle(textRole, added.id());
    }

    // Handles records with a new text, which gets the current styles, or with a new path.
    HRESULT change(const tagVNXTRANSPORTHEADER& record) override {
        // Two codes are accepted: a curve becomes the path, a page text replaces the characters.
        // Other codes change nothing.
        const uint32_t code = record.type & recordCodeMask;
        if (code == recordCurve) return follow(record);
        if (code != recordPageTexts) return E_INVALIDARG;
        std::u16string characters;
        char16_t next = 0;
        // Reads 16-bit units behind the header up to a zero or the end of the record, whichever
        // comes first. A record without characters gives an empty text.
        for (uint64_t at = sizeof record; readRecord(record, at, next) && next != 0; at += sizeof next)
            characters += next;
        // The units are collected before they are converted, since a character may consist of two
        // of them.
        return setText(replaceText(text(), fromUtf16(characters)));
    }

    HRESULT changeLook(uint32_t role, int32_t id) {
        if (!styles) return E_UNEXPECTED;
        // noStyle is valid and removes the fill or the pen. Another id must exist in the list,
        // else the text would refer to nothing.
        if (id != IVnxStyleList::noStyle && !styleOf(styles.get(), id)) return E_INVALIDARG;
        StyledText changed = text();
        // `uses` must live until setText() is done: it holds the new fonts while no stored text
        // refers to them yet.
        const auto uses =
            changeFonts(styles.get(), changed, [&](TextLook& look) { (role == fillRole ? look.fill : look.pen) = id; });
        return setText(changed);
    }

    void publish(const ObjectCells& cells) const override {
        // Publishes the look of the first run and of the first paragraph for the whole object.
        // This relies on readText() giving at least one paragraph with one run.
        const StyledText own = text();
        publishLook(cells, lookOf(styles.get(), own[0].runs[0], own[0]), lookOf(styles.get(), own[0]));
    }

    // ---- position ---------------------------------------------------------------------------------------------------

    tagTEXTPLACEMENT placement() const { return {flags, path.get(), frame[0], frame[1], frame[3], own.cx, own.cy}; }
    uint32_t bodySize() const override { return path ? uint32_t(sizeof(TextBody)) + path->size : 0; }
    void writeBody(RecordWriter& record) const override {
        // `own` has two numbers, so this fills the width and the height behind it, too.
        record.put(offsetof(ObjectRecordHead, width), own);
        record.put(bodyStart, TextBody{flags});
        record.putBytes(bodyStart + sizeof(TextBody), path.get(), path->size);
    }
    HRESULT readBody(const tagVNXTRANSPORTHEADER& record, uint32_t end) override {
        tagTEXTPLACEMENT read;
        // Both checks come before the first assignment, so a damaged record leaves the object as
        // it was. The path in `read` points into the record, therefore a copy is taken with
        // readPack().
        if (FAILED(textPreparePlacement(&read, &record))) return E_INVALIDARG;
        Pack readPath = readPack(record, bodyStart + sizeof(TextBody), end);
        if (!readPath) return E_INVALIDARG;
        path = std::move(readPath);
        flags = read.flags;
        own = {read.width, read.height};
        return S_OK;
    }

    // The path of a text in a frame is the first side of the frame. If the path in a record has another position or
    // length, the frame is changed accordingly.
    void fitFrame() override {
        if (!isInFrame()) return;
        // Without a usable size one own unit is one document unit: a frame of 30000 by 9000 gets
        // the size {30000, 9000}.
        if (own.cx < 1 || own.cy < 1)
            own = {sizeOf(distance(frame[0], frame[1])), sizeOf(distance(frame[0], frame[3]))};
        PackedOutline side(path.get());
        const bool isStraight = side.get()->count == 1 && side.get()->lines[0].count == 2;
        // `ends` points into the path, and `whole` is where the side ends if path and frame agree.
        // A bent path leaves the frame alone.
        const POINT *ends = isStraight ? side.get()->lines[0].points : nullptr, whole = {own.cx, 0};
        // Equal, apart from rounding.
        if (!ends || (distance(ends[0], {}) <= 1 && distance(ends[1], whole) <= 1)) return;
        tagTRANSFORMMATRIX2D toDocument;
        const tagTEXTPLACEMENT old = placement();
        // The matrix must come from the old frame, because the ends of the path are given in its
        // units.
        textPrepareFrameMatrix(&old, &toDocument);
        POINT corners[2] = {ends[0], ends[1]};
        mtTransformPointInplace(corners, 2, &toDocument);
        // The height and its direction stay. With corners at 0 and 20000, a height of 40000 and a
        // path up to 60000, the new corners are (0, 0), (60000, 0), (60000, 40000) and (0, 40000).
        const POINT down = {cut(double(frame[3].x) - frame[0].x), cut(double(frame[3].y) - frame[0].y)};
        frame = {{corners[0], corners[1], moved(corners[1], down), moved(corners[0], down)}};
        for (POINT& corner : frame)
            corner = withinReach(corner);
        // Has to precede setSide(), which replaces the path that `ends` points into and takes its
        // length from own.cx.
        own.cx = sizeOf(distance(ends[0], ends[1]));
        setSide();
    }
    void setSide() {
        Path side;
        side.add({0, 0}, nodeLine);
        side.add({own.cx, 0}, nodeEnd);
        path.reset(mpplMegaPackAllocFromMPPL(toOutline(side).get()));
    }

    // Uses a curve on the page as the path.
    HRESULT follow(const tagVNXTRANSPORTHEADER& record) {
        Pack curve = readPack(record, bodyStart, record.references ? record.referenceIds : record.size);
        tagTRANSFORMMATRIX2D toFrame;
        const tagTEXTPLACEMENT old = placement();
        // The curve is in document units and the path in own units, so a frame whose matrix has no
        // inverse can't take it. Nothing has been changed up to here.
        if (!curve || !path || textPrepareInvFrameMatrix(&old, &toFrame) != S_OK) return E_INVALIDARG;
        PackedOutline outline(curve.get());
        mtTransformMegalineInplace(outline, &toFrame);
        const bool isStraight = outline.get()->count == 1 && outline.get()->lines[0].count == 2;
        path = std::move(curve);
        // A bend ends the breaking of lines, and fitFrame() then does nothing. A straight curve
        // keeps the flags: a text in a frame stays there, and fitFrame() moves the frame to the
        // curve.
        if (!isStraight) flags = (flags & ~TextPlace::inFrame) | TextPlace::onPath;
        fitFrame();
        return S_OK;
    }
    void getCurve(Outline& curve) const override {
        if (!path) return;
        tagTRANSFORMMATRIX2D toDocument;
        const tagTEXTPLACEMENT now = placement();
        textPrepareFrameMatrix(&now, &toDocument);
        // A copy is transformed, since `path` must stay in own units.
        curve.made.reset(CopyMegaPPLine(PackedOutline(path.get()).get()));
        mtTransformMegalineInplace(curve.made.get(), &toDocument);
    }

    // In a frame lines are broken again, and the size of letters doesn't change. Along a path letters are scaled.
    void mapFrame(const Frame& to) override {
        if (isInFrame() || !path) {
            const double width = distance(frame[0], frame[1]), height = distance(frame[0], frame[3]);
            // Own size grows with the frame, so their ratio and thus the size of letters stay:
            // from 30000 to 60000 the width in own units doubles, too. The first frame has no path
            // yet and takes document units. Must be done before `frame` is replaced.
            own = {sizeOf(distance(to[0], to[1]) * (path && width > 0 ? own.cx / width : 1)),
                   sizeOf(distance(to[0], to[3]) * (path && height > 0 ? own.cy / height : 1))};
            setSide();
        }
        frame = to;
    }

    // ---- letters ----------------------------------------------------------------------------------------------------

    std::shared_ptr<const TextLayout> layout() const {
        return made.get([&] {
            // `outline` has to outlive the call of ::setText(), as `place` points into it. The
            // colons are needed because the method of the same name hides the function.
            PackedOutline outline(path.get());
            const tagTEXTPLACEMENT now = placement();
            TextPlace place = {flags, double(own.cx), double(own.cy), outline.get(), {}};
            textPrepareFrameMatrix(&now, &place.toDocument);
            return std::make_shared<const TextLayout>(::setText(styles.get(), text(), place));
        });
    }
    Pieces pieces() const override {
        const auto set = layout();
        // The pieces belong to the layout. The shared pointer goes with them, so they stay valid
        // even if forgetMade() is called meanwhile.
        return {set, &set->pieces};
    }
    // In texts of the previous version all lines are printed. On the screen they are clipped to the frame, and a red
    // line shows that there are more.
    HRESULT paint(IVnxDrawContext& context, const POINT* offset) const override {
        DrawDevice device;
        context.GetDeviceType(&device);
        const bool isCut = flags & TextPlace::cutOnScreen && device.outputKind() == DrawDevice::onScreen;
        if (!isCut || layout()->fits) return CComposedShape::paint(context, offset);
        HDC dc = nullptr;
        Holder<IVnxMapper> mapper;
        context.GetDC(&dc);
        context.GetMapper(mapper.out());
        POINT corners[4], box[2];
        mapper->TransformPoints(frame.data(), corners, 4);
        // The clip is a rectangle parallel to the axes, so a turned frame is clipped to the box
        // around it.
        GetPointsBounds(corners, 4, box);
        {
            const KeptClip whole(dc);
            // Right and bottom edges of a clip are exclusive; without + 1 the last column and row
            // of the frame would be lost.
            IntersectClipRect(dc, box[0].x, box[0].y, box[1].x + 1, box[1].y + 1);
            const HRESULT result = CComposedShape::paint(context, offset);
            if (FAILED(result)) return result;
        }
        // Drawn behind the block, where the old clip is back, so that the line on the lower edge
        // isn't cut.
        Path bottom;
        bottom.add(frame[3], nodeLine);
        bottom.add(frame[2], nodeEnd);
        tagVNXPENSTYLEDATA red;
        red.color.color = RGB(255, 0, 0);
        const tagPenStylePack pen = {&red};
        return context.DrawOutline(toOutline(bottom).get(), nullptr, &pen, offset);
    }
    void getArea(Outline& area) const override {
        const auto& corners = layout()->area;
        // These corners also surround letters beyond the frame, unlike `frame`.
        setArea(area, {corners[0], corners[1], corners[2], corners[3]});
    }
    std::array<int32_t, 4> outlineStyles() const override {
        const StyledText own = text();
        const TextLook look = lookOf(styles.get(), own[0].runs[0], own[0]);
        return {look.fill, look.pen, ids[shadowRole - 1], ids[transparencyRole - 1]};
    }

    uint32_t flags = TextPlace::inFrame;
    SIZE own;  // size of the frame in the text's own units
    Pack path; // in the same units; null before a record or a frame is set

    // Mutable, since layout() fills it from const methods such as paint() and getArea().
    mutable Made<TextLayout> made;
};

const LibraryClasses classes{{CLSID_VnxTextObject, makeComponent<CTextObject>}};
} // namespace
