// The layers of a document, which are the same on every page, and its settings, which are properties of special layers.
#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "common/drawing/layers.h"
#include "drawing/document/document_part.h"
#include "drawing/document/special_layers.h"

class CDocUnknown;
class CLayerData;
class CServer;

class CVirtualLayers final : public DocumentMember<IVnxVirtualLayers> {
public:
    explicit CVirtualLayers(CDocUnknown& document);

    HRESULT AddLayer(int behind, int* index, const int* ids, intptr_t* values, int count) override;
    HRESULT AddLayerFromRecord(int behind, int* index, const tagVNXTRANSPORTHEADER* record) override;
    HRESULT DeleteLayer(int layer) override;
    HRESULT MoveLayer(int layer, int behind) override;
    HRESULT GetLayerRange(int* lowest, int* highest) override;
    HRESULT IsPropertySupported(int layer, int id, int* settable) override;
    HRESULT AccessLayerProperties(bool set, int layer, const int* ids, intptr_t* values, int count) override;
    HRESULT AccessLayerPropertiesBatch(bool set, const LayerProperties* entries, int count) override;
    HRESULT SetActiveLayer(int layer) override;
    HRESULT GetActiveLayer(int* layer) override;
    HRESULT GetSettings(tagVNXDOCSETTINGS* settings) override;
    HRESULT SetSettings(const tagVNXDOCSETTINGS* settings) override;
    HRESULT RemoveLayer(int layer, LayerRemoval** removal) override;
    HRESULT RestoreLayer(LayerRemoval* removal) override;
    HRESULT FreeLayerRecord(LayerRemoval* removal) override;
    HRESULT SuspendNotifications(bool suspend) override;

    HRESULT AddBaseLayer(); // adds the first layer and activates it
    // Returns an existing layer with the record's name or adds one. Layers in `taken` are skipped, since another record
    // stands for them.
    HRESULT AddLayerFromRecord(int behind, int* index, const tagVNXTRANSPORTHEADER* record,
                               const std::unordered_set<int>& taken);
    bool isOpen(int layer) const; // visible and not locked
    // Returns a layer where new objects are visible and selectable: the active layer, else the topmost open one, else a
    // new one.
    int layerForNewObjects();
    SpecialLayers special;

private:
    template <typename Record>
    void notify(uint32_t code, Record&& record);
    int layerCount() const;
    CLayerData* layer(int index) const; // on the first existing page; it has the same properties on all pages
    HRESULT readProperties(int index, const int* ids, intptr_t* values, int count) const;
    HRESULT writeProperties(int index, const int* ids, const intptr_t* values, int count);
    HRESULT setLayer(int index, const int* ids, intptr_t* values, int count);

    CDocUnknown& document;
    int suspensions = 0;
};

const char* displayName(const std::string& layerName);
void SetAllLayersValue(IVnxVirtualLayers& layers, int value); // excluding special layers
bool IsLayerEmpty(CServer& pages, int page, int layer);       // also false if there is no such layer
