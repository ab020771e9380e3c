// Tests for opening files of other programs as drawings.
#include <gtest/gtest.h>

#include <filesystem>

#include "common/components/file_pages.h"
#include "common/drawing/files.h"
#include "common/drawing/progress.h"
#include "drawing/document/test_document.h"
#include "platform/base/bytes.h"
#include "platform/base/memory_block.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/gdi.h"
#include "platform/objects/component.h"
#include "platform/objects/stored_data.h"

namespace {
// Opens, places and pastes small files written by the tests, and checks the pages, sizes and
// groups that result. The fixture writes files to its own folder, opens them through the library
// services and measures what a page contains. Sizes are compared in points, and the truncated 352
// units of a point are close enough for the tolerance of one. Whole documents are expected without
// groups and placed files with one.
constexpr int point = 25400 / 72;

class PageFilter : public DocumentTest {
protected:
    // A failed write is reported, but the path is returned anyway.
    std::string put(const char* name, std::string_view bytes) const {
        EXPECT_TRUE(replaceFile(folder.path + "/" + name, bytes));
        return folder.path + "/" + name;
    }
    // First page: a square of 100 points that contains a smaller one. Second page: a bar of 200 x 50 points.
    std::string twoPages() const {
        return put("two.ps", "%!PS-Adobe-3.0\n%%BoundingBox: 0 0 300 400\n%%Pages: 2\n%%EndComments\n"
                             "%%Page: 1 1\n1 0 0 setrgbcolor 100 100 100 100 rectfill 0 setgray 120 120 9 9 rectfill "
                             "showpage\n"
                             "%%Page: 2 2\n0 0 1 setrgbcolor 50 200 200 50 rectfill showpage\n%%EOF\n");
    }
    // The result is empty if the file couldn't be opened, which some tests expect.
    static Holder<IVnxDocument> open(const std::string& path) {
        Holder<IUnknown> document;
        stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices)->OpenDocument(path.c_str(), document.out());
        return Holder<IVnxDocument>::query(document.get());
    }
    // The bounds of the objects on a page, not of its sheet. Pages are counted from 1.
    static RECT contents(IVnxDocument& document, int page) {
        RECT bounds;
        document.GetPageBounds(page, 0, nullptr, nullptr, &bounds);
        return bounds;
    }
    static int groupsOf(IVnxDocument& document) {
        tagVNXDOCSTATISTICS statistics;
        document.GetStatistics(&statistics);
        return statistics.objects[ObjectKind::groupBegin];
    }
    // The division drops fractions: 300 points are 105833 units, and 105833 / 352 gives 300.
    static void expectSize(const RECT& box, int width, int height) {
        EXPECT_NEAR(box.width() / point, width, 1);
        EXPECT_NEAR(box.height() / point, height, 1);
    }
    const TestFolder folder;
};

TEST_F(PageFilter, MakesAPageOfEach) {
    const auto document = open(twoPages());
    ASSERT_TRUE(document);
    // The master page isn't counted here, although the filter sends it as well.
    ASSERT_EQ(document->GetPageCount(), 2);
    RECT sheet;
    document->GetPageRect(&sheet);
    expectSize(sheet, 300, 400);
    const RECT square = contents(*document, 1);
    expectSize(square, 100, 100);
    EXPECT_NEAR((square.left - sheet.left) / point, 100, 1);
    // PostScript measures upwards from the bottom. The square ends at 200 of 400, so it begins 400
    // - 200 = 200 below the top of the sheet.
    EXPECT_NEAR((square.top - sheet.top) / point, 200, 1);
    expectSize(contents(*document, 2), 200, 50);
    EXPECT_EQ(groupsOf(*document), 0) << "each object can be changed by itself";
}

// The drawing keeps its single page, and the second page of the file is dropped. Unlike in an
// opened document, the objects are put into a group.
TEST_F(PageFilter, PutsTheFirstPageIntoADrawing) {
    const TestDocument test;
    const auto file = Holder<IVnxDocumentFile>::query(test.document.get());
    ASSERT_EQ(file->ImportFileIntoView(nullptr, twoPages().c_str(), nullptr, false), S_OK);
    EXPECT_EQ(test.document->GetPageCount(), 1);
    expectSize(contents(*test.document, 1), 100, 100);
    EXPECT_EQ(groupsOf(*test.document), 1);
}

TEST_F(PageFilter, PlacedPicturesEndAtTheirBox) {
    // The box goes from 100 to 200 in both directions. One square and the image cross its edge,
    // another square and the line are entirely outside, and the second word runs over the right
    // edge. Only the word that fits completely may remain a text.
    const std::string eps = put("a.eps",
                                "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 100 100 200 200\n%%EndComments\n"
                                "/Helvetica 10 selectfont 101 101 moveto (inside) show 190 190 moveto (half) show "
                                "50 150 100 100 rectfill 300 300 20 20 rectfill 0 0 moveto 90 90 lineto stroke "
                                "gsave 150 50 translate 100 60 scale 2 2 8 [2 0 0 -2 0 2] {<0099ff00>} image "
                                "grestore\n"),
                      emf = put("a.emf", [] {
                          // The frame is one inch, or 96 pixels, but the rectangle goes from 48 to
                          // 192. Metafiles aren't clipped to their frame, so all 144 pixels count,
                          // which is 144 * 72 / 96 = 108 points.
                          const RECT frame{0, 0, 2540, 2540};
                          const HDC dc = CreateEnhMetaFile(nullptr, &frame);
                          Rectangle(dc, 48, 48, 192, 192);
                          const Owned<HENHMETAFILE> drawn = CloseEnhMetaFile(dc);
                          const auto bits = GetEnhMetaFileBits(drawn);
                          return std::string(asText(bits));
                      }());
    struct Case {
        std::string path;
        int side;
    };
    for (const auto& [path, side] : {Case{eps, 100}, Case{emf, 108}}) {
        // A new document for each file, so that the bounds belong to one picture alone.
        const TestDocument test;
        const auto file = Holder<IVnxDocumentFile>::query(test.document.get());
        ASSERT_EQ(file->ImportFileIntoView(nullptr, path.c_str(), nullptr, false), S_OK);
        expectSize(contents(*test.document, 1), side, side);
        tagVNXDOCSTATISTICS statistics;
        test.document->GetStatistics(&statistics);
        EXPECT_EQ(statistics.objects[ObjectKind::text], path == eps ? 1 : 0) << "what lies inside stays a text";
    }
}

// The ends of the slanted lines are cut at a right angle to them, so half the width of 12 adds
// about 5 to the sides and 3 to the bottom: 110 + 2 * 5 = 120 wide. The level line ends at 306,
// and 306 - 97 = 209. Adding 6 on every side would give 122 x 212.
TEST_F(PageFilter, ContentsEndWhereLinesDo) {
    const auto document = open(put("a.ps", "%!PS\n12 setlinewidth 100 100 moveto 155 185 lineto 210 100 lineto stroke\n"
                                           "12 setlinewidth 100 300 moveto 210 300 lineto stroke showpage\n"));
    ASSERT_TRUE(document);
    expectSize(contents(*document, 1), 120, 209);
}

TEST_F(PageFilter, OpensMetafiles) {
    // Without a frame, the metafile takes its size from what is drawn: 96 x 48 pixels are 72 x 36
    // points.
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    Rectangle(dc, 0, 0, 96, 48);
    const Owned<HENHMETAFILE> drawn = CloseEnhMetaFile(dc);
    const auto bits = GetEnhMetaFileBits(drawn);
    // The extension is in capitals, which must not matter.
    const auto document = open(put("a.EMF", asText(bits)));
    ASSERT_TRUE(document);
    expectSize(contents(*document, 1), 72, 36);
}

TEST_F(PageFilter, PastesMetafiles) {
    // 1270 hundredths of a millimetre are half an inch or 48 pixels, half the width of the
    // rectangle.
    const RECT frame = {0, 0, 1270, 1270}; // too small, but nothing is cut off
    const HDC dc = CreateEnhMetaFile(nullptr, &frame), oldDc = CreateMetaFile();
    // The window has the size of the rectangle. The extents in the METAFILEPICT, 2540 x 1270, make
    // it 1 x 0.5 inches, so both formats should give 72 x 36 points.
    SetWindowExtEx(oldDc, 96, 48);
    for (const HDC each : {dc, oldDc})
        Rectangle(each, 0, 0, 96, 48);
    STGMEDIUM enhanced, old;
    enhanced.tymed = TYMED_ENHMF;
    enhanced.hEnhMetaFile = CloseEnhMetaFile(dc);
    old.tymed = TYMED_MFPICT;
    old.hMetaFilePict = GlobalAlloc(GMEM_MOVEABLE, sizeof(METAFILEPICT));
    *BlockLock<METAFILEPICT>(old.hMetaFilePict).get() = {.xExt = 2540, .yExt = 1270, .hMF = CloseMetaFile(oldDc)};
    for (auto& [format, medium] : {std::pair<WORD, STGMEDIUM&>(CF_ENHMETAFILE, enhanced), {CF_METAFILEPICT, old}}) {
        const auto data = Holder<IDataObject>::take(new StoredData);
        const FORMATETC description = {.cfFormat = format, .tymed = medium.tymed};
        // The last argument hands the medium over to the data object, so the test doesn't free it.
        ASSERT_EQ(data->SetData(&description, &medium, true), S_OK);
        const TestDocument test;
        ASSERT_EQ(Holder<IVnxDocumentFile>::query(test.document.get())->Paste(1, -1, data.get(), 0, nullptr), S_OK);
        expectSize(contents(*test.document, 1), 72, 36);
    }
}

// Cancels after some objects.
class Impatient final : public Component<IVnxProgress> {
public:
    // The first 49 calls let the work go on, and the 50th and later ones cancel it. Calls of the
    // other overload aren't counted.
    HRESULT SetPos(const float*, const char*) override { return ++asked < patience ? S_OK : cancelled; }
    HRESULT SetPos(const float*, uint32_t) override { return S_OK; }
    HRESULT Show(bool) override { return S_OK; }
    HRESULT SetPhases(uint32_t, const float*, bool) override { return S_OK; }
    HRESULT NextPhase() override { return S_OK; }
    HRESULT SetDelay(int, bool) override { return S_OK; }
    static constexpr int patience = 50;
    int asked = 0;
};

TEST_F(PageFilter, StopsAlsoInTheMiddleOfAPage) {
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    // All rectangles are on one page. PageImport asks just once for each page, so the patience can
    // only run out if the work within a page reports its progress too.
    for (int i = 0; i < 1000; ++i)
        Rectangle(dc, i, 0, i + 96, 48);
    const Owned<HENHMETAFILE> drawn = CloseEnhMetaFile(dc);
    const std::string path = put("a.emf", asText(GetEnhMetaFileBits(drawn)));
    const auto progress = Holder<Impatient>::take(new Impatient);
    Holder<IUnknown> document;
    stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices)
        ->OpenDocument(path.c_str(), document.out(), {.progress = progress.get()});
    EXPECT_FALSE(document);
    // After the first cancelled answer, at most one more question is allowed.
    EXPECT_LE(progress->asked, Impatient::patience + 1);
}

TEST_F(PageFilter, TakesWhatWasReadBefore) {
    const std::string path = twoPages();
    // Reads the file before it is replaced by one that is no longer PostScript. Opening the same
    // path must then use the pages already read, or it would fail.
    const FilePages pages(path);
    ASSERT_FALSE(pages.failure());
    std::filesystem::remove(path);
    put("two.ps", "not what it was");
    const auto document = open(path);
    ASSERT_TRUE(document);
    EXPECT_EQ(document->GetPageCount(), 2);
}

TEST_F(PageFilter, SaysWhyAFileCannotBeRead) {
    // The same text is wrong for each name in its own way: for the first two it has a proper
    // header but an unknown operator, and for the others it isn't a metafile at all. Each needs a
    // message for the user, and no document may be opened.
    for (const char* name : {"a.eps", "a.ai", "a.emf", "a.wmf"}) {
        const std::string path = put(name, "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 9 9\nnonsense\n");
        const FilePages pages(path);
        ASSERT_TRUE(pages.failure()) << name;
        EXPECT_FALSE(pages.failure()->text.empty()) << name;
        EXPECT_FALSE(open(path)) << name;
    }
}
} // namespace
