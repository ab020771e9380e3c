/*
 * Builds two transport records by hand, one with text and one with a table, and checks how the
 * data pack functions walk and count the style ids in them. stylesOf() turns an enumeration into a
 * plain list with any failure code at its end, so the first two tests only compare lists or look
 * at the last element. The third test uses a real style table to show that a record keeps a style
 * in use until its references are released.
 */
#include "drawing/document/data_pack.h"

#include <gtest/gtest.h>

#include "drawing/document/record_block.h"
#include "drawing/document/text_and_table_data.h"
#include "drawing/objects/test_objects.h"

namespace {
// A text of two paragraphs with one and two stages. The numbers are style ids.
struct TextRecord {
    // Offsets in the text part count from the start of text. Its own fields take 16 bytes and the
    // two paragraphs 24, so the stages begin at 40, 52 and 64 and the characters at 76.
    tagVNXTRANSPORTHEADER head = {.size = sizeof(TextRecord), .type = recordTextStyle | recordInnerStyles};
    uint32_t reserved = 0;
    tagTEXTDATA text = {.size = sizeof(TextRecord) - 32, .paragraphs = 2};
    tagTEXTDATA::Paragraph paragraphs[2] = {{1, 30, 40}, {2, 32, 52}};
    tagTEXTDATA::Stage stages[3] = {{2, 76, 31}, {1, 80, 33}, {1, 82, 34}};
    char16_t characters[4] = {'a', 'b', 'c', 'd'};
};
static_assert(offsetof(TextRecord, text) == 32);

struct TableRecord {
    // Offsets in the header count from the start of the record: ids at 28, kinds at 36. firstLine
    // counts from table instead: 24 bytes of fields and 40 of cells give 64.
    tagVNXTRANSPORTHEADER head = {.size = sizeof(TableRecord),
                                  .type = recordTable | recordInnerStyles,
                                  .references = 2,
                                  .referenceIds = 28,
                                  .referenceKinds = 36};
    int32_t ids[2] = {40, -1};
    uint32_t kinds[2] = {1, 2};
    uint32_t other[6] = {};
    tagTABLEDATA table = {.size = sizeof(TableRecord) - 68, .rows = 1, .columns = 2, .firstLine = 64};
    tagTABLEDATA::Cell cells[2] = {{0, {44, 45, 46, 47}}, {0, {48, -1, 49, 50}}};
    tagTABLEDATA::Line lines[3] = {{1, 41}, {1, 42}, {1, 43}};
};
static_assert(offsetof(TableRecord, table) == 68);

std::vector<int32_t> stylesOf(tagVNXTRANSPORTHEADER& record, int32_t add = 0) {
    struct Seen {
        std::vector<int32_t> ids;
        int32_t add;
    } seen{{}, add};
    // Without captures the lambda converts to a StyleIdVisitor, so its state travels through
    // context. It adds to *newId, which relies on the current id being there on entry; adding 0
    // leaves the record as it was.
    auto see = [](int32_t id, int32_t* newId, void* context) -> HRESULT {
        auto& all = *static_cast<Seen*>(context);
        all.ids.push_back(id);
        *newId += all.add;
        return S_OK;
    };
    const HRESULT result = KmfDataPackEnumStyles(&record, see, &seen);
    if (result != S_OK) seen.ids.push_back(result);
    return seen.ids;
}

TEST(DataPacks, NameAllStylesInOrderAndTakeOthers) {
    TextRecord text;
    TableRecord table;
    const std::vector<int32_t> ofText = {30, 31, 32, 33, 34}, ofTable = {40, 41, 42, 43, 44, 45, 46, 47, 48, 49, 50};
    EXPECT_EQ(stylesOf(text.head, 100), ofText);
    // The first pass wrote its replacements into the record, so this one meets 130 where 30 was.
    EXPECT_EQ(stylesOf(text.head), (std::vector<int32_t>{130, 131, 132, 133, 134}));
    EXPECT_EQ(stylesOf(table.head, 100), ofTable);
    EXPECT_EQ(table.ids[1], -1);
    EXPECT_EQ(table.cells[1].styles[3], 150);
    // The ids in the header are visited before the inner styles, so 140 is still reported before
    // the type without known inner styles ends the enumeration.
    table.head.type = recordCurve | recordInnerStyles;
    EXPECT_EQ(stylesOf(table.head), (std::vector<int32_t>{140, E_UNEXPECTED}));
}

TEST(DataPacks, RefuseWhatLiesOutsideOrUponEachOther) {
    // Each change gets fresh records, so cases can't affect one another.
    auto refused = [](auto change) {
        TextRecord text;
        TableRecord table;
        change(text, table);
        return stylesOf(text.head).back() == E_INVALIDARG || stylesOf(table.head).back() == E_INVALIDARG;
    };
    EXPECT_FALSE(refused([](auto&, auto&) {}));
    EXPECT_TRUE(refused([](auto& text, auto&) { text.text.size += 4; }));
    // Counts like this one overflow 32 bits when multiplied by the element size; 0x40000001
    // references of 4 bytes, for example, would wrap to 4.
    EXPECT_TRUE(refused([](auto& text, auto&) { text.text.paragraphs = 0x20000001; }));
    EXPECT_TRUE(refused([](auto& text, auto&) { text.text.base = 0x1000; }));
    EXPECT_TRUE(refused([](auto& text, auto&) { text.paragraphs[1].firstStage = 16; }));
    EXPECT_TRUE(refused([](auto& text, auto&) { text.paragraphs[1].stages = 9; }));
    EXPECT_TRUE(refused([](auto& text, auto&) { text.stages[2].characters = 0x80000001; }));
    EXPECT_TRUE(refused([](auto&, auto& table) { table.head.referenceIds = 12; }));
    EXPECT_TRUE(refused([](auto&, auto& table) { table.head.references = 0x40000001; }));
    EXPECT_TRUE(refused([](auto&, auto& table) { table.table.rows = 0x80000000; }));
    // Offset 24 is where the cells begin, so the lines would lie upon them.
    EXPECT_TRUE(refused([](auto&, auto& table) { table.table.firstLine = 24; }));
}

TEST(DataPacks, KeepTheirStyles) {
    const auto document = Holder<StylesOnly>::take(new StylesOnly);
    const auto pen = [&] {
        Holder<IVnxStyle> copy;
        int32_t id = -1;
        document->styles->CopyStyle(4, copy.out());
        document->styles->AddStyle(copy.get(), &id);
        return id;
    }();
    TableRecord record;
    // Without recordInnerStyles only the ids in the header count, here pen and the skipped -1.
    record.head.type = recordRectangle;
    record.ids[0] = pen;
    EXPECT_EQ(KmfDataPackAddStyleRef(&record.head, document.get()), S_OK);
    // Gives up the use that came from AddStyle(), so the record's use is the only one left.
    document->styles->ReleaseStyleRef(pen);
    EXPECT_TRUE(styleOf(document->styles.get(), pen));
    EXPECT_EQ(KmfDataPackReleaseStyleRef(&record.head, document.get()), S_OK);
    EXPECT_FALSE(styleOf(document->styles.get(), pen));
    EXPECT_EQ(KmfDataPackReleaseStyleRef(&record.head, document.get()), E_INVALIDARG);
    EXPECT_EQ(KmfDataPackAddStyleRef(&record.head, nullptr), E_INVALIDARG);
}
} // namespace
