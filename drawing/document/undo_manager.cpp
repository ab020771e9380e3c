// The undo manager of a document. Its history is a list of steps, which consist of elementary changes. Undone steps are
// at the end of the list.
#include <deque>
#include <vector>

#include "drawing/document/document_data.h"
#include "drawing/document/notifications.h"
#include "drawing/document/undo.h"
#include "drawing/document/undo_access.h"
#include "drawing/services/host.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/tool_events.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

namespace {
struct Step {
    std::string name;
    bool named = false;
    bool wasModified = false;                    // whether the document was modified before the step
    std::vector<Holder<IVnxUndoRecord>> records; // in the order of the changes
};

class CUndoManager final : public Component<IVnxUndoManager> {
public:
    explicit CUndoManager(IUnknown* document)
        : document(document) {}

    HRESULT Undo() override {
        if (nesting > 0) return E_UNEXPECTED;
        const uint32_t before = takenBack;
        finishWork();
        if (takenBack != before) return S_OK; // a tool has reverted its unfinished operation
        if (done == 0) return S_FALSE;
        undoNewest();
        return S_OK;
    }
    HRESULT Redo() override {
        if (nesting > 0) return E_UNEXPECTED;
        finishWork();
        if (done == steps.size()) return S_FALSE;
        replay([&](RECT* refresh) {
            for (const auto& record : steps[done].records)
                record->Redo(refresh, document);
            ++done;
        });
        return S_OK;
    }

    HRESULT Revert(bool undoFirst) override {
        if (nesting > 0 || done < steps.size()) return E_UNEXPECTED;
        if (steps.empty()) return S_FALSE;
        // If the document was saved after the step, the file contains it.
        const bool leavesNoTrace = undoFirst && !steps.back().wasModified && isModified();
        if (undoFirst) {
            undoNewest();
            ++takenBack;
        }
        forgetFrom(undoFirst ? done : done - 1);
        if (leavesNoTrace) mark(false);
        return S_OK;
    }
    HRESULT Flush(bool redoOnly) override {
        if (nesting > 0) return E_UNEXPECTED;
        forgetFrom(redoOnly ? done : 0);
        return S_OK;
    }

    HRESULT GetUndoName(const char** name) override {
        // If there is no step, 0 - 1 is an invalid index.
        if (!name || nesting > 0 || !isWorkOpen()) return nameOf(done - 1, name);
        *name = nullptr;
        return S_OK;
    }
    HRESULT GetRedoName(const char** name) override { return nameOf(done, name); }

    HRESULT StartTracking(const char* caption, uint32_t captionId) override {
        return exported(
            [&] {
                brackets.reserve(brackets.size() + 1);
                if (disabled == 0 && nesting == 0) {
                    next = {.wasModified = isModified()};
                    ++stepNumber;
                    next.named = caption || captionId;
                    next.name = caption ? caption : captionId ? libraryText(captionId) : std::string();
                    state = unchanged;
                }
                brackets.push_back(disabled == 0);
                if (disabled > 0) return S_FALSE;
                ++nesting;
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT StopTracking() override {
        if (brackets.empty()) return E_UNEXPECTED;
        const bool recorded = brackets.back();
        brackets.pop_back();
        if (!recorded) return S_FALSE;
        if (--nesting > 0) return S_OK;
        if (state == unchanged) return S_OK;
        if (state == unrecorded) forgetFrom(done);
        trim();
        if (disabled == 0) mark(true);
        return S_OK;
    }
    bool IsTracking() override { return nesting > 0 && disabled == 0; }
    uint64_t GetOpenStep() override { return IsTracking() ? stepNumber : 0; }

    HRESULT AddRecord(IUnknown* record) override {
        if (nesting == 0) return E_UNEXPECTED;
        if (!record) return E_INVALIDARG;
        if (disabled > 0) return S_OK;
        auto change = Holder<IVnxUndoRecord>::query(record);
        if (!change) return E_INVALIDARG;
        return exported(
            [&] {
                if (state != recorded) {
                    forgetFrom(done);
                    steps.push_back(std::move(next));
                    ++done;
                    state = recorded;
                }
                steps.back().records.push_back(std::move(change));
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    HRESULT DisableTracking() override {
        ++disabled;
        if (nesting > 0 && state == unchanged) state = unrecorded;
        return S_OK;
    }
    HRESULT EnableTracking() override {
        if (disabled == 0) return E_UNEXPECTED;
        --disabled;
        return S_OK;
    }

    HRESULT SetLimit(uint32_t newLimit) override {
        limit = newLimit;
        if (nesting == 0) trim();
        return S_OK;
    }
    void Close() override {
        brackets.clear();
        nesting = 0;
        forgetFrom(0);
    }

private:
    // Makes tools complete their current operation, for example text input. It becomes a step, which is undone next.
    void finishWork() const {
        const auto owner = Holder<IVnxDocument>::query(document);
        if (owner && disabled == 0) owner->RefreshTools();
    }
    bool isWorkOpen() const {
        const auto tools = Holder<IVnxToolHost>::query(document);
        return KmfToolSendEvent(tools.get(), nullptr, ToolEvent::isWorkOpen, nullptr) == S_OK;
    }

    void undoNewest() {
        auto& records = steps[done - 1].records;
        replay([&](RECT* refresh) {
            for (auto record = records.rbegin(); record != records.rend(); ++record)
                (*record)->Undo(refresh, document);
            --done;
        });
    }

    template <typename Replay>
    void replay(Replay work) {
        const UndoAccess access(document);
        const auto tools = Holder<IVnxToolHost>::query(document);
        ++disabled;
        KmfToolSendEvent(tools.get(), nullptr, CoreNotify::preUndo, nullptr);
        if (access.selection) {
            access.selection->Control(IVnxSelection::beginChanges);
            access.selection->DeselectAll();
        }
        if (access.views) access.views->SendCommand(nullptr, IVnxView::leaveDatabase, nullptr);
        RECT refresh;
        work(&refresh);
        if (access.views) {
            access.views->SendCommand(nullptr, IVnxView::enterDatabase, nullptr);
            if (refresh != RECT()) access.views->UpdatePage(-1, &refresh);
        }
        if (access.selection) access.selection->Control(IVnxSelection::endChanges);
        KmfToolSendEvent(tools.get(), nullptr, CoreNotify::postUndo, nullptr);
        --disabled;
        mark(true);
        trim();
    }

    HRESULT nameOf(size_t step, const char** name) const {
        if (!name) return E_INVALIDARG;
        *name = nullptr;
        if (nesting > 0) return E_UNEXPECTED;
        if (step >= steps.size()) return S_FALSE;
        if (steps[step].named) *name = steps[step].name.c_str();
        return S_OK;
    }

    // Deletes the newest steps first, as they may depend on older ones.
    void forgetFrom(size_t first) {
        while (steps.size() > first)
            steps.pop_back();
        done = std::min(done, first);
    }

    // Deletes old steps only if there are too many steps as well as too many records, so many small steps can be kept.
    void trim() {
        constexpr size_t recordsPerStep = 50;
        size_t records = 0, count = 0;
        for (size_t step = done; step-- > 0;) {
            records += steps[step].records.size();
            if (++count <= limit || records <= recordsPerStep * limit) continue;
            steps.erase(steps.begin(), steps.begin() + ptrdiff_t(step + 1));
            done -= step + 1;
            return;
        }
    }

    bool isModified() const {
        const CKWDoc* data = KmfGetKWDocFromIUnknownNR(document);
        return data && data->IsDirty(false);
    }
    void mark(bool isModified) const {
        if (CKWDoc* const data = KmfGetKWDocFromIUnknownNR(document)) data->SetDirty(isModified);
    }

    IUnknown* const document; // the document owns this object
    std::deque<Step> steps;
    // The step that is being recorded. It is added to `steps` with its first record: commands that change nothing keep
    // the steps that can be redone. `unrecorded`: recording was disabled during the step, so there may be changes
    // without a record.
    Step next;
    enum { unchanged, unrecorded, recorded } state = unchanged;
    uint64_t stepNumber = 0;
    uint32_t takenBack = 0;     // counts the steps that tools have reverted
    size_t done = 0;            // number of steps that aren't undone
    std::vector<bool> brackets; // one entry for each open StartTracking(); false: recording was disabled
    int nesting = 0;            // number of entries in `brackets` that are true
    int disabled = 0;
    uint32_t limit = 20;
};

Holder<IVnxUndoManager> managerOf(IUnknown* document) {
    Holder<IVnxUndoManager> manager;
    if (const auto owner = Holder<IVnxDocument>::query(document)) owner->GetUndoManager(manager.out());
    return manager;
}

template <typename... Parameters, typename... Arguments>
HRESULT ask(IUnknown* document, HRESULT (IVnxUndoManager::*operation)(Parameters...), Arguments... arguments) {
    const auto manager = managerOf(document);
    return manager ? (manager.get()->*operation)(arguments...) : E_INVALIDARG;
}
} // namespace

Holder<IVnxUndoManager> makeUndoManager(IUnknown* document) {
    return Holder<IVnxUndoManager>::take(new CUndoManager(document));
}

int KmfUndoIsTracking(IUnknown* document) {
    const auto manager = managerOf(document);
    return manager && manager->IsTracking();
}
HRESULT KmfUndoStartTracking(IUnknown* document, const char* caption) {
    return ask(document, &IVnxUndoManager::StartTracking, caption, 0u);
}
HRESULT KmfUndoStartTracking(IUnknown* document, uint32_t captionId) {
    return ask(document, &IVnxUndoManager::StartTracking, nullptr, captionId);
}
HRESULT KmfUndoStopTracking(IUnknown* document) { return ask(document, &IVnxUndoManager::StopTracking); }
HRESULT KmfUndoDisableTracking(IUnknown* document) { return ask(document, &IVnxUndoManager::DisableTracking); }
HRESULT KmfUndoEnableTracking(IUnknown* document) { return ask(document, &IVnxUndoManager::EnableTracking); }
HRESULT KmfUndoRevert(IUnknown* document, int undoFirst) {
    return ask(document, &IVnxUndoManager::Revert, undoFirst != 0);
}
HRESULT KmfUndoFlushRedo(IUnknown* document) { return ask(document, &IVnxUndoManager::Flush, true); }
