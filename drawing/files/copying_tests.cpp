/*
 * Checks how drawings travel between documents: through data objects, pasting, and files that are
 * exported and imported. The usual path fills one document, selects objects, takes a data object
 * from it and pastes that into a second document, whose selection, layers and undo steps are then
 * examined. Comparing the records of a document before and after shows whether undoing or failing
 * restores it completely. Other tests put handmade bytes into a data object to see what it offers,
 * refuses or derives from them.
 */
#include <cstring>

#include "drawing/files/drawing_data.h"
#include "drawing/files/native_file.h"
#include "drawing/files/record_receiver.h"
#include "drawing/files/test_files.h"
#include "platform/base/memory_block.h"
#include "platform/base/test_folder.h"
#include "platform/objects/clipboard.h"
#include "platform/windows/test_window.h"

namespace {
class Copying : public DocumentTest {
protected:
    // Null options stand for the defaults. If nothing can be copied, the expectation fails and the
    // holder comes back empty, so tests that expect an error call CreateDataObject themselves.
    static Holder<IDataObject> copyOf(TestDocument& test, const tagVNXCOPYOPTIONS* options = nullptr) {
        Holder<IDataObject> data;
        EXPECT_EQ(fileOf(test.document.get())->CreateDataObject(data.out(), options), S_OK);
        return data;
    }
    static void set(IDataObject& data, UINT format, std::string_view bytes) {
        FORMATETC kind;
        kind.cfFormat = WORD(format);
        STGMEDIUM medium;
        medium.tymed = TYMED_HGLOBAL;
        medium.hGlobal = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
        std::memcpy(BlockLock<char>(medium.hGlobal).get(), bytes.data(), bytes.size());
        // The last argument hands the block over to the data object, which is why it isn't freed
        // here.
        EXPECT_EQ(data.SetData(&kind, &medium, true), S_OK);
    }
    // A refusal becomes the word "refused", so that tests can compare contents and failures in the
    // same way.
    static std::string get(IDataObject& data, UINT format) {
        FORMATETC kind;
        kind.cfFormat = WORD(format);
        STGMEDIUM medium;
        if (data.GetData(&kind, &medium) != S_OK) return "refused";
        std::string bytes;
        // The lock ends with this statement, before the medium that owns the block is released.
        if (const BlockLock<char> block(medium.hGlobal); block) bytes.assign(block.get(), block.size());
        ReleaseStgMedium(&medium);
        return bytes;
    }
    // The header claims "size" bytes while the block really has "length", filled up with x. The
    // two may differ on purpose: drawing(0, 95, 200) has 105 bytes behind its claimed end, and
    // drawing(0, 93, 92) lacks one. A length below that of the header would cut the header off.
    static std::string drawing(uint32_t isSymbol, uint32_t size, size_t length) {
        NativeHeader head;
        head.isSymbol = isSymbol;
        head.fileSize = size;
        std::string bytes(reinterpret_cast<const char*>(&head), sizeof head);
        bytes.resize(length, 'x');
        return bytes;
    }
    static UINT formatOf(const char* name) { return RegisterClipboardFormat(name); }
};

TEST_F(Copying, BringsASelectionIntoAnotherDrawing) {
    TestDocument from, to;
    fillDrawing(from);
    // The objects come from page 2 but are pasted into page 1, so the page of origin must not
    // matter.
    from.selection->SelectAll(2);
    const auto data = copyOf(from);
    const auto file = fileOf(to.document.get());
    EXPECT_EQ(file->CanPaste(data.get()), S_OK);
    const std::string before = recordsOf(to.document.get());
    ASSERT_EQ(file->Paste(1, -1, data.get(), 0, nullptr), S_OK);

    const tagSELECTIONINFO* info = nullptr;
    ASSERT_EQ(to.selection->GetInfo(&info), S_OK);
    EXPECT_EQ(info->objects, 6u);
    EXPECT_EQ(info->innerGroups, 1u);
    // Copies the pasted selection once more. Its bitmap must equal the first one byte for byte.
    EXPECT_EQ(get(*copyOf(to), CF_DIB), get(*data, CF_DIB)) << "it looks the same";
    const RECT page = *to.data().GetPageRect();
    // Left plus right is twice the centre, so a tolerance of 2 lets the centre be off by one unit
    // from that of the page.
    EXPECT_NEAR(info->bounds.left + info->bounds.right, page.left + page.right, 2);
    EXPECT_NEAR(info->bounds.top + info->bounds.bottom, page.top + page.bottom, 2);
    int layer = 0;
    to.layers->GetLayerRange(nullptr, &layer);
    EXPECT_EQ(layer, 3); // the other layers were copied too

    const std::string after = recordsOf(to.document.get());
    // One step takes back the objects and the new layers together. The second call finds nothing,
    // which proves that pasting made a single step.
    EXPECT_EQ(to.undo->Undo(), S_OK);
    EXPECT_EQ(to.undo->Undo(), S_FALSE);
    EXPECT_EQ(recordsOf(to.document.get()), before);
    EXPECT_EQ(to.undo->Redo(), S_OK);
    EXPECT_EQ(recordsOf(to.document.get()), after);
}

// Objects aren't pasted into layers that are locked or hidden.
TEST_F(Copying, SparesLockedAndHiddenLayers) {
    TestDocument from;
    const tagOBJECTDATA shape = from.add({0, 0, 4000, 2000});
    from.selection->SelectObject(&shape);
    const auto data = copyOf(from);
    for (const int property : {IVnxVirtualLayers::locked, IVnxVirtualLayers::visible}) {
        TestDocument to;
        int open = 0;
        const int shown = IVnxVirtualLayers::visible;
        // The value that closes a layer depends on the property: 1 for locked, 0 for visible.
        intptr_t isShown = true, value = property == IVnxVirtualLayers::locked;
        to.layers->AddLayer(0, &open, &shown, &isShown, 1);
        // Closes layer 0, so the layer added above is the only one that can receive objects. Both
        // ways of treating layers must choose it.
        to.layers->AccessLayerProperties(true, 0, &property, &value, 1);
        for (const bool keepsLayers : {false, true}) {
            const tagVNXCOPYOPTIONS options{.keepLayers = keepsLayers};
            ASSERT_EQ(fileOf(to.document.get())->Paste(1, -1, data.get(), 0, &options), S_OK);
            const tagSELECTIONINFO* info = nullptr;
            ASSERT_EQ(to.selection->GetInfo(&info), S_OK) << "layer property " << property;
            EXPECT_EQ(info->layer, open);
        }
        value = property == IVnxVirtualLayers::locked;
        // Now the second layer is closed too. Pasting has to add a layer of its own, numbered one
        // higher.
        to.layers->AccessLayerProperties(true, open, &property, &value, 1);
        ASSERT_EQ(fileOf(to.document.get())->Paste(1, -1, data.get(), 0, nullptr), S_OK);
        const tagSELECTIONINFO* info = nullptr;
        ASSERT_EQ(to.selection->GetInfo(&info), S_OK);
        EXPECT_EQ(info->layer, open + 1) << "a new one";
        // The added layer belongs to the same undo step as the objects, so the highest layer is
        // the former one again.
        EXPECT_EQ(to.undo->Undo(), S_OK);
        int highest = 0;
        to.layers->GetLayerRange(nullptr, &highest);
        EXPECT_EQ(highest, open);
    }
}

TEST_F(Copying, LeavesOutHiddenLayersIfAllBecomeOne) {
    TestDocument from;
    const int visible = IVnxVirtualLayers::visible;
    // The loop variable also serves as the position: the hidden layer is added with 0 and becomes
    // layer 1, the visible one is added with 1 and becomes layer 2.
    for (intptr_t isShown : {false, true})
        from.layers->AddLayer(isShown, nullptr, &visible, &isShown, 1);
    from.add(1, 1, 0);
    // The group lies in the hidden layer. The single objects before and after it lie in visible
    // ones.
    from.group({from.add(2, 1, 1), from.add(3, 1, 1)});
    from.add(4, 1, 2);
    const TestFolder folder;
    const std::string path = folder.path + "/layers.kmf";
    ASSERT_EQ(fileOf(from.document.get())->SaveFile(path.c_str(), true), S_OK);
    for (const bool keepsLayers : {false, true}) {
        TestDocument to;
        ASSERT_EQ(fileOf(to.document.get())->ImportFileIntoView(nullptr, path.c_str(), nullptr, keepsLayers), S_OK);
        size_t objects = 0;
        for (const CStdNode* layer = pageOf(to.data().GetPage(1))->layers()->GetFirst(); layer; layer = layer->next())
            objects += layerOf(layer)->objects()->GetCount();
        // The hidden group of two takes four entries in the list, so keeping the layers gives 1 +
        // 4 + 1 = 6. When they are merged, only the two visible objects remain.
        EXPECT_EQ(objects, keepsLayers ? 6u : 2u);
    }
}

TEST_F(Copying, PutsDrawingsWhereAViewShowsThem) {
    TestDocument from, to;
    const tagOBJECTDATA shape = from.add({0, 0, 4000, 2000});
    from.selection->SelectObject(&shape);
    const auto data = copyOf(from);
    constexpr int side = 200;
    const TestWindow window{"view", {0, 0, side, side}, {.style = WS_VISIBLE | WS_POPUP}};
    Holder<IVnxView> view;
    // Page 2 must exist before the view can turn to it. The objects have to land there, as the
    // view shows it.
    to.document->AddPage(1);
    ASSERT_EQ(Holder<IVnxDocumentViews>::query(to.document.get())->CreateView(view.out(), window, 0), S_OK);
    view->SetCurrentPage(2);
    // The rectangle is 200000 units wide and the window 200 pixels, which makes the conversion
    // exact.
    RECT shown = {1000000, 2000000, 1200000, 2200000}; // 1000 units per pixel
    view->Zoom(IVnxView::zoomToRectangle, &shown);
    auto centerAfterPaste = [&](const POINT* at) {
        EXPECT_EQ(fileOf(to.document.get())->PasteIntoView(view.get(), data.get(), at, 0, nullptr), S_OK);
        const tagSELECTIONINFO* info = nullptr;
        EXPECT_EQ(to.selection->GetInfo(&info), S_OK);
        EXPECT_EQ(info->page, 2);
        const RECT& bounds = info->bounds;
        return POINT{(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2};
    };
    // Without a point the middle of the visible part is used: 1000000 + 200000 / 2 across and
    // 2000000 + 200000 / 2 down.
    EXPECT_EQ(centerAfterPaste(nullptr), (POINT{1100000, 2100000}));
    const POINT pointer = {30, 170};
    // The point is in pixels of the view: 1000000 + 30 * 1000 across and 2000000 + 170 * 1000
    // down.
    EXPECT_EQ(centerAfterPaste(&pointer), (POINT{1030000, 2170000}));
}

TEST_F(Copying, OffersPicturesToOtherPrograms) {
    TestDocument test;
    const tagOBJECTDATA shape = test.add({0, 0, 25400, 12700});
    test.selection->SelectObject(&shape);
    tagVNXCOPYOPTIONS options;
    options.native = 0;
    options.enhancedMetafile = 1;
    const auto data = copyOf(test, &options);
    const std::string bitmap = get(*data, CF_DIB);
    int32_t size[2] = {};
    ASSERT_GT(bitmap.size(), 40u);
    // Width and height follow the first four bytes of the 40-byte bitmap header.
    std::memcpy(size, bitmap.data() + 4, sizeof size);
    // The shape is one inch by half an inch. At 96 dots per inch that is 96 by 48 pixels, and
    // copyBitmap adds one to both.
    EXPECT_EQ(size[0], 97);
    EXPECT_EQ(size[1], 49);
    FORMATETC format;
    format.cfFormat = CF_METAFILEPICT;
    format.tymed = TYMED_MFPICT;
    EXPECT_EQ(data->QueryGetData(&format), S_OK);
    format.cfFormat = CF_ENHMETAFILE;
    format.tymed = TYMED_ENHMF;
    EXPECT_EQ(data->QueryGetData(&format), S_OK);
    // An inch would now need 100000000 pixels, far above the largest side. The whole call fails,
    // although the metafile could have been made.
    options.bitmapDpi = 100000000;
    Holder<IDataObject> none;
    EXPECT_EQ(fileOf(test.document.get())->CreateDataObject(none.out(), &options), E_INVALIDARG);
}

TEST_F(Copying, AsksOnlyBeforeHugePictures) {
    const struct {
        POINT corner;
        bool isCopied;
    } cases[] = {{{297'000, 420'000}, true}, {{2'000'000, 2'000'000}, false}}; // A3; two metres
    // At 96 dots per inch A3 needs about 1122 * 1587 * 3 bytes, some 5 million, and no question.
    // Two metres squared need 7559 * 7559 * 3, about 171 million, which is above the limit of 100
    // million.
    for (const auto& [corner, isCopied] : cases) {
        TestDocument test;
        const tagOBJECTDATA shape = test.add({0, 0, corner.x, corner.y});
        test.selection->SelectObject(&shape);
        // Has to be queued before copying, because the question blocks until it is answered. After
        // a no the copy still succeeds with its other formats and merely lacks the bitmap.
        memoryHost().later([] { memoryHost().press(VK_ESCAPE); }); // says no
        EXPECT_EQ(get(*copyOf(test), CF_DIB) != "refused", isCopied) << corner.x;
        // If no question appeared, the key press is still waiting. It is used up here so that it
        // can't answer the next case.
        memoryHost().pump();
    }
}

TEST_F(Copying, ExportsAndImportsSinglePages) {
    TestDocument from, to;
    fillDrawing(from);
    const TestFolder folder;
    const std::string path = folder.path + "/page.kmf";
    const auto file = fileOf(from.document.get());
    EXPECT_EQ(file->ExportFile(path.c_str(), 2, true, false), E_FAIL); // there is no selection
    from.selection->SelectLayer(2, 2, false);
    // There is a selection now, yet false as the third argument is refused for this file, while
    // true works.
    EXPECT_EQ(file->ExportFile(path.c_str(), 2, false, false), E_UNEXPECTED);
    ASSERT_EQ(file->ExportFile(path.c_str(), 2, true, false), S_OK);
    ASSERT_EQ(fileOf(to.document.get())->ImportFileIntoView(nullptr, path.c_str(), nullptr, false), S_OK);
    // A reference to the living list, so the count further down includes what is inserted later.
    const CServer& objects = *layerOf(pageOf(to.data().GetPage(1))->layer(0))->objects();
    EXPECT_EQ(objects.GetCount(), 3u); // a picture, a star and a text in the only layer
    EXPECT_EQ(to.document->GetPageCount(), 1);

    // Tools insert whole files. The user's selection must not change.
    const tagOBJECTDATA own = to.add(1);
    // Leaves exactly one object selected, so any change of the selection by the import would show.
    to.selection->DeselectAll();
    to.selection->SelectObject(&own);
    CRecordTarget* target = nullptr;
    const auto receiver = fileOf(to.document.get());
    ASSERT_EQ(receiver->CreateMappedImportTarget(&target), S_OK);
    // The options belong to the target and must be set before the import reads it. The target is
    // freed only afterwards.
    receiver->SetTargetOption(target, ImportOption::layers, false);
    receiver->SetTargetOption(target, ImportOption::wantedPageIsNew, false);
    const RECT place = {0, 0, 100, 100};
    const tagVNXOPENRECORD model;
    EXPECT_EQ(receiver->ImportFileAt(path.c_str(), target, {.place = place, .model = &model}), S_OK);
    receiver->FreeTarget(target);
    // 3 objects from the first import, 1 added by hand and 3 from the second.
    EXPECT_EQ(objects.GetCount(), 7u);
    const tagSELECTIONINFO* info = nullptr;
    to.selection->GetInfo(&info);
    EXPECT_EQ(info->objects, 1u);
    EXPECT_EQ(to.selection->IsSelected(&own), S_OK);
}

TEST_F(Copying, LeavesNothingOfWhatIsDamaged) {
    TestDocument from, to;
    fillDrawing(from);
    from.selection->SelectAll(2);
    std::string bytes = get(*copyOf(from), formatOf(drawingClipboardFormat));
    const auto last = uint16_t(recordContainerEnd);
    // Searches from the back for the end tag followed by two zero bytes. Taking the last one keeps
    // the records before it intact, so reading fails only after shapes have already been accepted.
    const size_t place = bytes.rfind(std::string(reinterpret_cast<const char*>(&last), 2) + std::string(2, '\0'));
    ASSERT_NE(place, bytes.npos);
    bytes[place] = 0; // an unknown record after valid shapes
    Holder<IDataObject> damaged;
    KmfCreateDataObject(damaged.out());
    set(*damaged, formatOf(drawingClipboardFormat), bytes);
    // An ordinary edit comes first, and the document is then marked as unmodified. What the failed
    // paste leaves behind would show as a changed record, a modified document or an additional
    // undo step.
    to.add(1);
    to.document->SetModified(false);
    const std::string before = recordsOf(to.document.get());
    EXPECT_LT(fileOf(to.document.get())->Paste(1, -1, damaged.get(), 0, nullptr), 0);
    EXPECT_EQ(recordsOf(to.document.get()), before);
    EXPECT_FALSE(to.data().IsDirty(false));
    // The abandoned step must not turn up for redoing either.
    EXPECT_EQ(to.undo->Redo(), S_FALSE);
    EXPECT_EQ(to.undo->Undo(), S_OK); // undoes the previous edit
    EXPECT_EQ(to.undo->Undo(), S_FALSE);

    TestDocument empty;
    Holder<IDataObject> none;
    EXPECT_EQ(fileOf(empty.document.get())->CreateDataObject(none.out(), nullptr), E_FAIL);
    tagVNXCOPYOPTIONS wrong;
    // The size has to match the structure exactly, otherwise the options are refused before the
    // selection is looked at.
    wrong.size = 35;
    EXPECT_EQ(fileOf(from.document.get())->CreateDataObject(none.out(), &wrong), E_INVALIDARG);
    KmfCreateDataObject(none.out());
    EXPECT_EQ(fileOf(empty.document.get())->CanPaste(none.get()), S_FALSE);
}

TEST_F(Copying, OffersDrawingsAsFiles) {
    Holder<IDataObject> data;
    ASSERT_EQ(KmfCreateDataObject(data.out()), S_OK);
    set(*data, formatOf(drawingClipboardFormat), drawing(0, 95, 200));
    set(*data, CF_TEXT, std::string("First\0", 6));
    set(*data, CF_TEXT, std::string("Second\0", 7));
    Holder<IEnumFORMATETC> formats;
    EXPECT_EQ(data->EnumFormatEtc(DATADIR_SET, formats.out()), E_FAIL);
    ASSERT_EQ(data->EnumFormatEtc(DATADIR_GET, formats.out()), S_OK);
    std::vector<UINT> order;
    for (FORMATETC each; formats->Next(1, &each, nullptr) == S_OK;)
        order.push_back(each.cfFormat);
    // The two file formats were never set. The data object derives them from the drawing and lists
    // them directly behind it.
    EXPECT_EQ(order, (std::vector<UINT>{formatOf(drawingClipboardFormat), formatOf("FileContents"),
                                        formatOf("FileGroupDescriptor"), CF_TEXT, CF_TEXT}));
    // The file ends where the header says, after 95 of the 200 bytes.
    EXPECT_EQ(get(*data, formatOf("FileContents")), drawing(0, 95, 200).substr(0, 95));
    EXPECT_EQ(get(*data, CF_TEXT), std::string("First\0", 6));
    FORMATETC wrongKind;
    wrongKind.cfFormat = CF_TEXT;
    wrongKind.tymed = TYMED_ISTREAM;
    // The format exists, but as a memory block and not as a stream.
    EXPECT_EQ(data->QueryGetData(&wrongKind), S_FALSE);
    STGMEDIUM medium;
    EXPECT_EQ(data->SetData(&wrongKind, &medium, false), E_FAIL);
    // Null for both arguments empties the data object, so the text that could be read before is
    // refused.
    EXPECT_EQ(data->SetData(nullptr, nullptr, true), S_OK);
    EXPECT_EQ(get(*data, CF_TEXT), "refused");
}

TEST_F(Copying, FilesGetNamesAndNeverPlaces) {
    auto nameFor = [](std::string text, const std::string& block) {
        Holder<IDataObject> data;
        KmfCreateDataObject(data.out());
        set(*data, formatOf(drawingClipboardFormat), block);
        if (!text.empty()) set(*data, CF_TEXT, text);
        const std::string descriptor = get(*data, formatOf("FileGroupDescriptor"));
        // A descriptor for one file has 336 bytes: a count of 4 and an entry of 332. The name
        // starts 72 bytes into the entry, thus at 76. Other sizes are returned unchanged, which
        // lets "refused" through.
        return descriptor.size() == 336 ? std::string(descriptor.c_str() + 76) : descriptor;
    };
    const std::string plain = drawing(0, 92, 92);
    EXPECT_EQ(nameFor("A house", plain), "A house.kmf"); // includes a text that isn't terminated
    EXPECT_EQ(nameFor("Tree", drawing(1, 92, 92)), "Tree.kms");
    // Slashes and control characters are dropped while dots stay, so the name can't lead into
    // another folder.
    EXPECT_EQ(nameFor("../../etc/pass\nwd\x7F", plain), "....etcpasswd.kmf");
    // 255 characters, 4 for the extension and the final zero fill the 260 bytes of the name field.
    EXPECT_EQ(nameFor(std::string(300, 'a'), plain), std::string(255, 'a') + ".kmf");
    for (const char* text : {"", "..", "/", ". ."})
        EXPECT_EQ(nameFor(text, plain).size(), 42u) << text; // the name is a new identifier
    // The header claims one byte more than the block has, so no file is offered.
    EXPECT_EQ(nameFor("x", drawing(0, 93, 92)), "refused");
    EXPECT_EQ(nameFor("x", std::string(59, 0)), "refused");
}
} // namespace
