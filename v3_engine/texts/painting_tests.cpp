// Paints frame texts with this engine.
#include "drawing/objects/text_layout.h"
#include "platform/base/file.h"
#include "platform/base/process.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/printing.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/objects/group.h"
#include "v3_engine/objects/metafile.h"
#include "v3_engine/objects/rectangle.h"
#include "v3_engine/painting/test_painting.h"
#include "v3_engine/texts/art_text.h"
#include "v3_engine/texts/test_frame_text.h"

namespace {
// The bounds of all pixels of one colour.
RECT boxOf(const uint32_t* pixels, int width, int height, COLORREF color) {
    // In the pixels blue is the lowest byte, in a COLORREF red is, so the two change places:
    // RGB(255, 0, 0) is looked for as 0xFF0000.
    const uint32_t wanted = RGB(GetBValue(color), GetGValue(color), GetRValue(color));
    CV3Bounds box;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if ((pixels[y * width + x] & 0xFFFFFF) == wanted) box.AddPoint({x, y});
    // If no pixel has the colour, nothing was added to the box. The tests below take a bottom or
    // right of 0 for this.
    return {box.left, box.top, box.right, box.bottom};
}

class Picture : public Canvas {
public:
    // The height follows from the proportions of the page, and the scale, in pixels for one
    // document unit, from its width, so the page fills the picture.
    Picture(const CV3DocData& drawing, int width, const DrawDevice& device)
        : Canvas(width, width * drawing.GetMeasure().page.height() / drawing.GetMeasure().page.width()) {
        FillSolidRect(dc(), {0, 0, this->width, height}, RGB(255, 255, 255));
        paintObjects(drawing, dc(), double(width) / drawing.GetMeasure().page.width(), device);
    }
    RECT BoxOf(COLORREF color) const { return boxOf(row(0), width, height, color); }
};

// Lines and words are where the drawing library puts them. The sizes of letters differ by a hundredth.
TEST_F(Conversion, frameTextsStandAsAfterTheImport) {
    const DrawingLibrary::Call library;
    const auto old = loadOldDrawing("texts");
    CV3DocData& drawing = *old->GetData();
    CV3List<CV3Object>& objects = (*(*drawing.pages.GetAt(1))->layers.GetFirst())->objects;
    objects.Remove(*objects.GetLast()); // it is a text on a path
    ASSERT_EQ(objects.GetCount(), 1);
    // The pictures are compared by the bounds of each text colour, which show where its letters
    // stand without depending on their exact pixels.
    std::set<COLORREF> colors;
    for (const CV3TextChar& character : dynamic_cast<CV3ParaText&>(*objects.GetFirst()->object).GetContent().characters)
        colors.insert(character.GetStyle()->color.rgb);
    ASSERT_EQ(colors.size(), 3);

    constexpr int width = 1600;
    const Picture own(drawing, width, {.output = DrawDevice::inBitmap, .quality = DrawDevice::smooth});
    // Painted in the same size, so that the bounds can be compared directly. A side may differ by
    // 1600 / 100 = 16 pixels.
    const Pixels imported = paint(*convert(drawing, *library.operator->()), {own.width, own.height});
    for (const COLORREF color : colors) {
        const RECT box = own.BoxOf(color);
        const RECT wanted = boxOf(reinterpret_cast<const uint32_t*>(imported->row(0)), own.width, own.height, color);
        for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
            EXPECT_NEAR(box.*side, wanted.*side, width / 100) << std::hex << color;
    }
}

// Three lines in a frame one and a half lines high: the second crosses the lower edge, and the
// third lies wholly below it. The frame starts in the corner of the page, so pixels counted from
// the picture's edge are also counted from the frame's.
class PaintedText : public FrameText {
protected:
    PaintedText() {
        const RECT& page = document.GetMeasure().page;
        const int bottom = height * 3 / 2;
        setFrame({page.left, page.top, page.left + 20 * letter, page.top + bottom});
        CV3TextContent content = letters("long words\rin two\rlines", plain);
        content.paragraphs = {{use(plain), {}, 0}};
        text->SetContent(std::move(content), nullptr);
    }
};

TEST_F(PaintedText, isCutOnTheScreenOnly) {
    const RECT& page = document.GetMeasure().page;
    constexpr int width = 2000;
    const double pixel = double(page.width()) / width;
    const int frameBottom = int(text->GetFrame().height() / pixel);
    const Picture screen(document, width, {.output = DrawDevice::onScreen});
    const Picture bitmap(document, width, {.output = DrawDevice::inBitmap});
    EXPECT_LE(screen.BoxOf(0).bottom, frameBottom + 1);
    EXPECT_NEAR(screen.BoxOf(RGB(255, 0, 0)).top, frameBottom, 1) << "a mark that there is more";
    // The third line begins at 2 line heights. Black pixels deeper than 1.5 + 1 = 2.5 heights
    // therefore show that it was painted.
    EXPECT_GT(bitmap.BoxOf(0).bottom, frameBottom + int(height / pixel));
    // 0 because no pixel is red: the mark is missing here.
    EXPECT_EQ(bitmap.BoxOf(RGB(255, 0, 0)).bottom, 0);
    const int textBottom = int((text->GetBounds().bottom - page.top) / pixel); // pages are painted in several parts
    EXPECT_LE(bitmap.BoxOf(0).bottom, textBottom);

    const auto listener = Holder<RecordListener>::take(new RecordListener);
    V3Conversion conversion(*listener, nullptr);
    ASSERT_TRUE(conversion.Send(*text));
    // The flags follow the head of the last record that Send() delivered.
    EXPECT_EQ(listener->read<uint32_t>(listener->records.size() - 1, sizeof(ObjectRecordHead)),
              TextPlace::inFrame | TextPlace::oldLines | TextPlace::cutOnScreen)
        << "after the import as well";
}

// Text that is too small to be read is painted as bars. In drafts the whole text is a crossed frame.
TEST_F(PaintedText, isReplacedWhereItIsTiny) {
    constexpr COLORREF gray = RGB(192, 192, 192);
    const double page = document.GetMeasure().page.width();
    // The picture's width is chosen so that `height` units become `high` pixels. Lines of 8 pixels
    // turn into gray bars, those of 9 are still letters.
    for (const int high : {8, 9}) {
        const Picture picture(document, int(page * high / height), {.output = DrawDevice::onScreen});
        EXPECT_EQ(picture.BoxOf(gray).right > 0, high == 8) << high;
    }
    const Picture draft(document, 2000, {.output = DrawDevice::onScreen, .quality = DrawDevice::draft});
    // The gray reaches the right edge of the text frame at 20 letters, not just the end of the
    // longest line, which has 10.
    EXPECT_NEAR(draft.BoxOf(gray).right, 20 * letter * 2000 / page, 2);
}

TEST_F(PaintedText, staysTextOnPaper) {
    const TestFolder folder;
    PrinterSettings settings;
    settings.outputFile = folder.path + "/page.pdf";
    settings.resolution = 96;
    const HDC dc = CreatePrinterDC(settings);
    ASSERT_TRUE(StartDoc(dc, "Test"));
    ASSERT_TRUE(StartPage(dc));
    // 96 pixels for the 25400 document units of an inch. The 96 must match the resolution set
    // above.
    paintObjects(document, dc, 96 / 25400.0, {.output = DrawDevice::onPrinter});
    ASSERT_TRUE(EndPage(dc));
    ASSERT_TRUE(EndDoc(dc));
    DeleteDC(dc);
    // Started only when the document is ended and its device context deleted, so that it reads a
    // finished file.
    auto reader = Process::start("/usr/bin/pdftotext", {settings.outputFile, folder.path + "/page.txt"});
    if (!reader) GTEST_SKIP() << "no reader";
    reader->wait();
    // "lines" stands below the frame, so finding it also shows that printing doesn't cut the text.
    EXPECT_TRUE(readTextFile(folder.path + "/page.txt").valueOr("").starts_with("long words\nin two\nlines"));
}

TEST_F(PaintedText, isFoundInItsWholeFrame) {
    const RECT frame = text->GetFrame();
    // No letter reaches this corner. The frame itself is hit, its right and lower edges included.
    EXPECT_EQ(text->HitTest({{frame.right, frame.bottom}}), V3Hit::inside);
    EXPECT_EQ(text->HitTest({{frame.right + 1, frame.bottom}}), V3Hit::nothing);
}

// Compared with the drawing library.
TEST_F(Conversion, combinedGroupsShowTextsGroupsAndMetafiles) {
    CV3DocData document{CV3PageSetup()};
    const RECT& page = document.GetMeasure().page;
    const CV3Place layer{document.pages.GetAt(1)->shared_from_this(),
                         (*document.pages.GetAt(1))->layers.GetFirst()->shared_from_this()};
    const auto insert = [&](std::shared_ptr<CV3Object> object) {
        return document.InsertObject(layer, std::move(object), nullptr, false).shared_from_this();
    };
    // The group is inserted and told its node before it takes members. The members were inserted
    // earlier, and `whole` has another group among them.
    const auto combine = [&](std::shared_ptr<CV3Group> group, const std::vector<std::shared_ptr<CV3ObjectNode>>& of) {
        const auto node = insert(group);
        group->SetNode(*node);
        for (const auto& member : of)
            EXPECT_TRUE(group->AddMember(*member));
        return node;
    };
    const auto frame = [&](LONG left, LONG top, LONG right, LONG bottom) {
        return Frame{POINT{page.left + left, page.top + top},
                     {page.left + right, page.top + top},
                     {page.left + right, page.top + bottom},
                     {page.left + left, page.top + bottom}};
    };
    const auto box = std::make_shared<CV3Rectangle>();
    box->SetCorners(frame(10000, 10000, 90000, 60000), nullptr);

    const auto text = std::make_shared<CV3ArtText>();
    const auto inText = insert(text);
    text->SetNodes({{{page.left + 10000, page.top + 130000}, NodeLink::none, NodeLink::straight},
                    {{page.left + 150000, page.top + 130000}, NodeLink::straight}},
                   false, nullptr);
    CV3TextStyle style;
    style.size = 150;
    text->SetTextStyle(style, nullptr);
    text->SetText("HI", nullptr);

    const HDC dc = CreateMetaFile();
    Polygon(dc, {{{0, 0}, {1000, 1000}, {0, 1000}}});
    const auto metafile = std::make_shared<CV3Metafile>();
    // The triangle is the lower left half of this square, which is stretched to a frame of 80000
    // by 50000.
    metafile->SetMetafile(Owned<HMETAFILE>(CloseMetaFile(dc)), {0, 0, 1000, 1000});
    metafile->SetCorners(frame(100000, 10000, 180000, 60000), nullptr);

    const auto group = combine(std::make_shared<CV3Group>(), {insert(box)});
    const auto whole = combine(std::make_shared<CV3CombinedGroup>(), {group, inText, insert(metafile)});
    CV3Fill fill;
    fill.SetKind(CV3Fill::solid);
    fill.color = CV3Color(RGB(200, 0, 0));
    (*whole)->SetFill(fill, nullptr);

    const DrawingLibrary::Call library;
    const Pixels opened = paint(*convert(document, *library.operator->()), {210, 297});
    const Canvas own(opened->width, opened->height);
    FillSolidRect(own.dc(), {0, 0, own.width, own.height}, RGB(255, 255, 255));
    paintObjects(document, own.dc(), double(own.width) / page.width(), {.output = DrawDevice::inBitmap});
    int red = 0, different = 0;
    for (int y = 0; y < own.height; ++y)
        for (int x = 0; x < own.width; ++x) {
            // Green tells the colours apart: 255 on white, 0 in the fill. Here a pixel is read as
            // four bytes, below as one number, whose second lowest byte is the same one.
            const bool isRed = opened->row(y)[4 * x + 1] < 128;
            red += isRed;
            different += isRed != ((own.row(y)[x] >> 8 & 0xFF) < 128);
        }
    // Two empty pictures would agree as well. At one pixel for 1000 units the box has 80 * 50 =
    // 4000 pixels and the triangle half of that, so more than 6000 need the letters too.
    EXPECT_GT(red, 6000);
    EXPECT_LT(different, 400) << "more than edges";
}
} // namespace
