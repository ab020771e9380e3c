// Tests for exporting pages.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <fstream>

#include <fmt/format.h>

#include "common/drawing/files.h"
#include "common/drawing/layers.h"
#include "common/drawing/printing.h"
#include "common/drawing/progress.h"
#include "common/drawing/selection.h"
#include "common/graphic_filters.h"
#include "drawing/document/view_list.h"
#include "drawing/geometry/conversions.h"
#include "drawing/painting/canvas.h"
#include "drawing/painting/complex_fill.h"
#include "drawing/painting/test_set_aside.h"
#include "drawing/render/test_sheet.h"
#include "drawing/render/test_viewers.h"
#include "drawing/services/registry_settings.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "platform/base/bytes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/reader.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/text.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/component.h"
#include "platform/objects/data_object.h"
#include "platform/windows/test_window.h"

namespace {
// Exports small sheets to many kinds of files and examines the results: their first bytes, records
// or pixels, or what other programs read from them. The usual path is that a sheet gets shapes,
// its file interface writes into a temporary folder, and the file is read back as text or as an
// image. Several tests walk through metafiles record by record, which needs the headers to be
// skipped and the length of each record to be honoured. Coordinates are thousandths of a
// millimetre, so an inch is 25'400. The clip test here works without a sheet, on outlines in
// memory.
TEST(PostScriptClip, KeepsCurvesAndShortLines) {
    std::vector<tagFPOINT> points = {{0, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 0}};
    const FOutlineHolder square(CreateFMegaPPLineFromFPoints(points.data(), int(points.size())));
    EXPECT_EQ(postScriptClip(*square),
              "gsave newpath\n 0 0 moveto 100 0 lineto 100 100 lineto 0 100 lineto 0 0 lineto\n"
              "closepath\neoclip\n");
    // Halves are rounded away from zero: -2.5 becomes -3 and 2.5 becomes 3. The curve has to stay
    // one `curveto` rather than be split into lines.
    FPath curve;
    curve.addCurve({-2.5f, 2.5f}, {10, 0}, {20, 0});
    curve.add({30, 5}, nodeEnd);
    tagFMEGAPLINE line = curve.line();
    EXPECT_EQ(postScriptClip({&line, 1}), "gsave newpath\n -3 3 moveto 10 0 20 0 30 5 curveto\nclosepath\neoclip\n");
}

TEST(Exports, WriteEveryFormatOrLeaveTheOldFile) {
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    const std::string at = folder.path + "/";
    auto read = [&](const std::string& name) {
        std::ifstream in(at + name, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {});
    };
    std::ofstream(at + "old.eps") << "as it was";
    auto write = [&](const std::string& path) { return file->ExportFile(path.c_str(), 1, false, false); };
    // The page is still empty, and an export without contents reports success but writes nothing.
    // The old file must therefore keep its text.
    EXPECT_EQ(write(at + "old.eps"), S_OK) << "there is nothing yet";
    EXPECT_EQ(read("old.eps"), "as it was");

    sheet.ellipse(
        {page.left, page.top, page.left + 25'400, page.top + 25'400},
        {sheet.gradient({tagVNXFILLSTYLEDATA::radial, {{{0, 0, 0}, 0}, {{0, 0xFFFFFF, 0}, 1}}, 0, 0.5f, 0.5f}),
         thinPen});
    const std::pair<const char*, const char*> formats[] = {
        {"a.eps", "\xC5\xD0\xD3\xC6"}, {"a.AI", "%!PS-Adobe"}, {"a.pdf", "%PDF-"},
        {"a.dxf", "0\nSECTION"},       {"a.plt", "IN;"},       {"a.tif", "II*"},
        {"a.png", "\x89PNG"},          {"a.jpg", "\xFF\xD8"},  {"a.emf", "\x01"},
        {"a.wmf", "\xD7\xCD\xC6\x9A"}};
    // The links point to the same file, so a format that writes through its link would also spoil
    // the comparison for the formats after it.
    for (const auto& [name, start] : formats) {
        std::filesystem::create_symlink("old.eps", at + name);
        EXPECT_EQ(write(at + name), S_OK) << name;
        EXPECT_TRUE(read(name).starts_with(start)) << name;
        EXPECT_EQ(read("old.eps"), "as it was") << name << " takes the link's place, not that of the file behind it";
    }
    // `identify` may print a fraction, because PNG stores whole pixels per metre: 96 dots per inch
    // are 3779.5, and 3780 of them give 96.01. Hence the rounding.
    const std::string dotsPerInch = outputOf("identify", {"-units", "PixelsPerInch", "-format", "%x", at + "a.png"});
    EXPECT_EQ(std::lround(std::atof(dotsPerInch.c_str())), 96);
    for (const char* part : {"(Base layer) Ln", "%AI5_BeginGradient"})
        EXPECT_NE(read("a.AI").find(part), std::string::npos) << part;
    EXPECT_EQ(write(at + "a.unknown"), E_UNEXPECTED);
    EXPECT_EQ(write(at + "missing/a.eps"), S_FALSE);
}

TEST(Exports, HoldPhotographsAsFineAsPaperShowsThem) {
    const TestFolder folder;
    const std::string photograph = folder.path + "/photograph.bmp";
    const OwnedImage image(KBLCreateImage(1600, 1200, 24));
    ASSERT_TRUE(KBLSaveImage(image.get(), photograph.c_str(), bmpFormat, 0, 0, nullptr));
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    sheet.picture(photograph, {page.left, page.top, page.left + 50'800, page.top + 38'100}); // two inches wide
    tagVNXFILLSTYLEDATA tiled;
    tiled.kind = tagVNXFILLSTYLEDATA::bitmap;
    tiled.tiled = 1;
    tiled.stops = tiled.firstStop = 5000; // size of a tile
    const StyleReference tile[] = {{sheet.pictureStyle(photograph), bitmapRole}};
    sheet.ellipse({page.left, page.top, page.left + 25'400, page.top + 25'400},
                  {sheet.add(makeStyle(CLSID_VnxFillStyle, &tiled, sizeof tiled, tile))});
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    // At 300 pixels per inch, 2 by 1.5 inches are 600 by 450 pixels, or 1'080'000 bytes at four
    // per pixel. The photograph at full size has 1600 * 1200 * 3 = 5'760'000 bytes, more than
    // three times this number, so a file that holds it unreduced fails the test.
    constexpr size_t bytes = 600 * 450 * 4;
    for (const char* name : {"/a.emf", "/a.wmf", "/a.eps"}) {
        ASSERT_EQ(file->ExportFile((folder.path + name).c_str(), 1, false, false), S_OK);
        EXPECT_LT(readTextFile(folder.path + name).valueOr("").size(), 3 * bytes) << name;
    }
    // Copied objects contain the same metafile.
    Holder<IVnxSelection> selection;
    sheet.document->GetSelection(selection.out());
    selection->SelectAll(1);
    Holder<IDataObject> copied;
    const tagVNXCOPYOPTIONS options{.bitmap = 0, .enhancedMetafile = 1};
    ASSERT_EQ(file->CreateDataObject(copied.out(), &options), S_OK);
    const FORMATETC format{.cfFormat = CF_ENHMETAFILE, .tymed = TYMED_ENHMF};
    STGMEDIUM medium;
    ASSERT_EQ(copied->GetData(&format, &medium), S_OK);
    EXPECT_LT(GetEnhMetaFileBits(medium.hEnhMetaFile).size(), 3 * bytes);
    ReleaseStgMedium(&medium);
}

TEST(Exports, AreNeverMadeWithoutTheirPhotographs) {
    const TestFolder folder;
    const std::string photograph = folder.path + "/photograph.bmp";
    ASSERT_TRUE(KBLSaveImage(pictureSetAside().get(), photograph.c_str(), bmpFormat, 0, 0, nullptr));
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    sheet.picture(photograph, {page.left, page.top, page.left + 50'800, page.top + 38'100});
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    // The pass with the photograph comes first, since nothing here brings it back once it is lost.
    for (const bool isLost : {false, true}) {
        if (isLost) losePictures();
        for (const char* name : {"/a.pdf", "/a.png", "/a.emf", "/a.eps"}) {
            const std::string path = folder.path + name;
            // The old text is put there before each export. If it is still there afterwards, the
            // export has left the file alone, which is what has to happen once the photograph is
            // lost.
            ASSERT_TRUE(replaceFile(path, "old"));
            EXPECT_EQ(file->ExportFile(path.c_str(), 1, false, false), isLost ? S_FALSE : S_OK) << name;
            EXPECT_EQ(readTextFile(path).valueOr("") == "old", isLost) << name;
        }
        EXPECT_EQ(file->ExportPdf((folder.path + "/a.pdf").c_str(), {}), isLost ? E_FAIL : S_OK);
    }
}

TEST(Exports, PutPicturesIntoMetafilesPixelByPixel) {
    const TestFolder folder;
    const std::string path = folder.path + "/small.bmp";
    // A row of 14 pixels uses 42 bytes, which a bitmap pads to 44. The spans are cut to the 42
    // that hold colours, so the search in the files doesn't depend on the padding.
    constexpr int width = 14, height = 10, rowBytes = 3 * width;
    const OwnedImage image(KBLCreateImage(width, height, 24));
    const auto row = [&](int y) {
        return std::span(KBLGetBits(image.get()) + ptrdiff_t(y) * KBLGetScanBytes(image.get()), rowBytes);
    };
    // The factor 77 gives the ten rows different first bytes (0, 77, 154, 231, 52 and so on), so
    // no row equals another.
    for (int y = 0; y < height; ++y)
        for (int at = 0; at < rowBytes; ++at)
            row(y)[size_t(at)] = uint8_t(at * 31 + y * 77);
    ASSERT_TRUE(KBLSaveImage(image.get(), path.c_str(), bmpFormat, 0, 0, nullptr));

    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    // The small picture is stretched to uneven edges within a larger frame. Its rows must still be
    // found in the file unchanged, so it can't have been scaled before it was stored.
    sheet.picture(path, {page.left + 1237, page.top + 3571, page.left + 74'414, page.top + 55'843});
    sheet.rectangle({page.left, page.top, page.left + 131'071, page.top + 99'991}, {-1, thinPen});
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    using namespace std::string_view_literals;
    // The suffix `sv` keeps the length of the literals. Without it, the first one would end at its
    // first zero byte, and the search would be content with a single byte.
    const std::pair<const char*, std::string_view> files[] = {{"/a.emf", "\x15\0\0\0\x0C\0\0\0\x04"sv},
                                                              {"/a.wmf", "\x07\x01\x04"sv}};
    for (const auto& [name, shrinksSmoothly] : files) {
        ASSERT_EQ(file->ExportFile((folder.path + name).c_str(), 1, false, false), S_OK);
        const std::string written = readTextFile(folder.path + name).valueOr("");
        EXPECT_NE(written.find(shrinksSmoothly), std::string::npos) << name;
        for (int y = 0; y < height; ++y)
            EXPECT_NE(written.find(asText(row(y))), std::string::npos) << name << ", row " << y;
    }
}

// Office programs draw pens with custom dashes as solid lines, and read the colours of translucent pixels wrongly.
TEST(Exports, WriteDashesAsLinesAndMixColorsInMetafiles) {
    const TestSheet sheet;
    const POINT at = {sheet.data().GetPageRect()->left, sheet.data().GetPageRect()->top};
    sheet.curve(TestSheet::line({at, {at.x + 100'000, at.y}}), {-1, firstDashedPen + 1});
    sheet.rectangle({at.x, at.y, at.x + 20'000, at.y + 20'000}, {sheet.solid(0x3030D0), -1, -1, halfTransparency});
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    ASSERT_EQ(file->ExportFile((folder.path + "/a.emf").c_str(), 1, false, false), S_OK);
    const std::string bytes = readTextFile(folder.path + "/a.emf").valueOr("");
    constexpr uint32_t polylines = 7, stretchBits = 81, shortPolylines = 90, createPen = 95, alphaBlend = 114;
    int pens = 0, pictures = 0;
    uint32_t lines = 0;
    // A record begins with its kind and its size, and the size counts these 8 bytes too: a record
    // of 12 bytes leaves 4 to read. Each gets a reader of its own, so what a branch leaves unread
    // doesn't displace the next record.
    for (ByteReader in(asBytes(bytes)); in.left() > 0 && !in.failed();) {
        const uint32_t kind = in.u32();
        ByteReader record(in.bytes(in.u32() - 8));
        if (kind == createPen) {
            // The 20 bytes before the pen's style are its handle and the places and sizes of a
            // bitmap. The mask keeps the lowest four bits, as higher ones hold the caps, joins and
            // type of the pen.
            record.skip(20);
            EXPECT_NE(record.u32() & 0xF, uint32_t(PS_USERSTYLE));
            ++pens;
        }
        EXPECT_NE(kind, alphaBlend);
        // The translucent rectangle has to arrive as one ordinary picture with its colours already
        // mixed, so this kind is counted, while the kind with transparency fails the check above.
        pictures += kind == stretchBits;
        if (kind != polylines && kind != shortPolylines) continue;
        record.skip(16);
        lines += record.u32();
    }
    EXPECT_GT(pens, 0);
    EXPECT_EQ(pictures, 1);
    // The sheet has a single line of 100 mm. More than ten lines in the file mean that its dashes
    // were written one by one.
    EXPECT_GT(lines, 10u);
}

// Office programs show holes where parts of a shape overlap.
TEST(Exports, WriteWideLinesIntoMetafilesInOnePiece) {
    const TestSheet sheet;
    const POINT at = {sheet.data().GetPageRect()->left, sheet.data().GetPageRect()->top};
    tagVNXPENSTYLEDATA pen;
    pen.width = 8000;
    // The line goes right, back to the left and right again, so its 8 mm wide parts overlap at two
    // sharp corners. An outline made for each part would give several polygons.
    sheet.curve(TestSheet::line({at, {at.x + 60'000, at.y}, {at.x, at.y + 40'000}, {at.x + 60'000, at.y + 40'000}}),
                {-1, sheet.pen(pen)});
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    ASSERT_EQ(file->ExportFile((folder.path + "/a.wmf").c_str(), 1, false, false), S_OK);
    const std::string bytes = readTextFile(folder.path + "/a.wmf").valueOr("");
    constexpr uint16_t polygons = 0x538;
    int pieces = 0;
    ByteReader in(asBytes(bytes));
    for (in.skip(22 + 18); in.left() > 0 && !in.failed();) { // skips two headers
        // Sizes are counted in 16-bit words and include the 4 bytes of the size itself: 10 words
        // are 20 bytes, of which 16 remain for the kind and the parameters.
        ByteReader record(in.bytes(size_t(in.u32()) * 2 - 4));
        // The first parameter of this record is its number of polygons. The numbers are added up,
        // so a shape that is spread over several records is noticed too.
        if (record.u16() == polygons) pieces += record.u16();
    }
    EXPECT_EQ(pieces, 1);
}

// Some programs show the whole rectangle of pictures that are combined with what lies below.
TEST(Exports, OnlyCopyPicturesInOldMetafiles) {
    const TestFolder folder;
    const std::string photograph = folder.path + "/photograph.bmp";
    ASSERT_TRUE(
        KBLSaveImage(OwnedImage(KBLCreateImage(40, 30, 24)).get(), photograph.c_str(), bmpFormat, 0, 0, nullptr));
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    const RECT box = {page.left + 20'000, page.top + 20'000, page.left + 60'000, page.top + 50'000};
    tagVNXFILLSTYLEDATA fill;
    fill.kind = tagVNXFILLSTYLEDATA::bitmap;
    const StyleReference picture[] = {{sheet.pictureStyle(photograph), bitmapRole}};
    sheet.ellipse(box, {sheet.add(makeStyle(CLSID_VnxFillStyle, &fill, sizeof fill, picture))});
    sheet.picture(photograph, box);
    // The shear turns the picture into a parallelogram, which like the ellipse leaves parts of its
    // surrounding rectangle empty. Even so, the records that hold the pictures may do no more than
    // copy.
    const tagTRANSFORMMATRIX2D slanted = {1, 0.2, 0, 1, 0, 0};
    CServer& objects = *layerOf(pageOf(sheet.data().GetPage(1))->layer(0))->objects();
    ASSERT_EQ(objectOf(objects.GetLast())->implementation()->Transform(&slanted), S_OK);
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    ASSERT_EQ(file->ExportFile((folder.path + "/a.wmf").c_str(), 1, false, false), S_OK);
    const std::string bytes = readTextFile(folder.path + "/a.wmf").valueOr("");
    constexpr uint16_t stretchDib = 0xF43;
    int pictures = 0;
    ByteReader in(asBytes(bytes));
    for (in.skip(22 + 18); in.left() > 0 && !in.failed();) { // skips two headers
        ByteReader record(in.bytes(size_t(in.u32()) * 2 - 4));
        if (record.u16() != stretchDib) continue;
        // The first parameter tells how the picture is combined with what lies below. With the
        // count of 2 at the end, neither shape can escape this check by being left out.
        EXPECT_EQ(record.u32(), SRCCOPY);
        ++pictures;
    }
    EXPECT_EQ(pictures, 2);
}

TEST(Exports, WriteTheSizeOfMetafilesInTheUnitsOfTheirRecords) {
    const TestSheet sheet;
    const POINT at = {sheet.data().GetPageRect()->left, sheet.data().GetPageRect()->top};
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    // The second rectangle covers the first from the same corner, so the exported area is 6 by 1
    // inches in the second pass.
    for (const int inches : {1, 6}) {
        sheet.rectangle({at.x, at.y, at.x + inches * 25'400, at.y + 25'400}, {blackFill});
        ASSERT_EQ(file->ExportFile((folder.path + "/a.wmf").c_str(), 1, false, false), S_OK);
        const std::string bytes = readTextFile(folder.path + "/a.wmf").valueOr("");
        const size_t window = bytes.find("\x0C\x02", 22 + 18); // SetWindowExt
        ASSERT_NE(window, std::string::npos);
        // A `char` above 127 may be negative and would fill the upper bits of the result, so the
        // bytes are made unsigned before they are combined.
        const auto word = [&](size_t place) { return uint8_t(bytes[place]) | uint8_t(bytes[place + 1]) << 8; };
        // The header stores the right edge before the bottom, but the record stores the height
        // before the width, hence the crossed offsets. The last of these checks divides the width
        // by the header's units per inch, at 14.
        EXPECT_EQ(word(10), word(window + 4));
        EXPECT_EQ(word(12), word(window + 2));
        EXPECT_NEAR(double(word(10)) / word(14), inches, 0.001);

        ASSERT_EQ(file->ExportFile((folder.path + "/a.emf").c_str(), 1, false, false), S_OK);
        const std::string enhanced = readTextFile(folder.path + "/a.emf").valueOr("");
        const auto number = [&](size_t place) {
            return ByteReader(asBytes(enhanced).subspan(std::min(place, enhanced.size()))).i32();
        };
        using namespace std::string_view_literals;
        const size_t setWindow = enhanced.find("\x09\0\0\0\x10\0\0\0"sv) + 8;
        const size_t setViewport = enhanced.find("\x0B\0\0\0\x10\0\0\0"sv) + 8;
        for (const size_t side : {0, 4}) { // width, height
            // The header gives the size of the reference device in pixels at 72 and in millimetres
            // at 80. A device of 320 mm and 1280 pixels has 250 micrometres per pixel, and the
            // window must be this many times as large as the viewport.
            const double micrometersPerPixel = 1000.0 * number(80 + side) / number(72 + side);
            EXPECT_NEAR(number(setWindow + side), number(setViewport + side) * micrometersPerPixel, 1)
                << "other programs would cut the borders";
            // The right and bottom edges of the frame, at 32 and 36, are in hundredths of a
            // millimetre, so the factor 10 makes them micrometres like the window. One pixel of
            // difference is allowed.
            EXPECT_NEAR(number(setWindow + side), number(32 + side) * 10, micrometersPerPixel);
        }
    }
}

TEST(Exports, HoldWhatIsVisibleAndMayBePrinted) {
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    const auto write = [&](const char* words, int x, int number = 1) {
        sheet.text({page.left + x, page.top, page.left + x + 30'000, page.top + 10'000}, words, number);
    };
    write("Shown", 10'000);
    // This box ends 10 mm left of the page, so the word must be missing from exports of whole
    // pages.
    write("Beside", -40'000);
    Holder<IVnxVirtualLayers> layers;
    sheet.document->GetVirtualLayers(layers.out());
    Holder<IVnxSelection> selection;
    sheet.document->GetSelection(selection.out());
    // Each pass puts a word on the first layer, makes a layer that lacks one property, and moves
    // the word there. `property != ids[0]` is 0 for the property to switch off and 1 for the
    // other.
    for (const auto& [words, property] :
         {std::pair("Hidden", IVnxVirtualLayers::visible), std::pair("Unprinted", IVnxVirtualLayers::printable)}) {
        write(words, 60'000);
        tagOBJECTDATA last =
            objectOf(layerOf(pageOf(sheet.data().GetPage(1))->layer(0))->objects()->GetLast())->place();
        int layer = 0;
        layers->GetLayerRange(nullptr, &layer);
        const int ids[] = {IVnxVirtualLayers::visible, IVnxVirtualLayers::printable};
        intptr_t values[] = {property != ids[0], property != ids[1]};
        ASSERT_EQ(layers->AddLayer(layer, &layer, ids, values, 2), S_OK);
        ASSERT_EQ(sheet.document->MoveObjectToLayer(&last, layer), S_OK);
    }
    write("Master", 10'000, 0);
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    const std::string pdf = folder.path + "/a.pdf", eps = folder.path + "/a.eps", png = folder.path + "/a.png";
    // With 0, both properties are on and the master page shows. The next two passes switch off one
    // each, and since a pass sets both, nothing remains from the one before.
    for (const int property : {0, int(IVnxVirtualLayers::visible), int(IVnxVirtualLayers::printable)}) {
        for (const int id : {int(IVnxVirtualLayers::visible), int(IVnxVirtualLayers::printable)}) {
            intptr_t value = id != property;
            layers->AccessLayerProperties(true, IVnxVirtualLayers::masterPage, &id, &value, 1);
        }
        for (const std::string& path : {pdf, eps})
            ASSERT_EQ(file->ExportPages(path.c_str(), {}), S_OK);
        for (const std::string& written : {outputOf("pdftotext", {pdf, "-"}), readTextFile(eps).valueOr("")}) {
            EXPECT_NE(written.find("Shown"), std::string::npos);
            EXPECT_EQ(written.find("Master") != std::string::npos, property == 0);
            for (const char* missing : {"Beside", "Hidden", "Unprinted"})
                EXPECT_EQ(written.find(missing), std::string::npos) << missing;
        }
    }
    ASSERT_EQ(file->ExportFile(png.c_str(), 1, false, false), S_OK);
    const OwnedImage picture(KBLLoadImage(nullptr, png.c_str(), nullptr));
    // The shown word has the space from 10 to 40 mm, and the hidden ones would stretch the picture
    // to 90 mm. It would then be 80 mm wide, about 302 pixels at 96 per inch.
    EXPECT_LT(KBLWidth(picture.get()), 80 * 96 / 25.4) << "hidden objects have no room";
}

TEST(Exports, ShowPagesInTheColorOfTheirPaper) {
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    sheet.rectangle({page.left, page.top, page.left + 50'000, page.top + 50'000}, {whiteFill});
    const tagCOLORDATALITE blue = {0, RGB(0, 0, 200), 0};
    const int id = IVnxVirtualLayers::paperColor;
    intptr_t value = reinterpret_cast<intptr_t>(&blue);
    Holder<IVnxVirtualLayers> layers;
    sheet.document->GetVirtualLayers(layers.out());
    ASSERT_EQ(layers->AccessLayerProperties(true, IVnxVirtualLayers::documentGeometry, &id, &value, 1), S_OK);
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    for (const char* name : {"/a.png", "/a.tif"}) {
        const std::string path = folder.path + name;
        ASSERT_EQ(file->ExportPages(path.c_str(), {}), S_OK);
        const OwnedImage picture(KBLLoadImage(nullptr, path.c_str(), nullptr));
        // Rows start at the bottom, so y = 1 gives the row at nine tenths of the height. The
        // column is rounded to a whole pixel before it is multiplied by 3; the other way round,
        // the address could fall between the colour bytes of a pixel.
        const auto colorAt = [&](int x, int y) { // x and y are tenths of the size
            const uint8_t* const pixel = KBLGetBits(picture.get()) +
                                         KBLHeight(picture.get()) * (10 - y) / 10 * KBLGetScanBytes(picture.get()) +
                                         KBLWidth(picture.get()) * x / 10 * 3;
            return RGB(pixel[2], pixel[1], pixel[0]);
        };
        EXPECT_EQ(colorAt(1, 1), RGB(255, 255, 255)) << name;
        EXPECT_EQ(colorAt(8, 8), RGB(0, 0, 200)) << name;
    }
    // EPS files have a background only if it is enabled in their settings.
    const std::string settings = path::join(configFolder(), "psexport.ini");
    for (const bool hasBackground : {false, true}) {
        ASSERT_TRUE(replaceFile(settings, fmt::format("[psexport]\n~Mode=Usual\nUsual=psexport.1\n[Usual]\n"
                                                      "Driver=psexport.1\nAI=0\nBackground Rect={:d}\n",
                                                      hasBackground)));
        ASSERT_EQ(file->ExportPages((folder.path + "/a.eps").c_str(), {}), S_OK);
        const auto filters = graphicFilters();
        ASSERT_TRUE(filters);
        const auto read = (*filters)->read(folder.path + "/a.eps", {});
        ASSERT_TRUE(read) << read.error().text;
        // The green shows through where the file paints nothing. The point at 8, 8 is outside the
        // white rectangle, so it has the blue of the paper if a background was written and stays
        // green otherwise.
        const Canvas canvas(10, 10);
        FillSolidRect(canvas.dc(), {0, 0, 10, 10}, RGB(0, 99, 0));
        PlayEnhMetaFile(canvas.dc(), read->pages[0].picture, {0, 0, 10, 10});
        EXPECT_EQ(GetPixel(canvas.dc(), 8, 8), hasBackground ? RGB(0, 0, 200) : RGB(0, 99, 0));
    }
    (void)deleteFile(settings);
}

TEST(Exports, GivePlottersAndDrawingProgramsOutlines) {
    const TestSheet sheet;
    const POINT at = {sheet.data().GetPageRect()->left, sheet.data().GetPageRect()->top};
    sheet.rectangle({at.x, at.y, at.x + 50'000, at.y + 25'000}, {-1, thinPen});
    // The outlines are expected without this shadow: 5 mm beside its line, it would add a path to
    // the exact text for the plotter.
    tagVNXSHADOWSTYLEDATA shadow;
    shadow.x.units = shadow.y.units = 5000;
    const int32_t unseen = sheet.add(makeStyle(CLSID_VnxShadowStyle, &shadow, sizeof shadow));
    // The last point is 10 units, or 0.4 steps, beyond the one before. With the offset of 2 steps,
    // both round to 402, 602, so the plotter file holds them as one point.
    sheet.curve(TestSheet::line({{at.x, at.y}, {at.x + 10'000, at.y + 10'000}, {at.x + 10'010, at.y + 10'010}}),
                {-1, thinPen, unseen});
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    const auto written = [&](const std::string& name) {
        EXPECT_EQ(file->ExportFile((folder.path + name).c_str(), 1, false, false), S_OK);
        return readTextFile(folder.path + name).valueOr("");
    };
    // There are 40 steps per millimetre, and each point is written once. The offset of 2 steps is half the width of the
    // line around the shapes.
    EXPECT_EQ(written("/a.plt"), "IN;SP1;\n"
                                 "PU2,1002;PD2002,1002;PD2002,2;PD2,2;PD2,1002;PU;\n"
                                 "PU2,1002;PD402,602;PU;\n"
                                 "SP0;\n");
    const std::string exchange = written("/a.dxf");
    // Builds a list of corners as DXF holds it, with a group code and its value on separate lines.
    // The flag put before it is 1 for the closed rectangle and 0 for the open line.
    const auto vertices = [](std::initializer_list<std::pair<const char*, const char*>> points) {
        std::string text;
        for (const auto& [x, y] : points)
            text += std::string("0\nVERTEX\n8\n0\n10\n") + x + "\n20\n" + y + "\n";
        return text + "0\nSEQEND\n";
    };
    constexpr const char* start = "0\nPOLYLINE\n8\n0\n66\n1\n70\n";
    EXPECT_NE(
        exchange.find(
            start +
            ("1\n" +
             vertices({{"0.0500", "25.0500"}, {"50.0500", "25.0500"}, {"50.0500", "0.0500"}, {"0.0500", "0.0500"}}))),
        std::string::npos)
        << exchange;
    // The middle point, which lies on the straight line between the ends, isn't expected here.
    // Heights run upwards, so the end is at 25.05 - 10.01 = 15.04.
    EXPECT_NE(exchange.find(start + ("0\n" + vertices({{"0.0500", "25.0500"}, {"10.0600", "15.0400"}}))),
              std::string::npos)
        << exchange;

    sheet.text({at.x, at.y, at.x + 50'000, at.y + 25'000}, "Soon");
    const std::string word = written("/a.dxf");
    size_t points = 0;
    for (size_t found = 0; (found = word.find("VERTEX", found)) != word.npos; ++found)
        ++points;
    // The two earlier shapes have six corners at most, so more than 50 points mean that the
    // outlines of the letters are there.
    EXPECT_GT(points, 50);
    EXPECT_LT(points, 200) << "curves have few points";
}

TEST(Exports, KeepWordsUnlessTheyAreToBeCurves) {
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    sheet.text({page.left, page.top, page.left + 100'000, page.top + 20'000}, "Hamburg lies there");
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    const std::string at = folder.path + "/";
    for (const bool asCurves : {false, true}) {
        sheet.data().views()->SendCommand(nullptr, asCurves ? IVnxView::drawTextAsCurves : IVnxView::drawTextAsText,
                                          nullptr);
        ASSERT_EQ(file->ExportFile((at + "a.pdf").c_str(), 1, false, false), S_OK);
        if (std::system(("pdftotext " + at + "a.pdf " + at + "a.txt").c_str()) != 0) GTEST_SKIP() << "no reader";
        std::ifstream in(at + "a.txt");
        const std::string words(std::istreambuf_iterator<char>(in), {});
        EXPECT_EQ(words.find("Hamburg lies there") == words.npos, asCurves) << words;
    }
    // The loop ends with text drawn as curves. Without this command, the metafile would hold
    // outlines instead of words, and `Hamburg` couldn't be found in it.
    sheet.data().views()->SendCommand(nullptr, IVnxView::drawTextAsText, nullptr);
    const std::string hebrew = "\u05E9\u05DC\u05D5\u05DD";
    sheet.text({page.left, page.top + 30'000, page.left + 100'000, page.top + 50'000}, hebrew);
    ASSERT_EQ(file->ExportFile((at + "a.emf").c_str(), 1, false, false), S_OK);
    const std::string metafile = readTextFile(at + "a.emf").valueOr("");
    // A metafile stores its text in UTF-16, so the search compares the bytes of these units rather
    // than those of the original string.
    const auto holds = [&](const std::string& text) {
        const std::u16string units = toUtf16(text);
        const std::string_view bytes(reinterpret_cast<const char*>(units.data()), units.size() * 2);
        return metafile.find(bytes) != metafile.npos;
    };
    EXPECT_TRUE(holds("Hamburg"));
    EXPECT_FALSE(holds(hebrew)) << "office programs would misplace its letters";
}

TEST(Exports, AskHowPicturesAndMetafilesAreToBe) {
    MemoryHost& desktop = memoryHost();
    const TestWindow owner{"owner", {0, 0, 900, 700}, {.style = WS_VISIBLE | WS_POPUP}};
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    sheet.ellipse({page.left, page.top, page.left + 100'000, page.top + 100'000}, {sheet.solid(0x0000FF), thinPen});
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    const auto write = [&](const std::string& name, int key) {
        // `ExportPages` waits for an answer to its dialog, so the key press has to be arranged
        // before the call.
        desktop.later([&desktop, key] { desktop.press(key); });
        return file->ExportPages((folder.path + name).c_str(), {.owner = owner});
    };
    const auto read = [&](const std::string& name) { return readTextFile(folder.path + name).valueOr(""); };
    EXPECT_EQ(write("/a.gif", VK_ESCAPE), E_ABORT);
    EXPECT_FALSE(fileExists(folder.path + "/a.gif"));

    constexpr const char* section = "Dialogs\\ExportBmp";
    // The dialog starts with these stored values, and the Return key accepts them, so the test
    // needs no other input.
    for (const auto& [name, value] : {std::pair("isSizeXY", 0),
                                      {"isSizeDPI", 1},
                                      {"sizeDPI", 50},
                                      {"bpp", 4},
                                      {"ditherPalette", 1},
                                      {"transparent", 1}})
        SaveRegInt(section, name, value);
    ASSERT_EQ(write("/a.gif", VK_RETURN), S_OK);
    const OwnedImage picture(KBLLoadImage(nullptr, (folder.path + "/a.gif").c_str(), nullptr));
    EXPECT_EQ(KBLWidth(picture.get()), page.width() * 50 / 25'400);
    const size_t control = read("/a.gif").find("\x21\xF9\x04");
    ASSERT_NE(control, std::string::npos);
    EXPECT_TRUE(read("/a.gif")[control + 3] & 1) << "the paper can be seen through";

    ASSERT_EQ(write("/a.wmf", VK_RETURN), S_OK);
    const std::string colored = read("/a.wmf");
    SaveRegInt("Dialogs\\ExportWmf", "isSeparateColor", 1);
    ASSERT_EQ(write("/a.wmf", VK_RETURN), S_OK);
    EXPECT_EQ(colored.substr(0, 4), "\xD7\xCD\xC6\x9A");
    EXPECT_NE(read("/a.wmf"), colored) << "cyan only";
}

TEST(Exports, StopWhenTheUserWants) {
    // Answers the first report of progress with a cancellation, so a writer has to stop early,
    // pass this on as E_ABORT and leave no file.
    struct Stopped final : Component<IVnxProgress> {
        HRESULT SetPos(const float*, const char*) override { return cancelled; }
        HRESULT SetPos(const float*, uint32_t) override { return cancelled; }
        HRESULT Show(bool) override { return S_OK; }
        HRESULT SetPhases(uint32_t, const float*, bool) override { return S_OK; }
        HRESULT NextPhase() override { return S_OK; }
        HRESULT SetDelay(int, bool) override { return S_OK; }
    };
    const TestSheet sheet;
    sheet.fill();
    const auto progress = Holder<IVnxProgress>::take(new Stopped);
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const TestFolder folder;
    for (const char* name : {"/a.eps", "/a.tif", "/a.png", "/a.emf", "/a.wmf", "/a.pdf"}) {
        EXPECT_EQ(file->ExportPages((folder.path + name).c_str(), {.progress = progress.get()}), E_ABORT) << name;
        EXPECT_FALSE(fileExists(folder.path + name)) << name;
    }
}
} // namespace
