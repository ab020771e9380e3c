/*
 * Takes a snapshot of the selection and selects its objects again later. Without a snapshot `kept`
 * is null, and select() just returns false.
 */
#include "drawing_tools/shapes/waiting_objects.h"

#include "drawing/document/undo.h"

WaitingObjects::WaitingObjects(IVnxDocument& document, Access access)
    : document(document) {
    const UndoPause pause(&document);
    if (FAILED(document.GetSelection(selection.out())) || FAILED(selection->CreateSnapshot(0, &kept))) return;
    selection->TakeSnapshot(kept, true);
    if (access == locked) selection->Lock();
}

WaitingObjects::~WaitingObjects() {
    if (kept) selection->FreeSnapshot(kept);
}

bool WaitingObjects::select() const {
    if (!kept) return false;
    const UndoPause pause(&document);
    // Locked objects can be selected only while protection is ignored. Unlock() follows the
    // selecting, since it acts on the selection, and protection returns last.
    selection->Control(IVnxSelection::selectProtected);
    const bool any = selection->SelectSnapshot(kept, true) == S_OK;
    selection->Unlock();
    selection->Control(IVnxSelection::respectProtection);
    return any;
}
