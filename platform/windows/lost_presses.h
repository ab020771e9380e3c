// A press during work gets lost, since its window is disabled. The keys behind it were meant for what it should have
// marked or opened, and would change other pictures instead. So they are ignored until a plain click, a dialog or a
// pause. Arrow keys are tapped on and on, and show what they mark: only the lost press itself holds them back.
#pragma once

#include <optional>

#include "platform/base/types.h"

enum class Press {
    PlainClick,
    MarkingClick, // with Shift or Ctrl: adds to what was marked before
    Key,
    Arrow, // also Home, End, Page Up and Page Down
    Other, // keys that change nothing by themselves, repeats of a held key, and releases
};

class LostPresses {
public:
    // Times are those of the input events, in milliseconds.
    void add(uint32_t time);
    // Whether the press for this window (null: none has the keys) is ignored. Notes it if it gets lost itself.
    bool ignores(HWND target, Press press, uint32_t time);
    void forget() { ignoredUntil.reset(); }

private:
    void ignoreUntil(uint32_t time);

    std::optional<uint32_t> ignoredUntil;
    uint32_t arrowsIgnoredUntil = 0; // counts only while `ignoredUntil` is set
};
