#include "platform/classes/failures.h"

#include <new>
#include <string>

#include "platform/base/debug.h"
#include "platform/classes/win_app.h"
#include "platform/windows/dialog.h"

namespace {
std::string textOfFailure() {
    try {
        throw;
    } catch (const std::bad_alloc&) {
        return "There is not enough memory for this.";
    } catch (const std::exception& problem) {
        return problem.what();
    } catch (...) {
        return "Something unexpected went wrong.";
    }
}
} // namespace

void tellFailure() {
    static bool telling = false;
    std::string text = textOfFailure();
    OutputDebugString("A handler failed: " + text);
    if (telling) return; // windows behind the box may fail again and again
    telling = true;
    try {
        if (CWinApp* app = GetApp())
            app->OnFailure(text);
        else
            MessageBox(GetActiveWindow(), text, {}, MB_ICONWARNING);
    } catch (...) {
        OutputDebugString("The failure could not be told");
    }
    telling = false;
}

LRESULT answerFailure(const MSG& all) {
    switch (all.message) {
    case WM_CREATE: return -1; // no window then
    case WM_PAINT: ValidateRect(all.hwnd); return 0;
    case WM_INITDIALOG: EndDialog(all.hwnd, -1); return 0;
    }
    return 0;
}
