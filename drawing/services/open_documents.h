// The open documents, the active one, and settings that apply to all their views.
#pragma once

#include <vector>

#include "drawing/services/class_ids.h"

class CKWDoc;
class CKWPalette;
class CServer;
class IVnxVirtualLayers;

// Interface of a document component for the library only.
class IDocumentData : public IUnknown {
public:
    static constexpr IID iid = {0x7A1D4C02, 0x5E0B, 0x4F6B, {0x9C, 0x31, 0x52, 0x8E, 0x0D, 0xB7, 0x64, 0x1F}};
    virtual CKWDoc* GetData() = 0; // null before the document is initialised
    virtual CServer* GetPaletteServer() = 0;
    virtual CKWPalette* GetActivePalette() = 0; // borrowed, like the palette server
    virtual bool TryAddRef() = 0;               // false: the document is being destroyed
};

// Called by the constructor and the destructor of a document, on any thread.
HRESULT RegisterDocument(IDocumentData* document);
HRESULT UnregisterDocument(IDocumentData* document);
std::vector<Holder<IUnknown>> openDocuments();  // the newest first; includes the transport document
HRESULT SetActiveDocument(IUnknown* document);  // notifies the old one first; null: no document is active
HRESULT DeactivateDocument(IUnknown* document); // S_FALSE: it isn't the active one
void SetTransportDocument(Holder<IUnknown> document);

#pragma GCC visibility push(default)
extern "C" {
IUnknown* KmfDocGetFirst(); // returned without a reference, like the next two documents
IUnknown* KmfDocGetNext(IUnknown* document);
int KmfOpenDocumentCount(); // excluding the transport document
IUnknown* KmfGetTransportDocumentNR();
HRESULT KmfGetHostObject(IUnknown** document); // returns the active document; S_FALSE: there is none
HRESULT KmfGetActiveDocument2(void** out, const IID& interfaceId);
CKWDoc* KmfGetKWDocFromIUnknownNR(IUnknown* document);
int KmfCompareCOMObject(IUnknown* a, IUnknown* b); // whether both are null or the same object

void KmfSetRedrawQuality(int quality);
int KmfGetRedrawQuality();
void KmfSetView_TextAsCurves(int asCurves);
int KmfIsActiveLayerAccessible(IVnxVirtualLayers** layers); // visible and not locked; negative: failure
void KmfProcessIncomingCalls();
}
#pragma GCC visibility pop
