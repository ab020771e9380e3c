// Applies every rotation, correction and way to save of the editor to every kind of picture file.
#include "KPX5Res_editor_ids.h"
#include "KXL5Res_corrections_ids.h"
#include "imaging/core/image_sources.h"
#include "photo_browser/editor/test_editor_wnd.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/filters/test_answers.h"
#include "photo_browser/filters/test_picture_kinds.h"

namespace ids = KPX5Res_ids;

namespace {
// Commands reach the editor as WM_COMMAND messages or as mouse drags on its view, much as a user's
// would. One editor window serves the whole test: each copy of a sample is opened in it, changed,
// and saved before the next one.
struct EveryPictureInTheEditor : EditorTest {
    struct Command {
        const char* name;
        std::function<void(CEditorWnd&)> run;
        // Turns the size of a sample into the size expected after the command. Commands that keep
        // the size leave it out.
        SampleKinds::Resized resized = SampleKinds::sameSize;
    };

    static void send(CEditorWnd& editor, UINT command) { SendMessage(editor, WM_COMMAND, command); }
    // The cast to a reference throws if the view is of another class, so a test can't go on with
    // the wrong kind of view.
    static CKpxEditorViewBmp& view(CEditorWnd& editor) { return dynamic_cast<CKpxEditorViewBmp&>(*editor.GetView()); }
    void drag(CEditorWnd& editor, POINT from, POINT to) { // in pixels of the picture
        const CImageGeometry geometry = view(editor).GetGeometry();
        desktop.drag(*editor.GetView(), geometry.ImageToScreenPoint(from), geometry.ImageToScreenPoint(to));
    }
    // Shift+Left takes a column off the full selection, so that the next command has to work on a
    // part of the picture.
    void selectAllButAColumn(CEditorWnd& editor) {
        send(editor, ids::SelectWholePicture);
        desktop.press(VK_LEFT, MK_SHIFT);
    }

    SampleKinds kinds;
    DialogAnswers answers;
};

TEST_F(EveryPictureInTheEditor, KeepsWhatNobodyWantedToChange) {
    answers.prepare = [this](HWND control) {
        // A click on an option that is already on would turn it off, so its state is asked first.
        const bool isOff = GetDlgCtrlID(control) == KXL5Res_ids::CorrectFirst && !SendMessage(control, BM_GETCHECK);
        if (isOff) desktop.click(control, {8, 8});
    };
    const Command commands[] = {
        {"turn", [](CEditorWnd& editor) { send(editor, ids::EditorRotateRight); }, SampleKinds::onItsSide},
        {"reconsider",
         [this](CEditorWnd& editor) {
             // Neither the cancelled resizing nor the cancelled saving may leave a trace. Two
             // turns less one undo make a single turn, hence the picture is expected on its side.
             answers.cancelsFilters = true;
             send(editor, ids::EditorResize);
             SaveRequest copy{.path = kinds.disk.path + "/copy.tif"};
             EXPECT_FALSE(view(editor).SaveFile(copy));
             answers.cancelsFilters = false;
             for (const UINT command : {ids::EditorRotateRight, ids::EditorRotateRight, ids::EditorUndo})
                 send(editor, command);
         },
         SampleKinds::onItsSide},
        {"mirror", [](CEditorWnd& editor) { send(editor, ids::EditorMirrorSideways); }},
        {"negative", [](CEditorWnd& editor) { send(editor, ids::EditorNegative); }},
        {"correct", [](CEditorWnd& editor) { send(editor, ids::EditorCorrect); }},
        {"part",
         [this](CEditorWnd& editor) {
             selectAllButAColumn(editor);
             send(editor, ids::EditorNegative);
         }},
        {"eyes",
         [this](CEditorWnd& editor) {
             editor.SelectTool(RedEyeTool);
             drag(editor, {20, 15}, {28, 15});
         }},
        {"straighten",
         [this](CEditorWnd& editor) {
             editor.SelectTool(StraightenTool);
             // The line falls 3 pixels over a width of 30, which is a tilt of about 5.7 degrees.
             drag(editor, {5, 10}, {35, 13});
             send(editor, ids::ApplyTool);
         },
         [](SIZE) {
             return SIZE{32, 25};
         }},
        {"perspective",
         [this](CEditorWnd& editor) {
             editor.SelectTool(PerspectiveTool);
             drag(editor, {13, 0}, {8, 0});
             send(editor, ids::ApplyTool);
         },
         [](SIZE) {
             return SIZE{34, 30};
         }},
    };
    start([&](CMainFrame& frame) {
        const std::string first = kinds.CopyFor("first", sampleKinds[0]);
        auto* editor = dynamic_cast<CEditorWnd*>(frame.OpenGallery(first, nullptr, true));
        ASSERT_TRUE(editor);
        desktop.pump();
        for (const Command& command : commands) {
            for (const SampleKind& kind : sampleKinds) {
                const std::string path = kinds.CopyFor(command.name, kind);
                // Opening, changing and saving all run inside During(), and what was asked
                // meanwhile goes to Expect() with the result.
                const std::string asked = answers.During([&] {
                    EXPECT_TRUE(editor->OpenFile(path, nullptr));
                    command.run(*editor);
                    EXPECT_TRUE(editor->Save());
                });
                kinds.Expect(command.name, kind, command.resized, asked, SampleKinds::Pages::First);
            }
            // Without this, a command that silently did nothing could pass as one that keeps
            // everything.
            EXPECT_FALSE(kinds.IsUntouched(command.name, "told.jpg")) << command.name << " has done nothing";
        }
    });
    kinds.Check();
}
} // namespace
