// Calls the functions of the other libraries by name, like other programs.
#include "browser_core/contexts.h"
#include "browser_core/folders.h"
#include "browser_core/formats.h"
#include "browser_core/library.h"
#include "browser_core/tree.h"
#include "browser_core/viewer_channel.h"
#include "file_dialogs/file_dialogs.h"
#include "graphic_filters/import/tiffimport/tiff_file_info.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"
#include "tools/callers/by_name.h"

namespace {
// The tests open several libraries by name and call what they export. The longest one follows a
// whole browsing session: initialise, make a context, open folder and tree, filter and read items,
// then close folder, tree and context before KpxDone. Another connects two ends of a channel and
// needs a second thread, since one end must poll while the other ends the viewer. The rest are
// single calls with known answers.
TEST(BrowserCoreByName, OpensFoldersAndTrees) {
    const OpenedLibrary core("KPXCore5");
    const TestFolder disk;
    // Two extensions, so that the filter for txt has one file to hide and one to show.
    for (const char* name : {"/a.jpg", "/b.txt"})
        ASSERT_TRUE(replaceFile(disk.path + name, "content"));
    ASSERT_TRUE(CALL(core, KpxInit)());
    const KpxContext context = CALL(core, KpxContextCreate)(nullptr, 10);
    CALL(core, KpxContextSetPreviewMode)(context, 1, 2, 3, 4);

    const auto place = CALL(core, KpxFolderGetPIDLFromPath)(disk.path.c_str(), nullptr);
    ASSERT_TRUE(place);
    // Combining with nothing must give an equal list back.
    EXPECT_EQ(CALL(core, KpxUtilCombinePIDL)(&*place, nullptr), *place);
    const auto opened = Holder<IShellFolder>::take(CALL(core, KpxFloderGetShellFolderFromPIDL)(&*place, 0));
    EXPECT_TRUE(opened);
    const KpxTreeItem tree = CALL(core, KpxTreeCreateFromPIDL)(context, &*place);
    const KpxFolder folder = CALL(core, KpxTreeGetAssociatedFolder)(tree);
    EXPECT_TRUE(folder);

    const KpxFolder files = CALL(core, KpxFolderOpenFromPath)(context, disk.path.c_str());
    KpxExtFilter* filter = CALL(core, KpxFormatAddExtension)(CALL(core, KpxFormatCreateExtFilter)(), "txt");
    KpxExtFilter* copy = CALL(core, KpxFormatDuplicateExtFilter)(filter);
    // The original goes first, which shows that the duplicate doesn't depend on it.
    CALL(core, KpxFormatDeleteExtFilter)(filter);
    EXPECT_TRUE(CALL(core, KpxFolderSetExtFilter)(files, copy));
    // Deleted before the rescan, so the folder is expected to go on filtering without the caller's
    // filter.
    CALL(core, KpxFormatDeleteExtFilter)(copy);
    CALL(core, KpxFolderRescan)(files, 0);
    // Begin gives a shell folder that is passed to the item query and handed back to the matching
    // End.
    IShellFolder* asked = CALL(core, KpxFolderFastGIIBegin)(files);
    KpxItemInfo info;
    // Null asks for the first item, and passing an item asks for the one after it. With a.jpg
    // filtered out, b.txt is first and nothing follows.
    const KpxItem only = CALL(core, KpxFolderGetNextItem)(files, nullptr);
    EXPECT_TRUE(CALL(core, KpxFolderGetItemInfo)(files, only, &info, KpxSkipIcons, asked));
    EXPECT_STREQ(info.displayName, "b.txt");
    EXPECT_FALSE(CALL(core, KpxFolderGetNextItem)(files, only));
    CALL(core, KpxFolderFastGIIEnd)(files, asked);

    // The file dialogs use the host's previews.
    const OpenedLibrary dialogs("FileDlg5");
    CALL(dialogs, OsdSetKpxContext)(context);
    EXPECT_EQ(CALL(dialogs, OsdGetKpxContext)(), context);
    // The dialogs must let go of the context before it is closed below.
    CALL(dialogs, OsdSetKpxContext)(nullptr);

    CALL(core, KpxFolderClose)(files, false);
    CALL(core, KpxTreeClose)(tree);
    EXPECT_TRUE(CALL(core, KpxContextClose)(context));
    CALL(core, KpxDone)();
}

TEST(BrowserCoreByName, TellsVersionsAndEndsTheViewer) {
    const OpenedLibrary core("KPXCore5");
    EXPECT_EQ(CALL(core, KpxGetCOMCTL32Version)(), CALL(core, KpxGetDllVersion)("comctl32.dll"));
    EXPECT_EQ(CALL(core, KpxGetDllVersion)("unknown.dll"), 0u);

    std::vector<uint32_t> commands;
    const auto take = [](const ipcMessage* message, void* user) {
        // Reads the message as 32-bit words and keeps the second one. The user pointer leads back
        // to the vector given when the viewer's channel was opened.
        static_cast<std::vector<uint32_t>*>(user)->push_back(reinterpret_cast<const uint32_t*>(message)[1]);
    };
    const ipcChannel viewer = CALL(core, ipcOpenChannel)("callers", take, nullptr, &commands, 100);
    const ipcChannel host = CALL(core, ipcOpenChannel)("callers", take, nullptr, nullptr, 100);
    // Runs on its own thread while this one keeps polling the viewer's channel, so a call that
    // waits for the viewer can finish. The loop ends only after the thread, which uses local
    // variables by reference.
    Thread ending("host", [&](std::stop_token) { CALL(core, ipcTerminateKViewer)(host); });
    while (!ending.hasEnded(1))
        CALL(core, ipcCheckForData)(viewer);
    EXPECT_EQ(commands, std::vector<uint32_t>{4});
    CALL(core, ipcCloseChannel)(viewer);
}

TEST(FiltersByName, TellWhatATiffFileHolds) {
    const OpenedLibrary filter("tiffimport");
    TiffFileInfo info;
    // A file that can't be opened must be reported by its own result code.
    EXPECT_EQ(CALL(filter, GetFileInfo)({.fileName = "no such file"}, info), cannotOpen);
}

// Each library that draws tables exports this function.
TEST(TablesByName, FindPlacesOnALine) {
    using PointOnLine = void(const POINT* from, const POINT* to, const double* part, POINT* out);
    for (const char* name : {"Kmf5", "KTools5", "Ie5kmf3x"}) {
        const POINT from{0, 10}, to{101, 30};
        const double half = 0.5;
        POINT place;
        // The temporary library lives until the end of the statement, so the function is still
        // loaded during the call.
        OpenedLibrary(name).find<PointOnLine>("table2Line")(&from, &to, &half, &place);
        // Half of 101 is 50.5 and gives 51, so the result is rounded, not cut off. Vertically it
        // is 10 + 20 / 2 = 20.
        EXPECT_EQ(place, (POINT{51, 20})) << name;
    }
}
} // namespace
