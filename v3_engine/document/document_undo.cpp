// Changes of a document, and undoing them.
#include <algorithm>
#include <iterator>
#include <ranges>

#include "v3_engine/document/change.h"

void CV3DocData::BeginChange() {
    // Changes nest: of two open ones, only the first BeginChange() sends OnChanging and only the
    // last EndChange() sends OnChanged, with the page and area given to that last call.
    if (++openChanges == 1) tell(Notify::listeners, &CV3DocumentListener::OnChanging);
}

void CV3DocData::EndChange(const CV3PageNode* page, const CV3Bounds& area) {
    if (--openChanges > 0) return;
    tell(Notify::listeners, &CV3DocumentListener::OnChanged, page, area);
    if (showSelectionText && getNotifySink()) showSelectionText(*this);
}

void CV3DocData::EndUndoStep() {
    if (openSteps == 0) return;
    SetModified(true);
    if (--openSteps > 0) return;
    // The flag is taken before any return, so a step without records uses it up too. It only has
    // an effect if there is an earlier step to add to.
    const bool continues = std::exchange(continuesStep, false) && !undoSteps.empty();
    if (undoRecords.empty()) return;
    ++undoNumber;
    if (continues) return void(std::ranges::move(TakeUndoRecords(), std::back_inserter(undoSteps.back())));
    undoSteps.push_back(TakeUndoRecords());
    if (undoSteps.size() > mostUndoSteps) undoSteps.pop_front();
}

bool CV3DocData::TakeBackStep() {
    if (IsRecordingUndo() || undoSteps.empty()) return false;
    const CV3Change change(*this);
    const std::vector<CV3UndoRecord> step = std::move(undoSteps.back());
    undoSteps.pop_back();
    ++undoNumber;
    // The last record goes first, so each finds the document as it was just after its own change.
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
