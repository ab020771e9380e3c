/*
 * Fills a caller's table of function pointers by running each registered function on it.
 */
#include "imaging_dialogs/base/dialog_table.h"

#include <vector>

#include "imaging_dialogs/base/imaging_dialog.h"
#include "platform/base/exported.h"

namespace {
std::vector<std::function<void(KxlDlgsInterface&)>>& entries() {
    // A local static is created at the first call, so global entries can register themselves in
    // whatever order the files are initialised.
    static std::vector<std::function<void(KxlDlgsInterface&)>> all;
    return all;
}

const DialogEntry entry{&KxlDlgsInterface::SetCallBack, KxlDlgsSetCallBack};
} // namespace

void DialogEntry::add(std::function<void(KxlDlgsInterface&)> entry) { entries().push_back(std::move(entry)); }

int KxlDlgsGetInterface(KxlDlgsInterface* table) {
    return exported([&] {
        if (!table) return 0;
        if (table->version == 0) return 1;
        for (const auto& enter : entries())
            enter(*table);
        return 1;
    });
}

void KxlDlgsSetCallBack(BOOL (*filter)(MSG* message)) { messageFilter = filter; }
