#include "browser_core/tree.h"

#include "browser_core/folders/test_host.h"
#include "browser_core/shell_commands.h"

namespace {
using testing::ElementsAre;

struct FolderTree : FolderHost {
    FolderTree() {
        for (const char* path : {"/a/deep/deeper", "/b"})
            std::filesystem::create_directories(place + path);
        treeNotify = KpxNotifyCreateFromCallback(context, takeTree, this);
        root = KpxTreeCreateFromPath(context, place.c_str());
        KpxTreeItemAdvise(root, treeNotify);
        folder = KpxTreeGetAssociatedFolder(root);
        KpxCheckForEvents(0);
    }
    ~FolderTree() override {
        KpxTreeClose(root);
        KpxNotifyClose(treeNotify);
    }
    static int32_t takeTree(void* user, KpxContext, int32_t code, uintptr_t, uintptr_t second) {
        auto& tree = *static_cast<FolderTree*>(user);
        std::string text = std::to_string(code);
        if (code != KpxTreeReordered) {
            const auto& event = *reinterpret_cast<KpxTreeEvent*>(second);
            KpxItemInfo info;
            KpxFolderGetItemInfo(KpxTreeGetAssociatedFolder(event.treeItem), event.item, &info, KpxSkipIcons);
            text += std::string(" ") + info.displayName + (event.opened ? " opened" : "");
        }
        tree.told.push_back(text);
        return 0;
    }
    KpxNotify treeNotify = nullptr;
    KpxTreeItem root = nullptr;
};

TEST_F(FolderTree, OpensAndFollowsItsBranches) {
    EXPECT_THAT(names(), ElementsAre("a", "b"));
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("300 a", "300 b", "303"));
    const KpxTreeItem a = KpxTreeOpenItem(root, find("a"));
    EXPECT_EQ(KpxTreeOpenItem(root, find("a")), a);
    EXPECT_EQ(KpxTreeFindOpenItem(root, find("b")), nullptr);
    EXPECT_FALSE(KpxTreeHasSubFolders(a)); // not scanned yet
    EXPECT_EQ(toldUntil("302 a opened"), (std::vector<std::string>{"300 deep", "303", "302 a opened"}));
    EXPECT_TRUE(KpxTreeHasSubFolders(a));
    const KpxFolder below = KpxTreeGetAssociatedFolder(a);
    const KpxTreeItem deep = KpxTreeOpenItem(a, KpxFolderGetNextItem(below, nullptr));
    toldUntil("302 deep opened");

    write("a/no folder.txt");
    std::filesystem::create_directory(place + "/a/new");
    // "302 a opened" can occur, since the folder's own date has changed.
    for (const std::string& event : toldUntil("300 new"))
        EXPECT_THAT(event, testing::AnyOf("300 new", "302 a opened", "303"));
    std::filesystem::remove_all(place + "/a");
    toldUntil("301 a opened");
    for (const KpxTreeItem gone : {a, deep})
        EXPECT_EQ(KpxTreeGetAssociatedFolder(gone), nullptr);
    EXPECT_EQ(KpxFolderGetItemCount(below), -1);
    EXPECT_THAT(names(), ElementsAre("b"));
}

TEST_F(FolderTree, RenamedFoldersAreSorted) {
    ASSERT_TRUE(KpxFolderRenameItem(context, folder, find("a"), "c"));
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("b", "c"));
    ASSERT_TRUE(KpxFolderRenameItem(context, folder, find("c"), "a"));
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("a", "b"));
}

TEST_F(FolderTree, TellsTheNearestListener) {
    told.clear();
    const KpxTreeItem a = KpxTreeOpenItem(root, find("a"));
    std::vector<int32_t> codes;
    const KpxNotify own = KpxNotifyCreateFromCallback(
        context,
        [](void* user, KpxContext, int32_t code, uintptr_t, uintptr_t) {
            static_cast<std::vector<int32_t>*>(user)->push_back(code);
            return 0;
        },
        &codes);
    EXPECT_EQ(KpxTreeItemAdvise(a, own), nullptr);
    toldUntil("302 a opened");
    EXPECT_THAT(codes, ElementsAre(KpxTreeItemAdded, KpxTreeReordered));
    KpxNotifyClose(own);
}
} // namespace
