/*
 * Runs one step per file on a queue with a few workers while a progress window is shown. The first
 * wait also ends at a failure, and the queue is then paused until the user has chosen to go on or
 * to give up. finish counts the results and collects the failures; tellFailures reports at the end
 * what the question hasn't shown yet. Without files, no window is created.
 */
#include "imaging_dialogs/details/assign_run.h"

#include <algorithm>

#include "KXL5Res_assign_texts_ids.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "imaging_dialogs/details/failure_text.h"
#include "interface/progress_wnd.h"
#include "platform/base/work_queue.h"
#include "platform/shell/failure_reason.h"
#include "platform/windows/format_text.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr size_t mostWorkers = 4; // few, since the disk is the bottleneck

struct Failure {
    std::string file;
    Error error;
};

class FileRun {
public:
    FileRun(HWND owner, size_t count)
        : caption(GetWindowText(owner))
        , count(count)
        , progress({.windowClass = "WND_KXLDLGSPROGRESS",
                    .cancelId = 25038,
                    .barId = 25039,
                    .cancelText = ownText(ids::StopAssigning)}) {
        progress.Create(owner, caption, int(count));
        showCount();
    }

    RunEnd run(const std::vector<std::string>& files,
               const std::function<Result<void>(const std::string& file)>& step) {
        WorkQueue queue("texts of pictures", mostWorkers);
        for (const std::string& file : files)
            queue.add(
                jobOf([file, &step](std::stop_token) { return step(file); }, // `step` exists longer than the queue
                      [this, file](Result<void> result) { finish(file, result); }));
        progress.WaitFor([this] { return progress.IsCancelled() || done == count || !failed.empty(); });
        // A failure of the very last file leaves nothing to decide: with 12 files and done = 12,
        // no question appears and tellFailures reports it.
        if (!progress.IsCancelled() && done < count) {
            queue.pause(true); // no further files may be changed while the user decides
            if (!wantsMore()) return RunEnd::GivenUp;
            queue.pause(false);
            progress.WaitFor([this] { return progress.IsCancelled() || done == count; });
        }
        // Cancelling after the last file has finished still counts as Done.
        const bool cancelled = progress.IsCancelled() && done < count;
        queue.stop();
        tellFailures();
        return cancelled ? RunEnd::Cancelled : RunEnd::Done;
    }

private:
    void finish(const std::string& file, const Result<void>& result) {
        ++done;
        if (!result) failed.push_back({file, result.error()});
        progress.SetPosition(int(done));
        showCount();
    }

    void showCount() {
        // Shows the number of the file in progress: with 12 files, done = 0 gives 1, and done = 12
        // stays at 12 instead of becoming 13.
        progress.SetStatusText(formatText(ownText(ids::AssigningTexts), {std::min(done + 1, count), count}));
    }

    bool wantsMore() {
        // Taken before the question opens, because files that were already being written may still
        // fail while it is shown.
        told = failed.size();
        const ModalScope modal(progress);
        return ShowMessage(progress, NotSavedText(failed[0].file, failed[0].error), caption, MessageSign::Warning,
                           {{IDOK, ownText(ids::GoOnAssigning)}, {IDCANCEL, ownText(ids::GiveUpAssigning)}}, IDOK,
                           IDCANCEL) == IDOK;
    }

    void tellFailures() {
        // Returns if nothing failed, or if the only failure was the one in the question. With told
        // = 0, a single failure is reported here. With told = 1 and two failures, both are listed.
        // With told = 2 the list is needed as well, since the question names just the first.
        if (failed.size() <= std::min<size_t>(told, 1)) return;
        std::string text = NotSavedText(failed[0].file, failed[0].error);
        if (failed.size() > 1) {
            std::vector<std::string> lines;
            for (const Failure& each : failed)
                lines.push_back(NameAndReason(each.file, each.error));
            text = FailureList(ownText(ids::PicturesNotSaved), lines);
        }
        const ModalScope modal(progress);
        MessageBox(progress, text, caption, MB_ICONWARNING);
    }

    const std::string caption;
    const size_t count;
    CProgressWnd progress;
    size_t done = 0, told = 0;
    std::vector<Failure> failed;
};
} // namespace

RunEnd RunOnFiles(HWND owner, const std::vector<std::string>& files,
                  const std::function<Result<void>(const std::string& file)>& step) {
    return files.empty() ? RunEnd::Done : FileRun(owner, files.size()).run(files, step);
}
