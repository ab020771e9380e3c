// Converts texts to those of the drawing library.
#include <numbers>

#include "common/drawing/files.h"
#include "drawing/geometry/measure.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/style_transport.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/text_layout.h"
#include "drawing/objects/text_placement.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "v3_engine/conversion/sent_line.h"
#include "v3_engine/texts/art_text.h"
#include "v3_engine/texts/para_text.h"

namespace {
// Turns texts along a path and texts in frames into records of the drawing library. Both
// conversions send the styles first, because the object record refers to them by the ids that
// V3Conversion returns, and then let makeTextRecord() join head, body and packed path. For a text
// along a path, the path is extended, a frame is built at its start, and putPathIntoFrame()
// converts the path inside the finished record. For a frame, the path is simply its upper edge,
// already in frame units.
int32_t sideBetween(POINT a, POINT b) { return cut(distance(a, b)); }

// The path is in document units at first. putPathIntoFrame() converts it to the units of the frame when the record is
// complete.
RecordBlock makeTextRecord(uint32_t code, const ObjectFrame& frame, TextBody body, const tagMEGAPPLINE& path,
                           StyleReferences styles) {
    // The packed size is needed before the record is made, since the record is allocated for the
    // body and the path together.
    const auto packed = uint32_t(mpplMegaPackCalcSizeFromMPPL(&path));
    RecordBlock record = makeObjectRecord(code, frame, uint32_t(sizeof body) + packed, styles);
    auto* head = static_cast<ObjectRecordHead*>(record.data());
    // Lengths are measured between corners, so they hold for rotated frames too: corners (0, 0)
    // and (300, 400) give 500.
    head->width = sideBetween(frame[0], frame[1]);
    head->height = sideBetween(frame[0], frame[3]);
    char* place = static_cast<char*>(bodyOf(*record.header()));
    std::memcpy(place, &body, sizeof body);
    mpplMegaPackInitFromMPPL(reinterpret_cast<mpplMegaPack*>(place + sizeof body), &path, 1);
    return record;
}

// Returns the path, made long enough for the longest line. Justified texts keep theirs, since they fill it.
OutlineHolder fitted(const tagMEGAPPLINE& path, int longest, uint32_t alignment) {
    // A path is never shortened. If 2000 units are missing, a centered text gets 1000 at each end,
    // a right-aligned one all 2000 at the start.
    const int missing = std::max(longest - mpplLength(&path), 0);
    const bool isCentered = alignment == CV3TextStyle::centered;
    const int atStart = isCentered ? missing / 2 : alignment == CV3TextStyle::right ? missing : 0;
    const int atEnd = isCentered ? missing / 2 : alignment == CV3TextStyle::left ? missing : 0;
    return OutlineHolder(mpplExtend(&path, -1, atStart, atEnd));
}

POINT turned(double down, int32_t degrees) {
    const double angle = degrees * std::numbers::pi / 180;
    // 0 degrees gives (0, down). 90 degrees gives (down, 0), which is counterclockwise, as y grows
    // downwards.
    return {cut(down * std::sin(angle)), cut(down * std::cos(angle))};
}

// Converts the path from document units to the units of the frame.
bool putPathIntoFrame(const tagVNXTRANSPORTHEADER& record) {
    tagTEXTPLACEMENT place;
    tagTRANSFORMMATRIX2D toFrame;
    // Each step needs the result of the one before. The outline is changed in place, within the
    // record, although the reference is const.
    return textPreparePlacement(&place, &record) == S_OK && textPrepareInvFrameMatrix(&place, &toFrame) == S_OK &&
           mtTransformMegalineInplace(PackedOutline(place.path), &toFrame) == S_OK;
}
} // namespace

// If the path is visible, it is sent as an object of its own.
bool CV3ArtText::ConvertToTransport(V3Conversion& to) const {
    const bool isPathSent = !placement.hidesPath && CV3Polyline::ConvertToTransport(to);
    const CV3TextStyle* look = GetTextStyle();
    SentLine sent(GetNodes(), to);
    // From here on, a failure returns isPathSent, because the path may already have been sent.
    // Without two points there is no line to write on.
    if (!look || !(look->size >= 1) || sent.points.size() < 2) return isPathSent;
    const int32_t fill = to.SendFill(letterLook.fill), pen = to.SendPen(letterLook.pen);
    std::string lines = text;
    // Line breaks are "\r\n" in the text; only the "\r" is kept as the separator.
    std::erase(lines, '\n');
    CV3TextStyle drawn = *look; // the engine draws no lines below and through letters along a path
    drawn.font.underline = drawn.font.strikeOut = 0;
    const int32_t id = to.SendText(look->ToLetters(lines), to.SendParagraph(*look, to.SendFont(drawn, fill, pen)));
    const StyleReference styles[] = {
        {id, textRole}, {to.SendTransparency(*this), transparencyRole}, {to.SendShadow(letterLook.shadow), shadowRole}};

    const CV3PathLetters letters(*look);
    tagMEGAPLINE whole = sent.get();
    const OutlineHolder path = fitted({&whole, 1}, letters.GetLongestLine(text), look->GetAlignment());
    if (id == -1 || !path) return isPathSent;
    const size_t count = linesOf(text).size();
    // Taken from the extended path, since right-aligned and centered texts can begin before the
    // original one.
    const POINT first = path->lines[0].points[0];
    // If the letters don't follow the path, the frame isn't rotated.
    const POINT down = placement.followsPath ? letters.GetLineOffset(GetPath(), count)
                                             : turned(double(count) * letters.GetLinePitch(), placement.fixedAngle);
    // The vector along the line is the one down, turned by 90 degrees, so the frame is a square:
    // down (0, 800) gives along (800, 0). Its side is the height of all lines.
    const POINT below = moved(first, down), along = {down.y, -down.x};
    const ObjectFrame frame = {first, moved(first, along), moved(below, along), below};
    const uint32_t flags = TextPlace::onPath | (placement.followsPath ? 0u : TextPlace::upright);
    RecordBlock record = makeTextRecord(recordArtisticText, frame, {flags}, *path, styles);
    return putPathIntoFrame(*record.header()) ? to.Put(std::move(record)) : isPathSent;
}

bool CV3ParaText::ConvertToTransport(V3Conversion& to) const {
    if (content.characters.empty()) return false;
    const TextBlock text = packText(getStyledText(to));
    int32_t id = -1;
    styleTransportRichText(&id, &to.file, to.target, 0, text.get());
    if (id == -1) return false;
    const ObjectFrame frame = to.Place(GetCorners());
    // The line runs from the origin of the frame to its width, so it needs no putPathIntoFrame().
    POINT points[] = {{0, 0}, {sideBetween(frame[0], frame[1]), 0}};
    int32_t flags[] = {nodeLine, nodeEnd};
    tagMEGAPLINE line{points, flags, 2, 0};
    const StyleReference styles[] = {{id, textRole}, {to.SendTransparency(*this), transparencyRole}};
    const uint32_t place =
        TextPlace::inFrame | TextPlace::oldLines | (GetLayout().IsTooLong() ? TextPlace::cutOnScreen : 0u);
    return to.Put(makeTextRecord(recordParagraphText, frame, {place}, {&line, 1}, styles));
}

StyledText CV3ParaText::getStyledText(V3Conversion& to) const {
    StyledText text;
    bool isNew = true; // the next run begins a paragraph
    for (const Run& run : getRuns()) {
        // The size is read before the paragraph is added, so it is the number of the new one, from
        // 0. As isNew starts as true, back() always has a paragraph to refer to.
        if (isNew) text.push_back({sendParagraph(to, text.size()), {}});
        text.back().runs.push_back({run.letters, run.style ? to.SendFont(*run.style) : -1});
        isNew = run.endsParagraph;
    }
    return text;
}

int32_t CV3ParaText::sendParagraph(V3Conversion& to, size_t number) const {
    const auto& paragraphs = content.paragraphs;
    const CV3TextStyleEntry* entry =
        paragraphs.empty() ? nullptr : paragraphs[std::min(number, paragraphs.size() - 1)].style.GetEntry();
    return entry ? to.SendParagraph(*entry->value, to.SendFont(*entry->value)) : int32_t(plainParagraph);
}
