// Something that runs: frames of an animation, sound or film. Lengths and positions are frames, or seconds.
#pragma once

#include <string>

#include "platform/base/types.h"

enum class PlayState { Stopped, Paused, Playing, Finished }; // the next file plays as well unless this one was stopped

class Playback {
public:
    virtual ~Playback() = default;
    virtual double GetLength() = 0; // the last position
    virtual double GetPosition() = 0;
    virtual std::string GetPositionText() = 0; // "3/12" or "01:25"
    virtual void Run() = 0;                    // from the position
    virtual void Hold() = 0;
    virtual void Seek(double position) = 0; // within the length
    virtual bool IsAtEnd() = 0;             // it has played all that it was to play
    virtual void Rewind() = 0;              // to the start, to be played as often as at first

    virtual UINT GetTickTime() const = 0; // milliseconds between calls of Tick() while it runs
    virtual bool Tick(uint32_t now) = 0;  // true: another frame is to be drawn
};
