/*
 * Tests starting and stopping the library, its stock objects and class factories, and the events
 * that documents get. Thing stands for a class of the library and counts how often it is made;
 * Document registers itself and checks that its events arrive on the thread that owns it. Stock
 * objects, open documents, the active document and the clipboard watch are global, so tests have
 * to undo what they set up or the next one sees it.
 */
#include "common/test_drawings.h"
#include "drawing/services/library.h"
#include "drawing/services/test_tool_host.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "common/components/component_calls.h"
#include "drawing/services/class_table.h"
#include "drawing/services/clipboard_watch.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/host.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/stock_objects.h"
#include "drawing/services/tool_events.h"
#include "platform/base/message_queue.h"
#include "platform/base/thread.h"
#include "platform/desktop/memory_host.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/component.h"

extern "C" HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out);
extern "C" HRESULT DllCanUnloadNow();

namespace {
// Atomic, since MakesStockObjectsOnce lets several threads ask for a Thing at once.
std::atomic<int> thingsMade = 0;
constexpr CLSID thingId = {0x7E57, 1, 1, {}};
struct Thing final : Component<IUnknown> {
    Thing() {
        ++thingsMade;
        // Gives other threads a chance to run while the object is half made, so that a missing
        // lock would show up as a second Thing.
        std::this_thread::yield();
    }
};
const LibraryClasses testClasses{{thingId, makeComponent<Thing>, LibraryClass::stock}};

TEST(Library, StartsOnceAndStopsWithItsLastUser) {
    // Stopping without a start is an error and must not disturb the count for the start that
    // follows.
    EXPECT_EQ(KmfDone(0), E_UNEXPECTED);
    // Starts with a value other than 0 to show that KmfInit() writes the result on success too.
    int32_t error = -1;
    ASSERT_EQ(KmfInit(KmfScreenDC, 0, &error), S_OK);
    EXPECT_EQ(error, 0);
    // Also counts as a use although it returns S_FALSE, hence the two calls of KmfDone() below.
    EXPECT_EQ(KmfInit(0, 0, nullptr), S_FALSE);
    EXPECT_TRUE(isLibraryThread());
    const Holder<IUnknown> units = stockObject<IUnknown>(CLSID_VnxUnitManager, WhenMissing::nothing);
    EXPECT_TRUE(units);
    // For a stock class, creating an object yields the shared one.
    EXPECT_EQ(createObject<IUnknown>(CLSID_VnxUnitManager).get(), units.get());
    // WhenMissing::nothing only looks: no Thing was made in this run of the library, so there is
    // none to return.
    EXPECT_FALSE(stockObject<IUnknown>(thingId, WhenMissing::nothing));
    EXPECT_EQ(KmfDone(0), S_FALSE);
    EXPECT_TRUE(KmfGetResourceInstExt());
    EXPECT_EQ(KmfDone(KmfFlushClipboard), S_OK);
    EXPECT_FALSE(KmfGetResourceInstExt());
    // The library has let go of its object, even though `units` still holds a reference to it.
    EXPECT_FALSE(stockObject<IUnknown>(CLSID_VnxUnitManager, WhenMissing::nothing));
}

TEST(Library, CanStartAgainAndAgain) {
    for (int i = 0; i < 1000; ++i) {
        ASSERT_EQ(KmfInit(KmfScreenDC, 0, nullptr), S_OK);
        // Makes the UI manager in each round, so that stopping has something to tear down and the
        // next start must make it anew.
        ASSERT_TRUE(Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true)));
        ASSERT_EQ(KmfDone(KmfFlushClipboard), S_OK);
    }
}

TEST(Library, MakesStockObjectsOnce) {
    // Other tests make Things as well, so the count has to restart here.
    thingsMade = 0;
    std::vector<Holder<IUnknown>> got(8);
    std::vector<std::thread> threads;
    for (auto& mine : got)
        threads.emplace_back([&] { mine = stockObject<IUnknown>(thingId); });
    // Only after the join may this thread read `got`, which the threads fill without a lock.
    for (auto& thread : threads)
        thread.join();
    EXPECT_EQ(thingsMade, 1);
    for (const auto& one : got)
        EXPECT_EQ(one.get(), got[0].get());
    // This test never starts the library, so no KmfDone() would drop the Thing and it would remain
    // for later tests.
    releaseStockObjects();
}

TEST(Library, ServesItsClassesThroughFactories) {
    // Any value but null will do; it shows that a failed call clears the result.
    void* out = &out;
    EXPECT_EQ(DllGetClassObject(&thingId, &IUnknown::iid, &out), E_FAIL);
    EXPECT_EQ(out, nullptr);
    const CLSID unknown = {1, 2, 3, {}};
    Holder<IClassFactory> factory, other;
    ASSERT_EQ(DllGetClassObject(&thingId, &IClassFactory::iid, factory.outVoid()), S_OK);
    // A factory is handed out for an unknown class too. The failure comes later, from
    // CreateInstance().
    ASSERT_EQ(DllGetClassObject(&unknown, &IClassFactory::iid, other.outVoid()), S_OK);
    Holder<IUnknown> object;
    EXPECT_EQ(factory->CreateInstance(nullptr, IUnknown::iid, object.outVoid()), S_OK);
    // With an outer object the call fails in either case, but the code depends on the interface
    // that is asked for.
    EXPECT_EQ(factory->CreateInstance(object.get(), IUnknown::iid, &out), E_FAIL);
    EXPECT_EQ(factory->CreateInstance(object.get(), IClassFactory::iid, &out), E_NOINTERFACE);
    EXPECT_EQ(other->CreateInstance(nullptr, IUnknown::iid, &out), E_FAIL);
    EXPECT_EQ(DllCanUnloadNow(), S_FALSE);
    factory.reset();
    other.reset();
    // Only the factories kept the library loaded: `object` is still alive here.
    EXPECT_EQ(DllCanUnloadNow(), S_OK);
}

// ---- documents and their threads ------------------------------------------------------------------------------------

// Replaces a document: belongs to a thread and counts the events that it receives there.
class Document final : public Component<SilentDocument, SilentToolHost, IDocumentData> {
public:
    // Listed from construction to destruction, so a test controls the list of open documents
    // through its references.
    Document() { RegisterDocument(this); }
    HRESULT SendEvent(IVnxTool*, uint32_t code, void* data) override {
        // The central check: whichever thread sends an event, it has to be handled on the owner's.
        EXPECT_EQ(GetCurrentThreadId(), owner);
        ++events;
        last = code;
        // A tool may send events to other documents while it handles one, also to the sender.
        if (auto* other = static_cast<Document*>(data)) KmfToolSendEvent(other, nullptr, code, nullptr);
        // An arbitrary value that the sender compares, to prove that results travel back between
        // threads.
        return 7;
    }
    HRESULT SetOwnerThread() override {
        owner = GetCurrentThreadId();
        return S_OK;
    }
    HRESULT GetOwnerThread(uint32_t* thread) override {
        *thread = owner;
        return S_OK;
    }
    CKWDoc* GetData() override { return nullptr; }
    CServer* GetPaletteServer() override { return nullptr; }
    CKWPalette* GetActivePalette() override { return nullptr; }
    bool TryAddRef() override { return tryAddRef(); }

    int GetPageCount() override { return 1; }

    // The thread that constructs the document owns it until SetOwnerThread() is called on another
    // one.
    std::atomic<ThreadId> owner = GetCurrentThreadId();
    std::atomic<int> events = 0;
    std::atomic<uint32_t> last = 0;

private:
    ~Document() override { UnregisterDocument(this); }
};

TEST(Documents, AreListedAndActivated) {
    auto first = Holder<Document>::take(new Document), second = Holder<Document>::take(new Document);
    IUnknown* const newest = KmfDocGetFirst();
    // Each interface of a Document may have its own address, so objects are compared by identity
    // and not by pointer. The newest document comes first.
    EXPECT_TRUE(KmfCompareCOMObject(newest, static_cast<IVnxDocument*>(second.get())));
    EXPECT_TRUE(KmfCompareCOMObject(KmfDocGetNext(newest), static_cast<IVnxToolHost*>(first.get())));
    EXPECT_EQ(KmfDocGetNext(static_cast<IVnxDocument*>(first.get())), nullptr);
    EXPECT_FALSE(KmfCompareCOMObject(newest, nullptr));

    SetActiveDocument(static_cast<IVnxDocument*>(first.get()));
    SetActiveDocument(static_cast<IVnxDocument*>(second.get()));
    EXPECT_EQ(first->last, ToolEvent::deactivateDocument);
    EXPECT_EQ(second->last, ToolEvent::activateDocument);
    // The second document has already replaced the first one, so there is nothing to deactivate.
    EXPECT_EQ(DeactivateDocument(static_cast<IVnxDocument*>(first.get())), S_FALSE);
    Holder<IUnknown> active;
    EXPECT_EQ(KmfGetHostObject(active.out()), S_OK);
    EXPECT_TRUE(KmfCompareCOMObject(active.get(), newest));
    active.reset();
    SetActiveDocument(nullptr);
    EXPECT_EQ(KmfGetHostObject(active.out()), S_FALSE);
    second.reset();
    EXPECT_EQ(openDocuments().size(), 1u);
}

TEST(Documents, HearOfChangesOfTheClipboard) {
    memoryHost();
    Holder<Document> document; // loaded on a background thread
    Thread("reader", [&](std::stop_token) { document = Holder<Document>::take(new Document); }).join();
    // The reader thread has ended and can't receive events any more, so this thread takes over the
    // document.
    document->SetOwnerThread();
    SetActiveDocument(static_cast<IVnxDocument*>(document.get()));
    memoryHost().pump();
    // Forgets the events of the activation, so that only changes of the clipboard count.
    document->events = 0;
    // The second round shows that the watch continues after it has reported a change.
    for (int change = 1; change <= 2; ++change) {
        OpenClipboard(nullptr);
        EmptyClipboard();
        CloseClipboard();
        memoryHost().pump();
        EXPECT_EQ(document->events, change);
    }
    EXPECT_EQ(document->last, ToolEvent::clipboardChanged);
    SetActiveDocument(nullptr);
    unwatchClipboard();
}

// Three threads own a document each and permanently send events to each other. Each tool sends an event to the third
// document before it returns.
TEST(Documents, GetEventsAcrossThreadsWithoutAHang) {
    KceInitialize();
    constexpr int rounds = 300;
    std::atomic<Document*> documents[3] = {};
    std::atomic<int> ready = 0, done = 0;
    std::vector<Thread> threads;
    for (size_t i = 0; i < 3; ++i)
        threads.emplace_back("document", [&, i](std::stop_token) {
            ASSERT_EQ(KmfThreadInit(0), S_OK);
            const auto own = Holder<Document>::take(new Document);
            documents[i] = own.get();
            // Waits until all three documents are published; before that, the pointers read below
            // could be null.
            for (++ready; ready < 3;)
                std::this_thread::yield();
            // Thread 0 sends to 1 and passes on 2, thread 1 uses 2 and 0, and thread 2 uses 0 and
            // 1.
            Document* const next = documents[(i + 1) % 3];
            Document* const third = documents[(i + 2) % 3];
            for (int round = 0; round < rounds; ++round) {
                // The receiver sends on to the third document before it returns 7, while that
                // document's thread may itself be waiting for an answer. This only works if
                // waiting threads handle incoming events.
                EXPECT_EQ(KmfToolSendEvent(next, nullptr, ToolEvent::invokeItem, third), 7);
                postToolEvent(static_cast<IVnxDocument*>(third), ToolEvent::clipboardChanged);
                for (const auto& open : openDocuments())
                    EXPECT_TRUE(open);
            }
            // Others may still send to this document, so its thread must go on handling calls
            // until all three have finished their rounds.
            for (++done; done < 3;)
                KceProcessCalls(0);
            // Catches events that were posted after the last pass of the loop but before the last
            // thread reported that it was done.
            KceProcessCalls(0);
            // Each round brings three: one sent directly, one passed on by another document and
            // one posted. With 300 rounds that makes 900.
            EXPECT_EQ(own->events, 3 * rounds);
            // Continues the same counter from 3 to 6, which keeps every document alive until all
            // threads have checked theirs.
            for (++done; done < 6;)
                std::this_thread::yield();
            KmfThreadDone(0);
        });
    threads.clear();
    KceUninitialize();
    EXPECT_TRUE(openDocuments().empty());
}

TEST(Documents, WithoutAThreadGetNoEvents) {
    EXPECT_EQ(KmfToolSendEvent(nullptr, nullptr, 1, nullptr), S_FALSE);
    const auto document = Holder<Document>::take(new Document);
    // Leaves the document with an owner that no longer runs. Sending must then fail instead of
    // waiting for an answer.
    std::thread([&] { document->SetOwnerThread(); }).join();
    EXPECT_EQ(KmfToolSendEvent(document.get(), nullptr, 1, nullptr), E_FAIL);
    EXPECT_EQ(document->events, 0);
}
} // namespace
