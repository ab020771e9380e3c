// The layers of a drawing, which are the same on all pages. The settings of the drawing are properties of special
// layers with negative numbers.
#pragma once

#include "platform/objects/unknown.h"

struct LayerRemoval; // a layer that was removed from a document and can be restored
struct tagVNXDOCSETTINGS;
struct tagVNXTRANSPORTHEADER;

#pragma GCC visibility push(default)

class IVnxVirtualLayers : public IUnknown {
public:
    static constexpr IID iid = {0x99CB262C, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    enum SpecialLayer : int {
        documentGeometry = -6,
        pageDisplay = -5,
        masterPage = -4,
        masterGuidelines = -3,
        pageGuidelines = -2,
        grid = -1,
    };
    enum Property : int { // the value of a property is a number, or the address of the type in the remark
        name = 0,         // const char*
        visible = 1,
        printable = 2,
        locked = 3,
        snap = 4,
        gridType = 5, // 1 = dots, 2 = lines
        gridStepX = 6,
        gridStepY = 7,
        dotMultiplier = 8,
        lineMultiplier = 9,
        displayElements = 10,
        snapRange = 11, // in pixels of a view
        userValue = 12,
        unit = 13,             // CLSID
        paperColor = 14,       // tagCOLORDATALITE
        pageSize = 15,         // SIZE, in document units
        margins = 16,          // a RECT whose right and bottom are offsets from the page's right and bottom edge
        origin = 17,           // a POINT relative to the page's corner
        absoluteOrigin = 18,   // POINT
        pagePosition = 19,     // a POINT on the desktop; read-only, like the next two
        unitsPerInch = 20,     // a number
        desktopRectangle = 21, // RECT
    };

    // Inserts the layer behind the one with this number, or at the front if there is none. Returns the new number.
    virtual HRESULT AddLayer(int behind, int* index, const int* ids, intptr_t* values, int count) = 0;
    virtual HRESULT AddLayerFromRecord(int behind, int* index, const tagVNXTRANSPORTHEADER* record) = 0;
    virtual HRESULT DeleteLayer(int layer) = 0;
    virtual HRESULT MoveLayer(int layer, int behind) = 0;
    virtual HRESULT GetLayerRange(int* lowest, int* highest) = 0;
    virtual HRESULT IsPropertySupported(int layer, int id, int* settable) = 0;
    virtual HRESULT AccessLayerProperties(bool set, int layer, const int* ids, intptr_t* values, int count) = 0;
    struct LayerProperties {
        int layer;
        int count;
        const int* ids;
        intptr_t* values;
    };
    virtual HRESULT AccessLayerPropertiesBatch(bool set, const LayerProperties* entries, int count) = 0;
    virtual HRESULT SetActiveLayer(int layer) = 0;
    virtual HRESULT GetActiveLayer(int* layer) = 0;
    virtual HRESULT GetSettings(tagVNXDOCSETTINGS* settings) = 0;
    virtual HRESULT SetSettings(const tagVNXDOCSETTINGS* settings) = 0;
    // The caller owns what RemoveLayer() returns, until it restores or frees it.
    virtual HRESULT RestoreLayer(LayerRemoval* removal) = 0;
    virtual HRESULT RemoveLayer(int layer, LayerRemoval** removal) = 0;
    virtual HRESULT FreeLayerRecord(LayerRemoval* removal) = 0;
    virtual HRESULT SuspendNotifications(bool suspend) = 0; // calls can be nested
};

#pragma GCC visibility pop
