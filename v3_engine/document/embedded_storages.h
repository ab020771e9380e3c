// What embedded objects of other programs keep in a document: a storage for each, whose content belongs to them. It
// survives loading, copying and saving as it is.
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
    // Only those that objects still have; nothing while there are none.
    HRESULT Save(IStorage& to, std::string_view name, const std::set<std::string>& used) const;

private:
    Holder<IStorage> all; // in memory, since the file may be replaced meanwhile
    uint32_t nextNumber = 0;
};
