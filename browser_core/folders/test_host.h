// A test with an opened folder on the disk that records its notifications in `told`.
#pragma once

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <numeric>

#include "browser_core/folders.h"
#include "browser_core/thumbnails/test_commands.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "browser_core/utilities.h"

class FolderHost : public testing::Test {
protected:
    FolderHost() {
        std::filesystem::create_directory(place);
        context = KpxContextCreate((disk.path + "/cache.dat").c_str(), 100);
        notify = KpxNotifyCreateFromCallback(context, take, this);
    }
    ~FolderHost() override {
        KpxFolderClose(folder, 0);
        KpxNotifyClose(notify);
        KpxContextClose(context);
    }

    void open(int scanning = KpxScanRescan) {
        folder = KpxFolderOpenFromPath(context, place.c_str());
        KpxFolderSetSortOrder(folder, std::array{int(KpxSortNatural)}.data(), 1);
        KpxFolderAdvise(folder, notify);
        KpxFolderSetChangeScanning(folder, scanning);
        KpxCheckForEvents(0);
    }
    void write(const std::string& name, const std::string& text = "text") const {
        std::ofstream(place + "/" + name) << text;
    }

    std::string nameOf(KpxItem item) const {
        KpxItemInfo info;
        return KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) ? info.displayName : "?";
    }
    std::vector<std::string> names() const {
        std::vector<std::string> all;
        for (KpxItem item = KpxFolderGetNextItem(folder, nullptr); item; item = KpxFolderGetNextItem(folder, item))
            all.push_back(nameOf(item));
        return all;
    }
    KpxItem find(const std::string& name) const {
        KpxItem item = KpxFolderGetNextItem(folder, nullptr);
        while (item && nameOf(item) != name)
            item = KpxFolderGetNextItem(folder, item);
        return item;
    }

    static int32_t take(void* user, KpxContext, int32_t code, uintptr_t, uintptr_t second) {
        auto& host = *static_cast<FolderHost*>(user);
        std::string text = std::to_string(code);
        if (code <= KpxItemPreview) {
            const auto& event = *reinterpret_cast<KpxItemEvent*>(second);
            text += " " + host.nameOf(event.item) + (event.flags & KpxRenamed ? " renamed" : "");
        }
        host.told.push_back(text);
        if (host.onNotice) host.onNotice(code);
        return 0;
    }
    // Pumps until this notification was sent. Returns all recorded ones and clears them.
    std::vector<std::string> toldUntil(const std::string& last) {
        EXPECT_TRUE(pumpUntil([&] { return std::ranges::find(told, last) != told.end(); })) << last;
        return std::exchange(told, {});
    }

    RunningCore core;
    TestFolder disk;
    const std::string place = disk.path + "/photos";
    KpxContext context = nullptr;
    KpxNotify notify = nullptr;
    KpxFolder folder = nullptr;
    std::vector<std::string> told;
    std::function<void(int32_t code)> onNotice;
};
