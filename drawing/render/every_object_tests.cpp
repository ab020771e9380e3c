// Every kind of object with every kind of look, on its way through files, the clipboard and steps that are undone: it
// stays where it is, and looks as it did.
#include <gtest/gtest.h>

#include <array>
#include <functional>

#include <unistd.h>

#include "common/drawing/files.h"
#include "common/drawing/selection.h"
#include "drawing/document/grouping.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/matrix.h"
#include "drawing/objects/test_objects.h"
#include "drawing/painting/canvas.h"
#include "drawing/render/test_sheet.h"
#include "drawing/render/test_viewers.h"
#include "drawing/services/stock_objects.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/data_object.h"

namespace {
enum Kind { rectangle, ellipse, curve, star, picture, text, table, group, blend, kinds };
constexpr const char* kindNames[kinds] = {"rectangle", "ellipse", "curve", "star", "picture",
                                          "text",      "table",   "group", "blend"};
// Colours and a shadow with half of them shining through; gradients, dashes, arrows and a tinted shadow, all turned and
// mirrored; tiled pictures and a broad nib.
enum Look { plain, turned, tiled, looks };

constexpr int dotsPerInch = 96;
constexpr double unitsPerPixel = 25400.0 / dotsPerInch;
constexpr SIZE cell = {69'000, 32'000};
constexpr int side = 16'000; // of the object in the middle of its cell

Shown shownOn(const Canvas& canvas) {
    Shown page{canvas.width, canvas.height, {}};
    for (int y = 0; y < canvas.height; ++y)
        for (int x = 0; x < canvas.width; ++x)
            for (const int shift : {16, 8, 0})
                page.bytes.push_back(uint8_t(canvas.row(y)[x] >> shift));
    return page;
}

class EveryObject : public testing::Test {
protected:
    EveryObject() {
        const OwnedImage image(KBLCreateImage(40, 40, 24));
        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 40; ++x) {
                const uint8_t color[] = {uint8_t(6 * x), uint8_t(6 * y), 100};
                std::ranges::copy(color, KBLGetBits(image.get()) + y * KBLGetScanBytes(image.get()) + 3 * x);
            }
        EXPECT_TRUE(KBLSaveImage(image.get(), photograph.c_str(), pngFormat, 0, 0, nullptr));
        for (int look = 0; look < looks; ++look) {
            const TestSheet::Look styles = stylesOf(Look(look));
            for (int kind = 0; kind < kinds; ++kind)
                add(Kind(kind), Look(look), styles);
        }
    }

    TestSheet::Look stylesOf(Look look) const {
        tagVNXSHADOWSTYLEDATA shadow;
        tagVNXPENSTYLEDATA pen;
        tagVNXFILLSTYLEDATA fill;
        shadow.color.color = 0x808080;
        shadow.x.units = shadow.y.units = 3000;
        pen.width = 1000;
        pen.color.color = 0xA05020;
        const auto shadowStyle = [&] { return sheet.add(makeStyle(CLSID_VnxShadowStyle, &shadow, sizeof shadow)); };
        const auto fading = [&](int kind) {
            return sheet.gradient({kind, {{{0, 0, 0}, 0}, {{0, 0xC0C0C0, 0}, 1}}}, CLSID_VnxTransparencyStyle);
        };
        if (look == plain) return {sheet.solid(0x3030D0), sheet.pen(pen), shadowStyle(), halfTransparency};
        if (look == tiled) {
            fill.kind = tagVNXFILLSTYLEDATA::bitmap;
            fill.tiled = 1;
            fill.stops = fill.firstStop = 5000; // its size
            const StyleReference tile[] = {{sheet.pictureStyle(photograph), bitmapRole}};
            pen.nibAngle = 0.7f;
            pen.nibRatio = 0.3f;
            return {sheet.add(makeStyle(CLSID_VnxFillStyle, &fill, sizeof fill, tile)), sheet.pen(pen), shadowStyle(),
                    fading(tagVNXFILLSTYLEDATA::radial)};
        }
        shadow.type = tagVNXSHADOWSTYLEDATA::tint | tagVNXSHADOWSTYLEDATA::relative;
        shadow.x.part = 0.15f;
        shadow.y.part = -0.1f;
        const float strength = 0.5f;
        std::memcpy(static_cast<void*>(&shadow.color), &strength, sizeof strength);
        const int dashes[] = {2032, 2032};
        PatternFromDashes(&pen, dashes, 2, 0);
        return {sheet.gradient({tagVNXFILLSTYLEDATA::linear, {{{0, 0x3030D0, 0}, 0}, {{0, 0x40D0F8, 0}, 1}}, 30}),
                sheet.pen(pen, 2, 3), shadowStyle(), fading(tagVNXFILLSTYLEDATA::linear)};
    }

    void add(Kind kind, Look look, const TestSheet::Look& styles) const {
        const RECT all = cellOf(kind, look);
        const POINT at = {(all.left + all.right - side) / 2, (all.top + all.bottom - side) / 2};
        const RECT box = {at.x, at.y, at.x + side, at.y + side};
        const auto part = [&](int x, int y, int size) {
            return RECT{at.x + x, at.y + y, at.x + x + size, at.y + y + size};
        };
        const uint32_t first = objects().GetCount();
        switch (kind) {
        case rectangle: sheet.rectangle(box, {}); break;
        case ellipse: sheet.ellipse(box, {}); break;
        case curve: {
            Path wave;
            wave.addCurve({box.left, box.bottom}, {box.left, box.top}, {at.x + side / 2, box.top});
            wave.addCurve({at.x + side / 2, at.y + side / 2}, {box.right, at.y + side / 2}, {box.right, box.top});
            wave.add({box.right, box.bottom}, nodeEnd);
            sheet.curve(wave, {});
            break;
        }
        case star:
            insert(CLSID_VnxStar, makeShapeRecord(recordSimpleStar, frameAround(box), SimpleStarBody{0, 5, 0.4f}, {}));
            break;
        case picture: sheet.picture(photograph, box); break;
        case text: {
            sheet.text(box, "");
            const int32_t font = sheet.add(makeFont({"Liberation Sans", 0, 36, 1, blackFill, -1}));
            shape(first).SetStyle(textRole, sheet.add(makeText({{plainParagraph, {{"At", font}}}})));
            break;
        }
        case table: {
            const Bytes record = tableRecord([&](tagTABLEDATA& data) {
                auto* cells = itemsAt<tagTABLEDATA::Cell>(&data, data.firstCell);
                cells[0].styles[tagTABLEDATA::Cell::text] = sheet.add(makeText({{plainParagraph, {{"a"}}}}));
                cells[1].styles[tagTABLEDATA::Cell::fill] = sheet.solid(0x40D0F8);
                cells[1].styles[tagTABLEDATA::Cell::rightPen] = widePen;
            });
            insert(CLSID_VnxTable, record);
            shape(first).SetFrame(frameAround(box).data());
            break;
        }
        case group:
            sheet.rectangle(part(0, 0, 10'000), {});
            sheet.ellipse(part(6000, 6000, 10'000), {});
            break;
        default: sheet.rectangle(part(0, 0, 5000), {}); sheet.ellipse(part(11'000, 11'000, 5000), {});
        }
        for (uint32_t i = first; i < objects().GetCount(); ++i) {
            const int32_t ids[] = {styles.fill, styles.pen, styles.shadow, styles.clearness};
            for (uint32_t role = fillRole; role <= transparencyRole; ++role)
                shape(i).SetStyle(role, ids[role - 1]);
            const double x = at.x + side / 2.0, y = at.y + side / 2.0;
            const tagTRANSFORMMATRIX2D turn = {-0.9, 0.3, -0.1, 0.9, 1.9 * x + 0.1 * y, 0.1 * y - 0.3 * x};
            if (look == turned) shape(i).Transform(&turn);
        }
        if (kind >= group) join(first, kind == group ? CLSID_VnxGroupBegin : CLSID_VnxBlendBegin);
    }
    template <typename Record>
    void insert(const CLSID& id, Record&& record) const {
        const auto object = createObject<IVnxDrawObject>(id);
        object->Init(sheet.document.get());
        EXPECT_EQ(object->WriteData(reinterpret_cast<const tagVNXTRANSPORTHEADER*>(record.data())), S_OK);
        sheet.document->InsertCustomObject(object.get(), 1, 0, nullptr);
    }
    void join(uint32_t first, const CLSID& id) const {
        CStdNode* const page = sheet.data().GetPage(1);
        std::vector<tagOBJECTDATA> members;
        for (CStdNode* node = nodeAt(first); node; node = node->next())
            members.push_back({pageOf(page)->layer(0), page, node, objectOf(node)});
        tagOBJECTDATA made;
        EXPECT_EQ(MakeContainer(sheet.document.get(), id, members, &made), S_OK);
    }

    CServer& objects() const { return *layerOf(pageOf(sheet.data().GetPage(1))->layer(0))->objects(); }
    CStdNode* nodeAt(uint32_t number) const {
        CStdNode* node = objects().GetFirst();
        while (number-- > 0)
            node = node->next();
        return node;
    }
    IVnxDrawObject& shape(uint32_t number) const { return *objectOf(nodeAt(number))->implementation(); }

    RECT page() const { return *sheet.data().GetPageRect(); }
    RECT cellOf(int kind, int look) const {
        const POINT at = {page().left + 1500 + look * cell.cx, page().top + 4500 + kind * cell.cy};
        return {at.x, at.y, at.x + cell.cx, at.y + cell.cy};
    }
    SIZE pixels() const {
        return {int(std::lround(page().width() / unitsPerPixel)), int(std::lround(page().height() / unitsPerPixel))};
    }
    Shown paint(IVnxDocument& document, POINT moved = {}) const {
        const Canvas canvas(pixels().cx, pixels().cy);
        const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
        const RECT source = {page().left + moved.x, page().top + moved.y, page().right + moved.x,
                             page().bottom + moved.y};
        const DrawRequest request = {.source = source, .device = {.quality = DrawDevice::smooth}, .background = &white};
        EXPECT_EQ(document.DrawPage(canvas.dc(), {0, 0, canvas.width, canvas.height}, request), S_OK);
        return shownOn(canvas);
    }
    Shown paint() const { return paint(*sheet.document); }

    // Where the ink of a cell lies, and how much there is of each colour.
    struct Ink {
        RECT box;
        std::array<double, 3> sum = {};
    };
    Ink inkIn(const Shown& shown, const RECT& area) const {
        const auto pixel = [](int length) { return int(std::lround(length / unitsPerPixel)); };
        const RECT inside = {pixel(area.left - page().left), pixel(area.top - page().top),
                             std::min(pixel(area.right - page().left), shown.width),
                             std::min(pixel(area.bottom - page().top), shown.height)};
        Ink ink{{inside.right, inside.bottom, inside.left, inside.top}};
        for (int y = inside.top; y < inside.bottom; ++y)
            for (int x = inside.left; x < inside.right; ++x) {
                const uint8_t* color = shown.at(x, y);
                for (size_t i = 0; i < 3; ++i)
                    ink.sum[i] += 255 - color[i];
                constexpr int nearlyWhite = 225;
                if (std::min({color[0], color[1], color[2]}) < nearlyWhite)
                    ink.box = {std::min(ink.box.left, x), std::min(ink.box.top, y), std::max(ink.box.right, x + 1),
                               std::max(ink.box.bottom, y + 1)};
            }
        return ink;
    }
    void expectSame(const Shown& expected, const Shown& found, const char* way) const {
        SCOPED_TRACE(way);
        ASSERT_NEAR(found.width, expected.width, 1);
        ASSERT_NEAR(found.height, expected.height, 1);
        for (int kind = 0; kind < kinds; ++kind)
            for (int look = 0; look < looks; ++look) {
                const Ink a = inkIn(expected, cellOf(kind, look)), b = inkIn(found, cellOf(kind, look));
                const int off = std::max({std::abs(a.box.left - b.box.left), std::abs(a.box.top - b.box.top),
                                          std::abs(a.box.right - b.box.right), std::abs(a.box.bottom - b.box.bottom)});
                EXPECT_LE(off, 3) << kindNames[kind] << ", look " << look;
                for (size_t i = 0; i < 3; ++i)
                    EXPECT_NEAR(b.sum[i] / a.sum[i], 1, 0.1) << kindNames[kind] << ", look " << look;
            }
    }

    const TestFolder folder;
    const std::string photograph = folder.path + "/photograph.png";
    const TestSheet sheet;
};

TEST_F(EveryObject, IsTheSameInFilesOfOtherPrograms) {
    const Shown expected = paint();
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const auto write = [&](const char* name) {
        EXPECT_EQ(file->ExportPages((folder.path + name).c_str(), {}), S_OK) << name;
        return folder.path + name;
    };
    const OwnedImage png(KBLLoadImage(nullptr, write("/a.png").c_str(), nullptr));
    Shown loaded{KBLWidth(png.get()), KBLHeight(png.get()), {}};
    for (int y = loaded.height - 1; y >= 0; --y)
        for (int x = 0; x < loaded.width; ++x)
            for (const int part : {2, 1, 0})
                loaded.bytes.push_back(KBLGetBits(png.get())[y * KBLGetScanBytes(png.get()) + 3 * x + part]);
    expectSame(expected, loaded, "png");

    constexpr int finer = 3; // players take the nearest pixels of pictures
    const Canvas fine(finer * pixels().cx, finer * pixels().cy), canvas(pixels().cx, pixels().cy);
    FillSolidRect(fine.dc(), {0, 0, fine.width, fine.height}, 0xFFFFFF);
    const HENHMETAFILE metafile = SetEnhMetaFileBits(readFile(write("/a.emf")).valueOr({}));
    EXPECT_TRUE(PlayEnhMetaFile(fine.dc(), metafile, {0, 0, fine.width, fine.height}));
    DeleteEnhMetaFile(metafile);
    reduce(fine, canvas, finer);
    expectSame(expected, shownOn(canvas), "emf");

    const std::string resolution = std::to_string(dotsPerInch);
    struct Viewer {
        const char *program, *file;
        std::vector<std::string> arguments;
    };
    for (const auto& [program, name, arguments] :
         {Viewer{"pdftoppm", "/a.pdf", {"-r", resolution}},
          Viewer{"gs",
                 "/a.eps",
                 {"-r" + resolution, "-q", "-dSAFER", "-dBATCH", "-dNOPAUSE", "-dEPSCrop", "-dTextAlphaBits=4",
                  "-dGraphicsAlphaBits=4", "-sDEVICE=ppmraw", "-sOutputFile=-"}}}) {
        if (access((std::string("/usr/bin/") + program).c_str(), X_OK) != 0) GTEST_SKIP() << program << " is missing";
        std::vector<std::string> all = arguments;
        all.push_back(write(name));
        const std::vector<Shown> pages = pagesIn(outputOf(program, all));
        ASSERT_EQ(pages.size(), 1u) << program;
        expectSame(expected, pages[0], program);
    }
}

TEST_F(EveryObject, IsTheSameInDrawingsAndOnTheClipboard) {
    const Shown expected = paint();
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    const std::string path = folder.path + "/a.kmf";
    ASSERT_EQ(file->SaveFile(path.c_str(), true), S_OK);
    Holder<IUnknown> opened;
    ASSERT_EQ(stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices)->OpenDocument(path.c_str(), opened.out()),
              S_OK);
    EXPECT_TRUE(paint(*Holder<IVnxDocument>::query(opened.get())).bytes == expected.bytes) << "opened";

    Holder<IVnxSelection> selection;
    sheet.document->GetSelection(selection.out());
    selection->SelectAll(1);
    tagVNXCOPYOPTIONS options;
    options.enhancedMetafile = 1;
    Holder<IDataObject> data;
    ASSERT_EQ(file->CreateDataObject(data.out(), &options), S_OK);
    const TestSheet other;
    ASSERT_EQ(Holder<IVnxDocumentFile>::query(other.document.get())->Paste(1, -1, data.get(), 0, nullptr), S_OK);
    RECT copied, pasted;
    sheet.document->GetPageBounds(1, 0, nullptr, nullptr, &copied);
    other.document->GetPageBounds(1, 0, nullptr, nullptr, &pasted);
    EXPECT_TRUE(paint(*other.document, {pasted.left - copied.left, pasted.top - copied.top}).bytes == expected.bytes)
        << "pasted";

    // Other programs get pictures, which end where the objects do.
    const auto pixel = [](int length) { return int(std::lround(length / unitsPerPixel)); };
    const POINT at = {pixel(copied.left - page().left), pixel(copied.top - page().top)};
    const RECT place = {at.x, at.y, at.x + pixel(copied.width()), at.y + pixel(copied.height())};
    const Canvas canvas(pixels().cx, pixels().cy);
    FORMATETC format;
    STGMEDIUM medium;
    format.cfFormat = CF_ENHMETAFILE;
    format.tymed = TYMED_ENHMF;
    ASSERT_EQ(data->GetData(&format, &medium), S_OK);
    FillSolidRect(canvas.dc(), {0, 0, canvas.width, canvas.height}, 0xFFFFFF);
    PlayEnhMetaFile(canvas.dc(), static_cast<HENHMETAFILE>(medium.handle), place);
    ReleaseStgMedium(&medium);
    expectSame(expected, shownOn(canvas), "copied metafile");
}

TEST_F(EveryObject, ComesBackWhenStepsAreUndone) {
    Holder<IVnxSelection> selection;
    Holder<IVnxUndoManager> undo;
    sheet.document->GetSelection(selection.out());
    sheet.document->GetUndoManager(undo.out());
    const RECT all = page();
    const POINT corners[] = {
        {all.left, all.top}, {all.right, all.top}, {all.right, all.bottom}, {all.left, all.bottom}};
    POINT moved[4];
    std::ranges::copy(corners, moved);
    moved[1].y += 40'000;
    moved[2].x -= 30'000;
    const tagTRANSFORMMATRIX2D halfTurn = {-1, 0, 0, -1, double(all.left) + all.right, double(all.top) + all.bottom};
    const std::pair<const char*, std::function<HRESULT()>> commands[] = {
        {"transform", [&] { return selection->Transform(&halfTurn); }},
        {"distort", [&] { return selection->ApplyToObjects(corners, moved); }},
        {"straighten", [&] { return selection->ConvertObjects(); }},
        {"duplicate", [&] { return selection->Duplicate(&halfTurn); }},
        {"group", [&] { return selection->Group(); }},
        {"ungroup", [&] { return selection->Ungroup(); }},
        {"unblend", [&] { return selection->Unblend(); }},
        {"convert to shapes", [&] { return selection->ConvertToShapes(); }},
        {"send to back", [&] { return selection->SendToBack(); }},
        {"align", [&] { return selection->Arrange(IVnxSelection::align, IVnxSelection::lowX, IVnxSelection::toPage); }},
        {"delete", [&] { return selection->DeleteSelected(); }},
    };
    const Shown before = paint();
    for (const auto& [name, command] : commands) {
        SCOPED_TRACE(name);
        selection->DeselectAll();
        selection->SelectAll(1);
        undo->Flush(false);
        EXPECT_EQ(command(), S_OK);
        const Shown after = paint();
        EXPECT_EQ(undo->Undo(), S_OK);
        EXPECT_TRUE(paint().bytes == before.bytes);
        EXPECT_EQ(undo->Redo(), S_OK);
        EXPECT_TRUE(paint().bytes == after.bytes);
        EXPECT_EQ(undo->Undo(), S_OK);
        EXPECT_EQ(undo->Undo(), S_FALSE);
    }
}
} // namespace
