// The document that others make by CLSID_V3Document and load, change and save through its interfaces.
#pragma once

#include <mutex>

#include "platform/objects/component.h"
#include "platform/objects/storage.h"
#include "v3_engine/document/document_data.h"

class CV3Document final : public Component<IPersistStorage> {
public:
    explicit CV3Document(const CV3PageSetup& setup = {}) // of a new document
        : setup(setup) {}

    HRESULT GetClassID(CLSID* classId) override;
    HRESULT IsDirty() override;
    HRESULT InitNew(IStorage* to) override;
    HRESULT Load(IStorage* from) override;
    HRESULT Save(IStorage* to, bool sameAsLoad) override;
    // The document counts as saved from here on, and not before.
    HRESULT SaveCompleted(IStorage* now) override;
    HRESULT HandsOffStorage() override;

    CV3DocData* GetData() const { return data.get(); } // null until it is new or loaded
    ArchiveContext context;                            // for Load() and Save()

private:
    const CV3PageSetup setup;
    std::recursive_mutex mutex;
    Holder<IStorage> storage;
    std::unique_ptr<CV3DocData> data;
    bool isSaved = false; // into the storage that it was loaded from
};
