/*
 * Feeds hand-made records to a document's import and checks the result codes, the objects and
 * styles that remain, and the undo history. Records are built in memory, either from plain numbers
 * or from an existing object. A scoped helper opens and frees the import, so closing work, such as
 * ending open groups, happens where that helper goes out of scope. The group and style tests
 * therefore let this scope end before they look at the document.
 */
#include "drawing/files/record_receiver.h"

#include "drawing/files/record_check.h"
#include "drawing/files/test_files.h"
#include "drawing/objects/built_in_styles.h"

namespace {
constexpr uint32_t head = sizeof(tagVNXTRANSPORTHEADER);

class Receiver : public DocumentTest {
protected:
    // A record with these numbers after its header.
    static RecordBlock record(uint32_t type, std::initializer_list<uint32_t> body = {}) {
        const auto size = uint32_t(head + body.size() * 4);
        RecordBlock block(size);
        RecordWriter writer(block.data(), type, size);
        uint32_t at = head;
        for (const uint32_t number : body)
            writer.put(at, number), at += 4;
        return block;
    }
    static RecordBlock recordOf(const tagOBJECTDATA& object) {
        uint32_t size = 0;
        object.object->implementation()->GetDataSize(0, &size, 0);
        RecordBlock block(size);
        object.object->implementation()->ReadData(0, size, block.data(), 0);
        return block;
    }
    struct Import {
        explicit Import(TestDocument& test)
            : file(fileOf(test.document.get())) {
            EXPECT_EQ(file->CreateMappedImportTarget(&target), S_OK);
        }
        // The body of the destructor runs before `file` is released, so the target is freed while
        // its file still exists.
        ~Import() { file->FreeTarget(target); }
        HRESULT put(RecordBlock block, uint32_t flags = 0) { return file->PutRecord(block.header(), flags, target); }
        HRESULT put(uint32_t type) { return put(record(type)); }
        const Holder<IVnxDocumentFile> file;
        CRecordTarget* target = nullptr;
    };
};

TEST_F(Receiver, AnswersEachKindOfRecord) {
    TestDocument test;
    Import import(test);
    // The settings record fails because it is only a header, while 144 more bytes are required. An
    // end mark without an open group fails too, but recordFailureIgnored turns that result into
    // S_OK.
    struct {
        uint32_t code;
        HRESULT result;
    } cases[] = {{0, E_NOTIMPL},
                 {56, E_NOTIMPL},
                 {74, E_INVALIDARG},
                 {recordLayerEnd, S_OK},
                 {recordPageTexts, S_FALSE},
                 {recordApplyStyles, S_FALSE}, // no position was set
                 {recordContainerEnd, E_INVALIDARG},
                 {recordContainerEnd | recordFailureIgnored, S_OK},
                 {recordRectangle, E_INVALIDARG},
                 {recordSettings, E_INVALIDARG}};
    for (const auto& each : cases)
        EXPECT_EQ(import.put(each.code), each.result) << each.code;
    EXPECT_EQ(import.put(record(recordPreview, {7})), S_OK);
    EXPECT_EQ(import.file->SetTargetOption(import.target, 55, 0), E_INVALIDARG);
    EXPECT_EQ(import.file->SetTargetOption(import.target, CRecordTarget::dropMap, 0), S_OK);
    EXPECT_EQ(import.file->SetTargetOption(import.target, CRecordTarget::dropMap, 0), S_FALSE);
    EXPECT_EQ(test.describe(), TestDocument().describe());
}

TEST_F(Receiver, RefusesRecordsThatReachBeyondTheirEnd) {
    auto isSound = [](RecordBlock block) { return isSoundRecord(*block.header()); };
    // The numbers are the palette's size, the offset of its name, the number of colours and the
    // first bytes of the name. The name starts at offset 12, right after the first three numbers,
    // and the zero there ends it at once.
    EXPECT_TRUE(isSound(record(recordPalette, {13, 12, 0, 0})));
    // One colour doesn't fit into the 4 bytes after the first three numbers. The count in the next
    // line is so large that its product with the size of a colour exceeds 32 bits.
    EXPECT_FALSE(isSound(record(recordPalette, {13, 12, 1, 0})));
    EXPECT_FALSE(isSound(record(recordPalette, {13, 12, 0x55555556, 0})));
    EXPECT_FALSE(isSound(record(recordPalette, {13, 12, 0, 0x41414141}))); // the name isn't terminated
    // Added to the header's size in 32 bits, this offset would wrap to a place before the body; in
    // 64 bits it lies beyond the end.
    EXPECT_FALSE(isSound(record(recordPalette, {13, 0xFFFFFFF0, 0, 0})));
    EXPECT_TRUE(isSound(record(recordPageGuidelines, {1, 8, 0, 0, 0, 0})));
    EXPECT_FALSE(isSound(record(recordPageGuidelines, {2, 8, 0, 0, 0, 0})));
    EXPECT_FALSE(isSound(record(recordPageGuidelines, {0x10000000, 8, 0, 0, 0, 0})));
    // The last number holds two characters of two bytes, 0x0041 each, so the name reaches the end
    // of the record without a zero character.
    EXPECT_FALSE(isSound(record(recordNamedView, {0, 0, 0, 0, 0, 0, 0x00410041})));
    RecordBlock references = record(recordRectangle, {1, 1});
    references.header()->references = 1;
    references.header()->referenceIds = head;
    // The ids start in the body, but this table would start at head + 8, which is already the end
    // of the record.
    references.header()->referenceKinds = head + 8;
    EXPECT_FALSE(isSoundRecord(*references.header()));
}

TEST_F(Receiver, GroupsAreOneChangeAndNoGroupsWhenTheyHoldLess) {
    TestDocument test;
    const tagOBJECTDATA shape = test.add(1);
    test.undo->Flush(false);
    auto importGroups = [&](std::initializer_list<uint32_t> marks) { // 0: the shape
        // The import is created after the step and so destroyed before it: groups closed at the
        // end of the import still belong to this step.
        const UndoStep step(test.document.get(), "Import");
        Import import(test);
        for (const uint32_t mark : marks)
            EXPECT_EQ(mark ? import.put(mark) : import.put(recordOf(shape)), S_OK);
    };
    constexpr uint32_t begin = recordGroupBegin, end = recordContainerEnd;
    // The first 1 in each text is the shape added above. An empty group leaves nothing, a group
    // with one member only this member, and inner groups follow the same rule.
    struct {
        std::initializer_list<uint32_t> marks;
        const char* objects;
    } cases[] = {
        {{begin, end}, "1 "},
        {{begin, 0, end}, "1 1 "},
        {{begin, 0, 0, end}, "1 (1 1 )"},
        {{begin, begin, 0, 0, end, 0, end}, "1 ((1 1 )1 )"},
        {{begin, begin, 0, end, end, 0}, "1 1 1 "},
        {{begin, 0, begin, 0, 0}, "1 (1 (1 1 ))"}, // the groups aren't closed
    };
    const std::string before = test.describe();
    for (const auto& each : cases) {
        importGroups(each.marks);
        const std::string after = test.describe();
        EXPECT_EQ(TestDocument::describe(shape.layer), each.objects);
        EXPECT_FALSE(test.undo->IsTracking());
        const bool changed = after != before;
        // The empty group changes nothing, so its step must leave nothing to undo.
        EXPECT_EQ(test.undo->Undo(), changed ? S_OK : S_FALSE) << each.objects;
        EXPECT_EQ(test.describe(), before);
        EXPECT_EQ(test.undo->Redo(), changed ? S_OK : S_FALSE);
        EXPECT_EQ(test.describe(), after);
        test.undo->Undo();
    }
    Import import(test);
    int depth = 0;
    // The bound of 10000 ends the loop even if no depth is refused; the 257th begin mark is the
    // first to fail.
    while (depth < 10000 && import.put(begin) == S_OK)
        ++depth;
    EXPECT_EQ(depth, 256);
}

TEST_F(Receiver, StylesGetIdsOfTheirNewDocument) {
    TestDocument test;
    const tagOBJECTDATA model = test.add(1);
    auto fillOf = [&](const tagOBJECTDATA& object) {
        const int32_t id = object.object->implementation()->GetStyle(fillRole);
        Holder<IVnxStyleList> styles;
        test.document->GetStyleTable(styles.out());
        const void* value = nullptr;
        if (const auto style = styleOf(styles.get(), id)) style->GetValue(&value);
        return value ? int(static_cast<const tagVNXFILLSTYLEDATA*>(value)->color().color) : -1;
    };
    auto styleRecord = [](int32_t id, uint32_t color) {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::solid;
        fill.setColor({0, color, 0});
        const auto style = makeStyle(CLSID_VnxFillStyle, &fill, sizeof fill);
        uint32_t size = 0;
        style->GetDataSize(&size);
        RecordBlock block(size);
        style->ReadData(size, block.data());
        block.header()->ownStyle = id;
        return block;
    };
    auto shapeWith = [&](int32_t id) {
        RecordBlock block = recordOf(model);
        // Overwrites the first id in the record's reference table, so that the shape asks for a
        // style by the id used in the file.
        std::memcpy(static_cast<char*>(block.data()) + block.header()->referenceIds, &id, sizeof id);
        return block;
    };
    {
        Import import(test);
        // Style 1000 + i has colour i, so 1150 means colour 150 at first, and colour 5555 once it
        // has been sent again.
        for (int i = 0; i < 200; ++i)
            ASSERT_EQ(import.put(styleRecord(1000 + i, uint32_t(i))), S_OK);
        EXPECT_EQ(import.put(shapeWith(1150)), S_OK);
        EXPECT_EQ(import.put(styleRecord(1150, 5555)), S_OK);
        EXPECT_EQ(import.put(shapeWith(1150)), S_OK); // the later style is used
        EXPECT_EQ(import.put(shapeWith(77777)), S_OK);
        EXPECT_EQ(import.put(shapeWith(blackFill)), S_OK);
    }
    std::vector<int> colors;
    for (const CStdNode* node = model.node->next(); node; node = node->next())
        colors.push_back(fillOf(objectOf(node)->place()));
    // No style 77777 was sent, hence -1; the built-in black fill needs no record and has colour 0.
    EXPECT_EQ(colors, (std::vector<int>{150, 5555, -1, 0}));
    int kept = 0; // number of styles that remain of all sent ones
    Holder<IVnxStyleList> styles;
    test.document->GetStyleTable(styles.out());
    for (int32_t position = IVnxStyleList::builtInCount, id = 0;
         styles->NextStyle(CLSID_VnxFillStyle, &position, &id) == S_OK;)
        ++kept;
    // Of the 201 styles sent, shapes use only those with colours 150 and 5555; the others go when
    // the import ends.
    EXPECT_EQ(kept, 2);
}

TEST_F(Receiver, LetsSelectedObjectsTakeStyles) {
    TestDocument test;
    const tagOBJECTDATA first = test.add(1), group = test.group({test.add(2), test.add(3)}), other = test.add(4);
    test.selection->SelectObject(&first);
    test.selection->SelectObject(&group);
    Import import(test);
    EXPECT_EQ(import.put(record(recordApplyColor, {2, 0, 0x334455, 0}), IVnxRecordSink::toSelection), S_OK);
    auto colorOf = [](const CStdNode* node) {
        tagCOLORDATALITE color;
        return objectOf(node)->implementation()->GetColor(fillRole, &color) == S_OK ? int(color.color) : -1;
    };
    EXPECT_EQ(colorOf(first.node), 0x334455);
    EXPECT_EQ(colorOf(group.node->next()), 0x334455);
    EXPECT_EQ(colorOf(other.node), -1);

    const POINT place = {420, 20};
    import.file->SetTargetOption(import.target, ImportOption::position, intptr_t(&place));
    import.file->SetTargetOption(import.target, ImportOption::hitParameter, 60);
    EXPECT_EQ(import.put(record(recordApplyColor, {1, 0, 0x111111, 0})), S_OK);
    // A record applied at a position opens its own undo step, so a single Undo takes it back.
    EXPECT_EQ(test.undo->Undo(), S_OK);
    EXPECT_EQ(colorOf(other.node), -1);
}
} // namespace
