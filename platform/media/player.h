// Plays sound and film files. A player is a component, so that owners of various objects can release it like the
// others. It may be opened on any thread; once it has a window, it belongs to the main thread.
#pragma once

#include <string>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// Whether sounds and films can be played. The result is cached.
bool mediaAvailable();

class IMediaPlayer : public IUnknown {
public:
    static constexpr IID iid = {0x5B0E7D41, 0x92C3, 0x4D6A, {0xA1, 0x57, 0x3C, 0x88, 0x0F, 0x64, 0xE2, 0x19}};

    virtual bool run() = 0;
    virtual bool pause() = 0; // for films, displays the picture at the current position, even before the first run()
    virtual bool stop() = 0;  // closes the devices; run() and pause() continue at the same position
    virtual bool seek(double seconds) = 0;
    virtual double duration() = 0; // in seconds; 0 = unknown
    virtual double position() = 0; // at the end it is equal to duration()

    virtual SIZE pictureSize() = 0; // 0 x 0 for sounds
    // Films are drawn into the client area of the window, scaled to the rectangle. Null displays nothing.
    virtual void setTarget(HWND window, const RECT& place) = 0;
    virtual void setVisible(bool visible) = 0; // initially true
    // Draws the current picture again. To be called for WM_PAINT.
    virtual void paint() = 0;

    // The message is posted at the end of the file (wParam 1) or after an error (wParam 0). Null: no notification.
    virtual void notify(HWND window, UINT message) = 0;
};

// Opens the file and waits until it is known whether it can be played. If not, it returns false and leaves *out empty.
// The position is 0, and playing hasn't started.
bool openMedia(const std::string& path, IMediaPlayer** out);

#pragma GCC visibility pop
