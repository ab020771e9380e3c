// Benchmarks with large folders: expanding a branch of the folder tree, and selecting, sorting and showing rows in the
// item list.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "browser_core/thumbnails/test_pictures.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "platform/desktop/memory_host.h"

namespace {
constexpr int count = 10'000;

// Creates the entries on disk first and the window last. The members are complete before the
// constructor's body runs, so disk and core can be used there.
struct LargeFolder {
    explicit LargeFolder(bool folders) {
        for (int i = 0; i < count; ++i) {
            // The names run from 100000 to 109999. As all have six digits, their order as text is
            // also their order as numbers. The .jpg files contain just a word, so no time goes
            // into decoding pictures.
            const std::string path = disk.path + "/" + std::to_string(100'000 + i);
            if (folders)
                std::filesystem::create_directory(path);
            else
                std::ofstream(path + ".jpg") << "text";
        }
        GetApplicationState().cache = core.cache;
        frame.Create({.x = 0, .y = 0, .cx = 1280, .cy = 800, .style = WS_VISIBLE});
    }
    MemoryHost& desktop = memoryHost();
    TestFolder disk;
    TestProgram program;
    CoreWithCache core;
    CAppContext context;
    CWnd frame;
};

void openBranch(benchmark::State& state) {
    LargeFolder large(true);
    large.context.SetMyPicturesFolder(large.disk.path);
    CKpxTreeCtrl tree;
    tree.Create(large.frame, 0, {0, 0, 240, 800});
    tree.Attach(large.core.cache, large.context);
    for (auto _ : state) {
        tree.SetNavigatorMode(PictureFolders);
        large.desktop.pump();
        // The 10,000 folders and the root. A smaller number would mean that the measured time
        // doesn't cover the whole branch.
        if (tree.GetCount() != count + 1) state.SkipWithError("the branch isn't open");
        // Emptying the tree isn't measured, but each round needs it, so that the branch is built
        // from nothing again.
        state.PauseTiming();
        tree.SetNavigatorMode(NoFolders);
        state.ResumeTiming();
    }
}
BENCHMARK(openBranch)->Unit(benchmark::kMillisecond);

struct OpenList : LargeFolder {
    OpenList()
        : LargeFolder(false) {
        browser.Create(frame, 0, {0, 0, 1280, 800});
        browser.Attach(core.cache, context);
        browser.GetItemList().ResetColumns();
        browser.SetListMode(ReportMode);
        browser.OpenPath(disk.path, {}, false);
        desktop.pump();
        // Key presses go to the window with the focus, so the list needs it before a benchmark
        // presses one.
        SetForegroundWindow(frame);
        SetFocus(browser.GetItemList());
    }
    CBrowserWnd browser;
};

void selectAllByKeys(benchmark::State& state) {
    OpenList open;
    for (auto _ : state) {
        // Home reduces the selection to the first row, so that Shift+End has to select all the
        // others again in each round.
        open.desktop.press(VK_HOME);
        open.desktop.press(VK_END, MK_SHIFT);
        if (open.browser.CountItems().selected != size_t(count)) state.SkipWithError("not all are selected");
    }
}
BENCHMARK(selectAllByKeys)->Unit(benchmark::kMillisecond);

void nextPage(benchmark::State& state) {
    OpenList open;
    for (auto _ : state)
        open.desktop.press(VK_NEXT);
}
BENCHMARK(nextPage)->Unit(benchmark::kMillisecond);

void sortRows(benchmark::State& state) {
    OpenList open;
    for (auto _ : state) {
        // The sign holds the direction, so each round reverses the order and no sorting finds its
        // work already done.
        open.browser.SetSortOrder(-open.browser.GetSortOrder());
        open.desktop.pump();
    }
}
BENCHMARK(sortRows)->Unit(benchmark::kMillisecond);
} // namespace
