#include "imaging_dialogs/details/assign_run.h"

#include <algorithm>

#include "KXL5Res_assign_texts_ids.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "imaging_dialogs/details/failure_text.h"
#include "interface/progress_wnd.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/work_queue.h"
#include "platform/windows/format_text.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr size_t mostWorkers = 4; // the disk is what they wait for
constexpr size_t mostNames = 10;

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
                jobOf([file, &step](std::stop_token) { return step(file); }, // the queue ends before the step does
                      [this, file](Result<void> result) { finish(file, result); }));
        progress.WaitFor([this] { return progress.IsCancelled() || done == count || !failed.empty(); });
        if (!progress.IsCancelled() && done < count) {
            if (!wantsMore()) return RunEnd::GivenUp;
            progress.WaitFor([this] { return progress.IsCancelled() || done == count; });
        }
        const bool cancelled = progress.IsCancelled() && done < count;
        queue.stop();
        tellFailures();
        return cancelled ? RunEnd::Cancelled : RunEnd::Done;
    }

private:
    void finish(const std::string& file, const Result<void>& result) {
        ++done;
        if (!result && failed.empty()) firstFailure = NotSavedText(file, result.error());
        if (!result) failed.push_back(file);
        progress.SetPosition(int(done));
        showCount();
    }

    void showCount() {
        progress.SetStatusText(formatText(ownText(ids::AssigningTexts), {std::min(done + 1, count), count}));
    }

    bool wantsMore() {
        told = failed.size();
        const ModalScope modal(progress);
        return ShowMessage(progress, firstFailure, caption, MessageSign::Warning,
                           {{IDOK, ownText(ids::GoOnAssigning)}, {IDCANCEL, ownText(ids::GiveUpAssigning)}}, IDOK,
                           IDCANCEL) == IDOK;
    }

    void tellFailures() {
        if (failed.size() <= std::min<size_t>(told, 1)) return;
        std::string text = firstFailure;
        if (failed.size() > 1) {
            text = ownText(ids::PicturesNotSaved);
            for (size_t i = 0; i < std::min(failed.size(), mostNames); ++i)
                text += "\n" + displayText(path::fileName(failed[i]));
            if (failed.size() > mostNames) text += "\n...";
        }
        const ModalScope modal(progress);
        MessageBox(progress, text, caption, MB_ICONWARNING);
    }

    const std::string caption;
    const size_t count;
    CProgressWnd progress;
    size_t done = 0, told = 0;
    std::vector<std::string> failed;
    std::string firstFailure;
};
} // namespace

RunEnd RunOnFiles(HWND owner, const std::vector<std::string>& files,
                  const std::function<Result<void>(const std::string& file)>& step) {
    return files.empty() ? RunEnd::Done : FileRun(owner, files.size()).run(files, step);
}
