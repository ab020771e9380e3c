// Buttons and a slider for playing animations, sounds and films.
#pragma once

#include "interface/image_button.h"
#include "photo_browser/viewer/viewer_bar.h"

class CViewerPlayBar : public CViewerBar {
public:
    using CViewerBar::CViewerBar;
    bool Applies() const override;
    int GetHeight() const override;

    void ShowPlaying(bool playing);                    // changes the picture of the play button
    void ShowPosition(double position, double length); // ignored while the user drags the slider

protected:
    const MessageMap& GetMessageMap() const override;

private:
    int OnCreate();
    void OnSize();
    void OnPaint();
    void OnTogglePlay();
    void OnStop();
    void OnHScroll(int code);
    void OnSkinChanged();

    CImageButton playButton, stopButton;
    CSliderCtrl slider;
    bool isPlaying = false, isDragged = false;
    int shownLast = -1; // end of the slider's range
};
