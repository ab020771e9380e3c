// Random drawing and dragging: each step can be undone.
#include <random>

#include "v3_engine/document/hit_test.h"
#include "v3_engine/editing/selection_commands.h"
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/objects/blend.h"

namespace {
class RandomDrawing : public OldPage {
protected:
    // Returns 0 to end - 1, so `end` must be positive.
    int below(int end) { return int(random() % uint32_t(end)); }
    // Mostly on the grid, where the other objects are.
    POINT somewhere() {
        // One of 15 grid positions, moved by -2 to 2 pixels: 3 and 0 give 3 * step - 2. Near
        // misses of the grid are tried as well as hits.
        const auto pixel = [&] { return below(15) * step + below(5) - 2; };
        return {pixel(), pixel()};
    }
    void send(UINT message, POINT pixel, WPARAM keys) {
        input.Process({window, message, keys, LPARAM(pixel.y << 16 | pixel.x)});
    }

    void chooseEditor(POINT at) {
        constexpr V3Making tools[] = {V3Making::line, V3Making::rectangle, V3Making::ellipse,
                                      V3Making::star, V3Making::polygon,   V3Making::table};
        const V3Mouse mouse{at, mapper.DeviceToDocPoint(at)};
        // below(12) gives 0 to 11 and there are six tools, so half of the calls start a drawing
        // tool. The others go on to the object under the point.
        if (const int tool = below(12); tool < int(std::size(tools)))
            return startEditing(document, editorFor(tools[tool], document, *this));
        const CV3Place found = findObject(page, {mouse.point, unit}).place;
        if (found.object && below(2) == 0) return startEditing(document, editorFor(found, document, *this));
        // An editor that is already running is kept, so that several drags in a row can go to the
        // same one.
        if (!document.editor) startEditing(document, editorAt(mouse, V3Guides::shown, document, *this));
    }
    void drag(POINT from) {
        const WPARAM keys = WPARAM(below(2) * MK_SHIFT + below(2) * MK_CONTROL);
        send(WM_LBUTTONDOWN, from, keys | MK_LBUTTON);
        for (int moves = below(3); moves > 0; --moves)
            send(WM_MOUSEMOVE, somewhere(), keys | MK_LBUTTON);
        // One drag in ten loses the mouse, and the release is sent even then, so editors must also
        // cope with a release after they were dropped.
        if (below(10) == 0) loseMouse();
        send(WM_LBUTTONUP, below(4) == 0 ? from : somewhere(), keys);
    }
    void change() {
        // The point is drawn for the commands too, although only the default case uses it. That
        // case covers 16 of the 20 numbers.
        const POINT from = somewhere();
        switch (below(20)) {
        case 0: document.selection.SelectAll(page); break;
        case 1: groupSelection(document); break;
        case 2: ungroupSelection(document); break;
        case 3: deleteSelection(document); break;
        default: chooseEditor(from); drag(from);
        }
    }
    // An editor whose object was removed ends with the next message.
    std::vector<uint8_t> file() {
        send(WM_MOUSEMOVE, {}, 0);
        return written(document);
    }
    // The blend is inserted before its members are set, because SetNode() needs the node that the
    // insertion gives it.
    void insertBlend() {
        const CV3Place start = insertLine("11-31-33-11", true), end = insertLine("61-81-83-61", true);
        const auto blend = std::make_shared<CV3Blend>();
        const CV3Place place = insert(blend);
        blend->SetNode(*place.object);
        blend->SetMembers({start.object, end.object}, nullptr);
        blend->SetPath(nodesOf("22~24~74~72"), false, nullptr);
    }

    // The seed is fixed, so each run makes the same changes and a failing step number can be
    // reached again.
    std::mt19937 random{36};
};

TEST_F(RandomDrawing, isTakenBackStepByStep) {
    insertBlend();
    // Files keep the entries of unused text styles, so the style of tables is added before the first comparison.
    const CV3TextStyleUse ofTables = addTextStyle(document.GetTextStyles(), document.GetNewTextStyle());
    for (int step = 0; step < 1500; ++step) {
        // With the earlier steps gone, taking back all steps below leads exactly to the state
        // stored in `before`.
        document.ClearUndo();
        const std::vector<uint8_t> before = file();
        change();
        // With less than 20 objects about half of the changes stay, so that later steps work on a
        // fuller page. From 20 objects on each change is taken back.
        if (document.CountObjects() < 20 && below(2) == 0) continue;
        while (document.TakeBackStep()) {
        }
        ASSERT_EQ(file(), before) << "step " << step;
    }
}
} // namespace
