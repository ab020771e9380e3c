// Enumerates a copy of the list. Next() returns S_OK even for less items than requested, since callers rely on this;
// S_FALSE means that there are none left.
#pragma once

#include <vector>

#include "platform/objects/component.h"

template <typename Interface, typename Record, typename Out = Record>
class FormatEnumerator final : public Component<Interface> {
public:
    explicit FormatEnumerator(std::vector<Record> records, size_t at = 0)
        : records(std::move(records))
        , at(at) {}

    HRESULT Next(uint32_t count, Out* out, uint32_t* fetched) override {
        if (fetched) *fetched = 0;
        if (records.empty()) return S_FALSE;
        if (!fetched && count != 1) return E_POINTER;
        if (!out || at == records.size()) return S_FALSE;
        uint32_t copied = 0;
        for (; copied < count && at < records.size(); ++copied)
            out[copied] = handOut(records[at++]);
        if (fetched) *fetched = copied;
        return S_OK;
    }
    HRESULT Skip(uint32_t count) override {
        if (count >= records.size() - at) return S_FALSE;
        at += count;
        return S_OK;
    }
    HRESULT Reset() override {
        at = 0;
        return S_OK;
    }
    HRESULT Clone(Interface** copy) override {
        if (!copy) return E_POINTER;
        *copy = new FormatEnumerator(records, at);
        return S_OK;
    }

private:
    static Out handOut(const Record& record) {
        if constexpr (std::is_same_v<Record, Out>)
            return record;
        else
            return Record(record).release(); // adds a reference
    }

    const std::vector<Record> records;
    size_t at;
};
