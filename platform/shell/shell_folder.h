// Folders of the namespace and what is in them. From any thread; an object isn't shared between threads.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"
#include "platform/objects/unknown.h"
#include "platform/shell/item_id_list.h"

#pragma GCC visibility push(default)

struct ShellItem {
    ItemIdList id;        // one element, relative to its folder
    std::string path;     // "" for the computer
    std::string target;   // what a link leads to, else the path
    std::string name;     // for display, with its extension
    std::string typeName; // "JPEG image"
    DWORD attributes = 0; // FILE_ATTRIBUTE_; hidden, system and read-only are the item's own
    bool isFolder = false, hasSubFolders = false;
    bool isLink = false;          // and leads somewhere
    int icon = -1, openIcon = -1; // in the system image lists
    uint64_t size = 0;            // of the target, as the times
    FILETIME written, accessed, created;
};

enum EnumerationFlag : UINT { SHCONTF_FOLDERS = 0x20, SHCONTF_NONFOLDERS = 0x40, SHCONTF_INCLUDEHIDDEN = 0x80 };

class IShellFolder : public IUnknown {
public:
    static constexpr IID iid = {0x214E6, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual const ItemIdList& place() const = 0;
    virtual const std::string& path() const = 0; // "" for the computer
    // Everything about all items in one pass of the folder, in the order of CompareIDs().
    virtual Result<std::vector<ShellItem>> EnumObjects(UINT flags) = 0;
    virtual Result<ShellItem> GetItem(const ItemIdList& child) = 0; // an error when it is gone
    // A total order that never changes: negative, 0 or positive. Only equal identifiers give 0.
    virtual int CompareIDs(const ItemIdList& a, const ItemIdList& b) = 0;
};

// An error when there is no such folder.
Result<Holder<IShellFolder>> openShellFolder(const ItemIdList& place);
// The same about a place as its folder tells; also the desktop itself.
Result<ShellItem> shellItem(const ItemIdList& place);

#pragma GCC visibility pop
