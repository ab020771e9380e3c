// A whole picture or drawing that a command needs. What takes longer than a moment is read below a small window that
// tells it, and the user may give up.
#pragma once

#include <string>

#include "browser_core/events.h"

std::string ReadingText(const std::string& path); // what the window says

class ReadPicture {
public:
    ReadPicture(HWND owner, const std::string& path, UINT titleId); // returns when it is there or given up
    ~ReadPicture();
    ReadPicture(const ReadPicture&) = delete;

    const KpxLoadedImage& Get() const { return loaded; } // may hold nothing: then it can't be read
    bool IsGivenUp() const { return isGivenUp; }         // the user knows why there is none

private:
    static int32_t Take(void* reading, KpxContext, int32_t code, uintptr_t, uintptr_t second);

    KpxLoadedImage loaded;
    bool isDone = false, isGivenUp = false;
};
