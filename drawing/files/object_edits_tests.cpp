// Tests that change objects directly, with the selection, and by records. Undoing must restore every byte.
#include <bit>
#include <map>
#include <random>

#include "drawing/document/notifications.h"
#include "drawing/document/object_record.h"
#include "drawing/document/test_edits.h"
#include "drawing/files/apply_color.h"
#include "drawing/files/test_files.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/matrix.h"
#include "drawing/objects/object_cells.h"
#include "drawing/objects/style_transport.h"
#include "drawing/services/tool_events.h"

namespace {
// Edits real documents through objects, selection and records, then compares the serialized
// records, the notifications and the measured letters with what is expected. The fixture finds the
// objects of a page, and the helpers change them at random or measure them. Undo and redo are
// checked against states noted during the edits, so a test must flush earlier steps before it
// starts to note them.
struct ObjectEdits : OneDocumentTest {
    IUnknown* document() const { return test->document.get(); }
    std::vector<tagOBJECTDATA> objects(int page, uint32_t flags) const {
        std::vector<tagOBJECTDATA> all;
        // The callback returns false for each object, so that the walk goes on to the next.
        test->data().WalkPage(
            test->data().GetPage(page), flags, [&](auto& object) { return all.push_back(object), false; }, nullptr);
        return all;
    }
    // The first text on page 2, or empty data if there is none. Callers use the object without a
    // check, so the drawing must have been filled before.
    tagOBJECTDATA text() const {
        for (const tagOBJECTDATA& object : objects(2, 0))
            if (object.object->kind() == ObjectKind::text) return object;
        return {};
    }
};

// Returns the size of the letters.
SIZE lettersOf(IVnxDrawObject& text) {
    std::vector<StyledShape> shapes;
    text.GetShapes(&shapes);
    SIZE sum;
    // Adds up the boxes of the shapes instead of joining them, so gaps between letters don't
    // count. Boxes of 30 by 50 and 20 by 50 give 50 by 100.
    for (const StyledShape& shape : shapes) {
        RECT box;
        GetMPPLineBoundRect(shape.outline.get(), &box, 0);
        sum = {sum.cx + box.width(), sum.cy + box.height()};
    }
    return sum;
}

// Changes an object in one of the ways that tools and hosts use.
void changeObject(IVnxDrawObject& object, std::mt19937& random) {
    const auto below = [&](uint32_t limit) { return LONG(random() % limit); };
    POINT corners[4];
    switch (below(6)) {
    case 0:
        if (object.GetFrame(corners) != S_OK) break;
        // Each corner moves on its own by -2000 to 1999, so the frame is usually no rectangle
        // afterwards.
        for (POINT& corner : corners)
            corner = {corner.x + below(4000) - 2000, corner.y + below(4000) - 2000};
        object.SetFrame(corners);
        break;
    case 1: {
        tagTRANSFORMMATRIX2D matrix;
        mtMakeRotationMatrix(&matrix, nullptr, below(9000), below(9000), float(below(360)));
        // Scaling a single element makes the matrix more than a rotation, so objects also have to
        // cope with being skewed or stretched.
        matrix.m11 *= 1.5;
        object.Transform(&matrix);
        break;
    }
    case 2: object.Straighten(); break;
    case 3: object.SetStyle(uint32_t(1 + below(2)), below(2) ? blackFill : -1); break;
    case 4: {
        tagCOLORDATALITE color = {0, uint32_t(random() & 0xFFFFFF), 0};
        // The call without a buffer returns the size of the record; the second call fills a block
        // of that size.
        const uint32_t size = stylePackApplyColor(nullptr, 0, 0, nullptr);
        RecordBlock record(size);
        stylePackApplyColor(record.data(), size, uint32_t(1 + below(2)), &color);
        object.WriteData(record.header());
        break;
    }
    default: {
        // The block is made by readObject, which knows the size, so there is none until then.
        std::optional<RecordBlock> record;
        if (FAILED(readObject(object, 0, IVnxDrawObject::withoutStyles, record))) break;
        // Moves one corner sideways by up to 499 within the record. An object without a frame gets
        // its own record back unchanged.
        if (ObjectFrame frame; object.GetFrame(frame.data()) == S_OK) {
            frame[2].x += below(500);
            RecordWriter(record->data(), record->header()->type, record->header()->size)
                .put(offsetof(ObjectRecordHead, frame), frame);
        }
        object.WriteData(record->header());
    }
    }
}

TEST_F(ObjectEdits, AreTakenBackToTheFirstByte) {
    fillDrawing(*test);
    // Filling the drawing must not be among the steps, or undoing would go back beyond the first
    // noted state. The limit leaves room for all 60 rounds.
    test->undo->Flush(false);
    test->undo->SetLimit(1000);
    // The fixed seed repeats the same edits in each run, so a failure can be reproduced.
    std::mt19937 random(1);
    std::vector<std::string> states = {recordsOf(document())};
    for (int i = 0; i < 60; ++i) {
        const int page = 1 + int(random() % 2);
        auto shapes = objects(page, 0), outermost = objects(page, wholeGroups);
        std::ranges::shuffle(shapes, random);
        std::ranges::shuffle(outermost, random);
        // Three of four rounds change objects directly, the others use the selection. A page
        // without objects leaves the round without an edit.
        if (random() % 4 > 0 && !shapes.empty()) {
            // Joins one to three changes into a single step, which ends with this block and thus
            // before the state is noted. With just two candidates to pick from, three changes hit
            // at least one object twice, which tests that the oldest bytes are the ones restored.
            const UndoStep step(document(), "change");
            for (size_t count = 1 + random() % 3; count > 0; --count)
                changeObject(*shapes[random() % std::min<size_t>(shapes.size(), 2)].object->implementation(), random);
        } else if (!outermost.empty()) {
            // There is no UndoStep here: these commands have to record their steps themselves, or
            // the replay below would miss their states.
            test->selection->DeselectAll();
            test->selection->SelectObject(&outermost[0]);
            const tagCOLORDATALITE color = {0, uint32_t(random() & 0xFFFFFF), 0};
            // The corners of a square go to a quadrilateral that no matrix of the kind used below
            // could produce. A parallelogram would need its third corner at 8000 + 0, 500 + 7000,
            // which is 8000, 7500, but it is 9500, 9000.
            const POINT from[] = {{0, 0}, {9000, 0}, {9000, 9000}, {0, 9000}};
            const POINT to[] = {{0, 0}, {8000, 500}, {9500, 9000}, {0, 7000}};
            tagTRANSFORMMATRIX2D matrix;
            mtMakeOffsetMatrix(&matrix, nullptr, 100, 200);
            switch (random() % 4) {
            case 0: KmfApplyColor(document(), &color, uint32_t(1 + random() % 2)); break;
            case 1: test->selection->ApplyToObjects(from, to); break;
            case 2: test->selection->Transform(&matrix); break;
            default: test->selection->ConvertObjects();
            }
        }
        // An edit may leave all records as they were, for instance by setting a style that was
        // already there. Such a state isn't noted, so neighbours in the list differ.
        if (std::string state = recordsOf(document()); state != states.back()) states.push_back(std::move(state));
    }
    // Of at most 61 states more than 30 must differ; otherwise the edits had too little effect for
    // the comparison to mean much.
    ASSERT_GT(states.size(), 30u);
    // Repeats undo or redo until it no longer returns S_OK and notes the states by the same rule
    // as above. A step that changes no record therefore does no harm to the comparison.
    const auto replay = [&](HRESULT (IVnxUndoManager::*step)()) {
        std::vector<std::string> seen = {recordsOf(document())};
        while ((test->undo.get()->*step)() == S_OK)
            if (std::string state = recordsOf(document()); state != seen.back()) seen.push_back(std::move(state));
        return seen;
    };
    // The second round undoes what was redone, so redoing must also leave complete steps behind.
    for (int round = 0; round < 2; ++round) {
        auto seen = replay(&IVnxUndoManager::Undo);
        // Undoing meets the newest state first, while the list begins with the oldest. Redoing
        // needs no reversal.
        std::ranges::reverse(seen);
        // Comparing inside EXPECT_TRUE keeps the bytes of all records out of the message of a
        // failure.
        EXPECT_TRUE(seen == states);
        EXPECT_TRUE(replay(&IVnxUndoManager::Redo) == states);
    }
}

TEST_F(ObjectEdits, ReachToolsAndMarkTheDocument) {
    // Adds up the number of objects in each notification, not the number of notifications. It
    // answers S_OK to being attached and S_FALSE to everything else.
    struct Listener final : Component<IVnxTool> {
        HRESULT OnEvent(IVnxTool*, uint32_t code, void* data) override {
            if (code == CoreNotify::objectsChange) heard += static_cast<CoreNotify::Objects*>(data)->count;
            return code == ToolEvent::attach ? S_OK : S_FALSE;
        }
        uint32_t heard = 0;
    };
    const auto listener = Holder<Listener>::take(new Listener);
    Holder<IVnxToolHost>::query(document())->StartTool(listener.get(), {}, nullptr, {}, nullptr);
    const tagOBJECTDATA object = test->add(1), other = test->add(2);
    test->undo->Flush(false);
    // Clears the mark, so that the check for it further down sees the effect of the changes and
    // not of the added objects.
    test->document->SetModified(false);
    IVnxDrawObject& shape = *object.object->implementation();
    const POINT frame[4] = {{0, 0}, {70, 0}, {70, 90}, {0, 90}};
    shape.SetFrame(frame);
    EXPECT_EQ(listener->heard, 0u) << "outside of a step it is the caller's own matter";
    // Taken after SetFrame, which ran outside of a step. Undoing has to lead back to this frame,
    // not to the one the object was added with.
    const Bytes before = recordOf(shape);
    {
        const UndoStep step(document(), "change");
        // A record no longer than its header must be refused, and a refused record must not be
        // announced.
        const Bytes refused(sizeof(tagVNXTRANSPORTHEADER));
        EXPECT_NE(shape.WriteData(headerOf(refused)), S_OK);
        EXPECT_EQ(listener->heard, 0u);
        shape.SetStyle(fillRole, blackFill);
        EXPECT_EQ(shape.WriteData(headerOf(recordOf(*other.object->implementation()))), S_OK);
        // One for the style and one for the record.
        EXPECT_EQ(listener->heard, 2u);
    }
    EXPECT_TRUE(test->data().IsDirty(false));
    // A single call takes back both changes, as they belong to one step.
    EXPECT_EQ(test->undo->Undo(), S_OK);
    EXPECT_EQ(recordOf(shape), before);
    test->selection->SelectObject(&object);
    // Neither undoing nor selecting has added to the count.
    EXPECT_EQ(listener->heard, 2u);
    const tagCOLORDATALITE red = {0, 0x0000FF, 0};
    EXPECT_EQ(KmfApplyColor(document(), &red, ApplyColorBody::fill), S_OK);
    EXPECT_EQ(listener->heard, 3u) << "once for all that were selected";
}

TEST_F(ObjectEdits, ValuesAppearInTheHostsCommands) {
    struct Listener final : Component<IVnxUIListener> {
        HRESULT OnChange(int, int, int) override { return S_OK; }
        // Keeps the latest value of each item, whatever the state it belongs to.
        HRESULT PutData(int, int item, intptr_t data) override { return shown[item] = data, S_OK; }
        HRESULT GetData(int, int, void*) override { return E_NOTIMPL; }
        std::map<int, intptr_t> shown;
    };
    fillDrawing(*test);
    const auto listener = Holder<Listener>::take(new Listener);
    Holder<IVnxUIManager> ui;
    int state = -1;
    test->document->GetUIManager(ui.out());
    // The number of items must cover each index that gets a listener in the loop below.
    ASSERT_EQ(ui->RegisterState(&UIStates::document, 138, nullptr, true, &state), S_OK);
    for (uint32_t item = 0; item < 138; ++item)
        ui->SetListener(state, item, listener.get());
    const tagOBJECTDATA stored = text();
    IVnxDrawObject& text = *stored.object->implementation();
    EXPECT_EQ(text.PublishCommands(test->selection.get(), true), S_FALSE) << "nothing is selected";
    test->selection->SelectObject(&stored);
    EXPECT_EQ(text.PublishCommands(test->selection.get(), false), S_FALSE);
    EXPECT_EQ(text.PublishCommands(test->selection.get(), true), S_OK);
    // The size is a float whose bits travel in an integer: 12.0f arrives as 0x41400000, not as 12.
    EXPECT_EQ(listener->shown[ObjectCell::fontSize], std::bit_cast<int32_t>(12.0f));
    EXPECT_EQ(listener->shown[ObjectCell::alignment], 0);
}

TEST_F(ObjectEdits, PicturesComeOutOfTheirStyles) {
    addPictureAndStar(*test->document, 1, 0);
    Holder<IVnxStyleList> styles;
    test->document->GetStyleTable(styles.out());
    HIMAGE image = 0;
    const auto picture = styleOf(styles.get(), objects(1, 0).back().object->implementation()->GetStyle(bitmapRole));
    ASSERT_TRUE(picture);
    ASSERT_EQ(picture->GetImage(&image), S_OK);
    // Takes over the image, so that it is freed even if a check below fails.
    const OwnedImage owned(image);
    EXPECT_EQ(KBLWidth(image), 8);
    EXPECT_EQ(KBLHeight(image), 6);
}

TEST_F(ObjectEdits, TextsStayAsWideAndHighAsTheyWereMade) {
    fillDrawing(*test);
    const tagOBJECTDATA stored = text();
    IVnxDrawObject& text = *stored.object->implementation();
    const SIZE plain = lettersOf(text);
    // Doubles x and leaves y as it is.
    tagTRANSFORMMATRIX2D wider = {2, 0, 0, 1, 0, 0};
    test->selection->SelectObject(&stored);
    EXPECT_EQ(test->selection->Transform(&wider), S_OK);
    // Twice the width and the same height, each less than 100 units off, as outlines are rounded.
    // A sum of 3000 by 500 may become 5901 to 6099 by 401 to 599.
    const auto isWide = [&](IVnxDrawObject& object) {
        const SIZE now = lettersOf(object);
        return std::abs(now.cx - 2 * plain.cx) < 100 && std::abs(now.cy - plain.cy) < 100;
    };
    EXPECT_TRUE(isWide(text));
    test->undo->Undo();
    // Undoing must give exactly the old letters, so no tolerance is allowed here.
    EXPECT_EQ(lettersOf(text), plain);
    test->undo->Redo();
    EXPECT_TRUE(isWide(text));
    // A text that is on no page gets the stretched text's record. Its letters can be wide only if
    // the record itself carries the stretching.
    const auto copy = createObject<IVnxDrawObject>(CLSID_VnxTextObject);
    copy->Init(document());
    EXPECT_EQ(copy->WriteData(headerOf(recordOf(text))), S_OK);
    EXPECT_TRUE(isWide(*copy)) << "as in a file";
    POINT frame[4];
    copy->GetFrame(frame);
    // Corners 2 and 3 are the lower ones, so the frame grows in height alone. Unlike Transform,
    // SetFrame must not stretch the letters.
    for (const int corner : {2, 3})
        frame[corner].y += 5000;
    copy->SetFrame(frame);
    EXPECT_TRUE(isWide(*copy)) << "there is only more room";
}
} // namespace
