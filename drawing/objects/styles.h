// Fills, transparencies, pens, shadows and arrows. Each is a plain block of data, which its record carries as it
// stands.
#pragma once

#include <span>
#include <utility>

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
    // Adds the styles that the data itself names.
    void (*findInner)(std::vector<uint32_t>& data, std::vector<StyleReference>& references) = nullptr;
};

class CStyle final : public Component<IVnxStyle> {
public:
    explicit CStyle(const StyleClass& description)
        : description(description) {}

    HRESULT GetClassID(CLSID* id) override;
    HRESULT GetValue(const void** value) override;
    HRESULT GetFlag(uint32_t* flag) override;
    HRESULT GetLogFont(LOGFONT* font) override;
    uint32_t GetReferences(const StyleReference** first) override;
    HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) override;
    HRESULT GetDataSize(uint32_t* size) override;
    HRESULT ReadData(uint32_t size, void* record) override;

private:
    const StyleClass& description;
    std::vector<uint32_t> data; // empty until it is loaded
    std::vector<StyleReference> references;
    size_t inTable = 0; // so many of them stand in the record's own table
};

// Palettes live in one process only, so that colours travel as what they look like.
void detachFromPalette(tagCOLORDATALITE& color);

// A style with this data. Empty when the class doesn't accept it.
#pragma GCC visibility push(default)
Holder<IVnxStyle> makeStyle(const CLSID& id, const void* data, uint32_t size,
                            std::span<const StyleReference> references = {});
#pragma GCC visibility pop
Holder<IVnxStyle> makeTextStyle(const tagTEXTDATA& text);

// A style in a document's table for as long as this lives, or somebody else uses it.
class AddedStyle {
public:
    AddedStyle(IVnxStyleList* styles, const Holder<IVnxStyle>& style)
        : styles(styles) {
        result = styles->AddStyle(style.get(), &number);
    }
    ~AddedStyle() {
        if (number != IVnxStyleList::noStyle) styles->ReleaseStyleRef(number);
    }
    AddedStyle(AddedStyle&& other) noexcept
        : styles(other.styles)
        , number(std::exchange(other.number, IVnxStyleList::noStyle))
        , result(other.result) {}
    int32_t id() const { return number; } // -1: it can't be added
    HRESULT error() const { return result; }

private:
    IVnxStyleList* const styles;
    int32_t number = IVnxStyleList::noStyle;
    HRESULT result = E_FAIL;
};
