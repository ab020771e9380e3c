// The exported functions as a table, for programs that load this library at run time.
#pragma once

#include "browser_core/contexts.h"
#include "browser_core/folders.h"
#include "browser_core/formats.h"
#include "browser_core/library.h"
#include "browser_core/previews.h"
#include "browser_core/shell_commands.h"
#include "browser_core/tree.h"
#include "browser_core/utilities.h"

// Declared in advance because the table and KpxGetInterface() need each other. The function takes
// a pointer to the table, and the table has a field whose type is taken from that function. A
// pointer needs only the name of the struct, so this incomplete declaration breaks the circle:
// first the name, then the function, then the full definition at the end. Without this line the
// parameter type below would be unknown, and the function can't move behind the struct either,
// since the fields are made from functions that are already declared.
struct KpxInterface;
// Fills the table and returns 1, or returns 0 if the table is null or if its size or version
// differs. C linkage keeps the name unmangled, so that a program can look it up as
// "KpxGetInterface" after loading the library, and the visibility exports it even if the build
// hides symbols by default. The caller owns the table. Filling it starts nothing: KpxInit() must
// still be called, for example through the table. The pointers lead into the library, so they must
// not be used after it has been unloaded.
extern "C" __attribute__((visibility("default"))) int KpxGetInterface(KpxInterface* table);

// Part of the binary interface: the order must not change.
#define KPX_INTERFACE_FUNCTIONS(X)                                                                                     \
    X(KpxGetInterface)                                                                                                 \
    X(KpxInit)                                                                                                         \
    X(KpxDone)                                                                                                         \
    X(KpxGetDllVersion)                                                                                                \
    X(KpxGetCOMCTL32Version)                                                                                           \
    X(KpxContextCreate)                                                                                                \
    X(KpxContextClose)                                                                                                 \
    X(KpxContextChangeCache)                                                                                           \
    X(KpxContextGetCacheInfo)                                                                                          \
    X(KpxContextSetParentWindow)                                                                                       \
    X(KpxContextFolderRescan)                                                                                          \
    X(KpxNotifyCreateFromCallback)                                                                                     \
    X(KpxNotifyClose)                                                                                                  \
    X(KpxNotifyCancelOperation)                                                                                        \
    X(KpxCheckForEvents)                                                                                               \
    X(KpxContextSetPreviewMode)                                                                                        \
    X(KpxGetImageType)                                                                                                 \
    X(KpxGetFilePreview)                                                                                               \
    X(KpxGetFilePreviewAsync)                                                                                          \
    X(KpxGetFileImage)                                                                                                 \
    X(KpxGetFileImageAsync)                                                                                            \
    X(KpxFreeLoadedImage)                                                                                              \
    X(KpxFolderOpenFromPath)                                                                                           \
    X(KpxFolderOpenFromPIDL)                                                                                           \
    X(KpxFolderOpenRoot)                                                                                               \
    X(KpxFolderOpenFromItem)                                                                                           \
    X(KpxFolderDuplicate)                                                                                              \
    X(KpxFolderClose)                                                                                                  \
    X(KpxFolderSetChangeScanning)                                                                                      \
    X(KpxFolderSetSortOrder)                                                                                           \
    X(KpxFolderForceRescan)                                                                                            \
    X(KpxFolderAdvise)                                                                                                 \
    X(KpxFolderSetItemVisible)                                                                                         \
    X(KpxFolderGetNextItem)                                                                                            \
    X(KpxFolderGetPrevItem)                                                                                            \
    X(KpxFolderFastGIIBegin)                                                                                           \
    X(KpxFolderFastGIIEnd)                                                                                             \
    X(KpxFolderGetItemInfo)                                                                                            \
    X(KpxFolderSetFilter)                                                                                              \
    X(KpxFolderSetExtFilter)                                                                                           \
    X(KpxFolderGetFilter)                                                                                              \
    X(KpxFolderGetItemUserData)                                                                                        \
    X(KpxFolderSetItemUserData)                                                                                        \
    X(KpxFolderGetImageList)                                                                                           \
    X(KpxFolderDoContextMenu)                                                                                          \
    X(KpxFolderInvokeVerb)                                                                                             \
    X(KpxFolderGetItemCount)                                                                                           \
    X(KpxFolderGetITEMIDLIST)                                                                                          \
    X(KpxFolderGetRelITEMIDLIST)                                                                                       \
    X(KpxFolderComparePIDL)                                                                                            \
    X(KpxFolderFindItem)                                                                                               \
    X(KpxFolderGetPIDLFromPath)                                                                                        \
    X(KpxFolderGenerateDROPFILES)                                                                                      \
    X(KpxFolderRenameItem)                                                                                             \
    X(KpxFolderRefreshAll)                                                                                             \
    X(KpxFolderGetImageType)                                                                                           \
    X(KpxFolderIsDesktop)                                                                                              \
    X(KpxFolderIsAlbum)                                                                                                \
    X(KpxFolderSortMoveItemsAfter)                                                                                     \
    X(KpxTreeCreateFromRoot)                                                                                           \
    X(KpxTreeClose)                                                                                                    \
    X(KpxTreeGetAssociatedFolder)                                                                                      \
    X(KpxTreeOpenItem)                                                                                                 \
    X(KpxTreeItemAdvise)                                                                                               \
    X(KpxTreeFindOpenItem)                                                                                             \
    X(KpxTreeItemSetUserData)                                                                                          \
    X(KpxTreeItemGetUserData)                                                                                          \
    X(KpxTreeHasSubFolders)                                                                                            \
    X(KpxCopyToClipboard)                                                                                              \
    X(KpxFormatGetCount)                                                                                               \
    X(KpxFormatGetInfo)                                                                                                \
    X(KpxFormatCreateExtFilter)                                                                                        \
    X(KpxFormatDuplicateExtFilter)                                                                                     \
    X(KpxFormatDeleteExtFilter)                                                                                        \
    X(KpxFormatAddExtension)                                                                                           \
    X(KpxUtilCreateNewFolder)                                                                                          \
    X(KpxContextCreate_V5)                                                                                             \
    X(KpxContextChangeCache_V5)                                                                                        \
    X(KpxContextGetCacheInfo_V5)                                                                                       \
    X(KpxFolderSetAdvFilter)                                                                                           \
    X(KpxSearchStart)                                                                                                  \
    X(KpxSearchStillRunning)                                                                                           \
    X(KpxSearchStop)                                                                                                   \
    X(KpxFolderOffsetPILDAsFolderChild)                                                                                \
    X(KpxTreeCreateFromPIDL)                                                                                           \
    X(KpxTreeCreateFromPath)                                                                                           \
    X(KpxUtilCheckWildcard)                                                                                            \
    X(KpxUtilCreateSingleLink)                                                                                         \
    X(KpxUtilCreateMultipleLinks)                                                                                      \
    X(KpxUtilCreateDirectoryRecursive)

// The caller must pass the default values of the first two fields. If they differ from those of the library,
// KpxGetInterface() returns 0 and sets nothing.
struct KpxInterface {
    // Counts the whole table in bytes, including this field and the version. The default value is
    // compiled into the caller, so it describes the layout that the caller knows, and
    // KpxGetInterface() compares it with the library's own before it writes anything. That keeps a
    // longer list from being written past the end of a shorter table. With pointers of 8 bytes,
    // the two numbers take bytes 0 to 7, KpxGetInterface is at 8, KpxInit at 16 and KpxDone at 24,
    // and one more function makes the size 8 larger. The comparison is for equality, so a larger
    // table is refused as well.
    uint32_t size = sizeof(KpxInterface);
    // Tells apart tables that have the same size but not the same meaning. If two functions change
    // places, or one gets other parameters, each field still takes the space of one pointer and
    // the size stays equal, so only a different number here lets KpxGetInterface() refuse the
    // caller. Without it, such a caller would call a wrong function or pass wrong arguments. The
    // comparison is exact: callers compiled with 0 are refused by a library that has 1, and the
    // other way round. A new number therefore requires all callers to be compiled again.
    uint32_t version = 0;
// Turns one entry of the list into a field. X(KpxInit), for example, becomes a field named KpxInit
// of the type int (*)(), which is null at first. The type is copied from the declaration of the
// function, so both can't disagree, but a changed declaration also changes the table without a
// message here. The "::" is necessary because the field has the same name as the function: it
// selects the global function instead of the member. The macro is removed after use, since
// interface.cpp defines the same name with another meaning.
#define KPX_FUNCTION(name) decltype(&::name) name = nullptr;
    // Makes one field for each entry, in the order of the list, directly behind the version. The
    // semicolons come from the macro, so none follows here. KpxGetInterface() expands the same
    // list to assign the fields, so a new entry gets its field and its value together and neither
    // can be forgotten. The function must be declared by one of the headers above. A new entry
    // changes the size wherever it is placed, so callers compiled earlier are refused until they
    // are compiled again. All fields remain null after a refusal if the table was newly made, so
    // callers must check the result before they use one.
    KPX_INTERFACE_FUNCTIONS(KPX_FUNCTION)
#undef KPX_FUNCTION
};
