// Calls the functions of the drawing library by name, like hosts, tools and plug-ins.
#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/layers.h"
#include "common/drawing/views.h"
#include "drawing/document/document_data.h"
#include "drawing/document/style.h"
#include "drawing/document/text_and_table_data.h"
#include "drawing/document/view_list.h"
#include "drawing/geometry/flatten.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/packed_outline.h"
#include "drawing/objects/style_transport.h"
#include "drawing/objects/table_geometry.h"
#include "drawing/objects/text_services.h"
#include "drawing/plugins/tools_menu.h"
#include "drawing/render/view_mapper.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/host.h"
#include "drawing/services/library.h"
#include "drawing/services/node_calls.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/palette.h"
#include "drawing/services/pointer_list.h"
#include "drawing/services/pointer_stack.h"
#include "drawing/services/stock_objects.h"
#include "platform/desktop/memory_host.h"
#include "tools/callers/by_name.h"

// Looks the function up again at each use and throws if it isn't exported, which fails the test.
// The type comes from the header, so the arguments are checked by the compiler although the call
// goes through a pointer.
#define KMF(function) CALL(drawing(), function)

namespace {
const OpenedLibrary& drawing() {
    // Loaded at the first use and then shared by the tests. If loading throws, the variable stays
    // uninitialized and the next test tries again.
    static const OpenedLibrary library("Kmf5");
    return library;
}

template <typename Interface>
Holder<Interface> make(const CLSID& id) {
    using GetClassObject = HRESULT(const CLSID* id, const IID* interfaceId, void** out);
    Holder<IClassFactory> factory;
    Holder<Interface> made;
    // Gets objects as COM does, but straight from the library's DllGetClassObject, so no class
    // needs to be registered.
    EXPECT_EQ(drawing().find<GetClassObject>("DllGetClassObject")(&id, &IClassFactory::iid, factory.outVoid()), S_OK);
    EXPECT_EQ(factory->CreateInstance(nullptr, Interface::iid, made.outVoid()), S_OK);
    return made;
}

TEST(DrawingLibraryByName, KeepsNumbersAndPointers) {
    PtrStack* stack = KMF(PtrStackCreate)();
    // Pushed as 7, 8 and therefore popped as 8, 7.
    for (const intptr_t value : {7, 8})
        EXPECT_TRUE(KMF(PtrStackPush)(stack, value));
    EXPECT_EQ(KMF(PtrStackPop)(stack), 8);
    EXPECT_EQ(KMF(PtrStackPop)(stack), 7);
    EXPECT_TRUE(KMF(PtrStackIsEmpty)(stack));
    KMF(PtrStackDestroy)(stack);

    // Only the addresses of these numbers are stored, as data of the list item.
    int values[3] = {};
    dsDList *list = KMF(dsDListCreate)(), *other = KMF(dsDListCreate)();
    dsDListItem* moved = KMF(dsDListAdd)(list, nullptr, true, &values[0]);
    // Detaching takes the item out but keeps it valid. The same pointer is then attached to the
    // other list and must be its first item.
    KMF(dsDListDetach)(list, moved);
    EXPECT_FALSE(KMF(dsDListFirst)(list, nullptr));
    KMF(dsDListAttach)(other, nullptr, true, moved);
    EXPECT_EQ(KMF(dsDListFirst)(other, nullptr), moved);
    // Changing the data returns the previous pointer, which lets a caller free the old data.
    EXPECT_EQ(KMF(dsDListChangeData)(moved, &values[1]), &values[0]);
    EXPECT_EQ(KMF(dsDListData)(moved), &values[1]);
    KMF(dsDListDelete)(list);
    KMF(dsDListDelete)(other);
}

// Outlines with integers and with floats have the same functions under different names.
template <typename Set>
struct Packer {
    using Line = typename Set::Line;
    // All ten members have different function types, so an initializer in the wrong order doesn't
    // compile.
    int (*sizeOf)(const Set* outline);
    mpplMegaPack* (*pack)(const Set* outline);
    void (*packInto)(mpplMegaPack* block, const Set* outline, int copy);
    mpplMegaPack* (*validate)(mpplMegaPack* block, uint32_t room);
    mpplMegaPack* (*duplicate)(const mpplMegaPack* block);
    mpplMegaPack* (*make)(int lines, int points);
    tagMEGAPACKLINE* (*makeIn)(mpplMegaPack* block, int lines, int points);
    void (*setCount)(mpplMegaPack* block, int index, int count);
    void (*setLine)(mpplMegaPack* block, int index, const Line* source);
    void (*free)(void* block);

    // Builds the same outline in four ways (packed, duplicated, assembled line by line, and packed
    // into the caller's memory) and expects identical bytes. The last part checks only how an
    // empty block is divided among its lines.
    void check() const {
        using Point = typename Line::Point;
        Point points[] = {{1, 2}, {30, 40}, {5, 6}};
        int32_t flags[] = {nodeLine, nodeLine, nodeEnd};
        // Both lines share the arrays: the first uses two points and the second all three. That
        // makes 5 points in 2 lines, the numbers passed to make() and makeIn() below.
        Line lines[] = {{points, flags, 2, 0}, {points, flags, 3, 1}};
        const Set outline{lines, 2};
        const int size = sizeOf(&outline);
        mpplMegaPack* whole = pack(&outline);
        const auto bytesOf = [size](const void* block) { return std::string(static_cast<const char*>(block), size); };
        // Checked with ASSERT because the comparisons below read `size` bytes from each block.
        ASSERT_EQ(whole->size, uint32_t(size));
        EXPECT_EQ(validate(whole, uint32_t(size)), whole);

        mpplMegaPack *copy = duplicate(whole), *pieces = make(2, 5);
        for (int i = 0; i < 2; ++i)
            setLine(pieces, i, &lines[i]);
        // Elements of four bytes give the blocks a suitable alignment. The division requires that
        // the size is a multiple of 4. `empty` is a copy of the zeros, made before anything is
        // packed.
        std::vector<uint32_t> own(size_t(size) / 4), empty(own);
        packInto(reinterpret_cast<mpplMegaPack*>(own.data()), &outline, true);
        for (const void* same : {static_cast<void*>(copy), static_cast<void*>(pieces), static_cast<void*>(own.data())})
            EXPECT_EQ(bytesOf(same), bytesOf(whole));

        auto* block = reinterpret_cast<mpplMegaPack*>(empty.data());
        const tagMEGAPACKLINE* table = makeIn(block, 2, 5);
        setCount(block, 0, 2);
        // The first line has got 2 points, so the second must start right behind them. The
        // positions are counted in bytes: with points of 8 bytes the distance is 16.
        EXPECT_EQ(table[1].points - table[0].points, 2 * sizeof(Point));
        // `free` is the member here, not the function of the C library, so the library releases
        // its own blocks. The other two belong to the vectors.
        for (mpplMegaPack* made : {whole, copy, pieces})
            free(made);
    }
};

TEST(DrawingLibraryByName, PacksOutlines) {
    Packer<tagMEGAPPLINE>{KMF(mpplMegaPackCalcSizeFromMPPL),
                          KMF(mpplMegaPackAllocFromMPPL),
                          KMF(mpplMegaPackInitFromMPPL),
                          KMF(mpplMegaPackValidate),
                          KMF(mpplMegaPackDuplicate),
                          KMF(mpplMegaPackAlloc),
                          KMF(mpplMegaPackInit),
                          KMF(mpplMegaPackAlloc_AssignPline),
                          KMF(mpplMegaPackAlloc_AssignPlineFromMPL),
                          KMF(mpplMegaPackFree)}
        .check();
    // The float functions fit the same members, so they use the same block type as those for
    // integers. Only the outlines and their lines differ.
    Packer<tagFMEGAPPLINE>{KMF(fmpplFMegaPackCalcSizeFromFMPPL),
                           KMF(fmpplFMegaPackAllocFromFMPPL),
                           KMF(fmpplFMegaPackInitFromFMPPL),
                           KMF(fmpplFMegaPackValidate),
                           KMF(fmpplFMegaPackDuplicate),
                           KMF(fmpplFMegaPackAlloc),
                           KMF(fmpplFMegaPackInit),
                           KMF(fmpplFMegaPackAlloc_AssignPline),
                           KMF(fmpplFMegaPackAlloc_AssignPlineFromFMPL),
                           KMF(fmpplFMegaPackFree)}
        .check();
}

TEST(DrawingLibraryByName, ComputesShapes) {
    // Starts with values other than the identity, so that the call has something to overwrite.
    tagTRANSFORMMATRIX2D matrix{.m11 = 3, .dx = 5};
    EXPECT_EQ(*KMF(mtMakeIdentityMatrix)(&matrix), tagTRANSFORMMATRIX2D());
    // The first three points form a triangle whose long side is x + y = 10. The point (2, 2) has
    // the sum 4 and is inside. (9, 9) has 18 and is outside, although it lies in the bounding box.
    const POINT corners[] = {{0, 0}, {10, 0}, {0, 10}, {2, 2}, {9, 9}};
    EXPECT_TRUE(KMF(IsInside3P)(corners[0], corners[1], corners[2], corners[3]));
    EXPECT_FALSE(KMF(IsInside3P)(corners[0], corners[1], corners[2], corners[4]));
    EXPECT_EQ(KMF(GetQuadrant)(nullptr, corners), 0);

    tagFPOINT curve[] = {{0, 0}, {0, 100}, {100, 100}, {100, 0}}, flat[maxCurvePoints];
    const int count = KMF(RenderBezier)(curve, flat);
    // More than two points show that the curve was divided and not replaced by its chord. The
    // check also protects the index below.
    ASSERT_GT(count, 2);
    EXPECT_EQ(flat[count - 1], curve[3]);
    int32_t flags[] = {nodeCurve, nodeControl1, nodeControl2, nodeEnd};
    tagFMEGAPLINE line{curve, flags, 4, 0};
    const tagFMEGAPPLINE outline{&line, 1};
    tagFMEGAPPLINE* copy = KMF(mtDuplicateMegalineFF)(&outline);
    ASSERT_TRUE(copy);
    // The copy must have its own points with the same coordinates, not a pointer to the array of
    // this test.
    EXPECT_NE(copy->lines[0].points, curve);
    EXPECT_EQ(copy->lines[0].points[2], curve[2]);
    Delete(copy);
}

TEST(DrawingLibraryByName, MakesTextsAndTables) {
    // The sizes must match the assignments below: 2 paragraphs with 1 + 2 = 3 stages, whose
    // lengths are 4 + 5 + 1 = 10.
    tagTEXTDATA* text = KMF(textDataAlloc)(2, 3, 10);
    KMF(textDataAlloc_AssignParagraph)(text, 0, 1);
    KMF(textDataAlloc_AssignParagraph)(text, 1, 2);
    KMF(textDataAlloc_AssignStage)(text, 0, 0, 4);
    KMF(textDataAlloc_AssignStage)(text, 1, 0, 5);
    KMF(textDataAlloc_AssignStage)(text, 1, 1, 1);
    EXPECT_EQ(KMF(textDataValidate)(text, text->size), text);
    KMF(textDataFree)(text);

    // Freeing the last table that uses a style must release it.
    const auto styles = make<IVnxStyleList>(CLSID_VnxStyleTable);
    Holder<IVnxStyle> copy;
    int32_t style = 0;
    styles->CopyStyle(0, copy.out());
    // The new style starts with one reference, which belongs to this test.
    ASSERT_EQ(styles->AddStyle(copy.get(), &style), S_OK);
    tagTABLEDATA* table = KMF(tableAlloc)(2, 2);
    ASSERT_EQ(KMF(tableValidatePtr)(table, table->size), table);
    itemsAt<tagTABLEDATA::Cell>(table, table->firstCell)->styles[tagTABLEDATA::Cell::fill] = style;
    KMF(tableAddRefStyles)(styles.get(), table);
    // Gives up the reference of the test. The style must survive, since the table has added its
    // own for the cell.
    styles->ReleaseStyleRef(style);
    EXPECT_TRUE(styleOf(styles.get(), style));
    // Must come before the table is freed, because the styles to release are read from its cells.
    // This drops the last reference, and the style disappears.
    KMF(tableReleaseStyles)(styles.get(), table);
    EXPECT_FALSE(styleOf(styles.get(), style));
    KMF(tableFree)(table);
}

// Pairs KmfInit() with KmfDone(), even if an ASSERT leaves the test early. Tests declare it before
// their documents, so that these are destroyed first, while the library is still running. It can't
// be copied, as each copy would call KmfDone() again.
struct StartedLibrary {
    StartedLibrary() { EXPECT_EQ(KMF(KmfInit)(0, 0, nullptr), S_OK); }
    ~StartedLibrary() { KMF(KmfDone)(0); }
    StartedLibrary(const StartedLibrary&) = delete;
};

TEST(DrawingLibraryByName, ServesItsHost) {
    memoryHost();
    const StartedLibrary started;
    // The shift binds more strongly than the bitwise or, so this is 196617, with 3 in the high
    // word and 9 in the low one. The first function accepts it, but it isn't equal to the
    // library's own version.
    EXPECT_TRUE(KMF(KmfVerifyVersion)(3 << 16 | 9));
    EXPECT_FALSE(KMF(KmfVerifyVersionEqual)(3 << 16 | 9));
    EXPECT_STREQ(KMF(KmfGetAppModuleName)(), "KVect5.exe");
    const HMODULE imaging = KMF(KmfLoadLibrary)("/elsewhere/KXL5.dll");
    // An export that can be found proves that the handle belongs to a loaded library.
    EXPECT_TRUE(procAddress(imaging, "KBLWidth"));
    EXPECT_TRUE(KMF(KmfFreeLibrary)(imaging));

    const HWND window = CreateWindowEx(0, "Static", "", WS_POPUP | WS_VISIBLE, 100, 100, 200, 200, nullptr, 0, nullptr);
    EXPECT_EQ(KMF(KmfSetMainframeHwnd)(window), window);
    EXPECT_EQ(KMF(KmfGetMainframeHwndExt)(), window);
    // The library remembers the window, so it's reset before the window is destroyed.
    KMF(KmfSetMainframeHwnd)(nullptr);
    SIZE step;
    // The window is 200 wide and high. The pointer is 10 from its left edge and halfway down, so
    // scrolling goes to the left only.
    memoryHost().moveTo(window, {10, 100});
    EXPECT_TRUE(KMF(KmfDetectAutoScrolling)(window, &step));
    EXPECT_LT(step.cx, 0);
    EXPECT_EQ(step.cy, 0);
    DestroyWindow(window);

    // The menu for further tools is empty, and there is no listener for the help function.
    EXPECT_EQ(KMF(KmfCAPGetToolsMenuCount)(), 0);
    const char* name = nullptr;
    // The 5 is a marker: neither of the two calls that get this variable may change it.
    int state = 5;
    EXPECT_EQ(KMF(KmfCAPGetToolsMenuInfo)(0, &name, &state), S_OK);
    EXPECT_EQ(KMF(KmfPIGetToolsMenuState)(0, -1, &state), E_INVALIDARG);
    EXPECT_EQ(state, 5);
    KMF(KmfInvokeAppHelp)(1, 2);
    // The 3 is a marker as well. It must be replaced by the default of 96, not kept as a wish of
    // the caller.
    tagVNXCOPYOPTIONS options{.bitmapDpi = 3};
    EXPECT_EQ(KMF(KmfInitDialogData)(&options), S_OK);
    EXPECT_EQ(options.bitmapDpi, 96);

    KMF(KmfBeginFontSubstitution)();
    KMF(KmfEndFontSubstitution)();
    EXPECT_GT(KMF(KmfGetCurrentUnicodeMappingACP)(), 0u);
    // The function returns a counted pointer, which take() adopts without counting again. The
    // class factory must give the same object, so there is just one unit manager.
    auto* units = static_cast<IUnknown*>(KMF(KmfGetStockClassObject)(CLSID_VnxUnitManager, IUnknown::iid, true));
    EXPECT_EQ(Holder<IUnknown>::take(units).get(), make<IUnknown>(CLSID_VnxUnitManager).get());
}

TEST(DrawingLibraryByName, KnowsTheOpenDocuments) {
    memoryHost();
    const StartedLibrary started;
    // Only the difference is checked, since other documents may already be open.
    const int before = KMF(KmfOpenDocumentCount)();
    const auto document = make<IVnxDocument>(CLSID_VnxDocument);
    ASSERT_EQ(document->InitNew(1, true, false, nullptr, nullptr), S_OK);
    EXPECT_EQ(KMF(KmfOpenDocumentCount)(), before + 1);
    // COM compares objects by their IUnknown pointers, hence the query. A new document must not
    // become the transport document.
    EXPECT_NE(KMF(KmfGetTransportDocumentNR)(), Holder<IUnknown>::query(document.get()).get());
    EXPECT_EQ(document->Activate(), S_OK);
    Holder<IVnxDocument> active;
    EXPECT_EQ(KMF(KmfGetActiveDocument2)(active.outVoid(), IVnxDocument::iid), S_OK);
    EXPECT_EQ(active.get(), document.get());

    Holder<IVnxVirtualLayers> layers;
    document->GetVirtualLayers(layers.out());
    // The function gets the address of a pointer, so a plain copy is passed and the holder keeps
    // its own.
    IVnxVirtualLayers* asked = layers.get();
    EXPECT_EQ(KMF(KmfIsActiveLayerAccessible)(&asked), 1);

    const HWND window = CreateWindowEx(0, "Static", "", WS_POPUP | WS_VISIBLE, 0, 0, 200, 200, nullptr, 0, nullptr);
    Holder<IVnxView> view;
    ASSERT_EQ(Holder<IVnxDocumentViews>::query(document.get())->CreateView(view.out(), window, 0), S_OK);
    EXPECT_TRUE(KMF(KmfGetCMapperFromView)(document.get(), view.get()));
    EXPECT_FALSE(KMF(KmfGetCMapperFromView)(document.get(), nullptr));
    // The quality belongs to the library and not to a view, so the old value is restored for later
    // tests.
    const int quality = KMF(KmfGetRedrawQuality)();
    KMF(KmfSetRedrawQuality)(quality + 1);
    EXPECT_EQ(KMF(KmfGetRedrawQuality)(), quality + 1);
    KMF(KmfSetRedrawQuality)(quality);
    KMF(KmfSetView_TextAsCurves)(true);
    KMF(KmfProcessIncomingCalls)();
    // The view was created on the window and is released before it.
    view.reset();
    DestroyWindow(window);
    document->Deactivate();
    KMF(UninstallPalettes)();
}

// Plug-ins also link the library and use its classes.
TEST(DrawingLibraryLinked, KeepsTheSettingsOfDocuments) {
    memoryHost();
    const StartedLibrary started;
    const auto document = make<IVnxDocument>(CLSID_VnxDocument);
    ASSERT_EQ(document->InitNew(2, true, false, nullptr, nullptr), S_OK);
    // `data` is a plain reference into the document, so it's valid only as long as `document`
    // holds it.
    CKWDoc& data = *KMF(KmfGetKWDocFromIUnknownNR)(document.get());
    // Each row has two different values that are set in turn. Whatever the initial setting is, at
    // least one of the calls must really change it.
    const struct {
        int (CKWDoc::*set)(int value);
        int (CKWDoc::*get)() const;
        int values[2];
    } settings[] = {{&CKWDoc::SetMPVisible, &CKWDoc::GetMPVisible, {0, 1}},
                    {&CKWDoc::SetMPGLVisible, &CKWDoc::GetMPGLVisible, {0, 1}},
                    {&CKWDoc::SetGridVisible, &CKWDoc::GetGridVisible, {1, 0}},
                    {&CKWDoc::SetGridSnap, &CKWDoc::GetGridSnap, {1, 0}},
                    {&CKWDoc::SetGridType, &CKWDoc::GetGridType, {2, 1}},
                    {&CKWDoc::SetGLVisible, &CKWDoc::GetGLVisible, {0, 1}},
                    {&CKWDoc::SetGLLock, &CKWDoc::GetGLLock, {1, 0}},
                    {&CKWDoc::SetGLSnap, &CKWDoc::GetGLSnap, {0, 1}},
                    {&CKWDoc::SetGLSnapRange, &CKWDoc::GetGLSnapRange, {12, 5}}};
    for (const auto& setting : settings)
        for (const int value : setting.values) {
            (data.*setting.set)(value);
            // The difference of the addresses is the index of the row, which a failure then names.
            EXPECT_EQ((data.*setting.get)(), value) << &setting - settings;
        }
    data.SetGridStep(7000, 8000);
    int x = 0, y = 0;
    data.GetGridStep(x, y);
    // The steps differ, and 7000 + 8000 must come back as 15000.
    EXPECT_EQ(x + y, 15000);
    data.SetComment("From outside");
    EXPECT_STREQ(data.GetComment(), "From outside");
    EXPECT_TRUE(Holder<CPaintServer>::take(data.GetPaintServer()));
    // Needs two pages behind the master page. The node before the second one must be the first.
    CStdNode* const last = KDBEGetLinkNode(data.GetMasterPage()->next()->next());
    EXPECT_EQ(data.GetPrevPage(last), data.GetMasterPage()->next());

    // Starts at -1, so the lookup at the end depends on the index that styleCreateFont() stores.
    int32_t font = -1;
    Holder<IVnxStyleList> styles;
    document->GetStyleTable(styles.out());
    EXPECT_EQ(styleCreateFont(&font, styles.get(), "Inter", 0, 12, 1, -1, -1), S_OK);
    EXPECT_TRUE(styleOf(styles.get(), font));
}
} // namespace
