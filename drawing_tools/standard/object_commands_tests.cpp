// Commands that change the selected picture or text immediately.
#include "drawing/document/object_record.h"
#include "drawing/services/global_ui.h"
#include "drawing_tools/standard/outside_filter.h"
#include "drawing_tools/standard/standard_page.h"
#include "drawing_tools/texts/test_text.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/dialogs/interactive_effect.h"

namespace {
using namespace ObjectCommands;

// Settles the page first, so that the pixel is read after the pending drawing.
COLORREF seen(const StandardPage& page, POINT at) {
    page.settle();
    return memoryHost().pixel(page.window, at);
}

// Simulates the host's dialog: returns the inverted or the same picture, or nothing.
class AdjustDialog final : public Component<IVnxUIListener> {
public:
    // adjustPicture() accepts the picture only if this is 1. The test uses 2 for a cancelled
    // dialog.
    int answer = 1;
    bool changes = true;
    HRESULT OnChange(int, int, int) override { return S_OK; }
    // Only item 58 matters: it hands over the picture, which must stay valid until GetData() makes
    // the result from it.
    HRESULT PutData(int, int item, intptr_t data) override {
        if (item == 58) given = HIMAGE(data);
        return S_OK;
    }
    // Item 57 gives the answer, and other items a new image that then belongs to the caller.
    // Without changes it is a 24-bit copy with the same content, which tests that changePicture()
    // compares the pixels and not the handles.
    HRESULT GetData(int, int item, void* out) override {
        constexpr int negative = 2;
        const auto result = [&] {
            return changes ? KBLBitmapEffect(nullptr, given, negative, 0, nullptr) : convertColors(given, 24).release();
        };
        *static_cast<int32_t*>(out) = item == 57 ? answer : result();
        return S_OK;
    }

private:
    HIMAGE given = 0;
};

TEST(PictureCommands, ChangeTheImageAndCanBeUndone) {
    StandardPage page;
    const auto global = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    const auto dialog = Holder<AdjustDialog>::take(new AdjustDialog);
    int state = -1;
    global->RegisterState(&UIStates::dialogs, 64, nullptr, false, &state);
    for (const uint32_t item : {57, 58, 59})
        global->SetListener(state, item, dialog.get());

    page.addPicture({40, 40, 160, 120}, RGB(255, 255, 0));
    // Both commands must invert the picture, so yellow (255, 255, 0) becomes blue (0, 0, 255), and
    // a single Undo() must bring yellow back.
    for (const int command : {int(lastEffect), int(ObjectCommands::adjustPicture)}) {
        page.commands.invoke(command);
        EXPECT_EQ(seen(page, {100, 60}), RGB(0, 0, 255)) << command;
        EXPECT_EQ(page.undo->Undo(), S_OK);
        EXPECT_EQ(seen(page, {100, 60}), RGB(255, 255, 0)) << command;
    }
    // Empties the undo list, so that S_FALSE from Undo() below proves that the command recorded no
    // step.
    page.undo->Flush(false);
    dialog->changes = false;
    page.commands.invoke(ObjectCommands::adjustPicture);
    EXPECT_EQ(page.undo->Undo(), S_FALSE) << "agreed, with nothing changed";
    dialog->answer = 2;
    dialog->changes = true;
    page.commands.invoke(ObjectCommands::adjustPicture);
    EXPECT_EQ(page.undo->Undo(), S_FALSE) << "the user thought better of it";
    // The manager is global and outlives this test, so its state has to be removed here.
    global->UnregisterState(state);
}

TEST(OutsideFilter, ChangesACopyOrNothing) {
    // Static, because the lambdas below become plain function pointers and so can't capture a
    // local variable.
    static int answer;
    OutsideFilter filter([](OutsideFilter::Interface* out) {
        out->change = [](OutsideFilter::Picture* picture) {
            picture->bits[0] = uint8_t(picture->width);
            return answer;
        };
        return 1;
    });
    const OwnedImage grey(KBLCreateImage(30, 20, 8));
    answer = 1;
    // The 8-bit image is converted to a 24-bit copy, and the simulated library writes the width,
    // 30, into its first byte. With answer 0 the copy is dropped. The first byte of the grey image
    // must still be 0, as the library never gets that image.
    const OwnedImage changed = filter.apply(grey.get());
    EXPECT_EQ(KBLbpp(changed.get()), 24);
    EXPECT_EQ(KBLGetBits(changed.get())[0], 30);
    answer = 0;
    EXPECT_FALSE(filter.apply(grey.get()));
    EXPECT_EQ(KBLGetBits(grey.get())[0], 0);

    Holder<IVnxUIManager> manager;
    TestPage page;
    page.document->GetUIManager(manager.out());
    // Made before offer() registers the state, so it isn't connected to the new command and stays
    // disabled. A set made afterwards finds it.
    const CommandSet before(manager, UIStates::state(0xD0A0A0F5));
    filter.offer(manager);
    EXPECT_FALSE(before.isEnabled(0));
    EXPECT_TRUE(CommandSet(manager, UIStates::state(0xD0A0A0F5)).isEnabled(0));
    EXPECT_FALSE(OutsideFilter([](OutsideFilter::Interface*) { return 0; }));
}

// Returns the object's whole record as bytes, so that comparing two of them shows whether Undo()
// restored everything stored in it.
std::string recordOf(IVnxDrawObject& object) {
    std::optional<RecordBlock> record;
    EXPECT_EQ(readObject(object, 0, 0, record), S_OK);
    return {reinterpret_cast<const char*>(record->data()), record->header()->size};
}

// Runs with the text below and above the rectangle, since the command must find out which of the
// two is the path in either order.
TEST(TextCommands, PutTextsOntoAPathAndBack) {
    for (const bool isTextFirst : {true, false}) {
        StandardPage page;
        Holder<IUnknown> object;
        if (!isTextFirst) page.addRectangle({60, 120, 180, 200}, -1);
        addText(page, "along", {40, 50, 200, 90});
        // Right after addText() the text is the first selected object. It has to be fetched now,
        // before a rectangle is added.
        page.selection->GetObjectAt(page.selection->GetFirstPosition(), object.out());
        const auto text = Holder<IVnxDrawObject>::query(object.get());
        if (isTextFirst) page.addRectangle({60, 120, 180, 200}, -1);
        const std::string before = recordOf(*text);
        // The lower edge in pixels from the top of the page, at 500 units each. The text's frame
        // ends at 90 and the rectangle begins at 120, so the limits 110 and 100 tell the two
        // places apart.
        const auto bottom = [&] {
            RECT bounds;
            text->GetBounds(&bounds, IVnxDrawObject::ownExtent);
            return (bounds.bottom - page.page.top) / 500;
        };

        page.selection->SelectAll(1);
        page.viewCommands.invoke(ViewCommands::textToPath);
        EXPECT_GT(bottom(), 110) << "it went to the rectangle";
        page.undo->Undo();
        EXPECT_EQ(recordOf(*text), before);
        page.undo->Redo();

        // The 1 stands at the index of texts, so the rectangle is dropped from the selection
        // before the text is straightened.
        constexpr int onlyTexts[ObjectKind::count] = {0, 0, 0, 0, 0, 0, 1};
        page.selection->SelectByKind(1, IVnxSelection::onlyKinds, ObjectKind::count, onlyTexts);
        page.viewCommands.invoke(ViewCommands::straightenText);
        EXPECT_LT(bottom(), 100) << "it is back";
        // The first Undo() takes back the straightening, the second the path that Redo() had
        // restored.
        page.undo->Undo();
        page.undo->Undo();
        EXPECT_EQ(recordOf(*text), before) << "a step for each";
    }
}
} // namespace
