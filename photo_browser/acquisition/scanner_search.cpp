/*
 * Searches on a work queue so that the window doesn't freeze, and shows a dialog only if the
 * search takes longer than a moment. The job fills a promise, the dialog polls the shared future,
 * and SearchScanners reads the result. Cancelling only stops the waiting: the job shares ownership
 * of the promise and can finish later.
 */
#include "photo_browser/acquisition/scanner_search.h"

#include <future>

#include "KPX5Res_scanning_ids.h"
#include "interface/modal_state.h"
#include "platform/base/work_queue.h"
#include "platform/classes/dialog.h"

namespace {
using Found = Result<std::vector<ScannerInfo>>;
// A search that ends within this time shows no dialog.
constexpr std::chrono::milliseconds unnoticed{300};

bool isThere(const std::shared_future<Found>& found, std::chrono::milliseconds patience = {}) {
    return found.wait_for(patience) == std::future_status::ready;
}

class CScannerSearchDialog : public CDialog {
public:
    CScannerSearchDialog(HWND owner, std::shared_future<Found> found)
        : CDialog(KPX5Res_ids::ScannerSearchDialog, owner)
        , found(std::move(found)) {}

private:
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{CDialog::GetMessageMap(), on<WM_TIMER>(&CScannerSearchDialog::OnTimer)};
        return map;
    }
    bool OnInitDialog() override {
        // A future can't send a message, so a timer checks it every 100 ms.
        SetTimer(*this, 1, 100);
        return CDialog::OnInitDialog();
    }
    void OnTimer(uintptr_t) {
        if (isThere(found)) EndDialog(*this, IDOK);
    }

    const std::shared_future<Found> found;
};
} // namespace

std::optional<Found> SearchScanners(HWND owner) {
    static WorkQueue& searches = WorkQueue::lasting("scanner search", 1);
    const auto answer = std::make_shared<std::promise<Found>>();
    const std::shared_future<Found> found = answer->get_future();
    searches.add(jobOf([answer](const std::stop_token&) { answer->set_value(findScanners()); }, [](const auto&) {}));
    if (!isThere(found, unnoticed)) {
        const ModalScope modal(owner);
        if (CScannerSearchDialog(owner, found).DoModal() != IDOK) return {};
    }
    // Doesn't block: both ways to this line have seen the future ready.
    return found.get();
}
