/*
 * Runs the caller's step on one file after another and gathers a line of text for each failure.
 * The progress window is asked between files, so cancelling takes effect before the next step and
 * doesn't interrupt a running one. The refusal reason is state outside this code, so it is cleared
 * before each step and taken right after a failed one.
 */
#include "photo_browser/files/picture_work.h"

#include "KPX5Res_files_ids.h"
#include "imaging/core/refusals.h"
#include "imaging/metadata/larger_files.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/failure_reason.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr uint64_t patience = 500; // milliseconds until the window appears

// Returns the file's name, with the reason of the failure if it is known.
std::string describe(const std::string& file) {
    if (const auto refusal = KxlTakeRefusal()) return NameAndReason(file, *refusal);
    const std::string name = displayText(path::fileName(file));
    return KblHoldsMoreThanImages(file.c_str()) ? name + ": " + GetAppText(ids::MoreThanCanBeKept) : name;
}

void tellFailures(HWND owner, UINT titleId, const std::vector<std::string>& failed) {
    if (failed.empty()) return;
    AppMessageBox(owner, FailureList(GetAppText(ids::NotChanged), failed), MB_OK | MB_ICONWARNING, GetAppText(titleId));
}
} // namespace

bool WorkOnPictures(HWND owner, UINT titleId, const std::vector<std::string>& files,
                    const std::function<bool(const std::string& file)>& step) {
    std::vector<std::string> failed;
    bool goesOn = true;
    {
        const CWaitCursor busy;
        CPublishProgressWnd progress;
        const uint64_t start = GetTickCount64();
        const int count = int(files.size());
        for (int i = 0; i < count && goesOn; ++i) {
            // A single file never gets the window. With steps of 200 ms, it appears before the
            // fourth file, when 600 ms have passed.
            if (!IsWindow(progress) && i > 0 && GetTickCount64() - start > patience)
                progress.Create(owner, GetAppText(titleId), count);
            if (IsWindow(progress)) {
                progress.SetStatus(i + 1, count, ids::WorkOnPictures);
                progress.SetPosition(i);
                goesOn = progress.Continue();
            }
            KxlTakeRefusal(); // discards the reason of an earlier failure
            if (goesOn && !step(files[size_t(i)])) failed.push_back(describe(files[size_t(i)]));
        }
    }
    // The block above has ended, so the progress window and wait cursor are gone before this
    // message waits for an answer. Failures from before a cancellation are still listed.
    tellFailures(owner, titleId, failed);
    return goesOn;
}
