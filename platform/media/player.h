// Playing sound and film files. A player is a component, so that holders of mixed contents can release it like the
// others. Opening may happen on any thread; once a player has a window, it belongs to the main thread.
#pragma once

#include <string>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// Whether sound and film can be played at all here. The first call looks, later ones remember.
bool mediaAvailable();

class IMediaPlayer : public IUnknown {
public:
    static constexpr IID iid = {0x5B0E7D41, 0x92C3, 0x4D6A, {0xA1, 0x57, 0x3C, 0x88, 0x0F, 0x64, 0xE2, 0x19}};

    virtual bool run() = 0;
    virtual bool pause() = 0; // film: shows the picture at the position, also before the first run()
    virtual bool stop() = 0;  // lets the devices go; run() and pause() start again at the same position
    virtual bool seek(double seconds) = 0;
    virtual double duration() = 0; // in seconds; 0 = unknown
    virtual double position() = 0; // equals duration() at the end

    virtual SIZE pictureSize() = 0; // 0 x 0 for a sound
    // Film is drawn into the window's client area, scaled to the rectangle; null shows nothing.
    virtual void setTarget(HWND window, const RECT& place) = 0;
    virtual void setVisible(bool visible) = 0; // at first it is
    // Draws the current picture again: for the window's WM_PAINT.
    virtual void paint() = 0;

    // Posted when the end is reached (wParam 1) or playing broke off (wParam 0); null = nobody.
    virtual void notify(HWND window, UINT message) = 0;
};

// Opens the file and waits until it is known whether it can be played; false leaves *out empty. The position is 0 and
// nothing plays yet.
bool openMedia(const std::string& path, IMediaPlayer** out);

#pragma GCC visibility pop
