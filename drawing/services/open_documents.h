// The documents that are open, the active one among them, and what all their views follow.
#pragma once

#include <vector>

#include "drawing/services/class_ids.h"

class CKWDoc;
class IVnxUIManager;

// What a document component answers to the library alone.
class IDocumentData : public IUnknown {
public:
    static constexpr IID iid = {0x7A1D4C02, 0x5E0B, 0x4F6B, {0x9C, 0x31, 0x52, 0x8E, 0x0D, 0xB7, 0x64, 0x1F}};
    virtual CKWDoc* GetData() = 0; // null until there is any
};

// A document registers itself when it is made and leaves before it dies. From any thread.
HRESULT RegisterDocument(IUnknown* document);
HRESULT UnregisterDocument(IUnknown* document);
std::vector<Holder<IUnknown>> openDocuments();  // the newest first, the transport document too
HRESULT SetActiveDocument(IUnknown* document);  // the old one hears of it first; null: none
HRESULT DeactivateDocument(IUnknown* document); // S_FALSE when it isn't the active one
void SetTransportDocument(IUnknown* document);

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
void KmfProcessIncomingCalls();

IVnxUIManager* KmfGetGlobalUIManager(int create); // with a reference
intptr_t KmfGetDialogData(int item);
HRESULT KmfInitDialogData(tagVNXCOPYOPTIONS* options);
HRESULT KmfInvokeAppHelp(intptr_t a, intptr_t b);
}
#pragma GCC visibility pop

HDC GetThreadScreenDC(); // the calling thread's, kept until KmfThreadDone
