// The drawing library, which is opened by name when it is there.
#pragma once

#include <mutex>

#include "common/drawing_interfaces.h"

class DrawingLibrary {
public:
    static DrawingLibrary& shared();
    int open(); // the uses from now on
    void close();

    // Its objects belong to its main thread: for the time of this one the calling thread passes for it. Calls wait for
    // each other.
    class Call {
    public:
        Call();
        ~Call();
        Call(const Call&) = delete;
        explicit operator bool() const { return library.module; }

    private:
        DrawingLibrary& library;
        std::lock_guard<std::recursive_mutex> guard;
        int cookie = 0;
    };

private:
    std::recursive_mutex lock;
    HMODULE module = nullptr;
    Holder<IUnknown> lifetime;
    int uses = 0;
};
