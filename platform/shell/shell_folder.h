// Folders of the namespace and their items. Can be used on any thread, but each object on one thread only.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"
#include "platform/objects/unknown.h"
#include "platform/shell/item_id_list.h"
#include "platform/shell/server_list.h"

#pragma GCC visibility push(default)

struct ShellItem {
    ItemIdList id;        // a single element, relative to the folder
    std::string path;     // "" for the computer
    std::string target;   // the target of a link; otherwise the same as `path`
    std::string name;     // for display, with its extension
    std::string typeName; // "JPEG image"
    DWORD attributes = 0; // FILE_ATTRIBUTE_ flags; of a link: its own, not the target's
    bool isFolder = false, hasSubFolders = false;
    bool isLink = false;          // false if the target is missing
    int icon = -1, openIcon = -1; // indices in the system image lists
    uint64_t size = 0;            // of a link: those of the target, like the times
    FILETIME written, accessed, created;
};

enum EnumerationFlag : UINT { SHCONTF_FOLDERS = 0x20, SHCONTF_NONFOLDERS = 0x40, SHCONTF_INCLUDEHIDDEN = 0x80 };

class IShellFolder : public IUnknown {
public:
    static constexpr IID iid = {0x214E6, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual const ItemIdList& place() const = 0;
    virtual const std::string& path() const = 0; // "" for the computer
    // Reads the folder once and returns all items with their properties, sorted by CompareIDs().
    // listed: what servers have told about this folder, for callers that need more of it.
    virtual Result<std::vector<ShellItem>> EnumObjects(UINT flags, const ServerList& listed) = 0;
    Result<std::vector<ShellItem>> EnumObjects(UINT flags) { return EnumObjects(flags, ServerList(path())); }
    virtual Result<ShellItem> GetItem(const ItemIdList& child) = 0; // an error if the item doesn't exist
    // Returns a negative number, 0 or a positive number, like strcmp(). Only equal identifiers return 0.
    virtual int CompareIDs(const ItemIdList& a, const ItemIdList& b) = 0;
};

// Fails if the folder doesn't exist.
Result<Holder<IShellFolder>> openShellFolder(const ItemIdList& place);
// The properties of a place, as its folder returns them; also for the desktop itself.
Result<ShellItem> shellItem(const ItemIdList& place);

#pragma GCC visibility pop
