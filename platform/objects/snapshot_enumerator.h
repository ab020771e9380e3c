// The enumerator of components, as a template for any type of record.
#pragma once

#include <algorithm>
#include <vector>

#include "platform/objects/component.h"

// Enumerates a copy of the records that was made when it was created.
template <typename Interface, typename Record>
class SnapshotEnumerator : public Component<Interface> {
public:
    explicit SnapshotEnumerator(std::vector<Record> records, size_t at = 0)
        : records(std::move(records))
        , at(at) {}

    HRESULT Next(uint32_t count, Record* out, uint32_t* fetched) override {
        if (fetched) *fetched = 0;
        if (!out || (!fetched && count != 1)) return E_POINTER;
        const size_t copied = std::min<size_t>(count, records.size() - at);
        std::copy_n(records.begin() + ptrdiff_t(at), copied, out);
        at += copied;
        if (fetched) *fetched = uint32_t(copied);
        return copied == count ? S_OK : S_FALSE;
    }
    HRESULT Skip(uint32_t count) override {
        const size_t skipped = std::min<size_t>(count, records.size() - at);
        at += skipped;
        return skipped == count ? S_OK : S_FALSE;
    }
    HRESULT Reset() override {
        at = 0;
        return S_OK;
    }
    HRESULT Clone(Interface** copy) override {
        if (!copy) return E_POINTER;
        *copy = new SnapshotEnumerator(records, at);
        return S_OK;
    }

private:
    const std::vector<Record> records;
    size_t at;
};
