// What a frame of an animation says about itself.
#pragma once

struct AnimFrameExtra {
    int screenWidth = 0, screenHeight = 0; // of the whole animation
};
