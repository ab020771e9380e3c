// The drawing library. Opened by name, so that the imaging library and the browser core work without it. KPX5 links it
// for its pages.
#pragma once

#include "common/drawing/library.h"
#include "platform/base/result.h"

#pragma GCC visibility push(default)

class DrawingLibrary {
public:
    // Starts the library. Calls are counted; the thread of the first one becomes the library's main thread. An error
    // means that the library exists but can't be started. Each call needs a close(), even after an error.
    static Result<void> open();
    static void close();

    // The library's objects may be used on its main thread only. While a Call exists, the calling thread counts as the
    // main thread. Other threads wait for their turn and handle component calls meanwhile, since a drawing may need one
    // to finish.
    class Call {
    public:
        Call();
        ~Call();
        Call(const Call&) = delete;
        explicit operator bool() const { return services; } // false: the library isn't installed
        IVnxLibraryServices* operator->() const { return services; }

    private:
        IVnxLibraryServices* services = nullptr;
        int cookie = 0;
    };
};

#pragma GCC visibility pop
