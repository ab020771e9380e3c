// A document for tests that answers nothing; they override what they ask.
#pragma once

#include "common/drawing_interfaces.h"

class SilentDocument : public IVnxDocument {
public:
    HRESULT GetVirtualLayers(IVnxVirtualLayers**) override { return E_NOTIMPL; }
    HRESULT GetSelection(IVnxSelection**) override { return E_NOTIMPL; }
    HRESULT SetOwnerThread() override { return E_NOTIMPL; }
    int GetPageCount() override { return 0; }
    HRESULT DrawPage(HDC, int, const RECT*, int, const RECT*, const RECT*, intptr_t, const tagVNXDEVICERECORD*,
                     uint32_t, uint32_t, const tagCOLORDATALITE*, int, bool) override {
        return E_NOTIMPL;
    }
    HRESULT GetPageMetafile(METAFILEPICT*, int, const RECT*, const RECT*, intptr_t, const tagVNXDEVICERECORD*, uint32_t,
                            uint32_t, int, bool) override {
        return E_NOTIMPL;
    }
    HRESULT GetUnit(IVnxUnit**) override { return E_NOTIMPL; }
    HRESULT GetPageBounds(int, uint32_t, RECT*, RECT*, RECT*) override { return E_NOTIMPL; }
    HRESULT GetStatistics(tagVNXDOCSTATISTICS*) override { return E_NOTIMPL; }
};
