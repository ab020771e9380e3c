// The interface for other programs to the objects of a document: finding, creating, inserting, selecting and changing
// them.
//
// Positions are in the coordinates of a mapper's rulers, lengths in its unit, and colours are RGB. Calls that change a
// look return no result, and do nothing if there is no object. Each change of an object on a page can be undone, except
// new images.
#pragma once

#include <array>

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"
#include "v3_engine/document/object_interface.h"
#include "v3_engine/document/place.h"
#include "v3_engine/interfaces/mapping.h"
#include "v3_engine/interfaces/text_attributes.h"

class IV3View;

// An object is either attached, that is on a page, or detached: new, or removed from a page. Detached objects are owned
// by the reference. To refer to a layer, set only `page` and `layer`.
struct V3ObjectRef : CV3Place {
    std::shared_ptr<CV3Object> detached;

    bool IsAttached() const { return page && layer && object && object->GetList(); }
    bool IsDetached() const { return !object && detached; }
    // Null if it refers to no object.
    std::shared_ptr<CV3Object> Get() const { return object ? object->object : detached; }
};

enum V3TableCode : int32_t {
    clearCell = 0, // removes the borders and the text
    blackBackground = 2,
    resetTextColor = 3,
    clearText = 4,
    resetTextStyle = 6,
    // The left one; the next three codes remove the top, right and bottom border. All groups of borders have this
    // order.
    removeBorder = 7,
    backgroundColor = 11, // with TableCommand(): the text colour of the selected cells
    textColor = 12,
    cellText = 13,
    textFormat = 15,
    textSize = 16,
    horizontalAlignment = 17,
    verticalAlignment = 18,
    columnWidth = 22,
    rowHeight = 23,
    allBorders = 25,
    border = 26,
    borderColor = 31,
    borderStyle = 36,
    borderWidth = 41,
    showLines = 45,
    insertRow = 46,
    insertColumn = 47,
    deleteRow = 48,
    deleteColumn = 49,
    copyCells = 50,
    cutCells = 51,
    pasteCells = 52,
};

using V3Corners = std::array<RealPoint, 4>; // clockwise from the upper left corner

class IV3Objects : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2619, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr IID otherIid = {0x99CB2612, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

    // Inserts the object directly above the other one. Without that, it becomes the lowest one of the layer.
    virtual HRESULT InsertObject(V3ObjectRef* ref, const CV3Place* layer, const V3ObjectRef* after) = 0;
    virtual HRESULT DeleteObject(V3ObjectRef* ref) = 0; // the reference owns it then
    virtual HRESULT ReleaseObject(V3ObjectRef* ref) = 0;
    // S_FALSE if there is none, or no further one.
    virtual HRESULT GetFirstObject(V3ObjectRef* out, const CV3Place* layer) = 0;
    virtual HRESULT GetLastObject(V3ObjectRef* out, const CV3Place* layer) = 0;
    virtual HRESULT GetNextObject(V3ObjectRef* ref, const CV3Place* layer) = 0;
    virtual HRESULT GetPrevObject(V3ObjectRef* ref, const CV3Place* layer) = 0;
    virtual HRESULT SetObjectName(const V3ObjectRef* ref, const char* name) = 0;
    virtual HRESULT FindObjectByName(V3ObjectRef* out, const CV3Place* layer, const char* name) = 0;
    virtual HRESULT FindNextObjectByName(V3ObjectRef* ref, const CV3Place* layer, const char* name) = 0;

    virtual HRESULT SelectObject(const V3ObjectRef* ref) = 0;
    virtual HRESULT DeselectObject(const V3ObjectRef* ref) = 0;
    virtual HRESULT SelectAll(uint32_t page) = 0;
    virtual HRESULT DeselectAll() = 0;
    virtual HRESULT InvertSelection(uint32_t page) = 0;
    virtual HRESULT SelectInRect(const CV3Mapper* mapper, uint32_t page, const RulerRect* rect, BOOL add) = 0;
    virtual HRESULT SelectAtPoint(const CV3Mapper* mapper, uint32_t page, const RealPoint* point, BOOL add) = 0;
    // Includes outlines and shadows. S_FALSE if nothing is selected on the page.
    virtual HRESULT GetSelectionBounds(const CV3Mapper* mapper, uint32_t page, RulerRect* rect) = 0;
    // These do nothing without a selection. Each can be undone.
    virtual HRESULT DeleteSelection(uint32_t page) = 0; // only if the selection is on this page
    virtual HRESULT DuplicateSelection() = 0;           // the copies are directly below the originals
    virtual HRESULT MoveSelectionBy(const CV3Mapper* mapper, const RealPoint* offset) = 0;
    // `point` becomes the upper left corner of the selection.
    virtual HRESULT MoveSelectionTo(const CV3Mapper* mapper, const RealPoint* point) = 0;
    virtual HRESULT ResizeSelection(const CV3Mapper* mapper, const RealPoint* size) = 0;
    virtual HRESULT RotateSelection(const CV3Mapper* mapper, const RealPoint* center, float angle) = 0; // degrees
    virtual HRESULT MirrorSelection(const CV3Mapper* mapper, const RealPoint* a, const RealPoint* b) = 0;
    virtual HRESULT UpdateViews() = 0;
    // Creates copies in columns and rows. The selection itself is counted, as the first in both.
    virtual HRESULT CopySelectionArray(const CV3Mapper* mapper, int32_t columns, int32_t rows, double dx,
                                       double dy) = 0;

    virtual void SetPenStyle(const V3ObjectRef* ref, int32_t style) = 0;
    virtual void SetPenWidth(const V3ObjectRef* ref, double width, const CV3Mapper* mapper) = 0;
    virtual void SetPenCap(const V3ObjectRef* ref, int32_t cap) = 0;
    virtual void SetPenJoin(const V3ObjectRef* ref, int32_t join) = 0;
    virtual void SetPenColor(const V3ObjectRef* ref, COLORREF color) = 0;
    // This and the following calls return -1 if there is no object.
    virtual int32_t GetPenStyle(const V3ObjectRef* ref) = 0;
    virtual double GetPenWidth(const V3ObjectRef* ref, const CV3Mapper* mapper) = 0;
    virtual int32_t GetPenCap(const V3ObjectRef* ref) = 0;
    virtual int32_t GetPenJoin(const V3ObjectRef* ref) = 0;
    virtual int32_t GetPenColor(const V3ObjectRef* ref) = 0;

    virtual void SetFillKind(const V3ObjectRef* ref, int32_t kind) = 0;
    virtual void SetFillParam1(const V3ObjectRef* ref, int32_t value) = 0;
    virtual void SetFillParam2(const V3ObjectRef* ref, int32_t value) = 0;
    virtual void SetFillParam3(const V3ObjectRef* ref, int32_t value) = 0;
    virtual void SetFillParam4(const V3ObjectRef* ref, int32_t value) = 0;
    // For paragraph texts: the colour of the letters.
    virtual void SetFillColor(const V3ObjectRef* ref, COLORREF color) = 0;
    virtual int32_t GetFillKind(const V3ObjectRef* ref) = 0;
    virtual int32_t GetFillParam1(const V3ObjectRef* ref) = 0;
    virtual int32_t GetFillParam2(const V3ObjectRef* ref) = 0;
    virtual int32_t GetFillParam3(const V3ObjectRef* ref) = 0;
    virtual int32_t GetFillParam4(const V3ObjectRef* ref) = 0;
    virtual int32_t GetFillColor(const V3ObjectRef* ref) = 0;
    virtual void AddFillStop(const V3ObjectRef* ref, COLORREF color, int32_t position) = 0;
    virtual void ClearFillStops(const V3ObjectRef* ref) = 0;

    // Without a mapper, offsets are whole numbers: percent if the kind of the shadow is `percent`.
    virtual void SetShadowKind(const V3ObjectRef* ref, int32_t kind) = 0;
    virtual void SetShadowParam1(const V3ObjectRef* ref, int32_t type) = 0;
    virtual void SetShadowParam2(const V3ObjectRef* ref, const CV3Mapper* mapper, double offsetX) = 0;
    virtual void SetShadowParam3(const V3ObjectRef* ref, const CV3Mapper* mapper, double offsetY) = 0;
    virtual void SetShadowParam4(const V3ObjectRef* ref, int32_t strength) = 0;
    virtual void SetShadowColor(const V3ObjectRef* ref, COLORREF color) = 0;
    // This and the following calls except GetShadowColor() return 0 if there is no object.
    virtual int32_t GetShadowKind(const V3ObjectRef* ref) = 0;
    virtual int32_t GetShadowParam1(const V3ObjectRef* ref) = 0;
    virtual double GetShadowParam2(const V3ObjectRef* ref, const CV3Mapper* mapper) = 0;
    virtual double GetShadowParam3(const V3ObjectRef* ref, const CV3Mapper* mapper) = 0;
    virtual int32_t GetShadowParam4(const V3ObjectRef* ref) = 0;
    virtual int32_t GetShadowColor(const V3ObjectRef* ref) = 0;

    // These return detached objects.
    virtual HRESULT CreateEllipse(V3ObjectRef* out, const CV3Mapper* mapper, const V3Corners* corners) = 0;
    virtual HRESULT CreatePolyline(V3ObjectRef* out) = 0;
    // `in` and `out` are the links to the previous and the next node, as NodeLink.
    virtual HRESULT AddPolylineNode(const V3ObjectRef* ref, const CV3Mapper* mapper, double x, double y, int32_t in,
                                    int32_t out) = 0;
    virtual HRESULT CreateRectangle(V3ObjectRef* out, const CV3Mapper* mapper, const V3Corners* corners,
                                    int32_t roundingMode, double radius) = 0;
    virtual HRESULT CreatePolygon(V3ObjectRef* out, const CV3Mapper* mapper, double x1, double y1, double x2, double y2,
                                  int32_t corners) = 0;
    virtual HRESULT CreateStar(V3ObjectRef* out, const CV3Mapper* mapper, double x1, double y1, double x2, double y2,
                               int32_t corners, int32_t inner) = 0;
    virtual HRESULT CreateParagraphText(V3ObjectRef* out, const CV3Mapper* mapper, const RulerRect* rect) = 0;
    // Inserts the text before the character at `position`. Without a style it gets that of the character before it.
    virtual HRESULT SetParagraphText(const V3ObjectRef* ref, const CV3Mapper* mapper, const char* text,
                                     const V3TextAttributes* style, int32_t position) = 0;
    virtual HRESULT RelayoutParagraphText(const V3ObjectRef* ref) = 0;
    virtual HRESULT GetParagraphInfo(const V3ObjectRef* ref, const CV3Mapper* mapper, int32_t position,
                                     V3TextAttributes* out) = 0; // of the character before this position
    virtual HRESULT CreateBitmapObjectSimple(V3ObjectRef* out, const CV3Mapper* mapper, HGLOBAL image,
                                             const V3Corners* corners) = 0;
    virtual HRESULT SetBitmapImageSimple(const V3ObjectRef* ref, HGLOBAL image) = 0;
    // If it succeeds, the object owns the metafile.
    virtual HRESULT CreateMetafileObject(V3ObjectRef* out, const CV3Mapper* mapper, HMETAFILE metafile,
                                         const RECT* frame, const V3Corners* corners) = 0;
    virtual HRESULT CreateArtText(V3ObjectRef* out) = 0; // its path has no nodes yet
    virtual HRESULT SetArtText(const V3ObjectRef* ref, const CV3Mapper* mapper, const char* text,
                               const V3TextAttributes* font, BOOL update) = 0;
    virtual HRESULT ApplyAttributeSlots(const V3ObjectRef* ref) = 0; // gives the letters the look of their path
    // Columns and rows count from 1. `code` is a V3TableCode; each call supports only some of them.
    virtual HRESULT CreateTable(V3ObjectRef* out, int32_t value, int32_t reserved, int32_t columns, int32_t rows) = 0;
    virtual HRESULT TableCellCommand(const V3ObjectRef* ref, int32_t code, int32_t column, int32_t row) = 0;
    virtual HRESULT TableCellSet(const V3ObjectRef* ref, int32_t reserved, int32_t code, int32_t column, int32_t row,
                                 const LOGFONT* format, COLORREF color, double value, const char* text,
                                 int32_t value2) = 0;
    // Commands for selected cells refer to the table's editor, and fail if the table isn't being edited. `record` is
    // their text colour (COLORREF), font (LOGFONT) or size in points (int32_t). While the text of a cell is being
    // edited, deleteRow and deleteColumn clear that text instead.
    virtual HRESULT TableCommand(const V3ObjectRef* ref, int32_t argument, int32_t code, int32_t delta, int32_t index,
                                 const void* record, int32_t value) = 0;

    // The images are packed bitmaps; the caller keeps the ownership.
    virtual HRESULT CreateBitmapObject(V3ObjectRef* out, const CV3Mapper* mapper, HGLOBAL image, HGLOBAL mask,
                                       const V3Corners* corners, uint32_t transparentCount,
                                       const KblTransparencyEntry* transparent) = 0;
    virtual HRESULT SetBitmapImage(const V3ObjectRef* ref, HGLOBAL image, HGLOBAL mask, uint32_t transparentCount,
                                   const KblTransparencyEntry* transparent) = 0;

    // Finds the topmost object under a point. The tolerance depends on the zoom of the view. `hitFlags` returns a
    // V3Hit.
    enum HitMode : uint32_t {
        findGroups = 1, // returns groups instead of their members; includes findEmpty
        findEmpty = 4,  // also finds shapes without a fill when the point is inside them
    };
    virtual HRESULT HitTest(IV3View* view, const RealPoint* point, const CV3Mapper* mapper, uint32_t page,
                            uint32_t mode, V3ObjectRef* out, uint32_t* hitFlags) = 0;
    // The interface keeps the object and its document alive.
    virtual HRESULT GetObjectInterface(const V3ObjectRef* ref, IV3Object** out) = 0;
    // For members of groups: the name of the outermost group.
    virtual HRESULT GetObjectName(const V3ObjectRef* ref, char* buffer) = 0;

    virtual HRESULT GroupSelection() = 0; // both return S_FALSE if there was nothing to group or ungroup
    virtual HRESULT UngroupSelection() = 0;
    virtual HRESULT Reserved1(intptr_t value) = 0;
    virtual HRESULT Reserved2() = 0;
    virtual HRESULT Reserved3(intptr_t a, intptr_t b, intptr_t c) = 0;
    virtual HRESULT MoveSelectionToLayer(const char* layerName) = 0;
    // Each out parameter may be null. Rectangles require a mapper. S_FALSE: nothing is selected.
    virtual HRESULT GetSelectionInfo(uint32_t* page, uint32_t* count, uint32_t* state, const CV3Mapper* mapper,
                                     RulerRect* bounds, RulerRect* outerBounds) = 0;
};
