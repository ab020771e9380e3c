// Empty panes that remember what they were asked.
#pragma once

#include "photo_browser/base/empty_panes.h"

struct AskedOfPanes {
    int viewerPauses = 0, closes = 0;
    bool mayClose = true, fullScreen = false;
    std::string openedFile, shownFile;
};
inline AskedOfPanes& askedOfPanes() {
    static AskedOfPanes asked;
    return asked;
}

struct TestViewerPane : ViewerPane {
    explicit TestViewerPane(HWND parent)
        : ground(CreateEmptyPane(PaneKind::Viewer, parent)) {}
    std::unique_ptr<Pane> ground;
    HWND PaneWindow() const override { return ground->PaneWindow(); }
    void ShowFile(const std::string& path) override { askedOfPanes().shownFile = path; }
    void Prefetch(const std::string&) override {}
    void ForgetFile(const std::string&) override {}
    void PauseLoading(bool pause) override { askedOfPanes().viewerPauses += pause ? 1 : -1; }
    void TogglePage() override {}
    bool IsPlaying() const override { return false; }
    void Play() override {}
    void Pause() override {}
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
    bool OpenDocument(IUnknown*) override { return true; }
    bool SetImageMode(int) override { return true; }
    bool IsEditingText() const override { return false; }
    std::string GetFileName() const override { return {}; }
    bool QueryClose() override {
        ++askedOfPanes().closes;
        return askedOfPanes().mayClose;
    }
    void SetFullScreenMode(bool on) override { askedOfPanes().fullScreen = on; }
};
