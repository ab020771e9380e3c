/*
 * Loads the drawing library when it is first opened, unloads it after the last close(), and lets
 * one thread at a time use it. The state sits in one shared Library, guarded by its Turn: open()
 * and close() take the turn for their own duration, a Call for its whole life.
 */
#include "common/components/drawing_library.h"

#include "common/components/component_calls.h"
#include "platform/base/message_queue.h"
#include "platform/base/module.h"

namespace {
constexpr uint32_t insideProcess = 1;

template <typename Interface>
Holder<Interface> create(const CLSID& classId) {
    Holder<Interface> object;
    KceCreateInstance(classId, nullptr, insideProcess, Interface::iid, object.outVoid());
    return object;
}

// A lock; threads that wait for it handle component calls meanwhile.
class Turn {
public:
    // A thread that already has the turn passes without waiting, so calls can nest. Only the
    // holder touches `depth`; `holder` is atomic because waiting threads compare it too.
    void take() {
        const ThreadId self = GetCurrentThreadId();
        if (holder != self) MessageQueue::current().waitServingCalls(isFree);
        holder = self;
        ++depth;
    }
    void leave() {
        if (--depth > 0) return;
        // Cleared before the event is set, or the next thread's id could be overwritten with 0.
        holder = 0;
        isFree.set();
    }

private:
    Event isFree{Event::autoReset, true};
    std::atomic<ThreadId> holder = 0;
    int depth = 0; // how many times the holder has locked it
};

struct Library {
    Turn turn;
    int uses = 0;
    HMODULE module = nullptr;
    Holder<IUnknown> lifetime; // keeps the library started
    Holder<IVnxLibraryServices> services;

    Result<void> start() {
        const auto loaded = loadModule("Kmf5");
        // A missing library isn't an error: `services` stays null, and a Call then converts to
        // false.
        if (!loaded) return {};
        KceInitialize();
        module = *loaded;
        lifetime = create<IUnknown>(CLSID_VnxLibraryLifetime);
        if (lifetime) services = create<IVnxLibraryServices>(CLSID_VnxLibraryServices);
        if (services) return {};
        // Must be determined before stop(), which resets `lifetime`.
        const bool isSilent = !lifetime; // the library has no document services
        stop();
        return isSilent ? Result<void>() : Error{E_FAIL, "The drawing library's services don't start."};
    }
    void stop() {
        if (!module) return;
        // The objects go before the module that holds their code.
        services.reset();
        lifetime.reset();
        KceUninitialize();
        freeModule(std::exchange(module, nullptr));
    }
};
Library& library() {
    static auto* const shared = new Library; // never destroyed, since drawings may exist until the process ends
    return *shared;
}

struct Taken {
    Taken() { library().turn.take(); }
    ~Taken() { library().turn.leave(); }
};
} // namespace

Result<void> DrawingLibrary::open() {
    const Taken turn;
    Library& all = library();
    ++all.uses;
    return all.services ? Result<void>() : all.start();
}

void DrawingLibrary::close() {
    const Taken turn;
    Library& all = library();
    if (all.uses > 0 && --all.uses == 0) all.stop();
}

DrawingLibrary::Call::Call() {
    // Taken even if there are no services, since the destructor gives the turn back in every case.
    library().turn.take();
    services = library().services.get();
    if (!services) return;
    if (const auto pass = procAddress<int()>(library().module, "KmfImpersonateMainThread")) cookie = pass();
}

DrawingLibrary::Call::~Call() {
    if (cookie != 0 && library().module)
        if (const auto revert = procAddress<int(int)>(library().module, "KmfRevertImpersonation")) revert(cookie);
    library().turn.leave();
}
