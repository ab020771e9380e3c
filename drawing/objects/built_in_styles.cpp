/*
 * Builds the fixed table of styles that all documents share and hands out pointers to its entries.
 * Small helpers fill in the data of one kind of style each and pass it to makeStyle();
 * makeStyles() puts the results at the indexes given by BuiltInStyle. The table is made at the
 * first request and then kept.
 */
#include "drawing/objects/built_in_styles.h"

#include <array>

#include "drawing/document/draw_object.h"
#include "drawing/geometry/arrows.h"
#include "drawing/objects/styles.h"

namespace {
using Styles = std::array<Holder<IVnxStyle>, IVnxStyleList::builtInCount>;

template <typename Data>
Holder<IVnxStyle> styleWith(const CLSID& id, const Data& data) {
    return makeStyle(id, &data, sizeof data);
}
Holder<IVnxStyle> fill(const CLSID& id, uint32_t rgb) {
    tagVNXFILLSTYLEDATA data;
    data.kind = tagVNXFILLSTYLEDATA::solid;
    data.setColor({0, rgb, 0});
    return styleWith(id, data);
}
Holder<IVnxStyle> pen(int width, uint32_t dash0 = tagVNXPENSTYLEDATA::solid,
                      uint32_t dash1 = tagVNXPENSTYLEDATA::solid) {
    tagVNXPENSTYLEDATA data;
    data.width = width;
    data.dash[0] = dash0;
    data.dash[1] = dash1;
    return styleWith(CLSID_VnxPenStyle, data);
}
// The data starts with the inset as a float in the first word; the packed outline follows from the
// second word on.
Holder<IVnxStyle> arrow(int index) {
    float inset = 0;
    const FOutlineHolder shape(CreateDefaultArrows(index, &inset));
    const auto size = uint32_t(fmpplFMegaPackCalcSizeFromFMPPL(shape.get()));
    std::vector<uint32_t> data(1 + size / 4);
    memcpy(data.data(), &inset, sizeof inset);
    fmpplFMegaPackInitFromFMPPL(reinterpret_cast<mpplMegaPack*>(data.data() + 1), shape.get(), 1);
    return makeStyle(CLSID_VnxArrowStyle, data.data(), uint32_t(data.size() * 4));
}

Styles makeStyles() {
    constexpr int thin = 100, wide = 1000;
    constexpr uint32_t white = 0xFFFFFF, half = 0x808080;
    Styles styles;
    styles[whiteFill] = fill(CLSID_VnxFillStyle, white);
    styles[blackFill] = fill(CLSID_VnxFillStyle, 0);
    // Transparency is stored like a solid fill, with its strength as a grey value.
    styles[halfTransparency] = fill(CLSID_VnxTransparencyStyle, half);
    styles[thinPen] = pen(thin);
    constexpr uint32_t dashes[][2] = {{0x80000003, 0x10C80000}, // the bits of the pattern, and its length
                                      {0x80000007, 0x18C80000},
                                      {0x8000030F, 0x38C80000},
                                      {0x8000318F, 0x44C80000}};
    for (size_t i = 0; i < std::size(dashes); ++i)
        styles[firstDashedPen + i] = pen(thin, dashes[i][0], dashes[i][1]);
    styles[widePen] = pen(wide);
    for (int i = 0; i < defaultArrowCount; ++i)
        styles[size_t(firstArrow + i)] = arrow(i);
    // Styles refer to each other by id, not by pointer: the paragraph style names the font, and
    // the font names the black fill.
    const StyleReference black[] = {{blackFill, fillRole}}, font[] = {{plainFont, fontRole}};
    const tagVNXFONTSTYLEDATA plain = {.face = "Arial"};
    const tagVNXPARAGRAPHSTYLEDATA paragraph;
    styles[plainFont] = makeStyle(CLSID_VnxFontStyle, &plain, sizeof plain, black);
    styles[plainParagraph] = makeStyle(CLSID_VnxParagraphStyle, &paragraph, sizeof paragraph, font);
    return styles;
}
} // namespace

IVnxStyle* builtInStyle(int32_t id) {
    // The table is deliberately not destroyed, so the borrowed pointers remain valid even while
    // static objects are destructed at exit. The static initialization runs once, also with
    // several threads.
    static const Styles& styles = *new Styles(makeStyles());
    // An id outside the table throws std::out_of_range. This includes negative ids, which become
    // huge when converted to size_t.
    return styles.at(size_t(id)).get();
}
