// The settings of a document, which callers access as properties of the layers -1 to -6, and the effects of changing
// them.
#pragma once

#include "drawing/document/document_settings.h"

class CDocUnknown;

class SpecialLayers {
public:
    explicit SpecialLayers(CDocUnknown& document)
        : document(document) {}

    static bool supports(int layer, int id, bool* settable);
    HRESULT get(int layer, const int* ids, intptr_t* values, int count) const;
    // Stops at the first property that can't be set; previous ones remain changed.
    HRESULT set(int layer, const int* ids, const intptr_t* values, int count);

    void replace(const tagVNXDOCSETTINGS& settings); // invalid values are ignored
    HRESULT setPageSize(SIZE size);

private:
    struct Property;
    static const Property properties[];
    static const Property* find(int layer, int id);
    HRESULT store(const Property& property, intptr_t value);
    HRESULT storeRecord(int id, const void* record);
    void placePage();
    void placeMarginGuidelines();
    void placeOrigin();

    CDocUnknown& document;
};
