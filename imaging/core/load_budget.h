// What all loads that run at the same time may take for their pictures. Each of many threads may meet a large one.
#pragma once

#include <cstddef>

// One load with all that it does inside. Loads within loads belong to the outer one.
class LoadShare {
public:
    LoadShare();
    ~LoadShare();
    LoadShare(const LoadShare&) = delete;

    // Before this thread makes room for a picture. The first one of a load waits until there is some. Throws
    // KxlError::outOfMemory for a load whose many pages or frames take more than any picture.
    static void take(size_t bytes);
};
