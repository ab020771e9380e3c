// A drawing for tests: pages, layers and shapes in a row, and a description of its contents as text, to compare two
// states.
#pragma once

#include <gtest/gtest.h>

#include <optional>
#include <string>
#include <vector>

#include "common/drawing/layers.h"
#include "common/drawing/selection.h"
#include "drawing/document/document_data.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/grouping.h"
#include "drawing/document/transport_record.h"
#include "drawing/document/undo.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/stock_objects.h"
#include "platform/objects/component.h"

// Creates a document by its class id and holds its layers, selection and undo interfaces, which
// tests use directly. A failing call in add() or group() is reported without ending the test, so
// the returned object data then means nothing.
class TestDocument {
public:
    explicit TestDocument(int pages = 1) {
        document = createObject<IVnxDocument>(CLSID_VnxDocument);
        EXPECT_EQ(document->InitNew(pages, true, true, nullptr, nullptr), S_OK);
        document->GetVirtualLayers(layers.out());
        document->GetSelection(selection.out());
        document->GetUndoManager(undo.out());
    }
    CKWDoc& data() const { return *KmfGetKWDocFromIUnknownNR(document.get()); }

    static Holder<IVnxDrawObject> rectangle(IUnknown* document, RECT place) {
        auto shape = createObject<IVnxDrawObject>(CLSID_VnxRectangle);
        shape->Init(document);
        // The corners run around the frame from left and top: {100, 0, 150, 50} becomes (100, 0),
        // (150, 0), (150, 50), (100, 50).
        const POINT corners[] = {
            {place.left, place.top}, {place.right, place.top}, {place.right, place.bottom}, {place.left, place.bottom}};
        shape->SetFrame(corners);
        return shape;
    }
    tagOBJECTDATA add(RECT place, int page = 1, int layer = 0) {
        tagOBJECTDATA added;
        EXPECT_EQ(document->InsertCustomObject(rectangle(document.get(), place).get(), page, layer, &added), S_OK);
        return added;
    }
    // Shape 3 extends from 300 to 350. describe() divides the left edge by 100 and so gets the
    // number 3 back.
    tagOBJECTDATA add(int number, int page = 1, int layer = 0) {
        return add(RECT{number * 100, 0, number * 100 + 50, 50}, page, layer);
    }
    tagOBJECTDATA group(std::vector<tagOBJECTDATA> members) {
        tagOBJECTDATA made;
        EXPECT_EQ(MakeContainer(document.get(), CLSID_VnxGroupBegin, members, &made), S_OK);
        return made;
    }

    // The begin and the end of a group are objects of their own in the list, hence one parenthesis
    // for each. The division drops the rest: left edges of 200 and 299 both give 2, so small moves
    // don't change the text.
    static std::string describe(const CCustomObject& object) {
        if (object.isContainer()) return "(";
        if (object.isContainerEnd()) return ")";
        RECT bounds;
        object.GetBounds(&bounds, CCustomObject::own);
        return std::to_string(bounds.left / 100) + (object.locked ? "! " : " ");
    }
    // For example "0 1 (2 3 )". Objects are identified by the hundreds of their position.
    static std::string describe(const CStdNode* layer) {
        std::string text;
        for (const CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next()) {
            text += describe(*objectOf(node));
            // An object stores its node and layer. Edits that move nodes between lists must update
            // both, so every description checks them as well.
            EXPECT_EQ(objectOf(node)->place().node, node);
            EXPECT_EQ(objectOf(node)->place().layer, layer);
        }
        return text;
    }
    // Starts at the master page. The text shows layer names, order, groups, locks and rough
    // positions; states that differ in something else, such as styles, compare as equal.
    std::string describe() const {
        std::string text;
        for (const CStdNode* page = data().GetMasterPage(); page; page = page->next()) {
            text += "page\n";
            for (const CStdNode* layer = pageOf(page)->layers()->GetFirst(); layer; layer = layer->next())
                text += "  " + layerOf(layer)->name + ": " + describe(layer) + '\n';
        }
        return text;
    }

    // Checks that all pages have the same layers, and that the lists contain complete groups.
    void expectSound() const {
        const CPageData& master = *pageOf(data().GetMasterPage());
        for (const CStdNode* page = data().GetMasterPage(); page; page = page->next()) {
            EXPECT_EQ(pageOf(page)->layers()->GetCount(), master.layers()->GetCount());
            for (const CStdNode* layer = pageOf(page)->layers()->GetFirst(); layer; layer = layer->next()) {
                // Called for the expectations in it; the text isn't needed here.
                describe(layer);
                // A stack of the groups around the current node. The null at the bottom stands for
                // objects outside of groups.
                std::vector<CStdNode*> open = {nullptr};
                for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next()) {
                    const CCustomObject& object = *objectOf(node);
                    // Checked before the stack changes, so a group's begin names the surrounding
                    // group, while its end names its own begin. In "(2 3 )" the objects 2, 3 and
                    // ")" all have "(" as container.
                    EXPECT_EQ(object.container.get(), open.back()) << describe(layer);
                    if (object.isContainer()) open.push_back(node);
                    // The null entry must stay, as back() requires a vector that isn't empty.
                    if (object.isContainerEnd() && open.size() > 1) open.pop_back();
                }
                // A group without an end would leave its begin on the stack.
                EXPECT_EQ(open.size(), 1u) << describe(layer);
            }
        }
    }

    Holder<IVnxDocument> document;
    Holder<IVnxVirtualLayers> layers;
    Holder<IVnxSelection> selection;
    Holder<IVnxUndoManager> undo;
};

// Collects the records that it receives.
class TestSink final : public Component<IVnxRecordSink> {
public:
    // Copies the record, so tests can read it after the sender has freed its memory. The latest
    // record replaces the previous one, but the codes of all are kept in order.
    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t, void*) override {
        last.assign(reinterpret_cast<char*>(record), record->size);
        codes.push_back(record->type & recordCodeMask);
        return S_OK;
    }
    HRESULT BeginImport(void**, intptr_t) override { return E_NOTIMPL; }
    HRESULT EndImport(void*) override { return E_NOTIMPL; }
    HRESULT SetImportOption(void*, int, intptr_t) override { return E_NOTIMPL; }
    // Points into last, so the next PutRecord() makes it invalid.
    tagVNXTRANSPORTHEADER* header() { return reinterpret_cast<tagVNXTRANSPORTHEADER*>(last.data()); }

    std::string last;
    std::vector<uint32_t> codes;
};

// Keeps the library running during a test.
class DocumentTest : public testing::Test {
protected:
    void SetUp() override { ASSERT_GE(KmfInit(0, 0, nullptr), 0); }
    void TearDown() override { KmfDone(0); }
};

// The document is optional because it must be created after KmfInit() and released before
// KmfDone(). A plain member would exist before SetUp() and until after TearDown().
class OneDocumentTest : public DocumentTest {
protected:
    void SetUp() override {
        DocumentTest::SetUp();
        test.emplace();
    }
    void TearDown() override {
        test.reset();
        DocumentTest::TearDown();
    }
    std::optional<TestDocument> test;
};
