// The viewer: shows one file, fitted into the window. It is a pane of the main window, a preview in other windows and,
// with a ViewerShow, the window of a slide show.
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
    bool Attach(KpxContext core, CAppContext& appContext); // to be called after the window was created

    // ---- files
    void ShowFile(const std::string& path) override;
    void ShowPath(const std::string& path); // ignores ""
    void Prefetch(const std::string& path) override;
    void ForgetFile(const std::string& path) override;
    void PauseLoading(bool pause) override;
    bool IsLoading() const { return slots.AreBusy(); } // also true while the next file is being loaded in advance
    void CloseItem();
    void ReleaseSlots() { slots.ReleaseAll(); } // to be called after CloseItem()

    // ---- picture or details
    void TogglePage() override { isImagePage ? ShowInfoPage() : ShowImagePage(); }
    void ShowImagePage();
    void ShowInfoPage();
    bool IsImagePage() const { return isImagePage; }

    // ---- playing
    void Play() override;
    void Pause() override;
    void Stop();
    void TogglePlay();
    bool IsPlaying() const override { return playState == PlayState::Playing; }
    void SeekTo(double position);
    Playback* GetPlayback() const { return item ? item->GetPlayback() : nullptr; }

    // ---- pages of drawings; -1 if no file is shown yet
    int GetPageCount() const;
    int GetCurrentPage() const;
    void SetCurrentPage(int page);

    // ---- for its owners
    HWND PaneWindow() const override { return *this; }
    void SaveState(const std::string& section) override;
    void LoadState(const std::string& section) override;
    void SetTemplatePreviewMode(bool on) { isTemplate = on; }
    void EnableTitleUpdates(bool on) { updatesTitle = on; }
    void SetMiddleButtonTarget(HWND target) { middleButtonTarget = target; }
    void SetShow(ViewerShow* newShow) { show = newShow; } // null when the slide show has ended
    bool IsInShow() const { return show; }

    // ---- for its bars
    const CViewerLoadSlot* GetShown() const; // null if there is no file or it is still being loaded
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

    CViewerBar* findBar() const; // the first one that applies to the current file
    void ShowBar();
    void HideBars();
    void UpdateTitle(bool withoutFile);
    COLORREF groundColor(int kind) const;
    SIZE usefulSize() const;

    CAppContext* context = nullptr;
    ViewerSlots slots;
    CViewerLoadSlot* current = nullptr; // also set while the file is being loaded
    std::unique_ptr<ShownItem> item;    // uses data of `current`
    std::string nextPath;               // to be loaded in advance after the current file
    bool isHurried = false;             // the user steps to the next file before the current one is loaded
    bool isUnshowable = false;          // the requested file can't be shown
    std::string failure;                // the reason; "" if unknown

    bool isImagePage = true;
    int pauses = 0;
    std::optional<std::string> pendingPath; // file to be shown when loading isn't paused any more; "" for none
    PlayState playState = PlayState::Stopped;
    PlayState savedPlayState = PlayState::Playing; // state for the next file that can be played

    bool isTemplate = false, updatesTitle = true;
    HWND middleButtonTarget = nullptr;
    ViewerShow* show = nullptr;
    std::unique_ptr<Parts> parts; // the child windows
};
