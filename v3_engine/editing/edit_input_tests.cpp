// Input in a window reaches the editor there, in order, until the editing ends.
#include <fmt/format.h>

#include "platform/windows/test_window.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/editing/editor.h"
#include "v3_engine/views/interfaces.h"

namespace {
// Writes down each call with its position, so that a test can compare the whole order as one
// string. It accepts presses only left of pixel 100 and uses no key but Return.
class NotingEditor final : public V3Editor {
public:
    NotingEditor(std::string& heard, CV3DocData& document, V3EditView& view, std::shared_ptr<CV3ObjectNode> object)
        : V3Editor(document, view, std::move(object))
        , heard(heard) {}
    bool Press(const V3Mouse& mouse) override { return note("press", mouse), mouse.pixel.x < 100; }
    void Move(const V3Mouse& mouse) override { note("move", mouse); }
    void Release(const V3Mouse& mouse) override { note("release", mouse); }
    void Drop() override { heard += "drop "; }
    bool Key(WPARAM key, bool, bool) override { return heard += "key ", key == VK_RETURN; }
    bool TakesLetters() const override { return true; }
    void Letter(char32_t letter) override { heard += char(letter); }
    void DrawMarks(HDC, const CV3Mapper&) const override { ++drawn; }
    void Finish() override { heard += "finish"; }
    // Mutable, since DrawMarks() is const.
    mutable int drawn = 0;

private:
    void note(const char* what, const V3Mouse& mouse) {
        heard += fmt::format("{} {}{} ", what, mouse.pixel.x, mouse.control ? " ctrl" : "");
    }
    std::string& heard;
};

class OldEditing : public testing::Test {
protected:
    void SetUp() override {
        document = loadOldDrawing("rectangle");
        data = document->GetData();
        Holder<IV3Views>::query(document.get())->CreateView(view.out(), window);
        view->SetCurrentPage(1);
    }
    V3EditView& editView() const { return dynamic_cast<V3EditView&>(*view); }
    std::shared_ptr<NotingEditor> start(std::shared_ptr<CV3ObjectNode> object = nullptr) {
        auto editor = std::make_shared<NotingEditor>(heard, *data, editView(), std::move(object));
        startEditing(*data, editor);
        return editor;
    }
    // Hands the message directly to the view, without a queue. The low word of lParam is x, so 10
    // means the pixel (10, 0). The result tells whether the view used the message.
    bool send(UINT code, WPARAM wParam = 0, LPARAM lParam = 0) const {
        const MSG message{window, code, wParam, lParam};
        return view->ProcessMessage(&message) == S_OK;
    }
    // Members are destroyed in reverse order, so the window and the string outlast the view and
    // the document, whose editor may still write "finish".
    TestWindow window{"view", {0, 0, 200, 200}, {.style = WS_VISIBLE | WS_POPUP}};
    std::string heard;
    Holder<CV3Document> document;
    CV3DocData* data = nullptr;
    Holder<IV3View> view;
};

TEST_F(OldEditing, hearsMouseAndKeysUntilAPressElsewhere) {
    EXPECT_FALSE(send(WM_LBUTTONDOWN, 0, 10)) << "nobody edits";
    const auto editor = start();
    EXPECT_GT(editor->drawn, 0);
    // The editor hears a move without a press, but the message counts as unused.
    EXPECT_FALSE(send(WM_MOUSEMOVE, 0, 5));
    EXPECT_TRUE(send(WM_LBUTTONDOWN, 0, 10));
    EXPECT_TRUE(send(WM_MOUSEMOVE, MK_CONTROL, 20));
    EXPECT_TRUE(send(WM_LBUTTONUP, 0, 30));
    EXPECT_TRUE(send(WM_LBUTTONDOWN, 0, 40));
    // Stands for another window taking the mouse. It ends the press with a drop, so the release at
    // 50 isn't passed on.
    EXPECT_TRUE(send(WM_CAPTURECHANGED));
    EXPECT_FALSE(send(WM_LBUTTONUP, 0, 50)) << "it has been dropped";
    EXPECT_TRUE(send(WM_CHAR, 'a'));
    EXPECT_TRUE(send(WM_KEYDOWN, VK_RETURN));
    EXPECT_EQ(heard, "move 5 press 10 move 20 ctrl release 30 press 40 drop akey ");
    heard.clear();
    // At 150 the editor refuses the press. It still hears of it, then is finished and removed.
    EXPECT_FALSE(send(WM_LBUTTONDOWN, 0, 150));
    EXPECT_EQ(heard, "press 150 finish");
    EXPECT_FALSE(data->editor);
}

TEST_F(OldEditing, keepsWhatIsDraggedUnderThePointer) {
    start();
    // Without a press, a change of the view causes no Move().
    view->Zoom(IV3View::zoomIn, nullptr);
    EXPECT_EQ(heard, "") << "nothing is dragged";
    send(WM_LBUTTONDOWN, 0, 10);
    const SIZE way = {20, 20};
    view->ScrollBy(&way, false);
    view->Zoom(IV3View::zoomOut, nullptr);
    // Scrolling and zooming each repeat the move at pixel 10, since another point of the document
    // is now below it.
    EXPECT_EQ(heard, "press 10 move 10 move 10 ");
}

TEST_F(OldEditing, endsWithItsObjectItsPageAndItsView) {
    const CV3Place place = data->FindPlace(*(*(*data->pages.GetAt(1))->layers.GetFirst())->objects.GetFirst());
    start(place.object);
    data->RemoveObject(place);
    // The removal alone doesn't end the editing. The next message is still passed on, then the
    // editor turns out to be over and is dropped without Finish().
    send(WM_MOUSEMOVE);
    EXPECT_FALSE(data->editor);
    EXPECT_EQ(heard, "move 0 ") << "there is nothing to finish";

    start();
    // Here the object still exists, so leaving the page finishes the editor, as does destroying
    // the view below.
    view->SetCurrentPage(0);
    EXPECT_FALSE(data->editor);
    start();
    view.reset();
    EXPECT_FALSE(data->editor);
    EXPECT_EQ(heard, "move 0 finishfinish");
}
} // namespace
