/*
 * Turns an exception that is being handled into one text for the debug output and the user, and
 * gives the sender of the failed message a result that stops the window or dialog from going on
 * half made.
 */
#include "platform/classes/failures.h"

#include <new>
#include <string>
#include <utility>

#include "Platform_class_texts_ids.h"
#include "platform/base/debug.h"
#include "platform/classes/win_app.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace {
std::string textOfFailure() {
    try {
        // Throws the current exception again to sort it by type. Outside a catch block this would
        // end the program.
        throw;
    } catch (const std::bad_alloc&) {
        return LoadString(platformResources(), Platform_ids::NotEnoughMemory);
    } catch (const std::exception& problem) {
        return problem.what();
    } catch (...) {
        return LoadString(platformResources(), Platform_ids::UnknownFailure);
    }
}
} // namespace

void tellFailure() {
    static bool telling = false;
    // Only one message at a time, since windows behind the box may fail again and again.
    bool first = !std::exchange(telling, true);
    try {
        std::string text = textOfFailure();
        OutputDebugString("A handler failed: " + text);
        // A failure that comes while another is being told goes only to the debug output.
        if (first && GetApp())
            GetApp()->OnFailure(text);
        else if (first)
            MessageBox(GetActiveWindow(), text, {}, MB_ICONWARNING);
    } catch (...) {
        OutputDebugString("A failure could not be told");
    }
    if (first) telling = false;
}

LRESULT answerFailure(const MSG& all) {
    switch (all.message) {
    case WM_CREATE: return -1; // the window isn't created
    // Without this the area would stay invalid and the failing handler would be called again at
    // once.
    case WM_PAINT: ValidateRect(all.hwnd); return 0;
    case WM_INITDIALOG: EndDialog(all.hwnd, -1); return 0;
    }
    return 0;
}
