// Shows the waveform of a note and the current position.
#pragma once

#include "platform/classes/basic_controls.h"

class CSoundClip;

class CWaveformView : public CStatic {
public:
    // Draws the clip into a bitmap; the clip isn't used afterwards. Null: shows no waveform. The text is drawn on top
    // of it.
    void Show(const CSoundClip* clip, const std::string& text = {});
    // 0 to 100; 0 hides the marker. Otherwise it only moves forward.
    void SetMarker(double percent);

private:
    const MessageMap& GetMessageMap() const override;
    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    RECT column(double place) const;

    CBitmap picture;
    double marker = 0; // as a fraction of the width
};
