// Dragging, copying and renaming the files of items.
#include "browser_core/shell_commands.h"

#include <cstring>

#include "browser_core/folders/folder.h"
#include "browser_core/folders/former_paths.h"
#include "platform/base/exported.h"
#include "platform/base/memory_block.h"
#include "platform/base/path.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/drag_drop.h"
#include "platform/shell/file_operation.h"
#include "platform/shell/file_types.h"

namespace {
std::vector<std::string> pathsOf(const Folder& folder, const KpxItem* items, int count, bool targets, DWORD* effects) {
    std::vector<std::string> paths;
    bool hasVolume = false;
    for (int i = 0; items && i < count; ++i) {
        const Item* const item = folder.item(items[i]);
        if (!item || item->data.path.empty()) continue;
        paths.push_back(targets ? item->data.target() : item->data.path);
        hasVolume |= path::isRoot(paths.back()) || item->data.id.elements()[0].kind != ItemKind::Name;
    }
    const DWORD allowed = hasVolume ? DROPEFFECT_LINK : DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK;
    if (effects) *effects = paths.empty() ? DWORD(DROPEFFECT_NONE) : allowed;
    return paths;
}

HRESULT put(IDataObject& object, UINT format, HGLOBAL block) {
    if (!block) return E_OUTOFMEMORY;
    const FORMATETC description{.cfFormat = WORD(format)};
    STGMEDIUM medium;
    medium.tymed = TYMED_HGLOBAL;
    medium.hGlobal = block;
    const HRESULT result = object.SetData(&description, &medium, true);
    if (FAILED(result)) GlobalFree(block);
    return result;
}

HGLOBAL textBlock(const std::string& text) {
    const HGLOBAL block = GlobalAlloc(GHND, text.size() + 1);
    const BlockLock<char> bytes(block);
    if (bytes) std::memcpy(bytes.get(), text.data(), text.size());
    return block;
}
} // namespace

HGLOBAL KpxFolderGenerateDROPFILES(KpxFolder folder, const KpxItem* items, int count, DWORD* effects, int useTargets) {
    return exported([&]() -> HGLOBAL {
        if (effects) *effects = DROPEFFECT_NONE;
        const auto from = Folder::find(folder);
        if (!from) return nullptr;
        const auto paths = pathsOf(*from, items, count, useTargets, effects);
        return paths.empty() ? nullptr : CreateDropFiles(paths);
    });
}

HRESULT KpxFolderFillDataObject(IDataObject* object, KpxFolder folder, const KpxItem* items, int count, DWORD* effects,
                                int useTargets) {
    return exported(
        [&]() -> HRESULT {
            const auto from = Folder::find(folder);
            if (!object || !from || !items || count <= 0) return E_INVALIDARG;
            const auto paths = pathsOf(*from, items, count, useTargets, effects);
            if (paths.empty()) return E_FAIL;
            const HRESULT result = put(*object, CF_HDROP, CreateDropFiles(paths));
            if (SUCCEEDED(result))
                // For programs that don't support CF_HDROP.
                put(*object, RegisterClipboardFormat("FileName"), textBlock(paths[0]));
            return result;
        },
        E_FAIL);
}

int KpxFolderRenameItem(KpxContext context, KpxFolder folder, KpxItem item, const char* newName) {
    return exported([&]() -> int {
        const auto owner = Folder::find(folder);
        const Item* const renamed = owner ? owner->item(item) : nullptr;
        const std::string name = newName ? newName : "";
        const bool isName = !name.empty() && name != "." && name != ".." && name.find('/') == name.npos;
        if (!renamed || renamed->data.path.empty() || !isName) return 0;
        if (renamed->data.id.elements()[0].kind != ItemKind::Name) return 0; // disks and the trash can't be renamed
        const std::string target = path::join(path::parent(renamed->data.path), name);
        const ItemIdList id = renamed->data.id;

        SHFILEOPSTRUCT operation{.hwnd = owner->context()->parentWindow, .wFunc = FO_RENAME};
        operation.pFrom = {renamed->data.path};
        operation.pTo = {target};
        operation.fFlags = FOF_ALLOWUNDO | FOF_SILENT | FOF_NOCONFIRMATION; // fails instead of asking the user
        if (!operation.hwnd) operation.fFlags |= FOF_NOERRORUI;
        // The operation processes messages. A scan during it would report one file as removed and another one as added.
        std::atomic<int>& suspensions = owner->context()->suspensions;
        ++suspensions;
        rememberRenaming(renamed->data.path, target); // other windows may read the folder before its order is stored
        const int result = SHFileOperation(&operation);
        --suspensions;
        if (result != 0 || operation.fAnyOperationsAborted) return 0;
        owner->expectRenaming({target, item});
        // Other windows and the editor keep the position as well. Each remembers only one renaming, so even those that
        // don't follow changes are read before the next one.
        Folder::all().forEach([&](const std::shared_ptr<Folder>& other) {
            if (other == owner || other->isAlwaysSorted || other->place != owner->place) return;
            const Item* const same = other->findItem(id);
            if (!same) return;
            other->expectRenaming({target, same->handle});
            other->forceRescan();
        });
        if (context) Folder::forceRescans(context, path::parent(target));
        return 1;
    });
}

HIMAGELIST KpxFolderGetImageList(int size) {
    return exported([&] { return systemImageList(size); });
}
