/*
 * Sends styles through the transport functions to a stand-alone receiver and checks what arrives.
 * Import takes each record, loads it into a new style and adds that to its own table, so an id
 * returned by one call can be passed to the next: bitmap to bitmap fill, font to paragraph,
 * paragraph to text. The expected numbers are whole record sizes in bytes, so they change with the
 * layout of the records. A second test covers the functions that list the character sets of a font
 * and split old font names.
 */
#include "drawing/objects/style_transport.h"

#include <gtest/gtest.h>

#include <cmath>

#include "common/test_drawings.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/character_sets.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/objects/test_objects.h"
#include "imaging/core/owned_image.h"

namespace {
// Loads the received records into a document's styles, like an import.
class Import final : public Component<SilentDocumentFile> {
public:
    // Remembers the size first, so that the test can read it after the call. A code that isn't in
    // the table, such as that of an arrow, leaves the style empty and ends in E_FAIL.
    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t, CRecordTarget*) override {
        size = record->size;
        Holder<IVnxStyle> style;
        static constexpr std::pair<uint32_t, const CLSID*> classes[] = {
            {recordFillStyle, &CLSID_VnxFillStyle},
            {recordTransparencyStyle, &CLSID_VnxTransparencyStyle},
            {recordPenStyle, &CLSID_VnxPenStyle},
            {recordShadowStyle, &CLSID_VnxShadowStyle},
            {recordBitmapStyle, &CLSID_VnxBitmapStyle},
            {recordFontStyle, &CLSID_VnxFontStyle},
            {recordParagraphStyle, &CLSID_VnxParagraphStyle},
            {recordTextStyle, &CLSID_VnxTextStyle}};
        // The mask is needed because the type may also carry flags, such as the one for inner
        // styles.
        for (const auto& [code, id] : classes)
            if (code == (record->type & recordCodeMask)) styles->CreateStyle(*id, style.out());
        // AddStyle writes the new id into the record itself, which is how it gets back to the
        // sender.
        return style && style->WriteData(record) == S_OK ? styles->AddStyle(style.get(), &record->ownStyle) : E_FAIL;
    }

    const Holder<IVnxStyleList> styles = createObject<IVnxStyleList>(CLSID_VnxStyleTable);
    uint32_t size = 0;
};

TEST(StyleTransport, SendsEveryKindOfStyle) {
    const auto file = Holder<Import>::take(new Import);
    const OwnedImage image(KBLCreateImage(2, 2, 24));
    const tagFILLSTOP stops[] = {{{0, 0xFF, 0}, 0}, {{0, 0xFF00, 0}, 1}};
    int32_t bitmap = -1, font = -1, paragraph = -1, id = -1;
    IUnknown* const to = file.get();
    // The id is taken by reference because it is an argument of the same call that runs the
    // transport function; a copy could be made before the function has set it.
    auto sizeAfter = [&](HRESULT result, const int32_t& sent) {
        EXPECT_EQ(result, S_OK);
        // Smaller ids belong to built-in styles, so an added style must start at this number.
        EXPECT_GE(sent, IVnxStyleList::builtInCount);
        return file->size;
    };
    EXPECT_EQ(sizeAfter(styleTransportSolidFill(&id, to, nullptr, 0, 0xFF, 10), id), 68u);
    EXPECT_EQ(sizeAfter(styleTransportSolidFill(&id, to, nullptr, 0, 0xFF, 11), id), 68u);
    // Two stops add 32 bytes to the 68 of a plain fill, 16 for each.
    EXPECT_EQ(sizeAfter(styleTransportGradientFill(&id, to, nullptr, 0, 3, 0.5f, 0.5f, -1, 0, 2, stops, 10), id),
              68u + 32);
    sizeAfter(styleTransportBitmap(&bitmap, to, nullptr, 0, image.get()), bitmap);
    EXPECT_EQ(sizeAfter(styleTransportBitmapFill(&id, to, nullptr, 0, 1, 500, 500, bitmap, 10), id), 76u);
    EXPECT_EQ(sizeAfter(styleTransportPen(&id, to, nullptr, 0, {}, firstArrow, -1), id), 96u);
    EXPECT_EQ(sizeAfter(styleTransportShadow(&id, to, nullptr, 0, {}), id), 68u);
    EXPECT_EQ(sizeAfter(styleTransportFont(&font, to, nullptr, 0, "Arial", 3, 10, 238, blackFill, -1), font), 100u);
    EXPECT_EQ(sizeAfter(styleTransportParagraph(&paragraph, to, nullptr, 0, 3, 1.2f, font), paragraph), 56u);
    sizeAfter(styleTransportText(&id, to, nullptr, 0, "One\rtwo", paragraph), id);
    // Reading the text back from the table shows that the line break made two paragraphs and that
    // the end marks are gone.
    const StyledText text = readText(file->styles.get(), id);
    ASSERT_EQ(text.size(), 2u);
    EXPECT_EQ(text[1].runs[0].text, "two");
    // The 10 points come from the font that was sent above and reached the text through its
    // paragraph style.
    EXPECT_EQ(lookOf(file->styles.get(), text[1].runs[0], text[1]).size, 10);
    sizeAfter(styleTransportEmptyTextFromUI(&id, to, nullptr, 0), id);

    EXPECT_EQ(styleTransportSolidFill(&id, file->styles.get(), nullptr, 0, 0, 10), E_INVALIDARG) << "no file part";
    EXPECT_EQ(styleTransportFont(&id, to, nullptr, 0, "Arial", 0, NAN, 0, -1, -1), E_INVALIDARG);
    EXPECT_EQ(id, -1);
}

TEST(CharacterSets, AreThoseThatAFontHasLettersOf) {
    auto setsOf = [](const char* face) {
        LOGFONT font;
        font.lfFaceName = face;
        int count = 0;
        BYTE* const found = KmfEnumCharSetsInFont(&font, &count);
        // The list must be copied before it is freed in the next line.
        const std::vector<int> copy(found, found + count);
        KmfFreeEnumeratedCharSets(found);
        return copy;
    };
    const std::vector<int> all = setsOf("DejaVu Sans");
    for (const int set : {0, 238, 204, 161, 162, 186})
        EXPECT_EQ(std::ranges::count(all, set), 1) << set;
    EXPECT_EQ(std::ranges::count(all, 222), 0) << "it has no Thai letters";
    EXPECT_NE(KmfTranslateCharSetToString(238), 0u);
    EXPECT_EQ(KmfTranslateCharSetToString(77), 0u);
    LOGFONT font;
    font.lfFaceName = "Times New Roman CE";
    // The ending of the name is turned into character set 238, so a second call finds nothing left
    // to decode and returns 0.
    EXPECT_EQ(KmfDecodeWin16FontName(&font), 1);
    EXPECT_EQ(font.lfFaceName, "Times New Roman");
    EXPECT_EQ(font.lfCharSet, 238);
    EXPECT_EQ(KmfDecodeWin16FontName(&font), 0);
}
} // namespace
