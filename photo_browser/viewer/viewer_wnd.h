// The viewer: one file at a time, fitted into the window. It is a pane of the main window, a preview in other windows,
// and with a ViewerShow the window of a slide show.
#pragma once

#include "photo_browser/base/app_context.h"
#include "photo_browser/viewer/shown_item.h"
#include "photo_browser/viewer/viewer_bar.h"
#include "photo_browser/viewer/viewer_show.h"
#include "photo_browser/viewer/viewer_slots.h"

class CViewerPropertyList;

class CViewerWnd : public CWnd, public ViewerPane {
public:
    CViewerWnd();
    ~CViewerWnd() override;
    bool Attach(KpxContext core, CAppContext& appContext); // after it has its window

    // ---- files; "" shows nothing
    void ShowFile(const std::string& path) override;
    void ShowPath(const std::string& path); // does nothing for ""
    void Prefetch(const std::string& path) override;
    void ForgetFile(const std::string& path) override;
    void PauseLoading(bool pause) override;
    bool IsLoading() const { return slots.AreBusy(); } // also what will be held ready
    void CloseItem();
    void ReleaseSlots() { slots.ReleaseAll(); } // after CloseItem()

    // ---- picture or details
    void TogglePage() override { isImagePage ? ShowInfoPage() : ShowImagePage(); }
    void ShowImagePage();
    void ShowInfoPage();
    bool IsImagePage() const { return isImagePage; }

    // ---- what runs
    void Play() override;
    void Pause() override;
    void Stop();
    void TogglePlay();
    bool IsPlaying() const override { return playState == PlayState::Playing; }
    void SeekTo(double position);
    Playback* GetPlayback() const { return item ? item->GetPlayback() : nullptr; }

    // ---- pages of drawings; -1: nothing is shown yet
    int GetPageCount() const;
    int GetCurrentPage() const;
    void SetCurrentPage(int page);

    // ---- for its hosts
    HWND PaneWindow() const override { return *this; }
    void SaveState(const std::string& section) override;
    void LoadState(const std::string& section) override;
    void SetTemplatePreviewMode(bool on) { isTemplate = on; }
    void EnableTitleUpdates(bool on) { updatesTitle = on; }
    void SetMiddleButtonTarget(HWND target) { middleButtonTarget = target; }
    void SetShow(ViewerShow* newShow) { show = newShow; } // null: the show is over
    bool IsInShow() const { return show; }

    // ---- for its bars
    const CViewerLoadSlot* GetShown() const; // null: nothing is shown, or it is still loading
    void Layout(bool repaint);
    RECT GetDisplayRect() const;

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Parts;

    int OnCreate();
    void OnDestroy();
    void OnSize();
    void OnPaint();
    void OnTimer(uintptr_t id);
    void OnLButtonDown();
    void OnLButtonDblClk(UINT keys, POINT point);
    LRESULT OnMiddleButton(UINT message, UINT keys, POINT point);
    void OnMButtonDown(UINT keys, POINT point) { OnMiddleButton(WM_MBUTTONDOWN, keys, point); }
    void OnMButtonUp(UINT keys, POINT point) { OnMiddleButton(WM_MBUTTONUP, keys, point); }
    void OnSkinChanged();

    void OnItemReady(CViewerLoadSlot& slot);
    void closeItem();
    void loadWhatIsMissing();
    void FinishShow();
    void showNow(CViewerLoadSlot& slot);

    void CheckEnd();
    void setPlayState(PlayState state);
    void UpdatePlayBar();
    void redrawItem();

    CViewerBar* findBar() const; // the one that applies
    void ShowBar();
    void HideBars();
    void UpdateTitle(bool withoutFile);
    COLORREF groundColor(int kind) const;
    SIZE usefulSize() const;

    CAppContext* context = nullptr;
    ViewerSlots slots;
    CViewerLoadSlot* current = nullptr; // also while it is loading
    std::unique_ptr<ShownItem> item;    // borrows from the current slot
    std::string nextPath;               // to be held ready once the current file is there
    bool isHurried = false;             // files are asked for faster than they come
    bool isUnshowable = false;          // the file that was asked for
    std::string failure;                // why, when that is known

    bool isImagePage = true;
    int pauses = 0;
    std::optional<std::string> pendingPath; // to be shown after the last pause; "": nothing
    PlayState playState = PlayState::Stopped;
    PlayState savedPlayState = PlayState::Playing; // goes from one playable file to the next

    bool isTemplate = false, updatesTitle = true;
    HWND middleButtonTarget = nullptr;
    ViewerShow* show = nullptr;
    std::unique_ptr<Parts> parts; // the windows inside
};
