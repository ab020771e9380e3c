// The editor pane: a document window with the command bar above it. It selects the tools, handles the keys, and can
// fill the screen.
#pragma once

#include "photo_browser/base/shortcut_table.h"
#include "photo_browser/editor/document_window.h"
#include "photo_browser/widgets/editor_rebar.h"

class CGallery;

class CEditorWnd : public DocumentWindow {
public:
    CEditorWnd();
    ~CEditorWnd() override;

    // ---- for commands

    CEditorReBar& GetBar() { return rebar; }
    void ShowTextLook();                // shows the look of the current or next text in the bar
    void ApplyShape(bool keepsNumbers); // passes the selection's proportions or size from the bar to the view
    void ToggleFullScreen();
    void ReturnToBrowser();

    // ---- for the view

    bool IsFullScreen() const override;
    void SetZoomValue(float factor) override;
    bool SelectTool(int number) override;
    void OnPageValue(int item) override;

    // ---- for its gallery

    bool SetImageMode(int mode) override { return SelectTool(mode); }
    bool IsEditingText() const override;
    void SetFullScreenMode(bool on) override;

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;
    Answer OnCommand(UINT id, int code, HWND control) override;

private:
    int placeTools(int width) override;
    void finishTyping() override;
    void onViewChanged() override;

    // ---- the window ----
    Answer OnCreate();
    void OnMButtonDown();
    void OnInitMenuPopup(HMENU menu);
    CGallery* gallery() const;

    // ---- keys ----
    void OnKeyDown(int key, LPARAM details);
    void OnKeyUp(int key, LPARAM details);
    void OnChar(char32_t character);
    bool offer(UINT message, int key, LPARAM details); // passes a key to the view; true if the view has used it
    void holdTool(int number);

    // ---- controls of the bar ----
    void FocusPicture() { SetFocus(*this); } // moves the focus back from the bar
    void OnZoomChoice();
    void OnShapeChoice();
    void OnSideChange(UINT id);
    void OnRedEyeStrength();
    void OnTextFont();
    void OnTextSize();
    void OnTextSizeChosen();
    void OnTextSizeTyped() { isSizeWanted = true; }
    void OnLineSpacing();

    const CShortcutTable shortcuts;
    CEditorReBar rebar;

    int tool = ZoomTool;       // the user's choice; some documents don't have this tool
    int toolBefore = NoTool;   // the one that is restored when the space bar is released
    std::string pageHint;      // what pages have last shown in the status bar: a size, or what the tool needs
    bool isSizeWanted = false; // the user has typed or chosen a text size that isn't applied yet
};
