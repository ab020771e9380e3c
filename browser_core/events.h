// Handles and notifications of the browser core. Handles are numbers in tables, not addresses: if a handle is null or
// no longer valid, functions do nothing and return 0.
//
// All functions must be called on the owner's thread, the one that called KpxInit() first, unless their comments allow
// any thread. Notifications are sent only within KpxCheckForEvents() and within functions that change a folder at once,
// such as KpxFolderRescan() and KpxFolderSetSortOrder(). The callback may call any function, and may also close the
// folder that sent the notification.
#pragma once

#include "platform/base/types.h"
#include "platform/objects/unknown.h"

using KpxContext = struct KpxContextTag*;   // a cache file and everything that was opened with it
using KpxNotify = struct KpxNotifyTag*;     // a callback of the host
using KpxRequest = struct KpxRequestTag*;   // a preview or an image that is being loaded; numbers are never reused
using KpxFolder = struct KpxFolderTag*;     // an opened folder with its items
using KpxItem = struct KpxItemTag*;         // an entry of a folder
using KpxTreeItem = struct KpxTreeItemTag*; // an opened node of a folder tree

enum KpxCode : int32_t {
    // `first` is the KpxRequest.
    KpxPreviewReady = 100,   // `second`: the image, owned by the receiver; 0 if there is none
    KpxImageReady = 101,     // `second`: KpxLoadedImage*; copy the struct, and free it with KpxFreeLoadedImage()
    KpxRequestDropped = 102, // the loader was stopped

    // `second` is a KpxItemEvent*.
    KpxItemAdded = 200,
    KpxItemRemoved = 201, // the item is still valid during the call
    KpxItemChanged = 202,
    KpxItemPreview = 203, // the preview of a visible item was loaded, or its shooting data were read
    // `second` is the KpxFolder.
    KpxFolderChanged = 204,
    KpxFolderRescanned = 205, // a requested rescan has finished
    KpxFolderReordered = 206, // the folder has other items, or another order

    // `second` is a KpxTreeEvent*.
    KpxTreeItemAdded = 300,
    KpxTreeItemRemoved = 301,
    KpxTreeItemChanged = 302,
    KpxTreeReordered = 303, // `second`: the KpxTreeItem
};

// The item was removed or added because the program has renamed its file.
enum KpxEventFlags : uint32_t { KpxRenamed = 1 };

// Both are valid only during the callback.
struct KpxItemEvent {
    KpxFolder folder = nullptr;
    KpxItem item = nullptr;
    uint32_t flags = 0;
};
struct KpxTreeEvent {
    KpxTreeItem treeItem = nullptr;
    KpxItem item = nullptr;       // an item of the folder of treeItem
    KpxTreeItem opened = nullptr; // the node that was opened for the item; null if there is none
    uint32_t flags = 0;
};

using KpxNotifyCallback = int32_t (*)(void* user, KpxContext context, int32_t code, uintptr_t first, uintptr_t second);

enum KpxImageType : int32_t {
    KpxNoImage = 0,
    KpxBitmap = 1,
    KpxDrawing = 2,
    KpxAnimatedGif = 3,
    KpxFlic = 4,
    KpxAudio = 5,
    KpxVideo = 6,
    KpxUnseenGif = 7, // a GIF whose frames weren't counted yet
};

struct KpxLoadedImage {
    int32_t type = KpxNoImage;
    HIMAGE image = 0;           // bitmap or animated GIF
    void* flic = nullptr;       // FLIC animation: the FLICSTREAM of FLICFileOpen()
    IUnknown* object = nullptr; // drawing: its document; sound and film: the IMediaPlayer
    SIZE wholeSize;             // size of a bitmap before it was reduced
};

// The size to which a picture may be reduced while it is loaded, so that it doesn't take more memory than needed.
// Without a size, it isn't reduced.
struct KpxImageRoom {
    SIZE place; // the area in which it is shown. Used for JPEG files, which load faster at a smaller size
    // The largest possible area. Used for other files, so that they needn't be loaded again for a larger window.
    SIZE screen;
};
