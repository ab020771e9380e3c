// The data of embedded objects of other programs: one storage for each, whose contents only those programs know. They
// are loaded, copied and saved unchanged.
#pragma once

#include <set>
#include <string>

#include "platform/objects/storage.h"

class CV3EmbeddedStorages {
public:
    HRESULT Create(Holder<IStorage>& storage, std::string& name);
    HRESULT Open(std::string_view name, Holder<IStorage>& storage) const;
    HRESULT Destroy(std::string_view name);
    uint32_t GetNextNumber() const { return nextNumber; }

    HRESULT Load(IStorage& from, uint32_t next);
    // Saves only the storages that objects use, as the element `name`. If there are none, that is removed.
    HRESULT Save(IStorage& to, std::string_view name, const std::set<std::string>& used) const;

private:
    Holder<IStorage> all; // a copy in memory, since the document's file may be replaced
    uint32_t nextNumber = 0;
};
