// The interface for other programs to a document's pages, layers and settings, and for painting and printing.
//
// Page 0 is the master page, whose contents all others show. Names are UTF-8. If a buffer is too small for a name, it
// isn't changed.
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

// The device for which a page is painted.
struct V3Output {
    int32_t kind = 1;  // DrawDevice::Output in the low word; for pictures it is set by the call itself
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
    const RulerRect* documentRect = nullptr; // the part to be painted, in the coordinates of the mapper's rulers
    V3Output* output = nullptr;
    const RulerRect* clipRect = nullptr; // this and the following fields may be null
    HRGN clipRegion = nullptr;           // in pixels
    uint32_t marks = 0, flags = 0;
    const COLORREF* background = nullptr; // null: white for pictures, transparent for other devices
    // A caption; with it, the process's progress receiver is notified and can stop the operation.
    const char* progress = nullptr;
};

struct V3PrintOptions {
    float scale = 100; // percent
    // Only selected objects; fitted; centred; as plates, and one switch for each of the four; marks with texts; the
    // border of the page; the other marks; as a poster.
    BOOL switches[12] = {};
    uint32_t copiesAndFirstPage = 0x10001; // the number of copies is in the upper half
    uint32_t lastPage = 1;
};

class IV3Document : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2625, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr IID otherIid = {0x99CB2611, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    using ModifiedCallback = void (*)(BOOL modified, void* context);
    using RenderSwitches = BOOL[9];

    virtual int32_t GetPageCount() = 0;         // without the master page; -1 if the document is neither new nor loaded
    virtual HRESULT AddPage(uint32_t page) = 0; // inserted behind this page
    virtual HRESULT DeletePage(uint32_t page) = 0; // E_FAIL for the master page and for the only other one
    // A layer exists under the same name on every page.
    virtual HRESULT AddLayer(const char* name, const char* afterName) = 0; // null: as the lowest layer
    virtual HRESULT DeleteLayer(const char* name) = 0;
    virtual HRESULT GetLayerState(const char* name, V3LayerState* state) = 0;
    virtual HRESULT SetLayerState(const char* name, const V3LayerState* state) = 0;
    virtual HRESULT GetFirstLayerName(char* buffer, size_t size) = 0;
    // S_FALSE if there is no next one.
    virtual HRESULT GetNextLayerName(char* buffer, size_t size, const char* name) = 0;
    virtual HRESULT CreateMapper(CV3Mapper** out, int32_t unit) = 0; // unit: CV3Unit::Code; 0: the document's unit
    virtual HRESULT FreeMapper(CV3Mapper* mapper) = 0;
    virtual HRESULT FindLayer(CV3Place* out, uint32_t page, const char* name) = 0;
    virtual HRESULT GetPageRect(const CV3Mapper* mapper, RulerRect* rect, int32_t reserved) = 0;
    // Includes the objects of the master page. S_FALSE if there are no objects.
    virtual HRESULT GetPageContentBounds(const CV3Mapper* mapper, RulerRect* rect, uint32_t page) = 0;
    virtual HRESULT GetSelectionBounds(const CV3Mapper* mapper, RulerRect* rect, uint32_t page) = 0;
    // `switches` replace the marks of the request: the second one is for the border of the page, the next ones for
    // registration marks, crop marks, page information and date, the last one for colour bars. The others only have a
    // meaning for windows.
    virtual HRESULT RenderEx(HDC dc, const RECT* deviceRect, const V3RenderRequest* request,
                             const RenderSwitches* switches, BOOL selectionOnly) = 0;
    virtual HRESULT PrintEx(HDC dc, const V3Output* job, const V3PrintOptions* options, const char* name) = 0;
    virtual HRESULT GetPageSetup(CV3DocumentValues* record) = 0;
    virtual HRESULT SetPageSetup(uint32_t flags, const CV3DocumentValues* record) = 0;
    // Paints as large as possible in the middle of the rectangle. S_FALSE: it was stopped.
    virtual HRESULT Render(HDC dc, const RECT* deviceRect, const V3RenderRequest* request) = 0;
    // After an error the print job is cancelled. E_ABORT: it was stopped. For `progress` see V3RenderRequest.
    virtual HRESULT Print(HDC dc, const V3Output* job, V3PrintSettings* settings, const char* name,
                          const char* progress) = 0;
    // `mask`, which may be null, becomes black where objects are, and white elsewhere.
    virtual HRESULT RenderToBitmaps(HBITMAP picture, HBITMAP mask, const RECT* deviceRect,
                                    const V3RenderRequest* request) = 0;
    virtual HRESULT ExportMetafile(HMETAFILE* out, const V3RenderRequest* request) = 0; // the caller owns it
    virtual HRESULT ExportEnhMetafile(HENHMETAFILE* out, const V3RenderRequest* request) = 0;
    virtual HRESULT GetLastLayerName(char* buffer, size_t size) = 0;
    // S_FALSE if there is no previous one.
    virtual HRESULT GetPrevLayerName(char* buffer, size_t size, const char* name) = 0;
    // Called whenever the document is marked as modified or saved. Null removes the callback.
    virtual HRESULT SetModifiedCallback(ModifiedCallback callback, void* context) = 0;
};
