// An animation, a sound or a film that is being played. Lengths and positions are frames or seconds.
#pragma once

#include <string>

#include "platform/base/types.h"

// Only after Stopped, the next file isn't played automatically.
enum class PlayState { Stopped, Paused, Playing, Finished };

class Playback {
public:
    virtual ~Playback() = default;
    virtual double GetLength() = 0; // also the last position
    virtual double GetPosition() = 0;
    virtual std::string GetPositionText() = 0; // for example "3/12" or "01:25"
    virtual void Run() = 0;                    // plays from the current position
    virtual void Hold() = 0;
    virtual void Seek(double position) = 0; // limits the position to the length
    virtual bool IsAtEnd() = 0;             // returns whether it was played completely, including all loops
    virtual void Rewind() = 0;              // to the beginning, also restores the number of loops

    virtual UINT GetTickTime() const = 0; // milliseconds between calls of Tick() while playing
    virtual bool Tick(uint32_t now) = 0;  // returns whether the picture must be redrawn
};
