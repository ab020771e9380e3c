/*
 * Starts and stops the library for the process and for single threads. The first KmfInit() runs a
 * table of steps in order, further calls only count, and the last KmfDone() stops the started
 * steps in reverse. Threads attach themselves with KmfThreadInit(), or also to the services of the
 * main thread by impersonation. Three component classes wrap these pairs of calls, so that
 * releasing an object ends what creating it began.
 */
#include "drawing/services/library.h"

#include <cfenv>
#include <mutex>
#include <utility>

#include "common/components/component_calls.h"
#include "common/drawing/document.h"
#include "common/drawing/fonts.h"
#include "common/drawing/library.h"
#include "common/drawing/selection.h"
#include "common/language/language_files.h"
#include "drawing/plugins/plugin_files.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/services/class_table.h"
#include "drawing/services/clipboard_watch.h"
#include "drawing/services/format_registry.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/library_state.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/screen_dc.h"
#include "drawing/services/stock_objects.h"
#include "platform/base/exported.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/component.h"
#include "platform/windows/host.h"
#include "platform/windows/resources.h"

namespace {
// Resets rounding mode and floating-point exceptions, which other libraries may have changed. Drawings must always look
// the same.
void setFloatingPoint() { std::fesetenv(FE_DFL_ENV); }

HRESULT startHost() {
    KceInitialize();
    return S_OK;
}
void stopHost() { KceUninitialize(); }

HRESULT loadTexts() {
    const auto file = LanguageFiles(programFolder()).find("KVect5Res");
    libraryState().texts = file ? LoadResourceLibrary(*file) : nullptr;
    if (!libraryState().texts) return E_FAIL;
    libraryState().textsExtension = path::extension(*file);
    return S_OK;
}
void freeTexts() {
    // The handle is cleared before the library is freed, so libraryText() finds either valid texts
    // or none.
    FreeResourceLibrary(std::exchange(libraryState().texts, nullptr));
    libraryState().textsExtension.clear();
}

HRESULT startThread() { return KmfThreadInit(0); }
void stopThread() { KmfThreadDone(0); }

// Creates the stock objects on the main thread, before other threads need them. Classes that aren't linked are skipped.
HRESULT makeStockObjects() {
    // A class that is linked but can't be created is an error, unlike one that isn't linked.
    for (const CLSID& id : {CLSID_VnxFontManager, CLSID_VnxUnitManager, CLSID_VnxFontList, CLSID_VnxLibraryServices})
        if (LibraryClasses::find(id) && !stockObject<IUnknown>(id)) return E_OUTOFMEMORY;
    const auto fonts = stockObject<IVnxFontManager>(CLSID_VnxFontManager, WhenMissing::nothing);
    return fonts ? fonts->RegisterProvider(CLSID_VnxSystemFontProvider) : S_OK;
}
void releaseObjects() {
    releaseStockObjects();
    releaseGlobalUIManager();
}

Holder<IVnxLibraryServices> existingServices() {
    return stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices, WhenMissing::nothing);
}

// Data that is transferred between documents passes through a document of its own.
HRESULT makeTransportDocument() {
    const auto services = existingServices();
    // Without the services there are no documents to transfer, which isn't an error.
    if (!services) return S_OK;
    // Matched by ThreadDetach() in releaseDocuments(), which also runs if creating the document
    // fails below.
    services->ThreadAttach();
    if (!LibraryClasses::find(CLSID_VnxDocument)) return S_OK;
    Holder<IUnknown> document;
    const HRESULT result = services->CreateDocument(document.out(), nullptr, nullptr);
    Holder<IVnxSelection> selection;
    if (const auto made = Holder<IVnxDocument>::query(document.get())) made->GetSelection(selection.out());
    // Never ended: this selection needs no notifications.
    if (selection) selection->Control(IVnxSelection::beginChanges);
    SetTransportDocument(std::move(document));
    return result;
}
// The documents are let go before the thread detaches from the services.
void releaseDocuments() {
    unwatchClipboard();
    SetActiveDocument(nullptr);
    SetTransportDocument({});
    if (const auto services = existingServices()) services->ThreadDetach();
}

// If plug-ins are missing, there are fewer tools, but everything else works.
HRESULT startTools() {
    // Only the hooks decide the result. What LoadConfiguration() returns is ignored.
    const HRESULT result = InstallToolHooks();
    if (SUCCEEDED(result)) LoadConfiguration();
    return result;
}
void stopTools() {
    UnloadConfiguration();
    removeToolHooks();
}

// A stop function must cope with a start that failed halfway, or before it did anything.
struct Step {
    HRESULT (*start)();
    void (*stop)();
};
// Later steps rely on earlier ones: the transport document needs the services among the stock
// objects. Stopping in reverse releases the documents while these services still exist.
constexpr Step steps[] = {
    {startHost, stopHost},
    {loadTexts, freeTexts},
    {startThread, stopThread},
    {makeStockObjects, releaseObjects},
    {LibraryFormats::registerAll, ieReleaseAllFormats},
    {startTools, stopTools},
    {makeTransportDocument, releaseDocuments},
};

struct Running {
    // Recursive, because the lock is held while the steps run. Code called by a step may use
    // KmfInit() or KmfDone() on the same thread without blocking itself.
    std::recursive_mutex lock;
    int count = 0;
    size_t started = 0; // number of steps to be stopped, including a failed one, which may be half done
    HRESULT result = S_OK;
};
Running& running() {
    static auto* state = new Running;
    return *state;
}

HRESULT start() {
    // Set before the first step, so isLibraryThread() already gives the right answer during the
    // start.
    libraryState().mainThread = GetCurrentThreadId();
    libraryState().redrawQuality = LibraryState::normalQuality;
    HRESULT result = S_OK;
    for (const Step& step : steps) {
        // Counted before it runs, so a failed step is stopped too. If loadTexts() fails, this is
        // 2, and stop() calls freeTexts() and then stopHost().
        ++running().started;
        result = exported(step.start, E_OUTOFMEMORY);
        if (FAILED(result)) break;
    }
    return result;
}

void stop() {
    // The number goes down before the call, so a step isn't stopped twice if its stop function
    // leads back here.
    while (running().started > 0)
        exported(steps[--running().started].stop);
    running().result = S_OK;
    libraryState().mainThread = 0;
}

// Objects that keep the library, or its initialisation for the calling thread, active during their lifetime.
class CLibraryLifetime final : public Component<IUnknown> {
public:
    static IUnknown* make() {
        // Without documents the library is useless to hosts.
        if (!LibraryClasses::find(CLSID_VnxLibraryServices)) return nullptr;
        if (SUCCEEDED(KmfInit(KmfScreenDC, 0, nullptr))) return new CLibraryLifetime;
        // A failed KmfInit() has still raised the count, so it needs its KmfDone() as well.
        KmfDone(0);
        return nullptr;
    }

private:
    ~CLibraryLifetime() override { KmfDone(KmfFlushClipboard); }
};

class CThreadLifetime final : public Component<IUnknown> {
public:
    static IUnknown* make() { return SUCCEEDED(KmfThreadInit(KmfScreenDC)) ? new CThreadLifetime : nullptr; }

private:
    ~CThreadLifetime() override { KmfThreadDone(0); }
};

class CImpersonation final : public Component<IUnknown> {
public:
    static IUnknown* make() { return new CImpersonation; }

private:
    ~CImpersonation() override { KmfRevertImpersonation(token); }
    // Impersonation begins when the member is initialised. If it fails, the token is 0 and the
    // destructor reverts nothing, but the object is created all the same.
    const int token = KmfImpersonateMainThread();
};

const LibraryClasses classes{{CLSID_VnxLibraryLifetime, CLibraryLifetime::make},
                             {CLSID_VnxThreadLifetime, CThreadLifetime::make},
                             {CLSID_VnxImpersonation, CImpersonation::make}};
} // namespace

LibraryState& libraryState() {
    static auto* state = new LibraryState;
    return *state;
}
// False on all threads while the library is stopped, as its thread id is then 0.
bool isLibraryThread() { return GetCurrentThreadId() == libraryState().mainThread; }

// Every call needs a KmfDone(), even a failed one, because the count is raised first.
HRESULT KmfInit(uint32_t flags, intptr_t, int32_t* error) {
    setFloatingPoint();
    if (error) *error = 0;
    std::lock_guard guard(running().lock);
    // The start isn't tried again: after a failure, further calls return the same error until the
    // count has dropped to 0 and KmfInit() is called anew.
    if (++running().count > 1) return FAILED(running().result) ? running().result : S_FALSE;
    if (flags & KmfScreenDC) GetThreadScreenDC();
    return running().result = start();
}

HRESULT KmfDone(uint32_t flags) {
    std::lock_guard guard(running().lock);
    if (running().count == 0) return E_UNEXPECTED;
    if (--running().count > 0) return S_FALSE;
    // Must come before stop(), which releases the objects that may still have to supply the copied
    // data.
    if (flags & KmfFlushClipboard && isMainThread() && hasHost())
        exported(OleFlushClipboard); // so that copied data remains available
    stop();
    return S_OK;
}

HRESULT KmfThreadInit(uint32_t flags) {
    setFloatingPoint();
    return exported(
        [&] {
            if (flags & KmfScreenDC && !GetThreadScreenDC()) return E_OUTOFMEMORY;
            return KceAttachThread() ? S_OK : E_OUTOFMEMORY;
        },
        E_OUTOFMEMORY);
}

HRESULT KmfThreadDone(uint32_t) {
    return exported(
        [] {
            // The screen DC is released only if detaching succeeds. Otherwise it is kept and the
            // result is S_FALSE.
            if (!KceDetachThread()) return S_FALSE;
            releaseThreadScreenDC();
            return S_OK;
        },
        E_FAIL);
}

int KmfImpersonateMainThread() {
    return exported([]() -> int {
        if (FAILED(KmfThreadInit(0))) return false;
        const auto services = existingServices();
        if (services && SUCCEEDED(services->ThreadAttach())) return true;
        // Takes back the first half if the second fails, so a token of 0 means that there is
        // nothing to revert.
        KmfThreadDone(0);
        return false;
    });
}

int KmfRevertImpersonation(int token) {
    if (!token) return 0;
    return exported([] {
        // The reverse of the order in KmfImpersonateMainThread(): first the services, then the
        // thread.
        if (const auto services = existingServices()) services->ThreadDetach();
        return KmfThreadDone(0);
    });
}

// The requirement consists of a family of systems and a level. This system counts as the newest level of family 3.
int KmfVerifyVersion(uint32_t requirement) {
    constexpr uint32_t family = 3;
    // The family is in bits 16 to 19, and the level isn't checked: 0x30002 and 0x30004 both pass.
    return (requirement >> 16 & 0xF) == family;
}
int KmfVerifyVersionEqual(uint32_t requirement) {
    const WORD level = LOWORD(requirement);
    // Here the level counts too: 0x30002 passes, but 0x30000 and 0x30004 don't.
    return KmfVerifyVersion(requirement) && level >= 1 && level <= 3;
}
