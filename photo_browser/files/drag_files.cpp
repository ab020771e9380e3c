/*
 * Hands items to other programs through the clipboard or by dragging, and reads files and numbers
 * from data objects. Both ways fill a StoredData with the same function. A cut also states that a
 * move is wanted, and its object deletes the files only after the receiver has reported one. A
 * drag of files can carry a mark, which the receiver can read back while the drag lasts.
 */
#include "photo_browser/files/drag_files.h"

#include <algorithm>
#include <cstring>

#include "browser_core/shell_commands.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/files/side_files.h"
#include "platform/base/memory_block.h"
#include "platform/base/time.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/component.h"
#include "platform/objects/drag_drop.h"
#include "platform/objects/stored_data.h"
#include "platform/windows/window.h"

namespace {
class Medium {
public:
    Medium(IDataObject& data, UINT format) {
        const FORMATETC wanted{.cfFormat = WORD(format)};
        // Clearing it after a failure makes block() return null and leaves the destructor nothing
        // to release.
        if (FAILED(data.GetData(&wanted, &held))) held = {};
    }
    ~Medium() { ReleaseStgMedium(&held); }
    // Two copies would release the same medium twice.
    Medium(const Medium&) = delete;
    Medium& operator=(const Medium&) = delete;
    HGLOBAL block() const { return held.tymed == TYMED_HGLOBAL ? held.hGlobal : nullptr; }

private:
    STGMEDIUM held;
};

// Files that were cut. They are deleted when the receiver has copied them and reports a move.
class CCutDataObject : public StoredData {
public:
    HRESULT SetData(const FORMATETC* format, STGMEDIUM* medium, bool release) override {
        // Stored first, because tellsMove() reads the number back from this object.
        const HRESULT result = StoredData::SetData(format, medium, release);
        const UINT succeeded = RegisterClipboardFormat("Paste Succeeded");
        if (FAILED(result) || format->cfFormat != succeeded) return result;
        // Both reports must name a move. A missing one reads as 0, so the files are kept if the
        // receiver has only copied them or has reported just one of the two.
        if (tellsMove(succeeded) && tellsMove(RegisterClipboardFormat("Performed DropEffect"))) throwAway();
        return result;
    }

private:
    bool tellsMove(UINT format) { return NumberIn(*this, format) & DROPEFFECT_MOVE; }
    void throwAway() {
        SHFILEOPSTRUCT operation{.wFunc = FO_DELETE, .pFrom = FilesIn(*this)};
        // The files go to the trash where there is one, without questions or progress: the user is
        // working in the receiving program at this moment.
        operation.fFlags = FOF_ALLOWUNDO | FOF_SILENT | FOF_NOCONFIRMATION | FOF_NOERRORUI;
        RunWithSideFiles(operation);
    }
};

// Releasing the button that began the drag drops the files; pressing the other one cancels.
class CDropSource : public Component<IDropSource> {
public:
    HRESULT QueryContinueDrag(bool escapePressed, DWORD keys) override {
        // Cancelling is final: `isActive` is never set again, even if the button is released
        // later.
        if (escapePressed || keys & cancelButton) isActive = false;
        if (!isActive) return DRAGDROP_S_CANCEL;
        // In a drag with the left button, S_OK continues it while MK_LBUTTON is set, and its
        // absence drops the files.
        return keys & dropButton ? S_OK : DRAGDROP_S_DROP;
    }
    HRESULT GiveFeedback(DWORD) override { return isActive ? DRAGDROP_S_USEDEFAULTCURSORS : S_OK; }

private:
    static bool isDown(int button) { return GetKeyState(button) < 0; }
    // Read when the object is created, so that must happen while the button is still down. If both
    // buttons are down, the left one counts.
    const DWORD dropButton = isDown(VK_RBUTTON) && !isDown(VK_LBUTTON) ? MK_RBUTTON : MK_LBUTTON;
    // XOR with both bits leaves the other button: 1 ^ 3 is 2.
    const DWORD cancelButton = dropButton ^ (MK_LBUTTON | MK_RBUTTON);
    bool isActive = true;
};

bool isFile(KpxFolder folder, KpxItem item) {
    KpxItemInfo info;
    return KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && info.kind == KpxItemInfo::file;
}

bool fill(IDataObject& data, KpxFolder folder, const std::vector<KpxItem>& items, DWORD* effects) {
    return SUCCEEDED(KpxFolderFillDataObject(&data, folder, items.data(), int(items.size()), effects, false));
}
} // namespace

// ---- data objects ---------------------------------------------------------------------------------------------------

std::vector<std::string> FilesIn(IDataObject& data) {
    const Medium files(data, CF_HDROP);
    return files.block() ? GetDropFiles(files.block()) : std::vector<std::string>();
}

uint32_t NumberIn(IDataObject& data, UINT format) {
    const Medium medium(data, format);
    const BlockLock bytes(medium.block());
    uint32_t number = 0;
    // A missing or too small block gives 0, so callers can't tell it from a stored 0.
    if (bytes && bytes.size() >= sizeof number) std::memcpy(&number, bytes.get(), sizeof number);
    return number;
}

bool PutNumber(IDataObject& data, UINT format, uint32_t number) {
    const FORMATETC description{.cfFormat = WORD(format)};
    STGMEDIUM medium;
    medium.tymed = TYMED_HGLOBAL;
    medium.hGlobal = GlobalAlloc(GMEM_MOVEABLE, sizeof number);
    {
        // The inner scope unlocks the block before it is handed over. A failed allocation also
        // ends here, as there is nothing to lock.
        const BlockLock<uint32_t> place(medium.hGlobal);
        if (!place) return false;
        *place.get() = number;
    }
    // With `true`, the data object takes over the memory if it succeeds. After a failure it still
    // belongs to this function and must be freed.
    if (SUCCEEDED(data.SetData(&description, &medium, true))) return true;
    GlobalFree(medium.hGlobal);
    return false;
}

// ---- items ----------------------------------------------------------------------------------------------------------

std::vector<std::string> PathsOf(KpxFolder folder, const std::vector<KpxItem>& items) {
    std::vector<std::string> paths;
    KpxItemInfo info;
    // Items without information or a path are left out, so the result can be shorter than `items`
    // and indexes needn't match.
    for (const KpxItem item : items)
        if (KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && *info.path) paths.emplace_back(info.path);
    return paths;
}

bool CanTakeAway(KpxFolder folder, const std::vector<KpxItem>& items) {
    return !items.empty() && std::ranges::all_of(items, [folder](KpxItem item) {
        const ItemIdList* const id = item ? KpxFolderGetRelITEMIDLIST(folder, item) : nullptr;
        // The desktop's list has no elements, so it is ruled out before the first one is read.
        return id && !id->isDesktop() && id->elements()[0].kind == ItemKind::Name;
    });
}

bool PutOnClipboard(KpxFolder folder, const std::vector<KpxItem>& items, ClipboardUse use) {
    const bool isCut = use == ClipboardUse::Cut;
    const auto data = Holder<StoredData>::take(isCut ? new CCutDataObject : new StoredData);
    if (!fill(*data, folder, items, nullptr)) return false;
    // Without this number a receiver couldn't tell the cut from a copy, so the clipboard is left
    // as it was.
    if (isCut && !PutNumber(*data, RegisterClipboardFormat("Preferred DropEffect"), DROPEFFECT_MOVE)) return false;
    return SUCCEEDED(OleSetClipboard(data.get()));
}

void DragItems(KpxFolder folder, const std::vector<KpxItem>& items, uint32_t* mark) {
    const auto data = Holder<StoredData>::take(new StoredData);
    DWORD allowed = DROPEFFECT_NONE, effect = DROPEFFECT_NONE;
    if (!fill(*data, folder, items, &allowed)) return;
    // Only drags made up entirely of files get a mark; one folder among them is enough to go
    // without.
    if (mark && std::ranges::all_of(items, [&](KpxItem item) { return isFile(folder, item); })) {
        *mark = GetTickCount() | 1;
        PutNumber(*data, GetKpxClipboardFormat(), *mark);
    }
    const auto source = Holder<CDropSource>::take(new CDropSource);
    // Returns only when the drag has ended. Until then, the receiver's handlers can compare the
    // mark with the caller's variable, which is reset afterwards.
    DoDragDrop(data.get(), source.get(), allowed | DROPEFFECT_SCROLL, &effect);
    if (mark) *mark = 0;
}

uint32_t MarkOfDrag(IDataObject& data) { return NumberIn(data, GetKpxClipboardFormat()); }
