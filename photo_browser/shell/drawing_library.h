// Keeps the drawing library started as long as the program runs, where it is installed.
#pragma once

#include "platform/base/result.h"
#include "platform/objects/unknown.h"

class DrawingLibrary {
public:
    // Fails when the library is there and doesn't start. Without it there are no drawings, and all else works.
    Result<void> Start();
    void Stop();

private:
    Holder<IUnknown> lifetime, services;
};
