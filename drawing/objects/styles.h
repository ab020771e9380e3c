// Fills, transparencies, pens, shadows and arrows. Their data is a plain block, which records contain unchanged.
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
    uint32_t size; // minimum size of the data
    // Returns false for invalid data. Resets values that mustn't come from outside.
    bool (*accept)(std::vector<uint32_t>& data);
    // Adds the styles that the data itself refers to.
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
    std::vector<uint32_t> data; // empty before the style is loaded
    std::vector<StyleReference> references;
    size_t inTable = 0; // the number of references that are in the record's own table
};

// Replaces a palette colour by its current value, since palettes exist only in this process.
void detachFromPalette(tagCOLORDATALITE& color);

// Creates a style with this data. Returns an empty holder if the class doesn't accept it.
#pragma GCC visibility push(default)
Holder<IVnxStyle> makeStyle(const CLSID& id, const void* data, uint32_t size,
                            std::span<const StyleReference> references = {});
#pragma GCC visibility pop
Holder<IVnxStyle> makeTextStyle(const tagTEXTDATA& text);

// Keeps a style in a document's table during its lifetime. The style remains if something else uses it then.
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
    int32_t id() const { return number; } // -1: it couldn't be added
    HRESULT error() const { return result; }

private:
    IVnxStyleList* const styles;
    int32_t number = IVnxStyleList::noStyle;
    HRESULT result = E_FAIL;
};
