// The drawing library. Opened by name, so that the imaging library and the browser core work without it. KPX5 links it
// for its pages.
#pragma once

#include "common/drawing/library.h"
#include "platform/base/result.h"

#pragma GCC visibility push(default)

class DrawingLibrary {
public:
    // Starts it. Counted; the thread that does so first becomes its main thread. An error: it is there and doesn't
    // start. Each call wants its close(), also after an error.
    static Result<void> open();
    static void close();

    // Its objects belong to its main thread: for the time of a Call the calling thread passes for that one. Others wait
    // for their turn, and serve component calls meanwhile, since a drawing may need one to finish.
    class Call {
    public:
        Call();
        ~Call();
        Call(const Call&) = delete;
        explicit operator bool() const { return services; } // false: there is no drawing library
        IVnxLibraryServices* operator->() const { return services; }

    private:
        IVnxLibraryServices* services = nullptr;
        int cookie = 0;
    };
};

#pragma GCC visibility pop
