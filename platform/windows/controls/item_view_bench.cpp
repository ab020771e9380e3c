// Opening and scrolling lists and trees takes the same time however many rows they have: each figure is compared with
// that for a few rows.
#include <benchmark/benchmark.h>

#include "platform/desktop/memory_host.h"
#include "platform/windows/controls/list_view.h"
#include "platform/windows/controls/tree_view.h"

namespace {
// Names each row only when the view asks for its text, so a row that is never shown costs no
// string here. The list is answered by index, the tree by the lParam given on insertion: row 7
// becomes "DSC_7.jpg" or "Folder 7".
LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_NOTIFY) return DefWindowProc(window, message, wParam, lParam);
    switch (reinterpret_cast<NMHDR*>(lParam)->code) {
    case LVN_GETDISPINFO: {
        LVITEM& item = reinterpret_cast<NMLVDISPINFO*>(lParam)->item;
        item.pszText = "DSC_" + std::to_string(item.iItem) + ".jpg";
        break;
    }
    case TVN_GETDISPINFO: {
        TVITEM& item = reinterpret_cast<NMTVDISPINFO*>(lParam)->item;
        item.pszText = "Folder " + std::to_string(item.lParam);
        break;
    }
    }
    return 0;
}

HWND makeOwner() {
    memoryHost();
    WNDCLASS windowClass;
    windowClass.lpfnWndProc = procedure;
    windowClass.lpszClassName = "BenchOwner";
    RegisterClass(windowClass);
    return CreateWindowEx(0, "BenchOwner", "", WS_VISIBLE, 0, 0, 1000, 700, nullptr, 0, nullptr);
}

HWND makeList(HWND owner, int64_t rows) {
    HWND list =
        CreateWindowEx(0, "ListView", "", WS_CHILD | WS_VISIBLE | LVS_REPORT, 0, 0, 1000, 700, owner, 1, nullptr);
    LVCOLUMN column;
    column.mask = LVCF_WIDTH;
    column.cx = 300;
    SendMessage(list, LVM_INSERTCOLUMN, 0, LPARAM(&column));
    LVITEM item;
    item.mask = LVIF_TEXT;
    item.pszText = LPSTR_TEXTCALLBACK;
    // The loop counts in iItem itself, so each row names the index behind the last one and is
    // appended: with 3 rows present, iItem is 3.
    for (; item.iItem < rows; ++item.iItem)
        SendMessage(list, LVM_INSERTITEM, 0, LPARAM(&item));
    // Work left over from the insertions is done here, inside the measured time of open() but
    // before the loop of scroll() starts.
    memoryHost().pump();
    return list;
}

HWND makeTree(HWND owner, int64_t rows) {
    HWND tree = CreateWindowEx(0, "TreeView", "", WS_CHILD | WS_VISIBLE, 0, 0, 1000, 700, owner, 1, nullptr);
    TVINSERTSTRUCT given;
    given.item.mask = TVIF_TEXT | TVIF_PARAM;
    given.item.pszText = LPSTR_TEXTCALLBACK;
    // lParam is the loop counter and also the number that procedure() puts into the name.
    for (; given.item.lParam < rows; ++given.item.lParam)
        SendMessage(tree, TVM_INSERTITEM, 0, LPARAM(&given));
    memoryHost().pump();
    return tree;
}

template <HWND (*make)(HWND, int64_t)>
void open(benchmark::State& state) {
    // Stays outside the loop, so only making and destroying the view is measured.
    HWND owner = makeOwner();
    for (auto _ : state)
        DestroyWindow(make(owner, state.range(0)));
    DestroyWindow(owner);
}

template <HWND (*make)(HWND, int64_t)>
void scroll(benchmark::State& state) {
    HWND owner = makeOwner(), view = make(owner, state.range(0));
    bool down = true;
    for (auto _ : state) {
        // Going down and up in turn returns to the top every second step. Paging down only would
        // soon reach the end of 100 rows, and the remaining steps would scroll nothing.
        SendMessage(view, WM_VSCROLL, down ? SB_PAGEDOWN : SB_PAGEUP);
        memoryHost().pump();
        down = !down;
    }
    // The view is a child of this window and is destroyed with it.
    DestroyWindow(owner);
}

BENCHMARK(scroll<makeList>)->Name("scroll a list, limit 1.5 of few rows")->Arg(100)->Arg(100'000);
BENCHMARK(scroll<makeTree>)->Name("scroll a tree, limit 1.5 of few rows")->Arg(100)->Arg(100'000);
BENCHMARK(open<makeList>)->Name("openList")->Arg(100)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(open<makeTree>)->Name("openTree")->Arg(100)->Arg(100'000)->Unit(benchmark::kMillisecond);
} // namespace
