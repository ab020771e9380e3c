#include "drawing/document/document.h"
#include "drawing/document/object_enumerator.h"
#include "drawing/document/page_renderer.h"
#include "drawing/document/test_document.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
using Contents = DocumentTest;

TEST_F(Contents, AreCountedWalkedAndMeasured) {
    TestDocument test(2);
    // Page 1 gets one object and page 2 gets two, which become a group. The fourth lies on the
    // master page.
    const tagOBJECTDATA one = test.add(1), two = test.add(2, 2), three = test.add(3, 2);
    test.add(4, 0);
    test.group({two, three});
    tagVNXDOCSTATISTICS statistics;
    ASSERT_EQ(test.document->GetStatistics(&statistics), S_OK);
    EXPECT_EQ(statistics.pages, 2);
    // One on page 1, two inside the group and one on the master page make 4.
    EXPECT_EQ(statistics.objects[ObjectKind::rectangle], 4); // including one on the master page
    EXPECT_EQ(statistics.objects[ObjectKind::groupBegin], 1);
    // Here the group counts as a single object, whereas the statistics above include its members.
    EXPECT_EQ(test.data().CountPageObjects(2), 1);
    // A size other than that of the structure has to be refused.
    statistics.size = 56;
    EXPECT_EQ(test.document->GetStatistics(&statistics), E_INVALIDARG);

    Holder<IVnxEnumObjects> objects;
    ASSERT_EQ(test.document->CreateObjectEnum(1, 0, objects.out()), S_OK);
    tagOBJECTDATA object;
    EXPECT_EQ(objects->Next(&object), S_OK);
    EXPECT_EQ(object, one);
    // Page 1 has a single object, so the second call reaches the end and must also clear the
    // output.
    EXPECT_EQ(objects->Next(&object), S_FALSE);
    EXPECT_EQ(object, tagOBJECTDATA());
    EXPECT_EQ(test.document->CreateObjectEnum(2, 0, objects.out()), S_OK); // page 2 is the last one
    // Page 3 is the first one past the end, where loops over the pages stop. Page 4 and the
    // missing layer 1 are plain errors.
    EXPECT_EQ(test.document->CreateObjectEnum(3, 0, objects.out()), E_FAIL);
    EXPECT_EQ(test.document->CreateObjectEnum(4, 0, objects.out()), E_INVALIDARG);
    EXPECT_EQ(test.document->CreateObjectEnum(1, 1, objects.out()), E_INVALIDARG);

    RECT contents;
    EXPECT_EQ(test.document->GetPageBounds(2, 0, nullptr, nullptr, &contents), S_OK);
    EXPECT_EQ(contents, (RECT{200, 0, 350, 50}));
    // Nothing is selected yet, so there is nothing to measure. After SelectAll() the same call
    // succeeds.
    EXPECT_EQ(test.document->GetPageBounds(2, onlySelected, nullptr, nullptr, &contents), S_FALSE);
    test.selection->SelectAll(2);
    EXPECT_EQ(test.document->GetPageBounds(2, onlySelected, nullptr, nullptr, &contents), S_OK);
    EXPECT_EQ(test.document->GetPageBounds(3, 0, nullptr, nullptr, &contents), E_INVALIDARG);
}

// An object type that a plug-in might add.
struct Noting final : Component<IVnxDrawObject> {
    HRESULT Init(IUnknown*) override { return S_OK; }
    HRESULT GetClassID(CLSID*) override { return E_NOTIMPL; }
    int GetType() override { return ObjectKind::bitmap; }
    // Holds the balance of showing and hiding: 1 while shown and 0 afterwards. A repeated notice
    // would make it 2.
    HRESULT Activate(bool shown) override {
        activations += shown ? 1 : -1;
        return S_OK;
    }
    // Only a real place can be refused; null is accepted whatever `placeResult` says.
    HRESULT SetPlace(const tagOBJECTDATA* place) override { return place ? placeResult : S_OK; }
    HRESULT CanGiveRecord(uint32_t, uint32_t) override { return S_FALSE; }
    HRESULT WriteData(const tagVNXTRANSPORTHEADER*) override { return E_NOTIMPL; }
    HRESULT GetDataSize(uint32_t, uint32_t*, uint32_t) override { return E_NOTIMPL; }
    HRESULT ReadData(uint32_t, uint32_t, void*, uint32_t) override { return E_NOTIMPL; }
    int activations = 0;
    HRESULT placeResult = S_OK;
};

TEST_F(Contents, HearWhenTheirPageIsShown) {
    TestDocument test;
    Holder<IVnxPageActivation> pages;
    ASSERT_EQ(test.document->GetPageActivation(pages.out()), S_OK);
    // The test keeps references of its own, so that it can read the counters after handing the
    // objects to the document.
    const auto early = Holder<Noting>::take(new Noting), late = Holder<Noting>::take(new Noting);
    test.document->InsertCustomObject(early.get(), 1, 0, nullptr);
    pages->ActivatePage(1);
    // The page is now shown twice, but its objects must hear of it once.
    pages->ActivatePage(1);
    // An object that joins a page already shown has to be activated on insertion.
    test.document->InsertCustomObject(late.get(), 1, 0, nullptr);
    EXPECT_EQ(early->activations, 1);
    EXPECT_EQ(late->activations, 1);
    // One of two activations remains, so the object stays active. Only the second call brings it
    // back to 0.
    pages->DeactivatePage(1);
    EXPECT_EQ(early->activations, 1);
    pages->DeactivatePage(1);
    EXPECT_EQ(early->activations, 0);
    EXPECT_EQ(pages->ActivatePage(0), S_OK);
    EXPECT_EQ(pages->ActivatePage(7), E_INVALIDARG);

    const auto refusing = Holder<Noting>::take(new Noting);
    refusing->placeResult = E_FAIL;
    // A refused object must leave no trace, so the description before the attempt has to match the
    // one after it.
    const std::string before = test.describe();
    EXPECT_EQ(test.document->InsertCustomObject(refusing.get(), 1, 0, nullptr), E_FAIL);
    EXPECT_EQ(test.describe(), before);
}

TEST_F(Contents, OfAPageReturnWithTheLayersOfToday) {
    TestDocument test(2);
    test.add(1, 2);
    PageRemoval* removal = nullptr;
    EXPECT_EQ(test.document->RemovePage(0, &removal), E_FAIL);
    ASSERT_EQ(test.document->RemovePage(2, &removal), S_OK);
    // With page 2 taken out, the count is 1, and canRemovePage() refuses.
    EXPECT_EQ(test.document->DeletePage(1), E_FAIL); // the last page can't be deleted
    const int id = IVnxVirtualLayers::name;
    intptr_t name = reinterpret_cast<intptr_t>("today");
    // While page 2 is away, layer 0 gets a new name and a second layer is added. The page must
    // take on both changes when it returns.
    test.layers->AccessLayerProperties(true, 0, &id, &name, 1);
    test.layers->AddLayer(0, nullptr, &id, &name, 1);
    ASSERT_EQ(test.document->RestorePage(removal), S_OK);
    // The master page and page 1 are empty. Page 2 comes last, with its old object in the first
    // layer and the second layer added.
    const char* const empty = "page\n  today: \n  today: \n";
    EXPECT_EQ(test.describe(), std::string(empty) + empty + "page\n  today: 1 \n  today: \n");
}

TEST_F(Contents, TravelInRecords) {
    TestDocument test;
    const auto sink = Holder<TestSink>::take(new TestSink);
    Holder<IVnxStyleList> styles;
    ASSERT_EQ(test.document->GetStyleTable(styles.out()), S_OK);
    const tagOBJECTDATA object = test.add(1);
    ASSERT_EQ(object.object->implementation()->SetStyle(fillRole, 0), S_OK);
    ASSERT_EQ(object.object->WriteRecords(sink.get(), nullptr, styles.get()), S_OK);
    ASSERT_GE(sink->codes.size(), 2u); // styles are written before the object
    EXPECT_EQ(std::ranges::count(sink->codes, 10u), 1);
    EXPECT_EQ(sink->codes.back(), recordRectangle);

    CPageData& master = *pageOf(test.data().GetMasterPage());
    // Distinct values, so that a mix-up of the sides would be noticed.
    master.settings = {5, {1, 2, 3, 4}};
    ASSERT_EQ(master.WriteBeginRecord(sink.get(), nullptr), S_OK);
    // Starts at a value that the call can't return here, so the 2 below must come from
    // InsertPageFromRecord(): page 1 plus one.
    int index = -1;
    ASSERT_EQ(test.document->InsertPageFromRecord(1, &index, sink->header()), S_OK);
    EXPECT_EQ(index, 2);
    const CPageData& page = *pageOf(test.data().GetPage(2));
    EXPECT_EQ(page.settings.rect, master.settings.rect);
    ASSERT_EQ(master.WriteGuidelines(sink.get(), nullptr), S_OK);
    EXPECT_EQ(test.document->AddPageGuidelines(2, sink->header()), S_OK);
    EXPECT_EQ(page.guidelines()->GetCount(), 4u);
    // Spoils the size in the header, after which the record must be refused.
    sink->header()->size = 40;
    EXPECT_EQ(test.document->InsertPageFromRecord(1, &index, sink->header()), E_INVALIDARG);
}

struct FakeRenderer final : IPageRenderer {
    HRESULT drawToDC(const PageDrawing& drawing, HDC, const RECT&) override { return note(drawing); }
    HRESULT drawToBitmaps(const PageDrawing& drawing, HBITMAP, HBITMAP, const RECT&) override { return note(drawing); }
    // The two sizes lie on either side of the rounding limit: 123.4 goes down and 123.5 goes up.
    HRESULT drawToMetafile(const PageDrawing& drawing, HMETAFILE*, SIZE* drawn) override {
        *drawn = {1234, 1235};
        return note(drawing);
    }
    HRESULT drawToEnhMetafile(const PageDrawing& drawing, HENHMETAFILE*) override { return note(drawing); }
    HRESULT print(CKWDoc&, HDC, const PrintRequest&) override { return S_FALSE; }
    HRESULT writePdf(CKWDoc&, const char*, const PdfSettings&) override { return S_FALSE; }
    SheetGrid sheetGrid(CKWDoc&, HDC) override { return {}; }
    // Acts as if one object had been drawn. If the callback asks to stop, the drawing fails.
    HRESULT note(const PageDrawing& drawing) {
        device = drawing.device;
        return drawing.onObject() ? S_OK : E_FAIL;
    }
    DrawDevice device;
};

TEST_F(Contents, ArePaintedByTheRenderer) {
    TestDocument test;
    test.add(1);
    const RECT area = {0, 0, 10, 10};
    const HDC dc = CreateCompatibleDC(nullptr);
    auto draw = [&](int page) { return test.document->DrawPage(dc, area, {.page = page, .showProgress = true}); };
    // Without a renderer, drawing has to fail with E_NOTIMPL. The real one is kept for the end of
    // the test.
    IPageRenderer* const real = std::exchange(pageRenderer, nullptr);
    EXPECT_EQ(draw(1), E_NOTIMPL);
    FakeRenderer renderer;
    pageRenderer = &renderer;
    EXPECT_EQ(draw(1), S_OK);
    EXPECT_EQ(draw(2), E_INVALIDARG);
    METAFILEPICT picture;
    EXPECT_EQ(test.document->GetPageMetafile(&picture, {.device = {.output = DrawDevice::widePens}}), S_OK);
    // The caller's flag must survive when the metafile flag is added.
    EXPECT_EQ(renderer.device.output, DrawDevice::widePens | DrawDevice::inMetafile);
    EXPECT_EQ(picture.xExt, 123);
    EXPECT_EQ(picture.yExt, 124);
    // The fake renderer is a local object, so the global pointer must not keep pointing to it
    // after the test.
    pageRenderer = real;
    DeleteDC(dc);
}
} // namespace
