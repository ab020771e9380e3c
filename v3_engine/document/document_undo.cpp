// Changes, and the way back of them.
#include <ranges>

#include "v3_engine/document/change.h"

void CV3DocData::BeginChange() {
    if (++openChanges == 1) tell(Notify::listeners, &CV3DocumentListener::OnChanging);
}

void CV3DocData::EndChange(const CV3PageNode* page, const CV3Bounds& area) {
    if (--openChanges == 0) tell(Notify::listeners, &CV3DocumentListener::OnChanged, page, area);
}

void CV3DocData::EndUndoStep() {
    if (openSteps == 0) return;
    SetModified(true);
    if (--openSteps > 0 || undoRecords.empty()) return;
    undoSteps.push_back(TakeUndoRecords());
    if (undoSteps.size() > mostUndoSteps) undoSteps.pop_front();
}

bool CV3DocData::TakeBackStep() {
    if (IsRecordingUndo() || undoSteps.empty()) return false;
    const CV3Change change(*this);
    const std::vector<CV3UndoRecord> step = std::move(undoSteps.back());
    undoSteps.pop_back();
    for (const CV3UndoRecord& record : step | std::views::reverse)
        record.takeBack();
    selection.Refresh();
    SetModified(true);
    return true;
}

void CV3DocData::ClearUndo() {
    undoRecords.clear();
    undoSteps.clear();
}
