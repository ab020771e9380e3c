// Fills, transparencies, pens, shadows and arrows. Each is a plain block of data, which its record carries as it
// stands.
#pragma once

#include <span>

#include "drawing/document/record_block.h"
#include "drawing/document/style.h"
#include "drawing/objects/style_data.h"
#include "drawing/services/class_ids.h"
#include "platform/objects/component.h"

struct StyleClass {
    CLSID id;
    uint32_t recordCode;
    uint32_t size; // of the data; more may follow
    // Refuses what can't be used, and clears what may not come from outside.
    bool (*accept)(std::vector<uint32_t>& data);
};

class CStyle final : public Component<IVnxStyle> {
public:
    explicit CStyle(const StyleClass& description)
        : description(description) {}

    HRESULT GetClassID(CLSID* id) override;
    HRESULT GetValue(const void** value) override;
    HRESULT GetFlag(uint32_t* flag) override;
    uint32_t GetReferences(const StyleReference** first) override;
    HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) override;
    HRESULT GetDataSize(uint32_t* size) override;
    HRESULT ReadData(uint32_t size, void* record) override;

private:
    const StyleClass& description;
    std::vector<uint32_t> data; // empty until it is loaded
    std::vector<StyleReference> references;
};

// Palettes live in one process only, so that colours travel as what they look like.
void detachFromPalette(tagCOLORDATALITE& color);

// A style with this data. Empty when the class doesn't accept it.
Holder<IVnxStyle> makeStyle(const CLSID& id, const void* data, uint32_t size,
                            std::span<const StyleReference> references = {});
