// Empty panes that record the calls they get.
#pragma once

#include "photo_browser/base/empty_panes.h"
#include "platform/windows/window.h"

// Lets tests see what the program asks of its panes without real ones. The four panes below write
// selected calls into one shared record and answer most others with fixed values; their windows
// come from the empty pane that each of them owns. A test can also steer them: mayClose is the
// answer of the editor's QueryClose(). Nothing here clears the record between tests, so values
// from an earlier test in the same process remain until they are set again.
struct AskedOfPanes {
    int viewerPauses = 0, closes = 0;
    bool mayClose = true, fullScreen = false, selectsWhatComes = false;
    std::string openedFile, shownFile, treeFolder;
    std::vector<std::string> selectedFiles;
};
// As the function is inline, all source files that include this header share the same record. It
// is created at the first call.
inline AskedOfPanes& askedOfPanes() {
    static AskedOfPanes asked;
    return asked;
}

struct TestTreePane : TreePane {
    explicit TestTreePane(HWND parent)
        : ground(CreateEmptyPane(PaneKind::Tree, parent)) {}
    std::unique_ptr<Pane> ground;
    HWND PaneWindow() const override { return ground->PaneWindow(); }
    // Records the path instead of the folder itself, so that tests can compare plain text.
    bool SelectFolder(KpxFolder folder, bool) override {
        KpxItemInfo info;
        KpxFolderGetItemInfo(folder, nullptr, &info, KpxSkipIcons);
        askedOfPanes().treeFolder = info.path;
        return true;
    }
    bool IsEditingLabel() const override { return false; }
    int GetNavigatorMode() const override { return AllFolders; }
    bool SetNavigatorMode(int) override { return true; }
};

struct TestViewerPane : ViewerPane {
    explicit TestViewerPane(HWND parent)
        : ground(CreateEmptyPane(PaneKind::Viewer, parent)) {}
    std::unique_ptr<Pane> ground;
    HWND PaneWindow() const override { return ground->PaneWindow(); }
    void ShowFile(const std::string& path) override { askedOfPanes().shownFile = path; }
    void Prefetch(const std::string&) override {}
    void ForgetFile(const std::string&) override {}
    // Counts up and down: two pauses and one resumption leave 1, and 0 means that they are
    // balanced.
    void PauseLoading(bool pause) override { askedOfPanes().viewerPauses += pause ? 1 : -1; }
    void TogglePage() override {}
    bool IsPlaying() const override { return false; }
    void Play() override {}
    void Pause() override {}
};

struct TestBrowserPane : BrowserPane {
    explicit TestBrowserPane(HWND parent)
        : ground(CreateEmptyPane(PaneKind::Browser, parent)) {}
    std::unique_ptr<Pane> ground;
    // The empty pane is held as a plain Pane. If it weren't a BrowserPane, the cast to a reference
    // would throw instead of returning null.
    BrowserPane& empty() const { return dynamic_cast<BrowserPane&>(*ground); }
    HWND PaneWindow() const override { return ground->PaneWindow(); }
    // Null even after OpenPath(), so tests have to look at the path instead.
    KpxFolder GetFolder() const override { return nullptr; }
    std::string GetFolderPath() const override { return empty().GetFolderPath(); }
    std::string GetFolderDisplayName() const override { return {}; }
    bool OpenPath(const std::string& path, const std::string& name, bool report) override {
        return empty().OpenPath(path, name, report);
    }
    bool OpenDuplicate(KpxFolder, const std::string&, bool) override { return true; }
    bool FocusFile(const std::string&) override { return false; }
    void SelectFiles(const std::vector<std::string>& paths) override { askedOfPanes().selectedFiles = paths; }
    // The flag is true only while the work runs, so code called from there can check it. The focus
    // moves to this pane afterwards.
    void SelectWhatComes(const std::function<void()>& work) override {
        askedOfPanes().selectsWhatComes = true;
        work();
        askedOfPanes().selectsWhatComes = false;
        SetFocus(PaneWindow());
    }
    void CopyViewFrom(BrowserPane* other, KpxFolder folder) override { empty().CopyViewFrom(other, folder); }
    bool IsEditingLabel() const override { return false; }
    void PrintFolder() override {}
};

struct TestEditorPane : EditorPane {
    explicit TestEditorPane(HWND parent)
        : ground(CreateEmptyPane(PaneKind::Editor, parent)) {}
    std::unique_ptr<Pane> ground;
    HWND PaneWindow() const override { return ground->PaneWindow(); }
    bool OpenFile(const std::string& path, IDataObject*) override {
        askedOfPanes().openedFile = path;
        return true;
    }
    bool OpenDataObject(IDataObject*) override { return true; }
    bool OpenImage(HIMAGE) override { return true; }
    bool OpenDocument(IUnknown*, const std::string&) override { return true; }
    bool SetImageMode(int) override { return true; }
    bool IsEditingText() const override { return false; }
    std::string GetFileName() const override { return {}; }
    bool QueryClose() override {
        // Counts the question, not the closing: a refused attempt is counted too.
        ++askedOfPanes().closes;
        return askedOfPanes().mayClose;
    }
    void SetFullScreenMode(bool on) override { askedOfPanes().fullScreen = on; }
};
