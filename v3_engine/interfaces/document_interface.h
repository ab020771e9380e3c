// The document as callers from outside know it: its pages, layers and settings, and how it is painted.
//
// Pages count from 0, the master page; what it shows is on all others. Names are UTF-8. A buffer that is too small for
// a name stays as it is.
#pragma once

#include "platform/graphics/gdi.h"
#include "platform/objects/unknown.h"
#include "v3_engine/document/document_settings.h"
#include "v3_engine/document/place.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/painting/print_settings.h"

constexpr HRESULT V3_E_NAMEINUSE = HRESULT(0xE0000001);
constexpr HRESULT V3_E_NOLAYER = HRESULT(0xE0000002);
constexpr HRESULT V3_E_ONLYLAYER = HRESULT(0xE0000003);
constexpr HRESULT V3_E_BUFFER = HRESULT(0xE0000005);

struct V3LayerState {
    BOOL isVisible = true, isLocked = false, isPrintable = true;
};

// What a page is painted for.
struct V3Output {
    int32_t kind = 1;  // the low word; set by those who make a picture, as DrawDevice::Output
    int32_t plate = 1; // ColorPlate
    int32_t unused[2] = {1, 1};
    int32_t quality = 6; // DrawDevice::Quality
};

struct V3RenderRequest {
    enum Marks : uint32_t {
        pageFrame = 0x10,
        registrationMarks = 0x20,
        cropMarks = 0x40,
        pageInformation = 0x80,
        date = 0x100,
        colorBars = 0x2000,
    };
    enum Flags : uint32_t { onlySelected = 1, withoutMaster = 2, allLayers = 4, onlyVisible = 8 };

    uint32_t page = 1;
    const CV3Mapper* mapper = nullptr;
    const RulerRect* documentRect = nullptr; // what is painted, on the mapper's rulers
    V3Output* output = nullptr;
    const RulerRect* clipRect = nullptr; // these may be null, as all that follow
    HRGN clipRegion = nullptr;           // in pixels
    uint32_t marks = 0, flags = 0;
    const COLORREF* background = nullptr; // a picture is white without one; elsewhere what is there shines through
    const char* progress = nullptr;       // a caption: the process's receiver hears how far it is, and may stop it
};

struct V3PrintOptions {
    float scale = 100; // percent
    // Only selected objects; fitted; centred; as plates, and the four of them; marks with texts, the page's frame, and
    // the other marks; as a poster.
    BOOL switches[12] = {};
    uint32_t copiesAndFirstPage = 0x10001; // the copies in the upper half
    uint32_t lastPage = 1;
};

class IV3Document : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2625, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr IID otherIid = {0x99CB2611, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    using ModifiedCallback = void (*)(BOOL modified, void* context);
    using RenderSwitches = BOOL[9];

    virtual int32_t GetPageCount() = 0;            // without the master page; -1 before there is a document
    virtual HRESULT AddPage(uint32_t page) = 0;    // behind this one
    virtual HRESULT DeletePage(uint32_t page) = 0; // E_FAIL for the master page and the last one
    // One layer is a layer of its name on every page.
    virtual HRESULT AddLayer(const char* name, const char* afterName) = 0; // null: the lowest
    virtual HRESULT DeleteLayer(const char* name) = 0;
    virtual HRESULT GetLayerState(const char* name, V3LayerState* state) = 0;
    virtual HRESULT SetLayerState(const char* name, const V3LayerState* state) = 0;
    virtual HRESULT GetFirstLayerName(char* buffer, size_t size) = 0;
    virtual HRESULT GetNextLayerName(char* buffer, size_t size, const char* name) = 0; // S_FALSE behind the last
    virtual HRESULT CreateMapper(CV3Mapper** out, int32_t unit) = 0;                   // CV3Unit; 0: the document's
    virtual HRESULT FreeMapper(CV3Mapper* mapper) = 0;
    virtual HRESULT FindLayer(CV3Place* out, uint32_t page, const char* name) = 0;
    virtual HRESULT GetPageRect(const CV3Mapper* mapper, RulerRect* rect, int32_t reserved) = 0;
    // With the master page's objects; S_FALSE when there are none at all.
    virtual HRESULT GetPageContentBounds(const CV3Mapper* mapper, RulerRect* rect, uint32_t page) = 0;
    virtual HRESULT GetSelectionBounds(const CV3Mapper* mapper, RulerRect* rect, uint32_t page) = 0;
    // In place of the request's marks: the second switch is for the page's frame, then come those for registration
    // marks, crop marks, page information and date; the last is for colour bars. Windows know the others.
    virtual HRESULT RenderEx(HDC dc, const RECT* deviceRect, const V3RenderRequest* request,
                             const RenderSwitches* switches, BOOL selectionOnly) = 0;
    virtual HRESULT PrintEx(HDC dc, const V3Output* job, const V3PrintOptions* options, const char* name) = 0;
    virtual HRESULT GetPageSetup(CV3DocumentValues* record) = 0;
    virtual HRESULT SetPageSetup(uint32_t flags, const CV3DocumentValues* record) = 0;
    // As large as it fits, in the middle of the rectangle. S_FALSE: it was stopped.
    virtual HRESULT Render(HDC dc, const RECT* deviceRect, const V3RenderRequest* request) = 0;
    // Nothing comes out of a job that failed; E_ABORT: it was stopped. The last one is a caption, as for a request.
    virtual HRESULT Print(HDC dc, const V3Output* job, V3PrintSettings* settings, const char* name,
                          const char* progress) = 0;
    // The mask, which may be null, gets black where objects are, and white elsewhere.
    virtual HRESULT RenderToBitmaps(HBITMAP picture, HBITMAP mask, const RECT* deviceRect,
                                    const V3RenderRequest* request) = 0;
    virtual HRESULT ExportMetafile(HMETAFILE* out, const V3RenderRequest* request) = 0; // the caller's
    virtual HRESULT ExportEnhMetafile(HENHMETAFILE* out, const V3RenderRequest* request) = 0;
    virtual HRESULT GetLastLayerName(char* buffer, size_t size) = 0;
    virtual HRESULT GetPrevLayerName(char* buffer, size_t size, const char* name) = 0; // S_FALSE before the first
    // Called whenever the document is marked as changed or saved; null: no longer.
    virtual HRESULT SetModifiedCallback(ModifiedCallback callback, void* context) = 0;
};
