// Tests with all kinds of objects and styles: files, the clipboard and undo steps must not change their position and
// their looks.
#include <gtest/gtest.h>

#include <array>
#include <functional>

#include <unistd.h>

#include "common/drawing/files.h"
#include "common/drawing/selection.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/matrix.h"
#include "drawing/painting/canvas.h"
#include "drawing/render/test_all_objects.h"
#include "drawing/render/test_viewers.h"
#include "drawing/services/stock_objects.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "platform/base/file.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/data_object.h"

namespace {
// Draws a sheet with a cell for each pairing of object kind and look, sends it through files, the
// clipboard or undo steps, and compares the outcome with the first painting. `paint` gives this
// reference as RGB bytes. After saving, pasting and undoing, the bytes must be identical; where an
// exported picture lies between, `expectSame` compares position and amount of colour cell by cell,
// with tolerances. The undo test runs its commands one after another on the same sheet, so each
// has to be taken back completely before the next.
constexpr int dotsPerInch = 96;
constexpr double unitsPerPixel = 25400.0 / dotsPerInch;

// Turns the pixels into bytes in the order red, green, blue, beginning with the top row, which is
// the order the other pictures are brought into for the comparison. A pixel of 0xFF8000 becomes
// FF, 80, 00.
Shown shownOn(const Canvas& canvas) {
    Shown page{canvas.width, canvas.height, {}};
    for (int y = 0; y < canvas.height; ++y)
        for (int x = 0; x < canvas.width; ++x)
            for (const int shift : {16, 8, 0})
                page.bytes.push_back(uint8_t(canvas.row(y)[x] >> shift));
    return page;
}

class EveryObject : public testing::Test, protected AllObjects {
protected:
    SIZE pixels() const {
        return {int(std::lround(page().width() / unitsPerPixel)), int(std::lround(page().height() / unitsPerPixel))};
    }
    // Paints an area of the page's size on white. `moved` shifts the area, not the objects: what
    // was pasted 5000 units further right is seen at its old place with {5000, 0}.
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

    // The bounds of a cell's visible contents, and the sum of each colour.
    struct Ink {
        RECT box;
        std::array<double, 3> sum = {};
    };
    // Measures a cell in two ways. The sums take in each pixel, even the faint edges of smoothed
    // shapes; the box ignores pixels whose darkest channel is 225 or more, so slightly different
    // smoothing hardly moves it. Grey 230 adds 25 to each sum but leaves the box alone. The right
    // and bottom edges are cut to the picture, which may be a pixel smaller than expected.
    Ink inkIn(const Shown& shown, const RECT& area) const {
        const auto pixel = [](int length) { return int(std::lround(length / unitsPerPixel)); };
        const RECT inside = {pixel(area.left - page().left), pixel(area.top - page().top),
                             std::min(pixel(area.right - page().left), shown.width),
                             std::min(pixel(area.bottom - page().top), shown.height)};
        // Starts inside out, so that the first visible pixel sets all four edges. In a cell
        // without such a pixel, the left edge stays right of the right one.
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
    // Allows edges to be off by three pixels and the ink by a tenth. An expected sum of 0 would
    // make the quotient infinite or no number, and the check would fail, so each cell needs some
    // ink in all three channels. A failed assertion ends this function, but not the test that
    // called it.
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
    // The image's rows start at the bottom and its pixels are stored as blue, green, red, so both
    // orders are reversed here.
    for (int y = loaded.height - 1; y >= 0; --y)
        for (int x = 0; x < loaded.width; ++x)
            for (const int part : {2, 1, 0})
                loaded.bytes.push_back(KBLGetBits(png.get())[y * KBLGetScanBytes(png.get()) + 3 * x + part]);
    expectSame(expected, loaded, "png");

    constexpr int finer = 3; // metafile players don't interpolate pictures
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
    // Both programs work at 96 dots per inch, so their pages have the size of the reference, and
    // write to standard output. If one is missing, the test ends as skipped, though the checks
    // above have run by then.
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
    // Pasted objects may land elsewhere on the page. The difference between both bounds tells by
    // how much, and the second sheet is painted with its view shifted by it, so the bytes can
    // still be equal.
    RECT copied, pasted;
    sheet.document->GetPageBounds(1, 0, nullptr, nullptr, &copied);
    other.document->GetPageBounds(1, 0, nullptr, nullptr, &pasted);
    EXPECT_TRUE(paint(*other.document, {pasted.left - copied.left, pasted.top - copied.top}).bytes == expected.bytes)
        << "pasted";

    // Other programs receive pictures, which must have exactly the size of the objects.
    const auto pixel = [](int length) { return int(std::lround(length / unitsPerPixel)); };
    // The metafile covers the bounds of the objects rather than the page. It is therefore played
    // into the rectangle that these bounds take up on the page, in pixels.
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
    // Maps x to left + right - x, and y likewise, which turns the page about its middle. With
    // edges at 0 and 210000, a point at 10000 goes to 200000, so what is on the page stays on it.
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
        {"send to back",
         [&] {
             // If all objects are selected, their order can't change.
             selection->DeselectObject(&objectOf(nodeAt(0))->place());
             return selection->SendToBack();
         }},
        {"align", [&] { return selection->Arrange(IVnxSelection::align, IVnxSelection::lowX, IVnxSelection::toPage); }},
        {"delete", [&] { return selection->DeleteSelected(); }},
    };
    const Shown before = paint();
    for (const auto& [name, command] : commands) {
        SCOPED_TRACE(name);
        // The selection is made anew because commands can change it. Then the undo list is
        // emptied, so that it holds just the command that follows.
        selection->DeselectAll();
        selection->SelectAll(1);
        undo->Flush(false);
        EXPECT_EQ(command(), S_OK);
        const Shown after = paint();
        EXPECT_EQ(undo->Undo(), S_OK);
        EXPECT_TRUE(paint().bytes == before.bytes);
        EXPECT_EQ(undo->Redo(), S_OK);
        EXPECT_TRUE(paint().bytes == after.bytes);
        // Returns the sheet to its first state for the next command. The second undo must find
        // nothing, so a command may not leave more than one step.
        EXPECT_EQ(undo->Undo(), S_OK);
        EXPECT_EQ(undo->Undo(), S_FALSE);
    }
}
} // namespace
