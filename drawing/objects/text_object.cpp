// Texts on a page, in a frame or along a path. They are painted, hit and measured as the outlines of their letters.
#include <algorithm>
#include <cmath>

#include "drawing/document/object_data.h"
#include "drawing/geometry/measure.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/composed_shape.h"
#include "drawing/objects/outline_pack.h"
#include "drawing/objects/styles.h"
#include "drawing/objects/text_layout.h"
#include "drawing/objects/text_placement.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"

namespace {
constexpr uint32_t rolesOfTexts[] = {textRole, transparencyRole, shadowRole};
const ShapeClass textClass = {CLSID_VnxTextObject, classIds::object(0x1BE7FFE1), ObjectKind::text,
                              recordParagraphText, recordArtisticText,           rolesOfTexts};

double distance(POINT a, POINT b) { return std::hypot(double(b.x) - a.x, double(b.y) - a.y); }
bool isOfLetters(uint32_t role) { return role == fillRole || role == penRole; }

class CTextObject final : public CComposedShape {
public:
    CTextObject()
        : CComposedShape(textClass) {}

    int32_t GetStyle(uint32_t role) override {
        return isOfLetters(role) ? outlineStyles()[role - 1] : CShape::GetStyle(role);
    }
    HRESULT SetStyle(uint32_t role, int32_t id) override {
        if (isOfLetters(role)) return changeLook(role, id);
        const HRESULT result = CShape::SetStyle(role, id);
        made.forget();
        return result;
    }

private:
    bool isInFrame() const { return flags & TextPlace::inFrame; }

    // ---- the text ---------------------------------------------------------------------------------------------------

    StyledText text() const { return readText(styles.get(), ids[textRole - 1]); }
    HRESULT setText(const StyledText& changed) {
        const AddedStyle added(styles.get(), makeText(changed));
        return FAILED(added.error()) ? added.error() : SetStyle(textRole, added.id());
    }

    // A new text for the object, which keeps its looks.
    HRESULT change(const tagVNXTRANSPORTHEADER& record) override {
        if ((record.type & recordCodeMask) != recordPageTexts) return E_INVALIDARG;
        std::u16string characters;
        char16_t next = 0;
        for (uint64_t at = sizeof record; readRecord(record, at, next) && next != 0; at += sizeof next)
            characters += next;
        return setText(replaceText(text(), fromUtf16(characters)));
    }

    HRESULT changeLook(uint32_t role, int32_t id) {
        if (!styles) return E_UNEXPECTED;
        if (id != IVnxStyleList::noStyle && !styleOf(styles.get(), id)) return E_INVALIDARG;
        StyledText changed = text();
        std::vector<AddedStyle> fonts;
        for (TextParagraph& paragraph : changed)
            for (TextRun& run : paragraph.runs) {
                TextLook look = lookOf(styles.get(), run, paragraph);
                (role == fillRole ? look.fill : look.pen) = id;
                fonts.emplace_back(styles.get(), makeFont(look));
                run.font = fonts.back().id();
            }
        return setText(changed);
    }

    // ---- its place --------------------------------------------------------------------------------------------------

    uint32_t bodySize() const override { return path ? uint32_t(sizeof(TextBody)) + path->size : 0; }
    void writeBody(RecordWriter& record) const override {
        record.put(offsetof(ObjectRecordHead, width), own);
        record.put(bodyStart, TextBody{flags});
        record.putBytes(bodyStart + sizeof(TextBody), path.get(), path->size);
    }
    HRESULT readBody(const tagVNXTRANSPORTHEADER& record, uint32_t end) override {
        tagTEXTPLACEMENT read;
        if (FAILED(textPreparePlacement(&read, &record))) return E_INVALIDARG;
        Pack readPath = readPack(record, bodyStart + sizeof(TextBody), end);
        if (!readPath) return E_INVALIDARG;
        path = std::move(readPath);
        flags = read.flags;
        own = {read.width, read.height};
        if (isInFrame()) measureFrame(read);
        made.forget();
        return S_OK;
    }

    // The path is the frame's first side: its length tells the scale, whatever the frame became later.
    void measureFrame(const tagTEXTPLACEMENT& read) {
        const double side = distance(read.origin, read.along);
        const int length = mpplLength(PackedOutline(path.get()));
        own.cx = length > 0 ? length : std::max(cutHalf(side), 1);
        const double scale = side > 0 ? own.cx / side : 1;
        own.cy = std::max(cutHalf(distance(read.origin, read.down) * scale), 1);
    }

    // Lines break anew in another frame; letters along a path grow with it.
    void mapFrame(const Frame& to) override {
        if (isInFrame() || !path) {
            const double old = distance(frame[0], frame[1]);
            const double scale = path && old > 0 ? own.cx / old : 1;
            own = {std::max(cutHalf(distance(to[0], to[1]) * scale), 1),
                   std::max(cutHalf(distance(to[0], to[3]) * scale), 1)};
            Path side;
            side.add({0, 0}, nodeLine);
            side.add({own.cx, 0}, nodeEnd);
            path.reset(mpplMegaPackAllocFromMPPL(toOutline(side).get()));
        }
        frame = to;
        made.forget();
    }
    void transformBody(const tagTRANSFORMMATRIX2D&) override { made.forget(); }

    // ---- its letters ------------------------------------------------------------------------------------------------

    std::shared_ptr<const TextLayout> layout() const {
        return made.get([&] {
            PackedOutline outline(path.get());
            const tagTEXTPLACEMENT placement = {flags, path.get(), frame[0], frame[1], frame[3], own.cx, own.cy};
            TextPlace place = {flags, double(own.cx), double(own.cy), outline.get(), {}};
            textPrepareFrameMatrix(&placement, &place.toDocument);
            return std::make_shared<const TextLayout>(::setText(styles.get(), text(), place));
        });
    }
    Pieces pieces() const override {
        const auto set = layout();
        return {set, &set->pieces};
    }
    void getArea(Outline& area) const override {
        const auto& corners = layout()->area;
        setArea(area, {corners[0], corners[1], corners[2], corners[3]});
    }
    std::array<int32_t, 4> outlineStyles() const override {
        const StyledText own = text();
        const TextLook look = lookOf(styles.get(), own[0].runs[0], own[0]);
        return {look.fill, look.pen, ids[shadowRole - 1], ids[transparencyRole - 1]};
    }

    uint32_t flags = TextPlace::inFrame;
    SIZE own;  // of the frame in the text's own units
    Pack path; // in these units; null until it is loaded or has a frame

    mutable Made<TextLayout> made;
};

const LibraryClasses classes{{CLSID_VnxTextObject, makeComponent<CTextObject>}};
} // namespace
