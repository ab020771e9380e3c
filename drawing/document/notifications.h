// Notifications of a document about changes, for its tools, views, selection and the host. The remarks name the record
// that comes with each code; codes without a remark have the same record as the one before.
#pragma once

#include "drawing/document/object_data.h"

class IVnxSelection;
class IVnxView;

namespace CoreNotify {
enum : uint32_t {
    unitChange = 400,     // no record
    layerPreChange = 401, // LayerChange
    layerChange = 402,
    activeLayerChange = 403, // TwoLayers: new, old
    layerPostAdd = 404,      // OneLayer
    layerPreDelete = 405,
    layerPostDelete = 406,
    layerPreMove = 407, // TwoLayers: old number, new number
    layerPostMove = 408,
    settingsChange = 409, // no record
    activate = 410,
    deactivate = 411,
    preUndo = 413,
    postUndo = 414,
    viewPageChange = 420, // View
    objectsPostAdd = 423, // Objects
    objectsPreDelete = 424,
    objectsChange = 425,
    objectsPreMove = 426, // Objects, with the old position
    objectsPostMove = 427,
    selectionPreChange = 430, // Selection
    selectionPostChange = 431,
    pagePostAdd = 433, // Page
    pagePreDelete = 434,
    pagePostDelete = 435,
    guidelinePostAdd = 437, // Guideline
    guidelinePreDelete = 438,
    guidelinePreChange = 439,
    guidelinePostChange = 440,
    originChange = 441, // no record
};

template <typename Record>
struct Header {
    uint32_t size = sizeof(Record);
    int32_t isPage = 0;
};

struct Page : Header<Page> {
    explicit Page(int number)
        : index(number) {
        isPage = 1;
    }
    int32_t reserved = 0;
    int32_t index;
};
struct Objects : Header<Objects> {
    Objects(const tagOBJECTDATA* array, uint32_t length)
        : count(length)
        , objects(array) {}
    uint32_t count;
    const tagOBJECTDATA* objects;
};
struct OneLayer : Header<OneLayer> {
    explicit OneLayer(int number)
        : layer(number) {}
    int32_t layer;
};
struct TwoLayers : Header<TwoLayers> {
    TwoLayers(int one, int other)
        : first(one)
        , second(other) {}
    int32_t first, second;
};
struct LayerChange : Header<LayerChange> {
    int32_t layer = 0; // negative: a special layer
    const int* ids = nullptr;
    intptr_t* values = nullptr;
    int32_t count = 0;
};
struct Guideline : Header<Guideline> {
    Guideline(int page, CStdNode* line)
        : index(page)
        , node(line) {}
    int32_t index;
    CStdNode* node;
};
struct Selection : Header<Selection> {
    Selection(IVnxSelection* which, bool any)
        : selection(which)
        , hasObjects(any) {
        isPage = 1;
    }
    IVnxSelection* selection;
    uint32_t hasObjects;
};
struct View : Header<View> {
    View(IVnxView* changed, int shown)
        : view(changed)
        , page(shown) {
        isPage = 1;
    }
    IVnxView* view;
    int32_t page;
};
} // namespace CoreNotify
