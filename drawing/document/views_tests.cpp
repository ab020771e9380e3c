/*
 * Tests the list of views, the display flags derived from settings, and named views. The Views
 * fixture puts three recording views into a list and calls them through XVnxDocumentViews, so a
 * test can check what reached which view. DrawingView adds real threads to show that DatabaseLock
 * keeps readers out while objects change. Named views are tested by a round trip through records
 * kept in memory.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <mutex>
#include <thread>

#include "common/test_drawings.h"
#include "drawing/document/document_views.h"
#include "drawing/document/named_views.h"
#include "drawing/document/record_block.h"
#include "drawing/document/view_bits.h"
#include "drawing/services/node_calls.h"
#include "platform/objects/component.h"

namespace {
// Stands in for a real view: it stores the state it is given and logs commands and updates for the
// tests to compare. An update without an area is logged as an empty rectangle.
class TestView : public Component<SilentView> {
public:
    HRESULT Command(int code, void*) override {
        commands.push_back(code);
        return S_OK;
    }
    HRESULT SetDrawState(uint32_t state) override {
        drawState = state;
        return S_OK;
    }
    HRESULT GetDrawState(uint32_t* state) override {
        *state = drawState;
        return S_OK;
    }
    HRESULT SetCurrentPage(int shown) override {
        page = shown;
        return S_OK;
    }
    HRESULT GetCurrentPage(int* shown) override {
        *shown = page;
        return S_OK;
    }
    HRESULT Zoom(int mode, void* data) override {
        if (mode != zoomToState) return E_NOTIMPL;
        zoom = *static_cast<tagVNXZOOMSTATE*>(data);
        return S_OK;
    }
    HRESULT GetZoomState(tagVNXZOOMSTATE* state) override {
        *state = zoom;
        return S_OK;
    }
    HRESULT DrawDocument(const RECT* area) override {
        updates.push_back(area ? *area : RECT());
        return S_OK;
    }

    std::vector<int> commands;
    std::vector<RECT> updates;
    uint32_t drawState = 0;
    int page = 1;
    tagVNXZOOMSTATE zoom;
};
using View = Holder<TestView>;
View newView() { return View::take(new TestView); }
// Turns a number into a distinct handle value; no window is created.
HWND window(uintptr_t number) { return reinterpret_cast<HWND>(number); }

struct Views : testing::Test {
    Views() {
        for (size_t i = 0; i < 3; ++i)
            list->add(shown[i].get(), window(i + 1));
    }
    Holder<CPaintServer> list = Holder<CPaintServer>::take(new CPaintServer(nullptr));
    View shown[3] = {newView(), newView(), newView()};
    Holder<IUnknown> component = Holder<IUnknown>::take(new Component<IUnknown>);
    // The list is supplied by a function, so a test can also imitate a document that has no list
    // yet.
    XVnxDocumentViews all{*component, [this] { return list.get(); }};
};

TEST_F(Views, HearOfTheOutermostPairsOnly) {
    using Codes = std::vector<int>;
    // The depth of the 8 and 9 pair runs 1, 2, 1, 0, so only the first 8 and the second 9 are
    // sent. The code 5 belongs to no pair and passes straight through.
    for (const int code : {1, 8, 8, 5, 9, 2, 9, 9, 2}) // the last two end commands have no matching begin
        EXPECT_EQ(all.SendCommand(nullptr, code, nullptr), S_OK);
    EXPECT_EQ(shown[0]->commands, (Codes{1, 8, 5, 2, 9}));
    {
        const DatabaseLock lock(*list);
        const View late = newView();
        list->add(late.get(), window(9));
        // The view was added while the lock was held, so add() sent it the command that the others
        // had received earlier.
        EXPECT_EQ(late->commands, (Codes{8})) << "it may not read either";
        list->remove(late.get());
    }
    all.SendCommand(shown[1].get(), 7, nullptr);
    EXPECT_EQ(shown[0]->commands.back(), 7);
    // This view was skipped, so its last command is still the 9 sent when the lock ended.
    EXPECT_EQ(shown[1]->commands.back(), 9);
}

TEST_F(Views, AreFoundWhileOthersComeAndGo) {
    uint32_t position = 0;
    Holder<IVnxView> view;
    EXPECT_EQ(all.GetFirstView(&position, view.out()), S_OK);
    EXPECT_EQ(view.get(), shown[0].get());
    list->remove(shown[0].get());
    list->remove(shown[1].get());
    // The position is 1 here and views 1 and 2 are gone, so the search goes on to view 3.
    EXPECT_EQ(all.GetNextView(&position, view.out()), S_OK);
    EXPECT_EQ(view.get(), shown[2].get());
    EXPECT_EQ(all.GetNextView(&position, view.out()), S_FALSE);
    EXPECT_EQ(position, 0u);
    EXPECT_FALSE(view);
    EXPECT_EQ(all.FindViewByWindow(window(3), view.out()), S_OK);
    EXPECT_EQ(all.FindViewByWindow(window(1), view.out()), S_FALSE);
    EXPECT_EQ(all.CreateView(view.out(), nullptr, 0), E_INVALIDARG);
    XVnxDocumentViews early(*component, [] { return nullptr; });
    EXPECT_EQ(early.UpdateAllViews(), E_UNEXPECTED);
}

TEST_F(Views, ShowWhatTheSettingsSay) {
    tagVNXDOCSETTINGS settings;
    settings.grid.flags |= tagVNXGRIDSETTINGS::visible;
    settings.flags |= tagVNXDOCSETTINGS::displayVisible;
    settings.displayElements = 0x12;
    // The 1 lies outside the groups that the three functions write and must survive them.
    shown[0]->drawState = showLines | showMasterGuidelines | 1;
    ApplyGridViewBits(settings.grid, all);
    ApplyGuidelineViewBits(settings, all);
    ApplyLayerViewBits(settings, all);
    EXPECT_EQ(shown[0]->drawState, 1u | 512 | 2048 | 16 | 0x10000 | 64 | 8192);
    makeView = [](CKWDoc*, HWND, int, const RECT*) { return Holder<IVnxView>::take(new TestView); };
    Holder<IVnxView> made;
    EXPECT_EQ(all.CreateView(made.out(), window(7), 0), S_OK);
    // makeView is global, so it is reset to keep later tests from creating views with it.
    makeView = nullptr;
    EXPECT_EQ(static_cast<TestView*>(made.get())->drawState, (usualDrawState | 512 | 64 | 8192) & ~(1024u | 4096));

    shown[1]->page = 2;
    const RECT backwards = {50, 60, 10, 20};
    // Only the second view shows page 2, so it alone is updated, and the area arrives with its
    // corners in ascending order.
    EXPECT_EQ(all.UpdatePage(2, &backwards), S_OK);
    EXPECT_EQ(shown[1]->updates, (std::vector<RECT>{{10, 20, 50, 60}}));
    EXPECT_TRUE(shown[0]->updates.empty());
}

// Its thread draws whenever it may read the document.
class DrawingView final : public TestView {
public:
    // The thread holds the mutex for one whole pass over the objects. The objects must outlive the
    // view, because the thread reads them until the destructor has joined it.
    explicit DrawingView(CStdServer& objects)
        : thread([this, &objects] {
            while (!ended) {
                const std::lock_guard guard(reading);
                for (CStdNode* node = objects.GetFirst(); node; node = node->next())
                    drawn += node->userFlags;
            }
        }) {}
    ~DrawingView() override {
        ended = true;
        thread.join();
    }
    HRESULT Command(int code, void*) override {
        // Locking waits until the current pass is finished and then keeps the thread out until
        // enterDatabase. Both commands must come from the same thread, since a std::mutex may only
        // be unlocked by the thread that locked it.
        if (code == IVnxView::leaveDatabase) reading.lock();
        if (code == IVnxView::enterDatabase) reading.unlock();
        return S_OK;
    }

private:
    std::mutex reading;
    std::atomic<bool> ended = false;
    std::atomic<int> drawn = 0;
    // Declared last so that the mutex and the flags exist before the thread starts using them.
    std::thread thread;
};

TEST(ViewList, KeepsDrawingThreadsOffWhatChanges) {
    const auto objects = Holder<CStdServer>::take(new CStdServer);
    const auto list = Holder<CPaintServer>::take(new CPaintServer(nullptr));
    for (int i = 0; i < 3; ++i)
        list->add(Holder<IVnxView>::take(new DrawingView(*objects)), window(1));
    for (int i = 0; i < 300; ++i) {
        // The inner lock must not reach the views: a second leaveDatabase would lock a mutex that
        // this thread already holds.
        const DatabaseLock lock(*list), inner(*list);
        // At 50, 150 and 250 a view joins under the lock; its thread may already be reading, and
        // add() waits for it before anything changes.
        if (i % 100 == 50) list->add(Holder<IVnxView>::take(new DrawingView(*objects)), window(1));
        if (i % 3 == 2)
            KDBEDelete(objects->GetFirst());
        else
            KDBEAddToEnd(objects.get(), KDBECreateNode(new CObjBase));
    }
    // Of 300 rounds, 200 add an object and 100 delete one. The first two rounds add, so there is
    // something to delete in the third.
    EXPECT_EQ(objects->GetCount(), 100u);
}

class Records final : public Component<IVnxRecordSink> {
public:
    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t, void*) override {
        const char* bytes = reinterpret_cast<const char*>(record);
        // Copies the whole record, header included, so that it can be read back after the call.
        all.emplace_back(bytes, bytes + record->size);
        return S_OK;
    }
    HRESULT BeginImport(void**, intptr_t) override { return S_OK; }
    HRESULT EndImport(void*) override { return S_OK; }
    HRESULT SetImportOption(void*, int, intptr_t) override { return S_OK; }
    std::vector<std::vector<char>> all;
};

// A comma follows every name, so an empty name still shows up in the result.
std::string namesOf(IVnxNamedViews& views) {
    std::string all, name;
    for (int i = 0; views.GetViewName(i, &name) == S_OK; ++i)
        all += name + ",";
    return all;
}

TEST(NamedViews, ArePlacesThatViewsReturnTo) {
    const auto views = makeNamedViews();
    const View view = newView();
    view->page = 3;
    view->zoom = {1, {10, 20, 30, 40}};
    int index = 7;
    EXPECT_EQ(views->AddView(view.get(), "C", IVnxNamedViews::atFront, &index), S_OK);
    EXPECT_EQ(index, 0);
    view->page = 1;
    views->AddView(view.get(), "A", 9, &index); // there is no view 9, so it is inserted at the front
    EXPECT_EQ(index, 0);
    views->AddView(view.get(), "Žluť", 0, &index);
    EXPECT_EQ(index, 1);
    EXPECT_EQ(namesOf(*views), "A,Žluť,C,");
    EXPECT_EQ(views->AddView(views.get(), "no view", 0, &index), E_INVALIDARG);

    EXPECT_EQ(views->ApplyView(2, view.get()), S_OK);
    // "C" was stored while the view was on page 3, and the later change to page 1 didn't affect
    // it.
    EXPECT_EQ(view->page, 3);
    EXPECT_EQ(view->zoom.shown, (RECT{10, 20, 30, 40}));

    const struct {
        int index, after;
        const char* expected;
    } moves[] = {
        {0, 1, "Žluť,A,C,"}, {2, -1, "C,Žluť,A,"}, {0, 0, "C,Žluť,A,"}, {0, 2, "Žluť,A,C,"}, {1, 9, "A,Žluť,C,"}};
    for (const auto& move : moves) {
        EXPECT_EQ(views->MoveView(move.index, move.after), S_OK);
        EXPECT_EQ(namesOf(*views), move.expected);
    }

    const auto written = Holder<Records>::take(new Records);
    views->SetViewName(2, nullptr);
    EXPECT_EQ(views->WriteViews(written.get(), nullptr), S_OK);
    // The name takes six bytes in UTF-8 and a terminating zero, which fit into the 8 extra bytes;
    // an empty name adds none.
    EXPECT_EQ(written->all[1].size(), 56u + 8);
    EXPECT_EQ(written->all[2].size(), 56u);
    const auto read = makeNamedViews();
    for (const auto& record : written->all)
        EXPECT_EQ(read->ReadViewRecord(reinterpret_cast<const tagVNXTRANSPORTHEADER*>(record.data())), S_OK);
    EXPECT_EQ(namesOf(*read), "A,Žluť,,");
    std::vector<char> endless = written->all[1];
    const uint32_t shorter = uint32_t(endless.size()) - 4;
    // The size is the first field of the record. Cutting it from 64 to 60 leaves four bytes of the
    // name and no terminating zero, so the record must be refused.
    memcpy(endless.data(), &shorter, sizeof shorter);
    EXPECT_EQ(read->ReadViewRecord(reinterpret_cast<const tagVNXTRANSPORTHEADER*>(endless.data())), E_INVALIDARG);

    EXPECT_EQ(views->DeleteView(0), S_OK);
    EXPECT_EQ(views->DeleteView(2), E_INVALIDARG);
    EXPECT_EQ(views->UpdateView(2, view.get()), E_INVALIDARG);
}
} // namespace
