/*
 * Tests the layer interface of a document through small helpers that pass one property at a time.
 * The tests cover reading and writing properties, refused input, page geometry, the order of
 * layers and layers stored in records. Ordinary layers are addressed by an index from 0, settings
 * by the negative indices of special layers, and both go through the same property call. Much of
 * the checking is done from outside that interface: on the dirty flag, the guidelines of the
 * master page and a text listing of the pages.
 */
#include "drawing/document/virtual_layers.h"

#include "drawing/document/document.h"
#include "drawing/document/guideline.h"
#include "drawing/document/record_block.h"
#include "drawing/document/test_document.h"

namespace {
using Layers = IVnxVirtualLayers;

class VirtualLayers : public OneDocumentTest {
protected:
    HRESULT set(int layer, int id, intptr_t value) {
        return test->layers->AccessLayerProperties(true, layer, &id, &value, 1);
    }
    // A failing call leaves the -1 in place and is reported with its layer and id, so a wrong row
    // of a table can be found.
    intptr_t get(int layer, int id) {
        intptr_t value = -1;
        EXPECT_EQ(test->layers->AccessLayerProperties(false, layer, &id, &value, 1), S_OK) << layer << ' ' << id;
        return value;
    }
    // Properties that are structures arrive as an address in the value. The reference points to
    // memory that the test doesn't own, so a caller that needs the old value after a change has to
    // copy it.
    template <typename Record>
    const Record& record(int id) {
        return *reinterpret_cast<const Record*>(get(Layers::documentGeometry, id));
    }
    // Returns the index that the new layer got, which depends on `behind`, or -1 if the call
    // failed.
    int addLayer(int behind, const char* name) {
        const int id = Layers::name;
        intptr_t value = reinterpret_cast<intptr_t>(name);
        int index = -1;
        EXPECT_EQ(test->layers->AddLayer(behind, &index, &id, &value, 1), S_OK);
        return index;
    }
};

// For each row, checks the starting value, writes it back unchanged, then writes another one and
// reads it again. The dirty flag is watched after both writes.
TEST_F(VirtualLayers, KeepEveryProperty) {
    const struct {
        int layer, id;
        intptr_t start, changed;
    } cases[] = {
        {0, Layers::visible, 1, 0},
        {0, Layers::printable, 1, 0},
        {0, Layers::locked, 0, 1},
        {0, Layers::userValue, 0, -5},
        {Layers::grid, Layers::visible, 0, 1},
        {Layers::grid, Layers::snap, 1, 0},
        {Layers::grid, Layers::gridType, 1, 2},
        {Layers::grid, Layers::gridStepX, 10000, 5},
        {Layers::grid, Layers::lineMultiplier, 1, 7},
        {Layers::pageGuidelines, Layers::visible, 1, 0},
        {Layers::pageGuidelines, Layers::locked, 0, 1},
        {Layers::masterGuidelines, Layers::visible, 0, 1},
        {Layers::masterGuidelines, Layers::snapRange, 10, 20},
        {Layers::masterPage, Layers::printable, 1, 0},
        {Layers::pageDisplay, Layers::displayElements, 0x3FF, 5},
        {Layers::documentGeometry, Layers::visible, 1, 0},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(get(each.layer, each.id), each.start) << each.layer << ' ' << each.id;
        // Clears what the previous row left behind, so that the flag tells about the next write
        // alone.
        test->data().SetDirty(false);
        EXPECT_EQ(set(each.layer, each.id, each.start), S_OK);
        // The user value belongs to the running program: changing it doesn't mark the document as
        // changed.
        const bool isSaved = each.id != Layers::userValue;
        // Writing an equal value still marks the document for an ordinary layer, but not for a
        // setting.
        EXPECT_EQ(test->data().IsDirty(false), isSaved && each.layer >= 0)
            << "settings that are put back change nothing";
        EXPECT_EQ(set(each.layer, each.id, each.changed), S_OK);
        EXPECT_EQ(test->data().IsDirty(false), isSaved);
        EXPECT_EQ(get(each.layer, each.id), each.changed) << each.layer << ' ' << each.id;
    }
    EXPECT_EQ(get(Layers::pageGuidelines, Layers::snapRange), 20); // both layers share this property
    EXPECT_EQ(get(Layers::documentGeometry, Layers::unitsPerInch), 25400);
    EXPECT_STREQ(reinterpret_cast<const char*>(get(Layers::grid, Layers::name)), "Grid");
    // The page listing in a later test shows this layer as @#!BASE_LAYER, so the property returns
    // a different text from the one in the listing.
    EXPECT_STREQ(reinterpret_cast<const char*>(get(0, Layers::name)), "Base layer");
}

TEST_F(VirtualLayers, RefuseWhatMakesNoSense) {
    // A page without height and a unit with an unknown class, both passed by address like valid
    // values.
    const SIZE flat = {100, 0};
    const CLSID noUnit = {1, 2, 3, {}};
    const struct {
        int layer, id;
        intptr_t value;
    } cases[] = {
        {Layers::grid, Layers::gridStepX, 0},
        {Layers::grid, Layers::dotMultiplier, -1},
        {Layers::grid, Layers::name, 0},
        {Layers::documentGeometry, Layers::pageSize, reinterpret_cast<intptr_t>(&flat)},
        {Layers::documentGeometry, Layers::unit, reinterpret_cast<intptr_t>(&noUnit)},
        {Layers::documentGeometry, Layers::margins, 0},
        {Layers::documentGeometry, Layers::unitsPerInch, 5},
        {Layers::documentGeometry - 1, Layers::visible, 1},
        {0, Layers::snap, 1},
        {1, Layers::visible, 1},
    };
    // Besides bad values, the table has a property that can't be written (unitsPerInch), an index
    // below the special layers, a property that ordinary layers lack (snap) and layer 1, which
    // doesn't exist yet.
    for (const auto& each : cases)
        EXPECT_EQ(set(each.layer, each.id, each.value), E_INVALIDARG) << each.layer << ' ' << each.id;

    int settable = -1;
    // The user value can be read and written, as the table of the first test shows, but it is not
    // reported as supported. The page position is supported but can't be set, since it follows
    // from the page size.
    EXPECT_EQ(test->layers->IsPropertySupported(0, Layers::userValue, &settable), S_FALSE);
    EXPECT_EQ(test->layers->IsPropertySupported(Layers::documentGeometry, Layers::pagePosition, &settable), S_OK);
    EXPECT_EQ(settable, 0);
    EXPECT_EQ(test->layers->SetActiveLayer(-1), E_INVALIDARG);

    // A damaged file may contain such settings.
    tagVNXDOCSETTINGS settings;
    // SetSettings() accepts the record as a whole and replaces the bad values one by one. The good
    // stepX of 77 stays, while stepY falls back to 10000. The page is replaced as a pair, although
    // its height of 500 would do: at 25400 units per inch, 210000 by 297000 is 210 by 297 mm.
    settings.page = {0, 500};
    settings.grid.stepY = 0;
    settings.grid.stepX = 77;
    settings.activeLayer = 99;
    settings.unit = noUnit;
    ASSERT_EQ(test->layers->SetSettings(&settings), S_OK);
    ASSERT_EQ(test->layers->GetSettings(&settings), S_OK);
    EXPECT_EQ(settings.page, (SIZE{210000, 297000}));
    EXPECT_EQ(settings.grid.stepX, 77);
    EXPECT_EQ(settings.grid.stepY, 10000);
    EXPECT_EQ(settings.activeLayer, 0);
    EXPECT_EQ(settings.unit, CLSID_VnxMillimetre);
    // The caller states the size of its record, and one that doesn't fit is refused even for
    // reading.
    settings.size = 140;
    EXPECT_EQ(test->layers->GetSettings(&settings), E_INVALIDARG);
}

TEST_F(VirtualLayers, PlacePageOriginAndMargins) {
    const SIZE page = {1000, 2000};
    EXPECT_EQ(set(Layers::documentGeometry, Layers::pageSize, reinterpret_cast<intptr_t>(&page)), S_OK);
    const POINT corner = record<POINT>(Layers::pagePosition);
    // The page is centred in an area of 4242640 by 3000000 units, so its corner is at (2120820,
    // 1499000).
    EXPECT_EQ(corner, (POINT{(4242640 - 1000) / 2, (3000000 - 2000) / 2}));
    const POINT absolute = {corner.x + 10, corner.y - 20};
    // The origin can be set in absolute coordinates and read relative to the corner of the page;
    // both views must agree.
    EXPECT_EQ(set(Layers::documentGeometry, Layers::absoluteOrigin, reinterpret_cast<intptr_t>(&absolute)), S_OK);
    EXPECT_EQ(record<POINT>(Layers::origin), (POINT{10, -20}));
    EXPECT_EQ(test->data().GetOrigin(), absolute);

    // Margins are signed distances from the edges of the page to the right and down, so the right
    // and bottom ones are negative if they lie inside.
    const RECT margins = {1, 2, -3, -4};
    EXPECT_EQ(set(Layers::documentGeometry, Layers::margins, reinterpret_cast<intptr_t>(&margins)), S_OK);
    std::vector<int> positions;
    CStdServer& lines = *pageOf(test->data().GetMasterPage())->guidelines();
    for (CStdNode* node = lines.GetFirst(); node; node = node->next())
        positions.push_back(guidelineOf(node)->position);
    // The margins appear as guidelines of the master page in the order top, right, bottom, left.
    // For example, the right one is at 2120820 + 1000 - 3 = 2121817.
    EXPECT_EQ(positions, (std::vector{corner.y + 2, corner.x + 1000 - 3, corner.y + 2000 - 4, corner.x + 1}));
}

TEST_F(VirtualLayers, AreAddedMovedAndDeletedOnAllPages) {
    test->document->AddPage(1);
    EXPECT_EQ(addLayer(0, "b"), 1);
    // An unknown `behind` puts the layer first instead of failing. That shifts the base layer from
    // 0 to 1 and "b" from 1 to 2.
    EXPECT_EQ(addLayer(9, "c"), 0); // there is no layer 9
    int active = -1;
    test->layers->GetActiveLayer(&active);
    EXPECT_EQ(active, 1); // the same layer is still active
    // The listing has the same layers three times, once for each page.
    const char* const three = "page\n  c: \n  @#!BASE_LAYER: \n  b: \n";
    EXPECT_EQ(test->describe(), std::string(three) + three + three);

    // Layer 2 already follows layer 1, so there is nothing to do. Moving a layer behind itself is
    // an error, though.
    EXPECT_EQ(test->layers->MoveLayer(2, 1), S_FALSE);
    EXPECT_EQ(test->layers->MoveLayer(1, 1), E_INVALIDARG);
    // "c" goes behind "b", which leaves the base layer at index 0, where the next call deletes it.
    EXPECT_EQ(test->layers->MoveLayer(0, 2), S_OK);
    EXPECT_EQ(test->layers->DeleteLayer(0), S_OK);
    const char* const two = "page\n  b: \n  c: \n";
    EXPECT_EQ(test->describe(), std::string(two) + two + two);
    test->layers->SetActiveLayer(0);
    // Deleting the active layer makes another one active; here "c" moves down to index 0.
    EXPECT_EQ(test->layers->DeleteLayer(0), S_OK);
    test->layers->GetActiveLayer(&active);
    EXPECT_EQ(active, 0);
    EXPECT_EQ(test->layers->DeleteLayer(5), E_INVALIDARG);
}

TEST_F(VirtualLayers, AreFoundAgainByTheirNamesInRecords) {
    const auto sink = Holder<TestSink>::take(new TestSink);
    addLayer(0, "b");
    const CLayerData& layer = *layerOf(pageOf(test->data().GetMasterPage())->layer(1));
    ASSERT_EQ(layer.WriteBeginRecord(sink.get(), nullptr, 1), S_OK);
    // The last two bytes are the name, "b" and its terminator, at 40 and 41. The changes below
    // rely on that.
    EXPECT_EQ(sink->last.size(), 42u);
    int index = -1, highest = -1;
    EXPECT_EQ(test->layers->AddLayerFromRecord(1, &index, sink->header()), S_OK);
    // A layer named "b" exists, so its index is returned and nothing is added. With the name "d" a
    // new layer is put behind layer 1.
    EXPECT_EQ(index, 1);
    sink->last[40] = 'd';
    EXPECT_EQ(test->layers->AddLayerFromRecord(1, &index, sink->header()), S_OK);
    EXPECT_EQ(index, 2);
    test->layers->GetLayerRange(nullptr, &highest);
    EXPECT_EQ(highest, 2);
    sink->last.back() = 'x'; // the name isn't terminated
    EXPECT_EQ(test->layers->AddLayerFromRecord(1, &index, sink->header()), E_INVALIDARG);
    // Byte 32 belongs to the offset of the name, and 100 lies beyond the 42 bytes.
    sink->last[32] = 100; // the name is outside of the record
    EXPECT_EQ(test->layers->AddLayerFromRecord(1, &index, sink->header()), E_INVALIDARG);
}
} // namespace
