// Drawings for tests of files, and a conversion of documents into records, to compare two of them.
#pragma once

#include "drawing/document/document_filter.h"
#include "drawing/document/named_views.h"
#include "drawing/document/object_records.h"
#include "drawing/document/test_document.h"
#include "drawing/files/record_target.h"
#include "drawing/files/record_writers.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/objects/test_objects.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"

// Builds drawings with many kinds of objects and flattens a document into one string of record
// bytes plus a list of record codes. recordsOf makes a fresh RecordText, lets the document create
// a write target on it and returns the bytes that arrived. The helpers that insert objects first
// register the styles they need through addStyle, because records and other styles refer to a
// style by its id. fillDrawing calls these helpers on one document, after it has added the layers
// whose indices they use.
class RecordText final : public Component<IVnxRecordSink> {
public:
    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t, void*) override {
        // The other bits of the type are masked off, so that the codes can be compared with the
        // record constants.
        const uint32_t code = record->type & recordCodeMask;
        codes.push_back(code);
        if (code != recordPreview && keepsAll)
            all.append(reinterpret_cast<char*>(record), record->size); // preview records refer to an image
        return S_OK;
    }
    HRESULT BeginImport(void**, intptr_t) override { return S_OK; }
    HRESULT EndImport(void*) override { return S_OK; }
    HRESULT SetImportOption(void*, int, intptr_t) override { return S_OK; }
    std::string all;
    std::vector<uint32_t> codes;
    bool keepsAll = true; // false: only the codes
};

inline Holder<IVnxDocumentFile> fileOf(IUnknown* document) { return Holder<IVnxDocumentFile>::query(document); }

// Styles are numbered in the order of their first use.
inline std::string recordsOf(IUnknown* document) {
    // The holder keeps the sink alive until its text has been copied, which happens after the
    // target is freed.
    const auto sink = Holder<RecordText>::take(new RecordText);
    CRecordTarget* target = nullptr;
    EXPECT_EQ(fileOf(document)->CreateWriteTarget(sink.get(), &target), S_OK);
    EXPECT_EQ(WriteDocumentRecords(target, nullptr, document), S_OK);
    fileOf(document)->FreeTarget(target);
    return sink->all;
}

inline int32_t addStyle(IVnxDocument& document, const Holder<IVnxStyle>& style) {
    Holder<IVnxStyleList> styles;
    // EXPECT_EQ doesn't leave the function, so the caller receives an id even if AddStyle fails.
    int32_t id = -1;
    document.GetStyleTable(styles.out());
    EXPECT_EQ(styles->AddStyle(style.get(), &id), S_OK);
    return id;
}

inline void addPictureAndStar(IVnxDocument& document, int page, int layer, HIMAGE shown = 0) {
    // Makes an image only if the caller passes none. A caller's image is never put into this
    // owner, so it isn't destroyed here. The small one lives until the function returns, after
    // both objects are inserted.
    const OwnedImage small(shown ? HIMAGE(0) : KBLCreateImage(8, 6, 24));
    RecordBlock source(36);
    // The handle is stored as a 32-bit number at offset 32 and so fills the last 4 of the 36
    // bytes.
    RecordWriter(source.data(), recordBitmapStyle, 36).put(32, int32_t(shown ? shown : small.get()));
    const auto style = createObject<IVnxStyle>(CLSID_VnxBitmapStyle);
    EXPECT_EQ(style->WriteData(source.header()), S_OK);
    const int32_t picture = addStyle(document, style);

    const POINT frame[4] = {{0, 0}, {800, 0}, {800, 600}, {0, 600}};
    const StyleReference pictures[] = {{picture, bitmapRole}};
    RecordBlock placed = makeShapeRecord(recordBitmap, std::to_array(frame), BitmapBody(), pictures);
    const Bytes star = shapeRecord(recordStar, frame, TestStar(), {blackFill, -1, thinPen, -1});
    // The two records have different types, so the loop takes them as untyped pointers. Both stay
    // owned by the variables above.
    for (const auto& [id, record] : {std::pair(&CLSID_VnxBitmapObject, static_cast<const void*>(placed.data())),
                                     std::pair(&CLSID_VnxStar, static_cast<const void*>(star.data()))}) {
        const auto object = createObject<IVnxDrawObject>(*id);
        object->Init(&document);
        EXPECT_EQ(object->WriteData(static_cast<const tagVNXTRANSPORTHEADER*>(record)), S_OK);
        EXPECT_EQ(document.InsertCustomObject(object.get(), page, layer, nullptr), S_OK);
    }
}

inline void addText(IVnxDocument& document, int page, int layer) {
    // The font has to be in the table before the text is made, since the run "looks" refers to it
    // by id.
    const int32_t font = addStyle(document, makeFont({"Liberation Sans", 0, 14, 1, blackFill, -1}));
    const auto text = makeText({{plainParagraph, {{"Two "}, {"looks", font}}}, {plainParagraph, {{"Žluťoučký"}}}});
    const auto object = createObject<IVnxDrawObject>(CLSID_VnxTextObject);
    const POINT frame[4] = {{0, 0}, {50000, 0}, {50000, 20000}, {0, 20000}};
    object->Init(&document);
    object->SetFrame(frame);
    // The text itself is a style too, and the object gets it through its text role.
    EXPECT_EQ(object->SetStyle(textRole, addStyle(document, text)), S_OK);
    EXPECT_EQ(document.InsertCustomObject(object.get(), page, layer, nullptr), S_OK);
}

// Each cell has its own styles, to which only the table refers.
inline void addTable(IVnxDocument& document, int page, int layer) {
    tagVNXPENSTYLEDATA pen;
    pen.width = 300;
    const int32_t border = addStyle(document, makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen));
    const int32_t text = addStyle(document, makeText({{plainParagraph, {{"Hill"}}}}));
    // The ids are written into the record before the object reads it, so both styles must be added
    // earlier.
    const Bytes record = tableRecord([&](tagTABLEDATA& table) {
        auto* cells = itemsAt<tagTABLEDATA::Cell>(&table, table.firstCell);
        cells[5].styles[tagTABLEDATA::Cell::fill] = blackFill;
        cells[4].styles[tagTABLEDATA::Cell::text] = text;
        cells[4].styles[tagTABLEDATA::Cell::rightPen] = border;
        itemsAt<tagTABLEDATA::Line>(&table, table.firstLine)[1].style = border;
    });
    const auto object = createObject<IVnxDrawObject>(CLSID_VnxTable);
    object->Init(&document);
    EXPECT_EQ(object->WriteData(headerOf(record)), S_OK);
    EXPECT_EQ(document.InsertCustomObject(object.get(), page, layer, nullptr), S_OK);
}

// A blend from the first to the last member, with a colour in the middle.
inline void blend(IVnxDocument& document, std::vector<tagOBJECTDATA> members) {
    constexpr uint32_t head = sizeof(tagVNXTRANSPORTHEADER), size = sizeof(tagVNXBLENDDATA);
    // The data is followed directly by a single colour stop.
    constexpr uint32_t whole = size + sizeof(tagFILLSTOP);
    RecordBlock record(head + whole);
    RecordWriter writer(record.data(), recordBlendBegin, head + whole);
    // The size in the data counts the data and the stop, but not the header. The stop's offset is
    // also relative to the data, hence head + size in the next call.
    writer.put(head, tagVNXBLENDDATA{whole, 0, 1, size, 3, 0.5f});
    writer.put(head + size, tagFILLSTOP{{0, 0x00FF00, 0}, 0.25f});
    tagOBJECTDATA made;
    EXPECT_EQ(MakeContainer(&document, CLSID_VnxBlendBegin, members, &made, record.header()), S_OK);
}

// Two pages and a master page with: layers of the same name, nested groups, a locked shape, shapes with common styles,
// a pen with a custom arrow, a picture, a text, a table, a blend, guidelines, a palette and a named view.
inline void fillDrawing(TestDocument& test) {
    test.document->AddPage(1);
    bool isVisible = false;
    for (const char* name : {"Sky", "Sky", "Žluť"}) {
        const int ids[] = {IVnxVirtualLayers::name, IVnxVirtualLayers::visible};
        // exchange returns the old value, so the first layer is hidden and the later two are
        // visible. This also distinguishes the two layers named "Sky". The values are in the same
        // order as the ids.
        intptr_t values[] = {reinterpret_cast<intptr_t>(name), std::exchange(isVisible, true)};
        int highest = -1;
        // Read again for each layer, because every AddLayer can change the range.
        test.layers->GetLayerRange(nullptr, &highest);
        test.layers->AddLayer(highest, nullptr, ids, values, 2);
    }
    Holder<IVnxStyleList> styles;
    Holder<IVnxStyle> arrow;
    test.document->GetStyleTable(styles.out());
    styles->CopyStyle(firstArrow, arrow.out());
    tagVNXPENSTYLEDATA pen;
    pen.width = 700;
    // The copied arrow gets an id of its own here, before the pen that refers to it is made. The
    // other end uses a built-in arrow.
    const StyleReference heads[] = {{addStyle(*test.document, arrow), startArrow}, {firstArrow + 1, endArrow}};
    const int32_t penId = addStyle(*test.document, makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen, heads));
    tagVNXFILLSTYLEDATA fill;
    fill.kind = tagVNXFILLSTYLEDATA::solid;
    fill.setColor({0, 0x2040FF, 0});
    const int32_t fillId = addStyle(*test.document, makeStyle(CLSID_VnxFillStyle, &fill, sizeof fill));
    // Gives each shape the same two ids, so that several objects share a style. It returns its
    // argument, so that calls can be nested in lists of members.
    auto dressed = [&](tagOBJECTDATA object) {
        object.object->implementation()->SetStyle(penRole, penId);
        object.object->implementation()->SetStyle(fillRole, fillId);
        return object;
    };
    dressed(test.add(1, 0));
    dressed(test.add(2, 1, 1)).object->locked = true;
    test.add(3, 1, 2);
    // The inner group must exist first, as it becomes a member of the outer one next to shape 6.
    const tagOBJECTDATA inner = test.group({dressed(test.add(4, 2, 3)), test.add(5, 2, 3)});
    test.group({inner, test.add(6, 2, 3)});
    addPictureAndStar(*test.document, 2, 2);
    addText(*test.document, 2, 2);
    for (const int page : {1, 2}) {
        addTable(*test.document, page, 3);
        // Added before the two end shapes, but listed between them: the order of the members
        // counts for the blend, not the order of creation.
        const tagOBJECTDATA path = test.add({50000, 5000, 70000, 15000}, page, 3);
        blend(*test.document, {dressed(test.add({50000, 5000, 55000, 10000}, page, 3)), path,
                               dressed(test.add({70000, 10000, 80000, 15000}, page, 3))});
    }
    pageOf(test.data().GetPage(2))->AddGuideline(12345, true);
    auto palette = Holder<CKWPalette>::take(new CKWPalette);
    palette->Create("Print", ColorModel::cmyk, true);
    const CColor red(ColorModel::cmyk, CColor::CMYK(0, 100, 90, 5));
    palette->AddColor(&red);
    // release gives up the holder's reference, so the holder doesn't drop it at the end of the
    // function.
    test.data().InsertPalette(palette.release(), -1);
    // The fields follow the header in one block, and its size covers the whole struct. The pointer
    // to the header therefore leads to the complete record.
    struct {
        tagVNXTRANSPORTHEADER header = {.size = sizeof(*this), .type = recordNamedView};
        tagVNXZOOMSTATE state{.flags = 1, .shown = {1, 2, 3, 4}};
        int32_t page = 2;
        char16_t name[6] = u"Door";
    } view;
    Holder<IVnxNamedViews> views;
    test.document->GetNamedViews(views.out());
    EXPECT_EQ(views->ReadViewRecord(&view.header), S_OK);
    // Both coordinates differ, as do both grid steps, so that swapped axes are noticeable.
    const POINT origin = {500, 700};
    test.data().SetOrigin(origin);
    test.data().SetGridStep(777, 888);
    test.data().InitDefaults();
}
