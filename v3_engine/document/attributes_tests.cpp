/*
 * Checks the looks of drawing objects as read from fixture files, and as changed, undone and
 * redone in a document built in memory. The reading test gets its objects from shape(), which
 * loads a file into the fixture's document. The undo test takes the pending records from the
 * document and runs them itself, without completing a step. The last test writes text styles to an
 * archive and compares the font names that come back.
 */
#include "v3_engine/document/attributes.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "v3_engine/document/document.h"
#include "v3_engine/document/text_style.h"

namespace {
class Looks : public testing::Test {
protected:
    void SetUp() override { setOldTextCodePage(1250); }
    void TearDown() override { setOldTextCodePage(0); }

    // Each call loads the file anew and replaces the document, so a reference from an earlier call
    // must not be used any longer. The object comes from the first layer of the page after the
    // master page.
    const CV3Object& shape(const std::string& file, size_t index) {
        Holder<IStorage> storage;
        // ASSERT_EQ can't be used here, since it needs a function that returns void.
        EXPECT_EQ(S_OK, StgOpenStorage("v3_engine/fixtures/" + file, STGM_READ | STGM_SHARE_DENY_WRITE, storage.out()));
        document = Holder<CV3Document>::take(new CV3Document);
        EXPECT_EQ(S_OK, document->Load(storage.get()));
        return *document->GetData()->pages.GetAt(1)->object->layers.GetFirst()->object->objects.GetAt(index)->object;
    }

private:
    Holder<CV3Document> document;
};
const COLORREF red = RGB(220, 30, 40), green = RGB(30, 150, 60), blue = RGB(0, 0, 120);
} // namespace

TEST_F(Looks, areRead) {
    for (const char* file : {"looks.kmf", "looks_0.kmf"}) {
        SCOPED_TRACE(file);
        const CV3Fill gradient = shape(file, 0).GetFill();
        EXPECT_EQ(CV3Fill::linear, gradient.kind);
        EXPECT_EQ(45, gradient.angle);
        ASSERT_EQ(3u, gradient.stops.size());
        EXPECT_EQ(30, gradient.stops[1].position);
        EXPECT_EQ(blue, gradient.stops[2].color.rgb);

        const CV3Object& process = shape(file, 2);
        EXPECT_EQ(CV3Color::cmyk, process.GetFill().color.model);
        EXPECT_EQ(100u << 24, process.GetFill().color.value);
        EXPECT_EQ("azurová", process.GetFill().color.name);
        EXPECT_EQ(CV3Shadow::colored, process.GetShadow().type);
        EXPECT_EQ(1500, process.GetShadow().offsetY);
        EXPECT_EQ(CV3Shadow::percent, shape(file, 3).GetShadow().kind);
        EXPECT_EQ(50, shape(file, 3).GetShadow().strength);
        EXPECT_EQ(2, shape(file, 6).GetPen().style);
        EXPECT_EQ(800, shape(file, 6).GetPen().width);
    }
    EXPECT_EQ(RGB(128, 128, 128), shape("looks.kmf", 4).GetTransparency()->color.rgb);
    EXPECT_EQ("kept as it is", shape("looks.kmf", 4).userData);
    EXPECT_EQ(nullptr, shape("looks_0.kmf", 4).GetTransparency()); // that version had no transparency

    const CV3Fill::Bitmap pattern = shape("looks.kmf", 8).GetFill().picture;
    EXPECT_EQ(2u, pattern.image.GetHandle());
    EXPECT_EQ(5000, pattern.tileWidth);
    ASSERT_NE(nullptr, pattern.image.GetEntry());
    EXPECT_EQ(5, KBLWidth(pattern.image.GetEntry()->value.GetImage()));
}

// Every change can be undone and redone.
TEST_F(Looks, changesComeBack) {
    CV3DocData data{CV3PageSetup()};
    CV3Place layer{data.pages.GetAt(1)->shared_from_this()};
    layer.layer = layer.page->object->layers.GetFirst()->shared_from_this();
    auto& node = data.InsertObject(layer, std::make_shared<CV3Object>(), nullptr, true);
    const CV3Place place = data.FindPlace(node);
    // The object was inserted before the step begins, so no record of the insertion is counted
    // below. The step stays open, which keeps recording on for all changes.
    data.BeginUndoStep();

    CV3Fill fill;
    fill.kind = CV3Fill::solid;
    fill.color = CV3Color(red);
    CV3Pen pen;
    pen.width = 700;
    CV3Shadow shadow;
    shadow.type = CV3Shadow::tinted;
    const CV3Color color(green);
    // The look as one line of text.
    auto look = [&] {
        const CV3Object& object = *node.object;
        const auto* transparency = object.GetTransparency();
        return testing::PrintToString(
            std::tuple(object.GetFill().kind, object.GetFill().color.rgb, object.GetPen().width, object.GetPen().style,
                       object.GetPen().color.rgb, object.GetShadow().type, transparency ? transparency->kind : -1));
    };
    // The order matters, since the changes build on each other: removing the transparency would
    // change nothing if it hadn't been set just before.
    const std::function<void(CV3Object&)> changes[] = {
        [&](CV3Object& object) { object.SetFill(fill, &place); },
        [&](CV3Object& object) { object.SetPen(pen, &place); },
        [&](CV3Object& object) { object.SetPenColor(&color, &place); },
        [&](CV3Object& object) { object.SetPenColor(nullptr, &place); },
        [&](CV3Object& object) { object.SetShadow(shadow, &place); },
        [&](CV3Object& object) { object.SetTransparency(&fill, &place); },
        [&](CV3Object& object) { object.SetTransparency(nullptr, &place); },
    };
    for (const auto& change : changes) {
        const std::string before = look();
        change(*node.object);
        const std::string after = look();
        // If look() couldn't see the change, the undo checks below would prove nothing.
        EXPECT_NE(before, after);
        // Taking back a record must leave exactly one new record, which reverses it. So the four
        // passes undo, redo, undo and redo the change.
        for (const std::string& expected : {before, after, before, after}) {
            const auto records = data.TakeUndoRecords();
            ASSERT_EQ(1u, records.size());
            records[0].takeBack();
            EXPECT_EQ(expected, look());
        }
        // Drops the record left by the last pass, or the next change would find two.
        data.TakeUndoRecords();
    }
    node.object->SetFill(CV3Fill(), nullptr); // without a place, no undo record is added
    EXPECT_TRUE(data.TakeUndoRecords().empty());
}

TEST(TextStyles, areWrittenWithoutTheRegionOfTheirFonts) {
    // Only a separate "CE" at the end is dropped: "DANCE" merely ends in these letters, and "CE"
    // alone would leave an empty name.
    for (const auto& [face, expected] : {std::pair("Arial CE", "Arial"), {"DANCE", "DANCE"}, {"CE", "CE"}}) {
        CV3TextStyle style, again;
        style.fontName = face;
        CV3Archive to;
        to.context.neutralNames = true;
        to.Record(style);
        const std::vector<uint8_t> bytes = to.TakeBytes();
        CV3Archive from(bytes);
        from.Record(again);
        EXPECT_EQ(again.fontName, expected);
    }
}
