// The documents that are open, the active one among them, and what all their views follow.
#pragma once

#include <vector>

#include "drawing/services/class_ids.h"

class CKWDoc;
class CKWPalette;
class CServer;
class IVnxVirtualLayers;

// What a document component answers to the library alone.
class IDocumentData : public IUnknown {
public:
    static constexpr IID iid = {0x7A1D4C02, 0x5E0B, 0x4F6B, {0x9C, 0x31, 0x52, 0x8E, 0x0D, 0xB7, 0x64, 0x1F}};
    virtual CKWDoc* GetData() = 0; // null until there is any
    virtual CServer* GetPaletteServer() = 0;
    virtual CKWPalette* GetActivePalette() = 0; // borrowed, as the list
    virtual bool TryAddRef() = 0;               // false: its last reference has gone, and it is about to leave
};

// A document registers itself when it is made, and leaves in its destructor. From any thread.
HRESULT RegisterDocument(IDocumentData* document);
HRESULT UnregisterDocument(IDocumentData* document);
std::vector<Holder<IUnknown>> openDocuments();  // the newest first, the transport document too
HRESULT SetActiveDocument(IUnknown* document);  // the old one hears of it first; null: none
HRESULT DeactivateDocument(IUnknown* document); // S_FALSE when it isn't the active one
void SetTransportDocument(Holder<IUnknown> document);

#pragma GCC visibility push(default)
extern "C" {
IUnknown* KmfDocGetFirst(); // without a reference, as the next ones
IUnknown* KmfDocGetNext(IUnknown* document);
int KmfOpenDocumentCount(); // without the transport document
IUnknown* KmfGetTransportDocumentNR();
HRESULT KmfGetHostObject(IUnknown** document); // the active one; S_FALSE when there is none
HRESULT KmfGetActiveDocument2(void** out, const IID& interfaceId);
CKWDoc* KmfGetKWDocFromIUnknownNR(IUnknown* document);
int KmfCompareCOMObject(IUnknown* a, IUnknown* b); // both null, or the same object

void KmfSetRedrawQuality(int quality);
int KmfGetRedrawQuality();
void KmfSetView_TextAsCurves(int asCurves);
int KmfIsActiveLayerAccessible(IVnxVirtualLayers** layers); // visible and not locked; negative: a failure
void KmfProcessIncomingCalls();
}
#pragma GCC visibility pop
