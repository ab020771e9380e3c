// Implementations of the drawing interfaces that do nothing. Tests derive from them and override the functions that
// they need.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/views.h"

// The class has no data, ignores its arguments and leaves what output pointers point to untouched.
// Apart from GetPageCount() and PauseSnapping(), its functions return E_NOTIMPL, a failing
// HRESULT, so code that tests FAILED() takes its error path until a test overrides the function. A
// caller that ignores the result reads whatever its variable held before, so that variable needs
// an initial value. Because of "override", a changed signature in the interface stops the
// compilation here instead of leaving an unrelated function behind.
class SilentDocument : public IVnxDocument {
public:
    HRESULT InitNew(int, bool, bool, const CLSID*, const SIZE*) override { return E_NOTIMPL; }
    HRESULT Activate() override { return E_NOTIMPL; }
    HRESULT Deactivate() override { return E_NOTIMPL; }
    HRESULT GetOwnerThread(uint32_t*) override { return E_NOTIMPL; }
    HRESULT SetOwnerThread() override { return E_NOTIMPL; }
    HRESULT GetGuidelines(IVnxGuidelines**) override { return E_NOTIMPL; }
    HRESULT GetVirtualLayers(IVnxVirtualLayers**) override { return E_NOTIMPL; }
    // A test of style counts has to override this one: countUses() in data_pack.cpp asks the
    // document for its style table and turns a failure here into E_INVALIDARG.
    HRESULT GetStyleTable(IVnxStyleList**) override { return E_NOTIMPL; }
    HRESULT GetUIManager(IVnxUIManager**) override { return E_NOTIMPL; }
    HRESULT GetSelection(IVnxSelection**) override { return E_NOTIMPL; }
    HRESULT GetNamedViews(IVnxNamedViews**) override { return E_NOTIMPL; }
    HRESULT GetPageActivation(IVnxPageActivation**) override { return E_NOTIMPL; }
    HRESULT GetUndoManager(IVnxUndoManager**) override { return E_NOTIMPL; }
    HRESULT GetUnit(IVnxUnit**) override { return E_NOTIMPL; }
    // The result is a plain count without room for an error code. With 0, a loop over the pages
    // ends before its first round, whereas E_NOTIMPL as an int would be a negative count.
    int GetPageCount() override { return 0; }
    HRESULT AddPage(int) override { return E_NOTIMPL; }
    HRESULT InsertPageFromRecord(int, int*, const tagVNXTRANSPORTHEADER*) override { return E_NOTIMPL; }
    HRESULT AddPageGuidelines(int, const tagVNXTRANSPORTHEADER*) override { return E_NOTIMPL; }
    HRESULT DeletePage(int) override { return E_NOTIMPL; }
    HRESULT RestorePage(PageRemoval*) override { return E_NOTIMPL; }
    // No PageRemoval is made here. A test that returns one from an override also decides how
    // RestorePage() and FreePageRecord() treat it, as both fail by default.
    HRESULT RemovePage(int, PageRemoval**) override { return E_NOTIMPL; }
    HRESULT FreePageRecord(PageRemoval*) override { return E_NOTIMPL; }
    HRESULT GetPageRect(RECT*) override { return E_NOTIMPL; }
    HRESULT DrawPage(HDC, const RECT&, const DrawRequest&) override { return E_NOTIMPL; }
    HRESULT PrintPages(HDC, const PrintRequest&) override { return E_NOTIMPL; }
    HRESULT GetSheetGrid(HDC, SheetGrid*) override { return E_NOTIMPL; }
    HRESULT DrawPageToBitmaps(HBITMAP, HBITMAP, const RECT&, const DrawRequest&) override { return E_NOTIMPL; }
    HRESULT GetPageMetafile(METAFILEPICT*, const DrawRequest&) override { return E_NOTIMPL; }
    HRESULT GetPageEnhMetafile(HENHMETAFILE*, const DrawRequest&) override { return E_NOTIMPL; }
    // The callback isn't called, not even once to tell the failure; a test that waits for it must
    // override this.
    HRESULT UpdateDocument(ModifiedCallback, intptr_t) override { return E_NOTIMPL; }
    HRESULT SetModified(bool) override { return E_NOTIMPL; }
    HRESULT InsertCustomObject(IVnxDrawObject*, int, int, tagOBJECTDATA*) override { return E_NOTIMPL; }
    HRESULT InsertCustomObjectAt(IVnxDrawObject*, const tagOBJECTDATA*, int, tagOBJECTDATA*) override {
        return E_NOTIMPL;
    }
    HRESULT InsertObjectInView(IVnxDrawObject*, IVnxView*, tagOBJECTDATA*) override { return E_NOTIMPL; }
    HRESULT MoveObject(tagOBJECTDATA*, const tagOBJECTDATA*, int) override { return E_NOTIMPL; }
    HRESULT MoveObjectToLayer(tagOBJECTDATA*, int) override { return E_NOTIMPL; }
    HRESULT DeleteObjects(const tagOBJECTDATA*, uint32_t) override { return E_NOTIMPL; }
    HRESULT RestoreObjects(ObjectsRemoval*) override { return E_NOTIMPL; }
    HRESULT RemoveObjects(const tagOBJECTDATA*, uint32_t, ObjectsRemoval**) override { return E_NOTIMPL; }
    HRESULT FreeRemovedObjects(ObjectsRemoval*) override { return E_NOTIMPL; }
    HRESULT GetTopLevelGroup(const tagOBJECTDATA*, tagOBJECTDATA*) override { return E_NOTIMPL; }
    HRESULT SimplifyGroup(const tagOBJECTDATA*, uint32_t*) override { return E_NOTIMPL; }
    HRESULT Ungroup(const tagOBJECTDATA*) override { return E_NOTIMPL; }
    HRESULT SnapPoint(const SnapRules&, const POINT*, POINT*, POINT*) override { return E_NOTIMPL; }
    // S_FALSE is 1 and counts as success, unlike E_NOTIMPL. Code that checks SUCCEEDED() or
    // FAILED() therefore goes on without an override, while a comparison with S_OK sees a
    // difference.
    HRESULT PauseSnapping(uint32_t, bool) override { return S_FALSE; }
    // The line is a reference to an array of exactly two points, so null or an array of another
    // length doesn't compile. An override has to repeat this type.
    HRESULT SnapPointOnLine(const SnapRules&, const POINT (&)[2], const POINT*, POINT*, POINT*) override {
        return E_NOTIMPL;
    }
    HRESULT HitTest(const HitPlace&, tagOBJECTDATA*, intptr_t*) override { return E_NOTIMPL; }
    HRESULT GetPageBounds(int, uint32_t, RECT*, RECT*, RECT*) override { return E_NOTIMPL; }
    HRESULT GetObjectBounds(const tagOBJECTDATA*, RECT*, RECT*, RECT*) override { return E_NOTIMPL; }
    HRESULT GetObjectImplementation(const tagOBJECTDATA*, IUnknown**) override { return E_NOTIMPL; }
    HRESULT GetStatistics(tagVNXDOCSTATISTICS*) override { return E_NOTIMPL; }
    // Without an enumerator, code that walks through objects stops here; to offer some, a test
    // needs its own IVnxEnumObjects as well as an override.
    HRESULT CreateObjectEnum(int, int, IVnxEnumObjects**) override { return E_NOTIMPL; }
    HRESULT RefreshTools() override { return E_NOTIMPL; }
    HRESULT OnCoreNotify(uint32_t, const void*) override { return E_NOTIMPL; }
};

// Touches no file, stream or clipboard: paths aren't opened, and the records for reading and
// writing aren't filled. All functions return E_NOTIMPL, the closing ones included, so a test in
// which opening succeeds must also override the closing function if the caller checks its result.
class SilentDocumentFile : public IVnxDocumentFile {
public:
    HRESULT PutRecord(tagVNXTRANSPORTHEADER*, uint32_t, CRecordTarget*) override { return E_NOTIMPL; }
    HRESULT CreateTarget(IVnxRecordSink*, IVnxStyleList*, CRecordTarget**, uint32_t) override { return E_NOTIMPL; }
    HRESULT CreateImportTarget(CRecordTarget**) override { return E_NOTIMPL; }
    HRESULT CreateWriteTarget(IVnxRecordSink*, CRecordTarget**) override { return E_NOTIMPL; }
    HRESULT CreateMappedImportTarget(CRecordTarget**) override { return E_NOTIMPL; }
    // Frees nothing, which fits the functions above that create no target. An override that does
    // create one needs a matching override here, or the target outlives its user.
    HRESULT FreeTarget(CRecordTarget*) override { return E_NOTIMPL; }
    HRESULT SetTargetOption(CRecordTarget*, int, intptr_t) override { return E_NOTIMPL; }
    HRESULT GetCurrentRecord(CRecordTarget*, tagVNXTRANSPORTHEADER**) override { return E_NOTIMPL; }
    HRESULT OpenFile(intptr_t, const char*, IVnxProgress*, tagVNXOPENRECORD*, uint32_t) override { return E_NOTIMPL; }
    HRESULT OpenStream(intptr_t, IUnknown*, IVnxProgress*, tagVNXOPENRECORD*, intptr_t) override { return E_NOTIMPL; }
    HRESULT ImportPages(tagVNXOPENRECORD*, IVnxRecordSink*, const FilterOptions&) override { return E_NOTIMPL; }
    HRESULT CloseRead(tagVNXOPENRECORD*) override { return E_NOTIMPL; }
    HRESULT BeginWriteFile(const char*, const WriteRequest&, tagVNXWRITERECORD*) override { return E_NOTIMPL; }
    HRESULT BeginWriteStream(IUnknown*, const WriteRequest&, tagVNXWRITERECORD*) override { return E_NOTIMPL; }
    HRESULT EndWrite(tagVNXWRITERECORD*) override { return E_NOTIMPL; }
    HRESULT CloseWrite(tagVNXWRITERECORD*) override { return E_NOTIMPL; }
    HRESULT CopyToClipboard(const tagVNXCOPYOPTIONS*) override { return E_NOTIMPL; }
    HRESULT CreateDataObject(IDataObject**, const tagVNXCOPYOPTIONS*) override { return E_NOTIMPL; }
    // E_NOTIMPL differs from S_FALSE for the caller: a comparison with S_OK takes both for a no,
    // but SUCCEEDED() rejects only E_NOTIMPL.
    HRESULT CanPaste(IDataObject*) override { return E_NOTIMPL; }
    HRESULT Paste(int, int, IDataObject*, intptr_t, const tagVNXCOPYOPTIONS*) override { return E_NOTIMPL; }
    HRESULT PasteIntoView(IVnxView*, IDataObject*, const POINT*, intptr_t, const tagVNXCOPYOPTIONS*) override {
        return E_NOTIMPL;
    }
    HRESULT ImportFileAt(const char*, CRecordTarget*, const ImportRequest&) override { return E_NOTIMPL; }
    HRESULT ExportFile(const char*, int, bool, bool, const FilterOptions&) override { return E_NOTIMPL; }
    HRESULT ExportPages(const char*, const ExportRequest&) override { return E_NOTIMPL; }
    HRESULT ExportPdf(const char*, const PdfSettings&) override { return E_NOTIMPL; }
    HRESULT ImportFileIntoView(IVnxView*, const char*, const POINT*, bool) override { return E_NOTIMPL; }
    HRESULT SaveFile(const char*, bool, const FilterOptions&, IVnxProgress*) override { return E_NOTIMPL; }
};

// Has no window, document or state. Setters store nothing, so a page passed to SetCurrentPage()
// can't be read back with GetCurrentPage(); a test that needs this overrides both.
class SilentView : public IVnxView {
public:
    HRESULT GetDocument(IVnxDocument**) override { return E_NOTIMPL; }
    HRESULT GetViewUIManager(IVnxUIManager**, bool) override { return E_NOTIMPL; }
    HRESULT ProcessMessage(const MSG*) override { return E_NOTIMPL; }
    HRESULT Command(int, void*) override { return E_NOTIMPL; }
    // Has the same signature as in SilentDocument, so in a class derived from both, one override
    // serves both interfaces.
    HRESULT OnCoreNotify(uint32_t, const void*) override { return E_NOTIMPL; }
    HRESULT GetDeviceType(DrawDevice*) override { return E_NOTIMPL; }
    HRESULT SetDeviceType(const DrawDevice*) override { return E_NOTIMPL; }
    HRESULT SetDrawState(uint32_t) override { return E_NOTIMPL; }
    HRESULT GetDrawState(uint32_t*) override { return E_NOTIMPL; }
    HRESULT SetDrawStateBitsCtrlFilter(uint32_t) override { return E_NOTIMPL; }
    HRESULT GetDrawStateBitsCtrlFilter(uint32_t*) override { return E_NOTIMPL; }
    HRESULT SetRedrawQuality(int) override { return E_NOTIMPL; }
    HRESULT SetCurrentPage(int) override { return E_NOTIMPL; }
    HRESULT GetCurrentPage(int*) override { return E_NOTIMPL; }
    HRESULT GetHWND(HWND*) override { return E_NOTIMPL; }
    HRESULT SetClient(const RECT*) override { return E_NOTIMPL; }
    HRESULT GetClient(RECT*) override { return E_NOTIMPL; }
    HRESULT SetOrigin(const POINT*) override { return E_NOTIMPL; }
    HRESULT Zoom(int, void*) override { return E_NOTIMPL; }
    HRESULT GetZoomState(tagVNXZOOMSTATE*) override { return E_NOTIMPL; }
    HRESULT ScrollBy(const SIZE*, uint32_t) override { return E_NOTIMPL; }
    HRESULT ScrollEnd() override { return E_NOTIMPL; }
    HRESULT EnableScroll(HWND, int, HWND, int) override { return E_NOTIMPL; }
    HRESULT GetDefaultMapper(IVnxMapper**) override { return E_NOTIMPL; }
    HRESULT CreateViewMapper(IVnxMapper**, bool) override { return E_NOTIMPL; }
    HRESULT Update(const RECT*, HRGN) override { return E_NOTIMPL; }
    HRESULT DrawDocument(const RECT*) override { return E_NOTIMPL; }
    HRESULT Synchronize() override { return E_NOTIMPL; }
    // Gives no device context, so there is nothing for ReleaseDeviceDC() to take back. The same
    // goes for GetDrawContext() and ReleaseDrawContext(): a test overrides them in pairs.
    HRESULT GetDeviceDC(HDC*) override { return E_NOTIMPL; }
    HRESULT ReleaseDeviceDC(HDC) override { return E_NOTIMPL; }
    HRESULT GetDrawContext(IVnxDrawContext**, uint32_t, HDC) override { return E_NOTIMPL; }
    HRESULT ReleaseDrawContext(IVnxDrawContext*) override { return E_NOTIMPL; }
};

// Behaves like a document without views: there is no list, and commands, updates and notifications
// reach no view.
class SilentDocumentViews : public IVnxDocumentViews {
public:
    // Fails at once, so a loop that begins here ends before GetNextView(). The number behind the
    // first pointer isn't set; a test that offers views overrides both functions and defines what
    // that number means.
    HRESULT GetFirstView(uint32_t*, IVnxView**) override { return E_NOTIMPL; }
    HRESULT GetNextView(uint32_t*, IVnxView**) override { return E_NOTIMPL; }
    HRESULT SendCommand(IVnxView*, int, void*) override { return E_NOTIMPL; }
    HRESULT CreateView(IVnxView**, HWND, int) override { return E_NOTIMPL; }
    HRESULT SetDrawStateBits(uint32_t) override { return E_NOTIMPL; }
    HRESULT ClearDrawStateBits(uint32_t) override { return E_NOTIMPL; }
    HRESULT SetViewsRedrawQuality(int) override { return E_NOTIMPL; }
    HRESULT FindViewByWindow(HWND, IVnxView**) override { return E_NOTIMPL; }
    HRESULT UpdatePage(int, const RECT*) override { return E_NOTIMPL; }
    HRESULT UpdateAllViews() override { return E_NOTIMPL; }
    HRESULT BroadcastCoreNotify(uint32_t, const void*) override { return E_NOTIMPL; }
};
