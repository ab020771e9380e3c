// Opens and imports files of the earlier version through the public interfaces of the drawing library.
#include <filesystem>
#include <fstream>
#include <numeric>

#include "common/drawing/layers.h"
#include "drawing/document/document_data.h"
#include "drawing/document/document_filter.h"
#include "drawing/document/guideline.h"
#include "drawing/document/named_views.h"
#include "drawing/files/native_file.h"
#include "drawing/services/open_documents.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "v3_engine/conversion/document_conversion.h"
#include "v3_engine/conversion/test_conversion.h"

extern "C" HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out);

namespace {
// Relative to the working directory, so the tests must run in the folder that contains v3_engine.
std::string fixture(const std::string& name) { return "v3_engine/fixtures/" + name + ".kmf"; }

// Uses EXPECT, since ASSERT can't be used in a function that returns a value. Callers therefore
// check the result themselves before they use it.
Holder<IVnxDocument> open(IVnxLibraryServices& library, const std::string& path) {
    Holder<IUnknown> opened;
    EXPECT_EQ(library.OpenDocument(path.c_str(), opened.out()), S_OK) << path;
    return Holder<IVnxDocument>::query(opened.get());
}

TEST_F(Conversion, opensPagesWithAllThatBelongsToThem) {
    const DrawingLibrary::Call library;
    const auto document = open(*library.operator->(), fixture("pages"));
    ASSERT_TRUE(document);
    EXPECT_EQ(document->GetPageCount(), 3);
    RECT page;
    document->GetPageRect(&page);
    // At 25400 units to the inch the page measures 4 by 3 inches.
    EXPECT_EQ(page.width(), 101600);
    EXPECT_EQ(page.height(), 76200);

    Holder<IVnxVirtualLayers> layers;
    document->GetVirtualLayers(layers.out());
    tagVNXDOCSETTINGS settings;
    ASSERT_EQ(layers->GetSettings(&settings), S_OK);
    EXPECT_EQ(settings.paper.color, 0xE6FAFAu);
    // Half an inch on each side; right and bottom are negative, as settingsOf() turns their signs.
    EXPECT_EQ(settings.margins, RECT({12700, 12700, -12700, -12700}));

    // Goes below the public interfaces to the document's own data, where layers, page settings and
    // guidelines can be checked one by one.
    const CKWDoc& data = *KmfGetKWDocFromIUnknownNR(document.get());
    const CPageData& first = *pageOf(data.GetPage(1));
    ASSERT_EQ(first.layers()->GetCount(), 2u);
    // The letter outside ASCII shows that the name arrives unharmed, though sendLayer() copies its
    // bytes without converting them.
    EXPECT_EQ(layerOf(first.layer(0))->name, "Hlavní");
    EXPECT_EQ(layerOf(first.layer(0))->objects()->GetCount(), 1u);
    EXPECT_EQ(layerOf(first.layer(0))->flags, uint32_t(CLayerData::visible | CLayerData::printable));
    EXPECT_EQ(layerOf(first.layer(1))->name, "Notes");
    EXPECT_EQ(layerOf(first.layer(1))->flags, uint32_t(CLayerData::visible));
    // The value shown() gives to an area without its flag; the third page below has the flag and
    // gets 7.
    EXPECT_EQ(first.settings.flags, 5u);
    // Compared relative to the page corner, because conversion shifts absolute positions by the
    // difference between the two areas.
    EXPECT_EQ(first.settings.rect, RECT({page.left + 1000, page.top + 2000, page.left + 90000, page.top + 70000}));
    EXPECT_EQ(pageOf(data.GetPage(3))->settings.flags, 7u);
    // The master page is reached by a call of its own and isn't among the three pages counted
    // above.
    EXPECT_EQ(pageOf(data.GetMasterPage())->guidelines()->GetCount(), 4u);
    CStdServer& guides = *pageOf(data.GetPage(2))->guidelines();
    ASSERT_EQ(guides.GetCount(), 1u);
    // Guidelines take the same shift as the page, so the distance of 30000 from its left edge must
    // survive.
    EXPECT_EQ(guidelineOf(guides.GetFirst())->position, page.left + 30000);

    Holder<IVnxNamedViews> views;
    std::string name;
    document->GetNamedViews(views.out());
    ASSERT_EQ(views->GetViewName(0, &name), S_OK);
    // The name was sent as UTF-16 and comes back here as a plain string.
    EXPECT_EQ(name, "Roh");
}

// The content is that of the test above and just the ending differs, so this checks that read()
// accepts the ending of backups.
TEST_F(Conversion, opensBackups) {
    const TestFolder folder;
    const std::string backup = folder.path + "/Drawing.~km";
    std::filesystem::copy_file(fixture("pages"), backup);
    const DrawingLibrary::Call library;
    const auto document = open(*library.operator->(), backup);
    ASSERT_TRUE(document);
    EXPECT_EQ(document->GetPageCount(), 3);
}

// Compared with a picture that another program painted from the same page in SVG.
TEST_F(Conversion, opensPagesThatLookAsBefore) {
    const DrawingLibrary::Call library;
    const auto file = readFile("v3_engine/conversion/fixtures/pages.png");
    ASSERT_TRUE(file);
    const Pixels wanted = readPng(*file);
    // Painted at the size of the reference picture, so that the two can be compared pixel by
    // pixel. Less than 0.4 percent may differ.
    const auto document = open(*library.operator->(), fixture("pages"));
    EXPECT_LT(differentPart(*paint(*document, {wanted->width, wanted->height}), *wanted), 0.004);
}

// An import into another drawing takes only the first page, which can be exported as a picture then.
TEST_F(Conversion, importsTheFirstPage) {
    const TestFolder folder;
    const DrawingLibrary::Call library;
    Holder<IUnknown> made;
    ASSERT_EQ(library->CreateDocument(made.out(), nullptr, nullptr), S_OK);
    const auto file = Holder<IVnxDocumentFile>::query(made.get());
    ASSERT_EQ(file->ImportFileIntoView(nullptr, fixture("pages").c_str(), nullptr, true), S_OK);
    tagVNXDOCSTATISTICS statistics;
    ASSERT_EQ(Holder<IVnxDocument>::query(made.get())->GetStatistics(&statistics), S_OK);
    EXPECT_EQ(statistics.pages, 1);
    // Statistics count objects by kind, so the sum is independent of what they are. Both layers of
    // the page contribute, also the one that isn't printable.
    EXPECT_EQ(std::accumulate(std::begin(statistics.objects), std::end(statistics.objects), 0), 2);

    const std::string picture = folder.path + "/a.png";
    ASSERT_EQ(file->ExportFile(picture.c_str(), 1, false, false), S_OK);
    const Pixels painted = readPng(readFile(picture).valueOr({}));
    const int middle = painted->width / 2;
    // A pixel takes 4 bytes, and this reads the third one in the middle column, at a quarter and
    // then at three quarters of the height. Both must show the same value; the object on the layer
    // that isn't printable is in the import but must not be in the picture.
    EXPECT_EQ(painted->row(painted->height / 4)[4 * middle + 2], 220);
    EXPECT_EQ(painted->row(painted->height * 3 / 4)[4 * middle + 2], 220) << "the other object isn't to be printed";
}

// Drawings keep their position on the page, also if the area around the page is larger or smaller than the drawing
// library's.
TEST_F(Conversion, drawingsStayOnTheirPage) {
    const DrawingLibrary::Call library;
    for (const SIZE area : {SIZE{4242640, 3000000}, {4242000, 3000000}, {42426400, 30000000}}) {
        // Loaded anew for each area, as the steps below change the document.
        const auto old = loadOldDrawing("rectangle");
        CV3DocData& data = *old->GetData();
        // Has to be read before the area changes, for it is the position that the conversion must
        // lead back to.
        const POINT corner = {data.GetMeasure().page.left, data.GetMeasure().page.top};
        CV3Measure& measure = data.settings.measure;
        measure.width = area.cx;
        measure.height = area.cy;
        // Puts the page in its place within the changed area. In an area 640 narrower the page
        // lies 320 further left, while the shift worked out by sendDocument() grows by 320, so the
        // two cancel out.
        data.settings.LayOutPage(CV3DocumentSettings::Area::stays);
        const auto listener = Holder<RecordListener>::take(new RecordListener);
        V3Conversion conversion(*listener, nullptr);
        EXPECT_EQ(sendDocument(data, conversion, {}, [](float) { return true; }), S_OK);
        // The origin set by sendDocument() is still in the conversion, so Place() shows where the
        // page corner went. `measure` refers to the document and gives the new corner here.
        EXPECT_EQ(conversion.Place(POINT{measure.page.left, measure.page.top}), corner);
    }
}

// Drives the filter directly through its interface, without the drawing library in between. The
// listener stands in for the receiving file and keeps the records for inspection.
class OldFilter : public Conversion {
protected:
    void SetUp() override {
        Conversion::SetUp();
        Holder<IClassFactory> engine;
        // Takes the same way as any user of the component: the class factory for the id, then an
        // instance from it.
        ASSERT_EQ(DllGetClassObject(&CLSID_VnxVersion3Filter, &IClassFactory::iid, engine.outVoid()), S_OK);
        ASSERT_EQ(engine->CreateInstance(nullptr, IVnxDocFilter::iid, filter.outVoid()), S_OK);
    }
    void TearDown() override {
        // The filter must free the context while it still exists, so this comes before the reset.
        // After a failed Open() the context is null and there is nothing to free.
        if (context) filter->Close(&flags, context);
        filter.reset();
        Conversion::TearDown();
    }
    HRESULT open(const std::string& path) {
        CSourceRef source;
        source.SetPath(path);
        // Passes no progress display, so neither reading nor conversion can be cancelled in these
        // tests.
        return filter->Open(listener.get(), nullptr, &source, 0, &flags, &context);
    }

    const Holder<RecordListener> listener = Holder<RecordListener>::take(new RecordListener);
    Holder<IVnxDocFilter> filter;
    uint32_t flags = 0;
    void* context = nullptr;
};

TEST_F(OldFilter, importsAsOftenAsWanted) {
    ASSERT_EQ(open(fixture("groups")), S_OK);
    // Imports the open drawing once more and returns the first corner of its first rectangle, or
    // (0, 0) if there is none. The old records are cleared first, so each import is seen by
    // itself.
    const auto import = [&](RECT position, uint32_t with) {
        listener->records.clear();
        flags = with;
        EXPECT_EQ(filter->ImportPage(listener.get(), nullptr, &position, nullptr, nullptr, &flags, context), S_OK);
        for (size_t i = 0; i < listener->records.size(); ++i)
            if (listener->at(i).type == recordRectangle) return listener->read<ObjectRecordHead>(i, 0).frame[0];
        return POINT();
    };
    // An empty position has no negative sides and so leaves the drawing in its place. The result
    // is the measure for the imports that follow.
    const POINT place = import({}, 0);
    const auto records = listener->records.size();
    EXPECT_NE(place, POINT());
    // The position is subtracted, so -10 and -20 move the rectangle by +10 and +20.
    EXPECT_EQ(import({-10, -20, -1, -1}, 0), POINT(place.x + 10, place.y + 20));
    // The same position has no effect when the whole document is asked for.
    EXPECT_EQ(import({-10, -20, -1, -1}, tagVNXOPENRECORD::wholeDocument), place);
    // One side that isn't negative is enough for the position to be ignored.
    EXPECT_EQ(import({-10, 5, -1, -1}, 0), place);
    // The same number as after the first import: styles are sent again each time, since every
    // import begins with a fresh conversion.
    EXPECT_EQ(listener->records.size(), records);

    const auto hasGroups = [&] { return std::ranges::count(listener->types(), uint32_t(recordGroupBegin)) > 0; };
    EXPECT_TRUE(hasGroups());
    // An id that the filter doesn't know is answered with S_FALSE and changes nothing.
    EXPECT_EQ(filter->SetOption(151, 1, &flags, context), S_FALSE);
    // The choice is stored in the context, so it reaches the next import without opening the file
    // again.
    EXPECT_EQ(filter->SetOption(IVnxDocFilter::importChoice, 1, &flags, context), S_OK);
    import({}, 0);
    EXPECT_FALSE(hasGroups());
}

// A damaged file isn't opened in part.
TEST_F(OldFilter, refusesDamagedFiles) {
    const TestFolder folder;
    const auto file = readFile(fixture("shapes"));
    ASSERT_TRUE(file);
    const std::string bytes(file->begin(), file->end());
    const std::string path = folder.path + "/a.kmf";
    const auto damaged = [&](size_t from, size_t length) {
        std::string copy = bytes;
        // Overwrites bytes without changing the length, so the damage isn't visible from the size
        // of the file.
        copy.replace(from, length, length, '\x5A');
        return copy;
    };
    // Half of the file, its first 1000 bytes, and a full-length copy with 4096 bytes overwritten
    // directly behind the 512-byte header of the compound file.
    for (const std::string& content : {bytes.substr(0, bytes.size() / 2), bytes.substr(0, 1000), damaged(512, 4096)}) {
        // The stream is a temporary that closes at the end of the statement, so the content is on
        // disk before it is opened. Each round replaces the file of the one before.
        std::ofstream(path) << content;
        EXPECT_LT(open(path), 0);
        // Open() sets the context only on success, so TearDown() has nothing to close here.
        EXPECT_EQ(context, nullptr);
        const DrawingLibrary::Call library;
        Holder<IUnknown> opened;
        // The library as a whole must refuse the file too, and hand out no partly filled document.
        EXPECT_LT(library->OpenDocument(path.c_str(), opened.out()), 0);
        EXPECT_FALSE(opened);
    }
    // The bytes are undamaged this time; the ending alone leads to E_FAIL.
    std::ofstream(folder.path + "/a.bmp") << bytes;
    EXPECT_EQ(open(folder.path + "/a.bmp"), E_FAIL);
}
} // namespace
