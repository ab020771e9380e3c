// Shows a note as a wave, and the place that is heard now.
#pragma once

#include "platform/classes/basic_controls.h"

class CSoundClip;

class CWaveformView : public CStatic {
public:
    // Draws it once; the clip isn't kept. Null: none. The text stands over the wave.
    void Show(const CSoundClip* clip, const std::string& text = {});
    // From 0, where none is shown, to 100. Between them it only goes on.
    void SetMarker(double percent);

private:
    const MessageMap& GetMessageMap() const override;
    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    RECT column(double place) const;

    CBitmap picture;
    double marker = 0; // as a part of the width
};
