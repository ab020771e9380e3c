// Pages are compared with pictures that another program painted from the same pages in SVG.
#include "imaging/metadata/stored_picture.h"
#include "platform/base/file.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/metafiles/metafile.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/document/streams.h"
#include "v3_engine/objects/rectangle.h"
#include "v3_engine/painting/page_painter.h"
#include "v3_engine/painting/test_painting.h"

namespace {
// Painted at a higher resolution and reduced, so that edges are as smooth as the other program's.
Pixels painted(SIZE size, const std::function<void(HDC dc, const RECT& all)>& paint) {
    // A picture of 200 x 150 is painted at 800 x 600, and blocks of 4 x 4 pixels are reduced to
    // one.
    constexpr int factor = 4;
    const Canvas fine(size.cx * factor, size.cy * factor), reduced(size.cx, size.cy);
    const RECT all = {0, 0, fine.width, fine.height};
    FillSolidRect(fine.dc(), all, RGB(255, 255, 255));
    paint(fine.dc(), all);
    reduce(fine, reduced, factor);
    Pixels pixels = createPixels({size.cx, size.cy, 32, true});
    // Copies row by row, with 4 bytes for each pixel.
    for (int y = 0; y < size.cy; ++y)
        std::copy_n(reinterpret_cast<const uint8_t*>(reduced.row(y)), 4 * size.cx, pixels->row(y));
    return pixels;
}

void paintItself(const CV3DocData& drawing, HDC dc, const RECT& all) {
    paintObjects(drawing, dc, double(all.width()) / drawing.GetMeasure().page.width(),
                 {.output = DrawDevice::inBitmap, .finer = 4});
}
// If the assertion fails, only this function ends, not the test. The canvas then stays white and
// is still compared.
void playEnhanced(const CV3DocData& drawing, HDC dc, const RECT& all) {
    HENHMETAFILE made = nullptr;
    ASSERT_EQ(drawPage({drawing, *drawing.pages.GetAt(1)}, drawing.GetMeasure().page, &made), S_OK);
    // The temporary owner deletes the metafile after it was played.
    PlayEnhMetaFile(dc, Owned<HENHMETAFILE>(made), all);
}
void playOld(const CV3DocData& drawing, HDC dc, const RECT& all) {
    HMETAFILE made = nullptr;
    SIZE drawn;
    ASSERT_EQ(drawPage({drawing, *drawing.pages.GetAt(1)}, drawing.GetMeasure().page, &made, &drawn), S_OK);
    // Lets the picture be stretched to the viewport, which is set to the size of the canvas. `all`
    // starts at 0, so its right and bottom edges are width and height.
    SetMapMode(dc, MM_ANISOTROPIC);
    SetViewportExtEx(dc, all.right, all.bottom);
    PlayMetaFile(dc, Owned<HMETAFILE>(made));
}

TEST(OldPainting, pagesLookLikeTheirPictures) {
    struct Way {
        const char* name;
        void (*paint)(const CV3DocData& drawing, HDC dc, const RECT& all);
    };
    struct Page {
        const char* name;
        // inMetafiles: larger, since their players don't interpolate the colours of enlarged bitmaps.
        double tolerance, inMetafiles;
    };
    // Texts of old drawings are a little wider than the same letters are today.
    for (const auto& [name, tolerance, inMetafiles] :
         {Page{"shapes", 0.004, 0.007}, Page{"groups", 0.004, 0.007}, Page{"embedded", 0.004, 0.11},
          Page{"texts", 0.02, 0.02}, Page{"table", 0.015, 0.015}}) {
        const auto old = loadOldDrawing(name);
        const auto file = readFile("v3_engine/objects/fixtures/" + std::string(name) + ".png");
        ASSERT_TRUE(file);
        const Pixels wanted = readPng(*file);
        // Each page is painted directly and through both kinds of metafile, and all three results
        // are compared with the same picture.
        for (const Way& way :
             {Way{"itself", paintItself}, {"enhanced metafile", playEnhanced}, {"metafile", playOld}}) {
            const Pixels shown = painted({wanted->width, wanted->height},
                                         [&](HDC dc, const RECT& all) { way.paint(*old->GetData(), dc, all); });
            // Direct painting has the stricter limit. For "embedded" this is 0.004, against 0.11
            // for both metafiles.
            EXPECT_LT(differentPart(*shown, *wanted), way.paint == paintItself ? tolerance : inMetafiles)
                << name << ", " << way.name;
        }
    }
}

TEST(OldPainting, clicksTellWhatTheyHit) {
    CV3Rectangle square;
    square.SetCorners({POINT{0, 0}, {10000, 0}, {10000, 10000}, {0, 10000}}, nullptr);
    CV3Pen pen;
    pen.style = 0;
    pen.width = 200;
    CV3Fill fill;
    fill.kind = CV3Fill::solid;
    // The left side lies at x = 0, and its line is 200 wide, so it covers -100 to 100 and contains
    // 99. With the pointer's reach, -350 still finds the line, while -450 is too far away.
    const POINT inside = {5000, 5000}, onLine = {99, 5000}, nearLine = {-350, 5000}, outside = {-450, 5000};
    struct Case {
        POINT point;
        bool hasPen, hasFill, findsEmpty;
        V3Hit hit;
    };
    for (const auto& [point, hasPen, hasFill, findsEmpty, hit] : {
             // The outline wins over the fill where both are. An empty inside is found only on
             // request, and without a pen there is nothing to find near the line.
             Case{inside, true, true, false, V3Hit::inside},
             Case{inside, true, false, false, V3Hit::nothing},
             Case{inside, true, false, true, V3Hit::emptyInside},
             Case{onLine, true, true, false, V3Hit::outline},
             Case{onLine, false, true, false, V3Hit::inside},
             Case{nearLine, true, false, false, V3Hit::outline},
             Case{nearLine, false, true, false, V3Hit::nothing},
             Case{outside, true, true, true, V3Hit::nothing},
         }) {
        // A default pen or fill stands for none, so every case starts afresh from the same square.
        square.SetPen(hasPen ? pen : CV3Pen(), nullptr);
        square.SetFill(hasFill ? fill : CV3Fill(), nullptr);
        EXPECT_EQ(square.HitTest({point, 100, findsEmpty}), hit) << point.x << ' ' << hasPen << hasFill << findsEmpty;
    }
    square.SetFill({}, nullptr);
    square.membership = CV3Object::Membership::combined; // counts as filled, since it is a part of a combined shape
    // The square has no fill any more and empty shapes aren't asked for, so only the membership
    // can lead to this hit.
    EXPECT_EQ(square.HitTest({inside, 100}), V3Hit::inside);
}

// The storage is deleted with its last reference, so callers must keep the holder until they have
// read their streams.
Holder<IStorage> memoryFile() {
    constexpr uint32_t mode = STGM_CREATE | STGM_DELETEONRELEASE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE;
    Holder<IStorage> file;
    EXPECT_EQ(StgCreateDocfile("", mode, file.out()), S_OK);
    return file;
}

std::vector<uint8_t> previewOf(CV3Document& document) {
    const Holder<IStorage> file = memoryFile();
    std::vector<uint8_t> preview;
    EXPECT_EQ(document.Save(file.get(), false), S_OK);
    // Success is expected with and without a preview. If none is saved, reading gives no bytes,
    // which the test of the setting relies on.
    EXPECT_EQ(readStream(*file, "Preview.bmp", preview), S_OK);
    return preview;
}

TEST(OldPainting, savedFilesShowTheirFirstPage) {
    const auto old = loadOldDrawing("rectangle"); // red with a blue outline
    old->GetData()->settings.savesPreview = true;
    const KblStoredPicture picture = KblReadStoredPicture(previewOf(*old), {});
    ASSERT_TRUE(picture.colors);
    EXPECT_EQ(picture.colors->width, 120);
    EXPECT_EQ(picture.colors->height, 90);
    // Three bytes per pixel: pixel 60 of row 45 starts at byte 180 and is the centre of 120 x 90.
    // Red has to be strong there and green weak.
    const uint8_t* middle = picture.colors->row(45) + 3 * 60; // blue, green, red
    EXPECT_GT(middle[2], 200);
    EXPECT_LT(middle[1], 60);
    old->GetData()->settings.savesPreview = false;
    EXPECT_TRUE(previewOf(*old).empty());
}

// These points are in rectangles of the drawing, which has rows of four.
constexpr POINT process = {62000, 11000}, green = {86000, 11000}, clear = {14000, 35000};

// Paints the whole page on a small white canvas and returns the colour at a place given in units
// of the drawing. On a page 100000 wide the zoom is 0.002, and (62000, 11000) is read at pixel
// (124, 22).
COLORREF colorAt(const CV3DocData& drawing, POINT place, const DrawDevice& device, CV3Painter::Look look) {
    const Canvas canvas(200, 150);
    FillSolidRect(canvas.dc(), {0, 0, canvas.width, canvas.height}, RGB(255, 255, 255));
    const double zoom = double(canvas.width) / drawing.GetMeasure().page.width();
    paintObjects(drawing, canvas.dc(), zoom, device, look);
    return GetPixel(canvas.dc(), int(place.x * zoom), int(place.y * zoom));
}

// The transparency picture is stretched over the whole rectangle. Its brighter parts are more transparent.
TEST_F(Conversion, picturesMakeTransparent) {
    const auto old = loadOldDrawing("looks");
    const auto& objects = (*(*old->GetData()->pages.GetAt(1))->layers.GetFirst())->objects;
    // Indexes in the first layer. The fill of the second object becomes the transparency of the
    // first one.
    constexpr size_t withTransparency = 4, withPicture = 8;
    (*objects.GetAt(withTransparency))->SetTransparency(&(*objects.GetAt(withPicture))->GetFill(), nullptr);

    // Has to outlive the imported document, so it is declared before it.
    const DrawingLibrary::Call library;
    const auto imported = convert(*old->GetData(), *library.operator->());
    const Pixels after = paint(*imported, {200, 150});
    constexpr RECT box = {4000, 28000, 24000, 42000};
    // Tests three of the fields that result if the box is cut into 5 columns and 4 rows. `mean` is
    // the brightness of the picture there, from 0 to 255.
    for (const auto& [column, row, mean] : {std::tuple(0, 0, 30), {1, 0, 105}, {4, 3, 225}}) {
        // The middle of a field lies at an odd number of half fields. For column 0 and row 0 this
        // is 4000 + 20000 / 10 = 6000 and 28000 + 14000 / 8 = 29750.
        const POINT middle = {box.left + (2 * column + 1) * box.width() / 10,
                              box.top + (2 * row + 1) * box.height() / 8};
        constexpr int greenOfShape = 30;
        // The shape mixes with the white behind it. A mean of 30 gives 30 + 225 * 30 / 255 = 56,
        // and 225 gives 228.
        const int expected = greenOfShape + (255 - greenOfShape) * mean / 255;
        const COLORREF itself = colorAt(*old->GetData(), middle, {}, CV3Painter::Look::own);
        EXPECT_NEAR(GetGValue(itself), expected, 15) << column;
        const double zoom = double(after->width) / old->GetData()->GetMeasure().page.width();
        // Pixels have 4 bytes, with blue first, so + 1 reads green. The same tolerance applies to
        // the old painting and to the imported page.
        EXPECT_NEAR(after->row(int(middle.y * zoom))[4 * int(middle.x * zoom) + 1], expected, 15) << column;
    }
}

TEST(OldPainting, platesShowOneInkOfEachColour) {
    const auto old = loadOldDrawing("looks");
    const auto& objects = (*(*old->GetData()->pages.GetAt(1))->layers.GetFirst())->objects;
    for (const int32_t plate : {ColorPlate::cyan, ColorPlate::magenta, ColorPlate::yellow, ColorPlate::black})
        for (const auto& [place, number] : {std::pair(process, 2), std::pair(green, 3)}) {
            const CV3Color& color = (*objects.GetAt(size_t(number)))->GetFill().color;
            EXPECT_EQ(colorAt(*old->GetData(), place, {.plate = plate}, CV3Painter::Look::own),
                      color.GetComponent(CV3Color::Component(plate)))
                << plate << ' ' << number;
        }
}

TEST(OldPainting, masksAreBlackWhereverSomethingIs) {
    const auto old = loadOldDrawing("looks");
    constexpr POINT shadow = {90000, 3600}, paper = {60000, 70000};
    CV3Object& withPicture = *(*(*old->GetData()->pages.GetAt(1))->layers.GetFirst())->objects.GetAt(8)->object;
    CV3Shadow light;
    // Adds a tinted shadow of half strength. Where it falls, the mask must be as black as under a
    // solid shape.
    light.type = CV3Shadow::tinted;
    light.offsetX = light.offsetY = 4000;
    light.strength = 50;
    withPicture.SetShadow(light, nullptr);
    constexpr POINT lightShadow = {46000, 74000};
    for (const POINT place : {process, clear, shadow, lightShadow})
        EXPECT_EQ(colorAt(*old->GetData(), place, {}, CV3Painter::Look::mask), 0) << place.x;
    // A place without objects stays white; otherwise a mask that blackens the whole page would
    // pass.
    EXPECT_EQ(colorAt(*old->GetData(), paper, {}, CV3Painter::Look::mask), RGB(255, 255, 255));
}

TEST(OldPainting, linesHaveTheirEndsAtEveryQuality) {
    const auto old = loadOldDrawing("shapes");
    CV3Object& line = *(*(*old->GetData()->pages.GetAt(1))->layers.GetFirst())->objects.GetAt(10)->object;
    // A small area just past the end of the line, which gets ink only if something is drawn on
    // that end.
    constexpr RECT beyondItsEnd = {72400, 68500, 73300, 69400};
    const auto hasInk = [&](int32_t quality) {
        // Larger than the canvas of colorAt(), since the area is small: on a page 100000 wide it
        // is 9 pixels wide here, but would be about 2 there.
        const Canvas canvas(1000, 750);
        FillSolidRect(canvas.dc(), {0, 0, canvas.width, canvas.height}, RGB(255, 255, 255));
        const double zoom = double(canvas.width) / old->GetData()->GetMeasure().page.width();
        paintObjects(*old->GetData(), canvas.dc(), zoom, {.quality = quality});
        for (int y = int(beyondItsEnd.top * zoom); y < int(beyondItsEnd.bottom * zoom); ++y)
            for (int x = int(beyondItsEnd.left * zoom); x < int(beyondItsEnd.right * zoom); ++x)
                if (GetPixel(canvas.dc(), x, y) != RGB(255, 255, 255)) return true;
        return false;
    };
    constexpr int32_t disc = 1;
    CV3Pen pen = line.GetPen();
    for (const int32_t quality :
         {DrawDevice::onlyOutlines, DrawDevice::draft, DrawDevice::coarse, DrawDevice::normal}) {
        // The line is first painted without its end. This shows that the area is empty at this
        // quality, so ink found afterwards comes from the disc.
        pen.endArrow = 0;
        line.SetPen(pen, nullptr);
        EXPECT_FALSE(hasInk(quality)) << quality;
        pen.endArrow = disc;
        line.SetPen(pen, nullptr);
        EXPECT_TRUE(hasInk(quality)) << quality;
    }
}

TEST(OldPainting, leavesTheDocumentAsItIs) {
    for (const char* name : {"looks", "groups", "embedded", "texts", "table"}) {
        const auto old = loadOldDrawing(name);
        // Saves to a new storage at each call and returns the stream with the records, so that two
        // calls can be compared byte by byte.
        const auto records = [&] {
            Holder<IStorage> file = memoryFile();
            std::vector<uint8_t> bytes;
            EXPECT_EQ(old->Save(file.get(), false), S_OK);
            EXPECT_EQ(readStream(*file, "Vionex_doc.kmf", bytes), S_OK);
            return bytes;
        };
        const auto before = records();
        // The colours don't matter here. Painting at each quality, and then as a mask, just has to
        // leave the saved bytes as they were.
        for (const int32_t quality :
             {DrawDevice::onlyOutlines, DrawDevice::draft, DrawDevice::coarse, DrawDevice::normal})
            colorAt(*old->GetData(), {}, {.quality = quality}, CV3Painter::Look::own);
        colorAt(*old->GetData(), {}, {}, CV3Painter::Look::mask);
        EXPECT_EQ(records(), before) << name;
    }
}

// The ends of a blend are found themselves; for the steps between them the blend is found.
TEST(OldPainting, clicksFindTheStepsOfBlends) {
    const auto old = loadOldDrawing("groups");
    const auto& objects = (*(*old->GetData()->pages.GetAt(1))->layers.GetFirst())->objects;
    const RECT& page = old->GetData()->GetMeasure().page;
    const auto hit = [&](size_t number, POINT at) {
        // The places below count from the corner of the page, so its origin is added.
        return (*objects.GetAt(number))->HitTest({{page.left + at.x, page.top + at.y}, 50});
    };
    constexpr size_t start = 3, end = 4, blend = 7;
    constexpr POINT atEnd = {85000, 61000}, atStep = {25800, 56200}, between = {18400, 55600};
    EXPECT_EQ(hit(blend, atStep), V3Hit::inside);
    // The blend is found by its steps, not by its bounds, so a click into a gap finds nothing.
    EXPECT_EQ(hit(blend, between), V3Hit::nothing);
    // The blend leaves this place to its end, which the next line finds there. Otherwise the end
    // couldn't be told from the blend.
    EXPECT_EQ(hit(blend, atEnd), V3Hit::nothing);
    EXPECT_EQ(hit(end, atEnd), V3Hit::inside);
    EXPECT_EQ(hit(start, atStep), V3Hit::nothing);
}
} // namespace
