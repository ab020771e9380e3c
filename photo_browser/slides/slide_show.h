// A running slide show: controls the viewer, and shows captions and a strip of thumbnails on top of it.
#pragma once

#include "interface/audio_player.h"
#include "photo_browser/slides/slide_caption.h"
#include "photo_browser/slides/slide_strip.h"
#include "photo_browser/slides/slide_walk.h"
#include "photo_browser/viewer/idle_pointer.h"
#include "photo_browser/viewer/viewer_wnd.h"

enum class SlideCommand { First, Last, Next, Previous, Pause, Delete, Header, Footer, Sound, Strip, End };

class SlideShow : ViewerShow {
public:
    SlideShow(CViewerWnd& viewer, SlideList& slides, const SlideShowParams& params);
    ~SlideShow();

    std::string Run(); // returns when the slide show has ended, with the path of the last file shown
    void Navigate(SlideCommand command);
    void GoToSlide(int index);

private:
    struct Question { // exists while a menu or dialog for the current slide is open
        explicit Question(SlideShow& show)
            : show(show) {
            ++show.questions;
        }
        ~Question() {
            --show.questions;
            show.countedSince = 0;
        }
        SlideShow& show;
    };

    Answer OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnItemReady(int kind) override;
    void OnItemClosed() override { note.Stop(); }
    void OnBarHeight(int height) override;
    int GetStripHeight() const override;
    void OnFrameShown() override;

    bool step(SlideCommand command);
    void showSlide();
    void end() { isOver = true; }
    void deleteSlide();
    void updateCaptions();
    void layOut();
    void toggleStrip();
    void toggleSound();
    void onTick();

    Answer onKey(int key);
    Answer onContextMenu(POINT screen);
    void onFocusLost(HWND other);
    void raiseActiveWindow();

    CViewerWnd& viewer;
    const SlideShowParams params;
    SlideWalk walk;
    std::string shownLast;
    bool isOver = false;
    bool isLowered = false; // onFocusLost() has moved this program's windows to the bottom

    CSlideCaption header{CSlideCaption::Edge::Upper}, footer{CSlideCaption::Edge::Lower};
    CSlideStrip strip;
    IdlePointer pointer;
    CAudioPlayer note;
    bool hasSound;
    int barHeight = 0; // height of the viewer's bar at the lower edge

    // State of the current slide. Its time begins with the first tick after it was loaded or, if it never is, after it
    // was requested.
    int shownKind = 0; // KpxImageType
    bool isReady = false;
    uint32_t countedSince = 0;
    uint32_t advancedAt = 0; // when the show has gone on to this slide by itself; 0: the user has
    bool isPaused = false;
    int questions = 0; // number of open menus and dialogs; while there are any, the slide doesn't change
};
