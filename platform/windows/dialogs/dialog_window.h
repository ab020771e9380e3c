// The window of a dialog: its caption and frame, its procedure, and its end.
#pragma once

#include "platform/windows/controls/control.h"
#include "platform/windows/dialogs/dialog.h"

class Dialog : public Control {
public:
    struct Start { // passed as createParam
        const DialogTemplate& description;
        HMODULE module;
        DLGPROC procedure;
        LPARAM parameter;
    };

    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override;

    bool ended = false;
    intptr_t result = 0;
    int defaultId = 0;

    bool showPage(int index);

private:
    // ---- dialog_window.cpp ----
    void created(const CREATESTRUCT& create) override;
    void addControls();
    void addPictures(HMODULE module);
    void placeControls();
    void freePictures();
    bool ask(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& answer);
    LRESULT ownMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void cancel() const;
    void paint(HDC dc, const RECT& area) override;

    // ---- dialog_frame.cpp ----
    bool frameMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& answer);
    bool hasCaption() const { return !hasStyle(WS_CHILD); }
    bool hasClose() const { return hasCaption() && hasStyle(WS_SYSMENU); }
    RECT captionRect() const; // in window coordinates
    int hitTest(POINT screen) const;
    void trackClose();
    void paintFrame() const;
    void setCloseState(bool nowHot, bool nowDown);

    DialogTemplate description;
    HMODULE module = nullptr;
    DLGPROC procedure = nullptr;
    std::vector<std::pair<HWND, const DialogElement*>> placed;
    std::vector<HICON> icons;
    std::vector<HBITMAP> bitmaps;
    bool active = true, closeHot = false, closeDown = false;
};

SIZE dialogFrameSize(bool child); // size of caption and border together
SIZE dialogSize(const DialogTemplate& description);
RECT placeOfDialog(HWND owner, SIZE size); // centred over its owner, in screen coordinates
void registerDialog();
void registerMessageContent();
