// Enabled commands and status bar texts for different selections.
#include "common/drawing/layers.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/global_ui.h"
#include "drawing_tools/standard/standard_page.h"
#include "drawing_tools/texts/test_text.h"

namespace {
using namespace ObjectCommands;

// For each case, builds a new page, selects everything on it and compares each listed command with
// the expected set. This finds commands that are wrongly enabled as well as missing ones.
TEST(CommandStates, FollowWhatIsSelected) {
    using Items = std::set<int>;
    // The two ends stand for the whole range of effects.
    const Items ofDocument = {uniteShapes, intersectShapes, takeShapes,    subtractShapes,
                              firstEffect, lastEffect,      adjustPicture, editText};
    const Items shaping = {takeShapes}, merging = {takeShapes, uniteShapes, intersectShapes};
    const Items pictures = {firstEffect, lastEffect, adjustPicture};

    const auto rectangle = [](const StandardPage& page) { page.addRectangle({20, 20, 60, 50}); };
    const auto picture = [](const StandardPage& page) { page.addPicture({80, 20, 160, 80}, 0); };
    const auto text = [](const StandardPage& page) { addText(page, "text", {20, 100, 100, 180}); };
    using Add = std::function<void(const StandardPage&)>;
    using namespace ViewCommands;
    // Expected in each case with a selection, whether of one object or two; `alsoOfView` adds to
    // it.
    const Items one = {showSelection, flipSideways,  mirror, distort,         bringToFront, sendToBack,
                       duplicate,     deleteObjects, lock,   clearDistortion, deselectAll};
    // ungroup, breakApart, unblend and swapBlend are in none of the expected sets, so they must
    // stay disabled in each case.
    const Items checked = {showSelection,  flipSideways, mirror,         distort, bringToFront,    sendToBack,
                           duplicate,      group,        ungroup,        combine, breakApart,      blend,
                           unblend,        swapBlend,    deleteObjects,  lock,    clearDistortion, textToPath,
                           straightenText, deselectAll,  convertToCurves};
    const struct {
        const char* name;
        std::vector<Add> objects;
        Items alsoOfView, document;
    } cases[] = {
        {"a rectangle", {rectangle}, {convertToCurves}, shaping},
        {"two rectangles", {rectangle, rectangle}, {convertToCurves, group, combine, blend}, merging},
        {"a picture", {picture}, {}, pictures},
        {"a text", {text}, {convertToCurves, straightenText}, {editText}},
        {"a text and a rectangle", {text, rectangle}, {convertToCurves, group, textToPath}, {}},
        {"nothing", {}, {}, {}},
    };
    for (const auto& each : cases) {
        const StandardPage page;
        for (const Add& add : each.objects)
            add(page);
        page.selection->SelectAll(1);
        // With no objects, even deselectAll must be disabled.
        Items wanted = each.objects.empty() ? Items() : one;
        wanted.insert(each.alsoOfView.begin(), each.alsoOfView.end());
        for (const int item : checked)
            EXPECT_EQ(page.viewCommands.isEnabled(item), wanted.contains(item)) << each.name << ", view " << item;
        for (const int item : ofDocument)
            EXPECT_EQ(page.commands.isEnabled(item), each.document.contains(item)) << each.name << ", " << item;
        // No shapes have been taken, which is why subtractShapes is expected in no case, not even
        // for two rectangles.
        EXPECT_EQ(page.commands.isEnabled(hasTakenShapes), false);
    }
}

// Takes the place of a status bar: it registers the state for progress and keeps the latest text
// of items 1 to 3. Nothing listens to item 0, so `texts[0]` only keeps the indices equal to the
// items.
class StatusRow final : public Component<IVnxUIListener> {
public:
    StatusRow() {
        manager->RegisterState(&UIStates::progress, 6, nullptr, false, &state);
        for (uint32_t item = 1; item <= 3; ++item)
            manager->SetListener(state, item, this);
    }
    // The destructor doesn't do this, so the test calls it at its end.
    void close() { manager->UnregisterState(state); }
    std::string texts[4];

private:
    HRESULT OnChange(int, int, int) override { return S_OK; }
    HRESULT GetData(int, int, void*) override { return E_NOTIMPL; }
    HRESULT PutData(int, int item, intptr_t data) override {
        // The data is a pointer to characters. They are copied, so the test doesn't depend on how
        // long the sender keeps them.
        texts[item] = reinterpret_cast<const char*>(data);
        return S_OK;
    }
    const Holder<IVnxUIManager> manager = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    int state = -1;
};

TEST(StatusReadout, TellsInTheUnitsOfTheDocument) {
    StandardPage page;
    const auto row = Holder<StatusRow>::take(new StatusRow);
    // These are references into the array, so they show each later text without being fetched
    // again.
    const auto& [first, place, size, detail] = row->texts;
    page.addRectangle({20, 20, 60, 50});
    // The rectangle is 40 by 30 pixels, and each pixel of this page is half a millimetre.
    EXPECT_EQ(size, "dx: 20.00 mm, dy: 15.00 mm");
    EXPECT_EQ(detail, "1x rectangle on Base layer");
    page.addPicture({80, 20, 160, 80}, 0);
    page.selection->SelectAll(1);
    EXPECT_EQ(detail, "2x object on Base layer");
    page.selection->Group();
    // The group counts as one object, with the number of its members in brackets.
    EXPECT_EQ(detail, "1x group (2) on Base layer");
    page.selection->DeselectAll();
    // Without a selection the numbers give way to dashes, but the unit stays.
    EXPECT_EQ(size, "dx: ----.--- mm, dy: ----.--- mm");
    EXPECT_EQ(detail, "---");

    // Document coordinates are thousandths of a millimetre, and the readout counts from the corner
    // of the page: 12340 becomes 12.34 mm.
    const POINT at = {page.page.left + 12340, page.page.top + 5000};
    page.commands.put(position, intptr_t(&at));
    EXPECT_EQ(place, "x: 12.34 mm, y:  5.00 mm");
    // A change of the unit must rewrite the last position without a new one being put. Millimetres
    // come last, so that the checks below find the usual unit again.
    for (const auto& [unit, shown] : {std::pair(CLSID_VnxCentimetre, "x: 1.234 cm, y: 0.500 cm"),
                                      {CLSID_VnxMillimetre, "x: 12.34 mm, y:  5.00 mm"}}) {
        Holder<IVnxVirtualLayers> layers;
        page.document->GetVirtualLayers(layers.out());
        constexpr int property = IVnxVirtualLayers::unit;
        auto wanted = intptr_t(&unit);
        layers->AccessLayerProperties(true, IVnxVirtualLayers::documentGeometry, &property, &wanted, 1);
        EXPECT_EQ(place, shown) << "at once";
    }
    // A null pointer instead of a point clears the position.
    page.commands.put(position, 0);
    EXPECT_EQ(place, "x: ----.--- mm, y: ----.--- mm");
    // The angle is passed as the bits of a float and shown without its sign.
    page.commands.put(angle, std::bit_cast<int32_t>(-45.0f));
    EXPECT_EQ(detail, "angle 45.0 °");
    page.commands.put(ObjectCommands::length, 12300);
    EXPECT_EQ(detail, "length 12.30 mm");
    // Replaces the length by the description of the selection, which has been empty since
    // DeselectAll().
    page.commands.put(ObjectCommands::selection, 1);
    EXPECT_EQ(detail, "---");
    row->close();
}
} // namespace
