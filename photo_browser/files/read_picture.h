// Reads a whole picture or drawing for a command. If it takes longer, shows a small window with a button to cancel.
#pragma once

#include <string>

#include "browser_core/events.h"

std::string ReadingText(const std::string& path); // the text for that window

class ReadPicture {
public:
    // Returns when the picture was read or the user has cancelled.
    ReadPicture(HWND owner, const std::string& path, UINT titleId);
    ~ReadPicture();
    ReadPicture(const ReadPicture&) = delete;

    const KpxLoadedImage& Get() const { return loaded; } // empty if the picture couldn't be read
    bool IsGivenUp() const { return isGivenUp; }         // the user has cancelled, so no error message is needed

private:
    static int32_t Take(void* reading, KpxContext, int32_t code, uintptr_t, uintptr_t second);

    KpxLoadedImage loaded;
    bool isDone = false, isGivenUp = false;
};
