// The document that others make by CLSID_V3Document and load, change and save through its interfaces.
#pragma once

#include <map>
#include <mutex>

#include "platform/objects/component.h"
#include "platform/objects/storage.h"
#include "v3_engine/document/document_data.h"

class V3Part;

class CV3Document final : public Component<IPersistStorage> {
public:
    explicit CV3Document(const CV3PageSetup& setup = {}) // of a new document
        : setup(setup) {}

    HRESULT QueryInterface(const IID& id, void** out) override; // also those of v3_engine/document/document_part.h
    HRESULT GetClassID(CLSID* classId) override;
    HRESULT IsDirty() override;
    HRESULT InitNew(IStorage* to) override;
    HRESULT Load(IStorage* from) override;
    HRESULT Save(IStorage* to, bool sameAsLoad) override;
    // The document counts as saved from here on, and not before.
    HRESULT SaveCompleted(IStorage* now) override;
    HRESULT HandsOffStorage() override;

    CV3DocData* GetData() const { return data.get(); }      // null until it is new or loaded
    Holder<IStorage> GetStorage() const { return storage; } // on which it stands; may be null
    ArchiveContext context;                                 // for Load() and Save()
    std::string fileName;                                   // the user's; empty: it has none yet
    std::shared_ptr<void> library; // the drawing library, kept started for callers from outside

private:
    bool IsShown() const { return data && data->HasListeners(); } // they know the data with which they began
    const CV3PageSetup setup;
    std::recursive_mutex mutex;
    Holder<IStorage> storage;
    std::unique_ptr<CV3DocData> data;
    bool isSaved = false;                                 // into the storage that it was loaded from
    std::map<const void*, std::shared_ptr<V3Part>> parts; // by their classes
};
