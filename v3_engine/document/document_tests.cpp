/*
 * Tests documents as a whole, from files of each format version to layers, undo, embedded objects
 * and the class factory. Most tests load a fixture or start with a new document, change it, and
 * check the data or save into a temporary compound file and read that again. The fixtures hold one
 * drawing with three pages, six objects and two layers, and many expected numbers rest on it.
 * Places are in units of 1/25400 inch, so the numbers can be worked out from sizes in inches.
 */
#include <gtest/gtest.h>

#include "drawing/painting/test_set_aside.h"
#include "platform/base/text.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/document/document.h"
#include "v3_engine/document/document_file.h"
#include "v3_engine/document/streams.h"

extern "C" HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out);

namespace {
const std::string fixtures = "v3_engine/fixtures/";
constexpr uint32_t createMode = STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE;

// This and the next three helpers use EXPECT, because ASSERT works only in functions that return
// void. After a failure the test goes on with what it got.
Holder<IStorage> openFile(const std::string& path) {
    Holder<IStorage> storage;
    EXPECT_EQ(StgOpenStorage(path, STGM_READ | STGM_SHARE_DENY_WRITE, storage.out()), S_OK) << path;
    return storage;
}
// The file lasts no longer than its holder, owing to STGM_DELETEONRELEASE, so the tests leave
// nothing behind.
Holder<IStorage> makeFile() {
    Holder<IStorage> storage;
    EXPECT_EQ(StgCreateDocfile("", createMode | STGM_DELETEONRELEASE, storage.out()), S_OK);
    return storage;
}
Holder<CV3Document> load(IStorage& from) {
    auto document = Holder<CV3Document>::take(new CV3Document);
    EXPECT_EQ(document->Load(&from), S_OK);
    return document;
}
std::vector<uint8_t> streamOf(IStorage& storage, const char* name) {
    std::vector<uint8_t> bytes;
    EXPECT_EQ(readStream(storage, name, bytes), S_OK) << name;
    return bytes;
}

// The fixtures contain Czech text in the Windows code page 1250, such as "Hlavní". The setting is
// global, so it's reset after each test to keep others unaffected.
class Document : public testing::Test {
protected:
    void SetUp() override { setOldTextCodePage(1250); }
    void TearDown() override { setOldTextCodePage(0); }
};

// All versions of the format store the same drawing. What a version didn't have is as in a new document.
TEST_F(Document, readsEveryAgeOfTheFormat) {
    // Versions 0 to 7 have files with their number in the name; version 8 is the plain
    // "pages.kmf", which other tests use as well.
    for (int version = 0; version <= 8; ++version) {
        SCOPED_TRACE(version);
        const auto document =
            load(*openFile(fixtures + (version == 8 ? "pages" : "pages_" + std::to_string(version)) + ".kmf"));
        CV3DocData& data = *document->GetData();
        // ASSERT, since the lines below reach for pages 2 and 3.
        ASSERT_EQ(data.GetPageCount(), 3);
        EXPECT_EQ(data.CountObjects(), 6);
        EXPECT_EQ(data.description, "Tři stránky");
        EXPECT_EQ(data.GetLayerNames(), (std::vector<std::string>{"Hlavní", "Notes"}));
        EXPECT_EQ(data.GetCurrentLayer(), "Hlavní");
        EXPECT_FALSE(data.pages.GetAt(2)->object->FindLayer("Notes")->object->settings.isVisible);
        EXPECT_EQ(data.settings.paper.rgb, RGB(250, 250, 230));
        EXPECT_EQ(data.settings.page.width, 4);
        const CV3Measure& measure = data.GetMeasure();
        // The page is 4 by 3 inches: 2172120 - 2070520 = 101600 = 4 * 25400, and 76200 = 3 * 25400
        // in height. It's centred, as its left and right edges add up to 4242640, the width of the
        // area.
        EXPECT_EQ(measure.page, (RECT{2070520, 1461900, 2172120, 1538100}));
        // The same in each version, though version 0 doesn't store it: loading then takes the
        // page's corner.
        EXPECT_EQ(data.settings.rulerOrigin, (POINT{2070520, 1461900}));
        EXPECT_EQ(data.GetMasterPage()->guides.GetCount(), 4);
        const CV3Page& third = *data.pages.GetAt(3)->object;
        EXPECT_TRUE(third.hasArea);
        EXPECT_EQ(third.area.rect, (RECT{2075520, 1466900, 2130520, 1521900}));
        EXPECT_EQ(third.area.flag, 1);
        const CV3Bounds& shape = (*(*third.layers.GetFirst())->objects.GetFirst())->GetBounds();
        EXPECT_EQ(shape, (CV3Bounds{2100520, 1471900, 2120520, 1491900, true}));
        EXPECT_EQ(data.settings.hasArea, version >= 7);
        // The comparison gives 0 or 1, so one named view is expected from version 8 on and none
        // before.
        EXPECT_EQ(data.namedViews.size(), version >= 8);
        for (const CV3NamedView& view : data.namedViews)
            EXPECT_EQ(view.label, "Roh");
        ASSERT_EQ(data.palettes.GetCount(), 2);
        // The current palette has to be the very node in the list, not an equal copy.
        EXPECT_EQ(data.currentPalette, data.palettes.GetFirst()->shared_from_this());
    }
}

// A saved copy reads the same, and data that only other programs understand are kept byte by byte.
TEST_F(Document, isWrittenAnew) {
    const auto file = openFile(fixtures + "pages.kmf");
    const auto document = load(*file);
    const auto copy = makeFile(), second = makeFile();
    ASSERT_EQ(document->Save(copy.get(), false), S_OK);
    const auto header = streamOf(*file, "Header"), written = streamOf(*copy, "Header");
    ASSERT_EQ(written.size(), 104);
    // Bytes 16 to 55 are the `creator` of the header, which is read with the file and must come
    // out unchanged.
    EXPECT_TRUE(std::equal(header.begin() + 16, header.begin() + 56, written.begin() + 16));
    CLSID id;
    EXPECT_EQ(ReadClassStg(copy.get(), &id), S_OK);
    const auto again = load(*copy);
    ASSERT_EQ(again->Save(second.get(), false), S_OK);
    // The two saved copies are compared with each other, not with the fixture, whose records may
    // be arranged differently. What matters is that a further round of loading and saving changes
    // nothing.
    for (const char* name : {"Header", "Vionex_doc.kmf", "TextStyles.kmf", "Comment.txt", "Preview.bmp"})
        EXPECT_EQ(streamOf(*copy, name), streamOf(*second, name)) << name;
}

TEST_F(Document, isNotSavedWithoutItsPictures) {
    const auto document = Holder<CV3Document>::take(new CV3Document);
    const auto file = makeFile(), copy = makeFile();
    ASSERT_EQ(document->InitNew(file.get()), S_OK);
    const CV3PictureUse picture = addPicture(document->GetData()->GetPictures(), pictureSetAside());
    // This first save shows that the document can be written, so the later E_FAIL must come from
    // the loss of the picture's bytes.
    EXPECT_EQ(document->Save(copy.get(), false), S_OK);
    losePictures();
    EXPECT_EQ(document->Save(copy.get(), false), E_FAIL);
}

TEST_F(Document, countsAsSavedOnceItsFileIs) {
    const auto document = Holder<CV3Document>::take(new CV3Document);
    const auto file = makeFile(), backup = makeFile();
    EXPECT_EQ(document->IsDirty(), S_FALSE);
    // A document has no storage of its own before InitNew or Load, so it can't save to it.
    EXPECT_EQ(document->Save(file.get(), true), E_UNEXPECTED);
    EXPECT_EQ(document->InitNew(file.get()), S_OK);
    // A document can be given a storage only once, until it lets go of it.
    EXPECT_EQ(document->Load(file.get()), E_UNEXPECTED);
    // A new document has yet to be written to its storage, so IsDirty says yes although nobody has
    // modified it. The two answers are separate.
    EXPECT_EQ(document->IsDirty(), S_OK);
    EXPECT_FALSE(document->GetData()->IsModified());
    document->GetData()->SetModified(true);
    // Saving into another storage is a mere copy: even after SaveCompleted the document still
    // counts as unsaved.
    EXPECT_EQ(document->Save(backup.get(), false), S_OK);
    EXPECT_EQ(document->SaveCompleted(nullptr), S_OK);
    EXPECT_EQ(document->IsDirty(), S_OK);
    EXPECT_EQ(document->Save(nullptr, true), S_OK);
    // Writing to its own storage isn't enough either. Only SaveCompleted, called after that, makes
    // the document clean.
    EXPECT_EQ(document->IsDirty(), S_OK);
    EXPECT_EQ(document->SaveCompleted(nullptr), S_OK);
    EXPECT_EQ(document->IsDirty(), S_FALSE);
    // Once the document has handed off its storage, Load accepts another one.
    EXPECT_EQ(document->HandsOffStorage(), S_OK);
    EXPECT_EQ(document->Load(backup.get()), S_OK);
}

// Only damage to the document's stream or the header prevents a drawing from being opened.
TEST_F(Document, opensWithoutWhatIsDamagedBesideIt) {
    // Each case replaces one stream in a copy of the whole file, so what happens can be put down
    // to that stream alone.
    struct Case {
        const char* name;
        std::vector<uint8_t> bytes;
        bool opens, isIncomplete;
    };
    const auto whole = openFile(fixtures + "pages.kmf");
    auto newer = streamOf(*whole, "Header"), foreign = newer, shorter = newer;
    // Byte 56 is the lowest of `oldestReader`. In little-endian order this turns 0x30000 into
    // 0x30001, just above what this code can read.
    newer[56] = 1;   // requires a later version
    foreign[4] ^= 1; // not a drawing
    // Cuts the header right behind `oldestReader`. The missing fields are read as zero, and the
    // drawing still opens.
    shorter.resize(60);
    const std::vector<uint8_t> noise(100, 7);
    // Only the damaged styles make the document incomplete. Noise in the preview goes unnoticed
    // because the bytes are kept without being interpreted, and noise in the comment is simply
    // taken as text.
    const Case cases[] = {{"Header", newer, false, false},      {"Header", foreign, false, false},
                          {"Header", shorter, true, false},     {"Vionex_doc.kmf", noise, false, false},
                          {"Vionex_doc.kmf", {}, false, false}, {"TextStyles.kmf", noise, true, true},
                          {"Preview.bmp", noise, true, false},  {"Comment.txt", noise, true, false}};
    for (const Case& each : cases) {
        SCOPED_TRACE(std::string(each.name) + ' ' + std::to_string(each.bytes.size()));
        const auto file = makeFile(), target = makeFile();
        ASSERT_EQ(whole->CopyTo(file.get()), S_OK);
        ASSERT_EQ(writeStream(*file, each.name, each.bytes), S_OK);
        const auto document = Holder<CV3Document>::take(new CV3Document);
        EXPECT_EQ(document->Load(file.get()), each.opens ? S_OK : STG_E_READFAULT);
        if (!each.opens) continue;
        // An incomplete document must not replace its own file, since what couldn't be read would
        // be lost there for good. A copy elsewhere is allowed, as the next line shows.
        EXPECT_EQ(document->Save(nullptr, true), each.isIncomplete ? STG_E_ACCESSDENIED : S_OK);
        EXPECT_EQ(document->Save(target.get(), false), S_OK);
    }
}

TEST_F(Document, newOnesHaveMarginsLayersAndColours) {
    CV3PageSetup setup;
    // Counts the pages besides the first, hence the three pages below.
    setup.pages = 2;
    setup.width = 200; // larger than the usual area
    setup.height = 100;
    setup.left = 2;
    setup.originX = 1;
    const CV3DocData data(setup);
    EXPECT_EQ(data.GetPageCount(), 3);
    // Ten times the usual 4242640, because a page of 200 inches, or 5080000 units, doesn't fit
    // into that.
    EXPECT_EQ(data.GetMeasure().width, 42426400);
    const RECT& page = data.GetMeasure().page;
    EXPECT_EQ(page.right - page.left, 5080000);
    EXPECT_EQ(page.left, (42426400 - 5080000) / 2);
    // The origin was set 1 inch to the right of the page's corner, which is 25400 units; the
    // vertical offset stayed 0.
    EXPECT_EQ(data.settings.rulerOrigin, (POINT{page.left + 25400, page.top}));
    EXPECT_EQ(data.GetCurrentLayer(), "Main");
    for (const auto& each : data.pages)
        EXPECT_NE((*each)->FindLayer("Main"), nullptr);
    const auto& guides = data.GetMasterPage()->guides;
    // One guide for each margin. The last is the left one, 2 inches or 50800 units from the edge
    // of the page.
    ASSERT_EQ(guides.GetCount(), 4);
    const auto* left = dynamic_cast<const CV3GuideLine*>(guides.GetLast()->object.get());
    EXPECT_EQ(left->position, page.left + 50800);
    EXPECT_TRUE(left->isFixed);
    EXPECT_EQ(data.currentPalette->object->GetCount(), 66);
}

TEST_F(Document, layersAreTheSameOnEveryPage) {
    using Layer = CV3Layer::Settings;
    CV3DocData data{CV3PageSetup()};
    EXPECT_EQ(data.AddLayer({"Main"}, false), LayerResult::nameInUse);
    EXPECT_EQ(data.AddLayer({""}, false), LayerResult::emptyName);
    EXPECT_EQ(data.DeleteLayer("Main"), LayerResult::onlyLayer);
    // The second value makes this layer invisible, which decides the result of its deletion at the
    // end.
    EXPECT_EQ(data.AddLayer({"top", false}, false), LayerResult::done);
    // Before "top", which is at index 1, so the new layer comes between the two others.
    EXPECT_EQ(data.InsertLayer({"middle"}, "top", false), LayerResult::done);
    EXPECT_EQ(data.InsertLayer({"other"}, "missing", false), LayerResult::unknownName);
    EXPECT_EQ(data.ModifyLayer("Main", Layer{"top"}, {}), LayerResult::nameInUse);
    // With `keepsSwitches` only the name is taken from the given settings. The current layer was
    // "Main" and follows the renaming.
    EXPECT_EQ(data.ModifyLayer("Main", Layer{"first"}, {.keepsSwitches = true}), LayerResult::done);
    EXPECT_EQ(data.GetCurrentLayer(), "first");
    // A page added later must get the same layers in the same order as those before it.
    data.AddPage(nullptr, false);
    for (const auto& page : data.pages) {
        std::vector<std::string> names;
        for (const auto& layer : (*page)->layers)
            names.push_back((*layer)->settings.name);
        EXPECT_EQ(names, (std::vector<std::string>{"first", "middle", "top"}));
    }
    // "first" is visible and also current, so the deletion asks for a repaint and the next layer,
    // "middle", becomes current.
    EXPECT_EQ(data.DeleteLayer("first"), LayerResult::repaint);
    EXPECT_EQ(data.GetCurrentLayer(), "middle");
    // Nothing has to be repainted for a layer that wasn't visible.
    EXPECT_EQ(data.DeleteLayer("top"), LayerResult::done);
}

TEST_F(Document, valuesOfThePageMoveItsGuidesAndRulers) {
    using Values = CV3DocumentValues;
    CV3DocData data{CV3PageSetup()};
    Values values = data.GetValues();
    EXPECT_EQ(values.width, 8.27f);
    values.isLandscape = 1;
    // The margin is asked for twice below: without a chosen size it's ignored, together with one
    // it takes effect.
    values.left = 0.5f;
    data.SetValues(Values::chosenLandscape | Values::chosenMargins, values);
    EXPECT_EQ(data.GetValues().left, 1); // not changed, since no size was chosen
    data.SetValues(Values::chosenSize | Values::chosenMargins | Values::chosenOrigin, values);
    EXPECT_EQ(data.GetValues(), values);
    const RECT& page = data.GetMeasure().page;
    // In landscape the width is 11.69 inches. As a float that's slightly less, so 11.69 * 25400
    // comes to just under 296926 and is cut to 296925.
    EXPECT_EQ(page.right - page.left, 296925);
    const auto* left = dynamic_cast<const CV3GuideLine*>(data.GetMasterPage()->guides.GetLast()->object.get());
    // Half an inch is 12700 units. One end of the line lies at the top margin, which is still 1
    // inch.
    EXPECT_EQ(left->position, page.left + 12700);
    EXPECT_EQ(left->to, page.top + 25400);
    EXPECT_EQ(data.settings.rulerOrigin, (POINT{page.left, page.top}));
}

// Saves only the selected objects, with their page and the master page. Localised names become the present standard
// names.
TEST_F(Document, savesTheSelectionAlone) {
    const auto document = load(*openFile(fixtures + "pages.kmf"));
    const auto file = makeFile();
    CV3DocData& data = *document->GetData();
    (*data.pages.GetAt(2))->layers.GetFirst()->object->objects.GetFirst()->tags |= CV3ObjectNode::selected;
    // The options belong to the document's context, which reaches the records when it's saved.
    document->context.selectedOnly = document->context.neutralNames = true;
    ASSERT_EQ(document->Save(file.get(), false), S_OK);
    const auto again = load(*file);
    const CV3DocData& saved = *again->GetData();
    // Page 2 of the fixture has become the only page of the new file.
    ASSERT_EQ(saved.GetPageCount(), 1);
    EXPECT_EQ(saved.CountObjects(), 1);
    // Both layers are kept, even if nothing in them was selected, and "Hlavní" has turned into the
    // standard name.
    EXPECT_EQ(saved.GetLayerNames(), (std::vector<std::string>{"Main", "Notes"}));
    EXPECT_EQ(saved.GetCurrentLayer(), "Main");
    EXPECT_TRUE(saved.pages.GetAt(1)->object->guides.IsEmpty());
    ASSERT_EQ(saved.palettes.GetCount(), 1);
    EXPECT_EQ(saved.palettes.GetFirst()->object->GetCount(), 66);
}

TEST_F(Document, takesObjectsOfAnother) {
    const auto source = load(*openFile(fixtures + "pages.kmf"));
    CV3DocData target{CV3PageSetup()};
    CV3PageNode& page = *target.pages.GetAt(1);
    // Without an open step the insertions wouldn't be recorded, and there would be nothing to take
    // back below.
    target.BeginUndoStep();
    target.TakeObjects(*source->GetData(), *source->GetData()->pages.GetAt(1), page, nullptr);
    // No target layer is given, so the layers are matched by name and the two missing ones are
    // added behind "Main".
    EXPECT_EQ(target.GetLayerNames(), (std::vector<std::string>{"Main", "Hlavní", "Notes"}));
    EXPECT_EQ(page->FindLayer("Notes")->object->objects.GetCount(), 1);
    // Given a layer, all objects of the page go there, whichever layer they came from.
    target.TakeObjects(*source->GetData(), *source->GetData()->pages.GetAt(2), page, page->FindLayer("Main"));
    EXPECT_EQ(page->FindLayer("Main")->object->objects.GetCount(), 2);
    // Four of the fixture's six objects have been moved.
    EXPECT_EQ(source->GetData()->CountObjects(), 2);
    for (const CV3UndoRecord& record : target.TakeUndoRecords())
        record.takeBack();
    // Undo empties the target, but the objects don't return to the source.
    EXPECT_EQ(target.CountObjects(), 0);
    target.DeleteLayer("Notes");
    // Deleting a layer can't be undone: it drops the earlier records and adds none, yet recording
    // goes on in the step that is still open.
    EXPECT_TRUE(target.TakeUndoRecords().empty());
    EXPECT_TRUE(target.IsRecordingUndo());
}

TEST_F(Document, keepsWhatBelongsToEmbeddedObjects) {
    CV3EmbeddedStorages embedded, again;
    Holder<IStorage> storage, unused;
    std::string name;
    EXPECT_EQ(embedded.Create(storage, name), S_OK);
    EXPECT_EQ(name, "OleObj0");
    EXPECT_EQ(writeStream(*storage, "CONTENTS", std::vector<uint8_t>{1, 2, 3}), S_OK);
    storage.reset();
    const auto file = makeFile();
    EXPECT_EQ(embedded.Create(unused, name), S_OK); // for an object that doesn't exist any more
    unused.reset();
    // Only "OleObj0" is named as used, so the second storage isn't written; opening it later
    // fails.
    EXPECT_EQ(embedded.Save(*file, "OleObjects", {"OleObj0"}), S_OK);
    Holder<IStorage> all;
    ASSERT_EQ(file->OpenStorage("OleObjects", STGM_READ | STGM_SHARE_EXCLUSIVE, all.out()), S_OK);
    // A next number of 0 contradicts the storage "OleObj0" in the file. Load has to find the
    // numbers in use itself, or Create would give out a name that is taken.
    EXPECT_EQ(again.Load(*all, 0), S_OK);
    EXPECT_EQ(again.Open("OleObj0", storage), S_OK);
    EXPECT_EQ(streamOf(*storage, "CONTENTS").size(), 3);
    EXPECT_EQ(again.Open("OleObj1", unused), STG_E_FILENOTFOUND);
    EXPECT_EQ(again.Create(storage, name), S_OK);
    EXPECT_EQ(name, "OleObj1"); // the next number in the file was wrong
}

// Writes down three of the events in the order they come. Others, such as the adding of a layer,
// leave no trace in `heard`.
class Listener final : public CV3DocumentListener {
public:
    void OnLayerDeleting(const std::string& name) override { heard += "deleting " + name + ", "; }
    void OnLayerDeleted(const std::string& name) override { heard += "deleted " + name + ", "; }
    void OnCurrentLayerSet(const std::string& name) override { heard += "now " + name + ", "; }
    std::string heard;
};
TEST_F(Document, tellsOfItsLayers) {
    CV3DocData data{CV3PageSetup()};
    Listener listener;
    data.AddListener(listener);
    data.AddLayer({"top"}, false);
    // "Main" is the current layer, so "top" takes its place before the deletion is announced.
    data.DeleteLayer("Main");
    data.AddLayer({"other"}, false);
    data.RemoveListener(listener);
    // Nobody listens any more, so this deletion must not appear in the text.
    data.DeleteLayer("top");
    EXPECT_EQ(listener.heard, "now top, deleting Main, deleted Main, ");
}

TEST_F(Document, isMadeByItsClass) {
    const CLSID unknown{1, 2, 3, {}};
    Holder<IClassFactory> factory, other;
    Holder<IPersistStorage> made;
    // Starts with an address other than null, so the check below proves that a failed call clears
    // it.
    void* out = &factory;
    EXPECT_EQ(DllGetClassObject(&CLSID_V3Document, &IUnknown::iid, &out), E_FAIL);
    EXPECT_EQ(out, nullptr);
    // An unknown class gets a factory nevertheless; the error comes only when an object is to be
    // created.
    ASSERT_EQ(DllGetClassObject(&unknown, &IClassFactory::iid, other.outVoid()), S_OK);
    EXPECT_EQ(other->CreateInstance(nullptr, IUnknown::iid, made.outVoid()), E_FAIL);
    ASSERT_EQ(DllGetClassObject(&CLSID_V3Document, &IClassFactory::iid, factory.outVoid()), S_OK);
    // An outer object asks for aggregation, which the document's class refuses. With an interface
    // other than IUnknown the answer is E_NOINTERFACE instead, since COM allows aggregation only
    // when IUnknown is asked for.
    EXPECT_EQ(factory->CreateInstance(other.get(), IUnknown::iid, made.outVoid()), E_FAIL);
    EXPECT_EQ(factory->CreateInstance(other.get(), IPersistStorage::iid, made.outVoid()), E_NOINTERFACE);
    ASSERT_EQ(factory->CreateInstance(nullptr, IPersistStorage::iid, made.outVoid()), S_OK);
    EXPECT_EQ(made->InitNew(makeFile().get()), S_OK);
}
} // namespace
