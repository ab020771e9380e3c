// The document that other programs create by CLSID_V3Document. They load, change and save it through its interfaces.
#pragma once

#include <map>
#include <mutex>

#include "platform/objects/component.h"
#include "platform/objects/storage.h"
#include "v3_engine/document/document_data.h"

class V3Part;

class CV3Document final : public Component<IPersistStorage> {
public:
    explicit CV3Document(const CV3PageSetup& setup = {}) // setup: for a new document
        : setup(setup) {}

    HRESULT QueryInterface(const IID& id, void** out) override; // also returns the interfaces of document_part.h
    HRESULT GetClassID(CLSID* classId) override;
    HRESULT IsDirty() override;
    HRESULT InitNew(IStorage* to) override;
    HRESULT Load(IStorage* from) override;
    HRESULT Save(IStorage* to, bool sameAsLoad) override;
    // Only this marks the document as saved.
    HRESULT SaveCompleted(IStorage* now) override;
    HRESULT HandsOffStorage() override;

    CV3DocData* GetData() const { return data.get(); }      // null before InitNew() or Load()
    Holder<IStorage> GetStorage() const { return storage; } // the storage of its file; may be null
    ArchiveContext context;                                 // for Load() and Save()
    std::string fileName;                                   // chosen by the user; empty until then
    std::shared_ptr<void> library; // keeps the drawing library started, for documents that other programs created

private:
    // Then the data can't be replaced, since the listeners refer to them.
    bool IsShown() const { return data && data->HasListeners(); }
    const CV3PageSetup setup;
    std::recursive_mutex mutex;
    Holder<IStorage> storage;
    std::unique_ptr<CV3DocData> data;
    bool isSaved = false; // Save() has written to the storage from which the document was loaded
    std::map<const void*, std::shared_ptr<V3Part>> parts; // by the addresses of their table rows
};
