// What the browser core's callers hold, and what it tells them. Handles are never addresses: a freed one finds nothing,
// and functions given none, or a stale one, change nothing and answer 0.
//
// Everything here belongs to the owner's thread, which is the one that called the first KpxInit(). Notices come only
// from inside KpxCheckForEvents() and from the functions that say so. A notice may call anything, also close the folder
// that it came from.
#pragma once

#include "platform/base/types.h"
#include "platform/objects/unknown.h"

using KpxContext = struct KpxContextTag*;   // a cache file with all that is opened through it
using KpxNotify = struct KpxNotifyTag*;     // a callback of the host
using KpxRequest = struct KpxRequestTag*;   // a preview or an image on its way; its number is never used again
using KpxFolder = struct KpxFolderTag*;     // a place with its items
using KpxItem = struct KpxItemTag*;         // what a folder lists
using KpxTreeItem = struct KpxTreeItemTag*; // an opened node of a folder tree

enum KpxCode : int32_t {
    // first: the request
    KpxPreviewReady = 100,   // second: the image, 0 when there is none; the receiver's own from then on
    KpxImageReady = 101,     // second: KpxLoadedImage*; copy it and free the copy with KpxFreeLoadedImage()
    KpxRequestDropped = 102, // the loader has stopped

    // second: KpxItemEvent*
    KpxItemAdded = 200,
    KpxItemRemoved = 201, // the item still answers during the call
    KpxItemChanged = 202,
    KpxItemPreview = 203, // the preview of a visible item has come, or its shooting data are known
    // second: the folder
    KpxFolderChanged = 204,
    KpxFolderRescanned = 205, // what was asked for is done
    KpxFolderReordered = 206, // other items, or another order

    // second: KpxTreeEvent*
    KpxTreeItemAdded = 300,
    KpxTreeItemRemoved = 301,
    KpxTreeItemChanged = 302,
    KpxTreeReordered = 303, // second: the tree item
};

enum KpxEventFlags : uint32_t { KpxRenamed = 1 }; // the item goes, or comes, because it was renamed here

// Both live only during the call.
struct KpxItemEvent {
    KpxFolder folder = nullptr;
    KpxItem item = nullptr;
    uint32_t flags = 0;
};
struct KpxTreeEvent {
    KpxTreeItem treeItem = nullptr;
    KpxItem item = nullptr;       // in the tree item's folder
    KpxTreeItem opened = nullptr; // the tree item that was opened for it, if any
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
    KpxUnseenGif = 7, // nobody has counted its frames yet
};

struct KpxLoadedImage {
    int32_t type = KpxNoImage;
    HIMAGE image = 0;           // of a bitmap or an animated GIF
    void* flic = nullptr;       // of a FLIC animation: what FLICFileOpen() gave
    IUnknown* object = nullptr; // of a drawing its document; of sound and film the IMediaPlayer
    SIZE wholeSize;             // of a bitmap before it was reduced
};

// What a picture has to fit into, so that nobody keeps more pixels than can be seen. 0 x 0: all of them.
struct KpxImageRoom {
    SIZE place;  // where it is shown: holds for JPEG files, which are read the faster the less is needed
    SIZE screen; // the most that a place may become: holds for the others, which had better not be read twice
};
