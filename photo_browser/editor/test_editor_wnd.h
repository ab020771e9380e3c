// For tests: the program with an editor beside the browser.
#pragma once

#include <memory>

#include "KPX5Res_command_bars_ids.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "photo_browser/editor/editor_panes.h"
#include "photo_browser/editor/editor_wnd.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/editor_views/page_view.h"
#include "photo_browser/shell/test_app.h"
#include "platform/base/path.h"
#include "platform/windows/dialogs/dialog.h"

struct EditorTest : Program {
    EditorTest() {
        RegisterEditorPanes();
        for (const char* kept : {"Windows", "GalleryRoot1", "Rebars"})
            SettingsDeleteKeyTree(kept);
    }

    std::string picture(const std::string& name, COLORREF color = RGB(200, 40, 40), int format = jpegFormat) {
        const std::string path = disk.path + "/" + name;
        savePicture(path, color, 80, 60, format);
        return path;
    }
    // Opens the file in an editor and runs the steps.
    void edit(const std::string& path, const std::function<void(CEditorWnd&)>& steps) {
        start([&](CMainFrame& frame) {
            auto* editor = dynamic_cast<CEditorWnd*>(frame.OpenGallery(path, nullptr, true));
            ASSERT_TRUE(editor);
            const HWND gallery = GetParent(*editor);
            waitForPages(*editor);
            steps(*editor);
            // Discards the changes when the editor is closed.
            if (IsWindow(gallery) && GetWindowText(gallery).find(" *") != std::string::npos) answer(IDNO);
        });
    }
    // Pages of drawings are read in the background. `button` closes the message if they can't be read.
    void waitForPages(const CEditorWnd& editor, int button = 0) {
        EXPECT_TRUE(pumpUntil([&] { return !editor.GetPages() || !editor.GetPages()->IsReading(); }));
        if (button != 0) answer(button);
        desktop.pump();
    }
    // Presses the button in the next question and records its text.
    void answer(int button) {
        desktop.later([this, button, test = std::weak_ptr<bool>(running)] {
            if (test.expired()) return; // the question never came, and another test runs now
            const HWND box = GetActiveWindow();
            // Steps also run while the program waits for the thread that closes a drawing, before it asks.
            if (!GetDlgItem(box, button)) return answer(button);
            EnumChildWindows(box, [&](HWND control) {
                if (GetDlgCtrlID(control) != button) asked += GetWindowText(control);
                return true;
            });
            ++questions;
            desktop.click(GetDlgItem(box, button), {8, 8});
        });
    }
    // Saves the picture under another path in the same format.
    bool saveAs(CEditorWnd& editor, const std::string& file) {
        desktop.later([this, file] {
            desktop.type(file);
            desktop.press(VK_RETURN);
        });
        if (fileExists(file)) answer(IDYES);
        desktop.later([this] { desktop.press(VK_RETURN); });
        return editor.SaveAs(false);
    }
    unsigned dropFiles(const CEditorWnd& editor, const std::vector<std::string>& files) const {
        struct Files : HostData {
            std::string list;
            std::vector<std::string> formats() const override { return {"text/uri-list"}; }
            std::vector<uint8_t> data(const std::string&) const override { return {list.begin(), list.end()}; }
        };
        const auto data = std::make_shared<Files>();
        for (const std::string& each : files)
            data->list += "file://" + each + "\r\n";
        return desktop.drop(editor, {200, 100}, data);
    }
    static void turn(CEditorWnd& editor) { SendMessage(editor, WM_COMMAND, KPX5Res_ids::EditorRotateRight); }
    static std::string name(const CEditorWnd& editor) { return path::fileName(editor.GetPath()); }

    const TestFolder disk;
    std::string asked;
    int questions = 0;

private:
    const std::shared_ptr<bool> running = std::make_shared<bool>(true);
};
