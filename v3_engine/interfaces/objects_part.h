// Implements IV3Objects. objects_part.cpp finds and inserts objects, look_calls.cpp changes their looks,
// making_calls.cpp creates new ones, table_calls.cpp edits tables, and selection_calls.cpp has the commands for the
// selection.
#pragma once

#include <optional>

#include "v3_engine/interfaces/call_part.h"
#include "v3_engine/interfaces/objects_interface.h"

// Scope for a change of one object. If that is on a page, the change is an undo step of its own.
class V3ObjectStep : public CV3Change {
public:
    // The undo step opens after the change and closes before it, since members are destroyed
    // before the base class. `place` points to the caller's ref itself and not to a copy, so the
    // ref must outlive this scope and keep referring to the same object.
    V3ObjectStep(CV3DocData& data, const V3ObjectRef& ref)
        : CV3Change(data)
        , place(ref.IsAttached() ? &ref : nullptr) {
        if (place) step.emplace(data);
    }
    const CV3Place* const place; // for the undo record; null if the object isn't on a page

private:
    std::optional<CV3UndoStep> step;
};

// Has no data members of its own: what lasts between calls is in the document, such as the
// selection, or in the refs that callers hold. Several refs can refer to one object. DeleteObject
// updates only the ref it is given, so the others aren't told that the object has left the page.
class ObjectsPart final : public CallPart<IV3Objects> {
public:
    using CallPart::CallPart;

    // `ref` must be detached, and on success it refers to the new node in `layer`. The object is
    // inserted after `after`, or as the lowest one if that is null or detached. An attached
    // `after` from another layer gives E_INVALIDARG, and nothing changes.
    HRESULT InsertObject(V3ObjectRef* ref, const CV3Place* layer, const V3ObjectRef* after) override;
    // The object outlives its removal: `ref` becomes detached and holds it, so it can be inserted
    // again, also in another layer. If it isn't needed any more, ReleaseObject drops it. The
    // selection is empty afterwards.
    HRESULT DeleteObject(V3ObjectRef* ref) override;
    // Refuses an attached ref, so it can't be used to take an object off a page. The object lives
    // on while an interface from GetObjectInterface holds it.
    HRESULT ReleaseObject(V3ObjectRef* ref) override;
    // An empty layer gives S_FALSE and an empty `out`.
    HRESULT GetFirstObject(V3ObjectRef* out, const CV3Place* layer) override;
    HRESULT GetLastObject(V3ObjectRef* out, const CV3Place* layer) override;
    // Moves `ref` on in place. At the last object it returns S_FALSE and `ref` stays there, so a
    // loop has to test for S_OK: SUCCEEDED is also true for S_FALSE, and the loop wouldn't end.
    HRESULT GetNextObject(V3ObjectRef* ref, const CV3Place* layer) override;
    HRESULT GetPrevObject(V3ObjectRef* ref, const CV3Place* layer) override;
    // Needs an attached ref. An empty name is accepted, null isn't.
    HRESULT SetObjectName(const V3ObjectRef* ref, const char* name) override;
    // Without a match it returns S_FALSE and leaves `out` empty, unlike FindNextObjectByName,
    // whose ref stays at the last match.
    HRESULT FindObjectByName(V3ObjectRef* out, const CV3Place* layer, const char* name) override;
    HRESULT FindNextObjectByName(V3ObjectRef* ref, const CV3Place* layer, const char* name) override;
    HRESULT SelectObject(const V3ObjectRef* ref) override;
    HRESULT DeselectObject(const V3ObjectRef* ref) override;
    HRESULT SelectAll(uint32_t page) override;
    HRESULT DeselectAll() override;
    HRESULT InvertSelection(uint32_t page) override;
    HRESULT SelectInRect(const CV3Mapper* mapper, uint32_t page, const RulerRect* rect, BOOL add) override;
    HRESULT SelectAtPoint(const CV3Mapper* mapper, uint32_t page, const RealPoint* point, BOOL add) override;
    HRESULT GetSelectionBounds(const CV3Mapper* mapper, uint32_t page, RulerRect* rect) override;
    HRESULT DeleteSelection(uint32_t page) override;
    HRESULT DuplicateSelection() override;
    HRESULT MoveSelectionBy(const CV3Mapper* mapper, const RealPoint* offset) override;
    HRESULT MoveSelectionTo(const CV3Mapper* mapper, const RealPoint* point) override;
    HRESULT ResizeSelection(const CV3Mapper* mapper, const RealPoint* size) override;
    HRESULT RotateSelection(const CV3Mapper* mapper, const RealPoint* center, float angle) override;
    HRESULT MirrorSelection(const CV3Mapper* mapper, const RealPoint* a, const RealPoint* b) override;
    HRESULT UpdateViews() override;
    HRESULT CopySelectionArray(const CV3Mapper* mapper, int32_t columns, int32_t rows, double dx, double dy) override;
    // The setters for pen, fill and shadow return nothing, so a caller can't tell from the call
    // itself whether the ref was accepted.
    void SetPenStyle(const V3ObjectRef* ref, int32_t style) override;
    // The width comes with a mapper, while style, cap and join are plain numbers that need none.
    void SetPenWidth(const V3ObjectRef* ref, double width, const CV3Mapper* mapper) override;
    void SetPenCap(const V3ObjectRef* ref, int32_t cap) override;
    void SetPenJoin(const V3ObjectRef* ref, int32_t join) override;
    void SetPenColor(const V3ObjectRef* ref, COLORREF color) override;
    int32_t GetPenStyle(const V3ObjectRef* ref) override;
    double GetPenWidth(const V3ObjectRef* ref, const CV3Mapper* mapper) override;
    int32_t GetPenCap(const V3ObjectRef* ref) override;
    int32_t GetPenJoin(const V3ObjectRef* ref) override;
    // The colour comes back signed, though SetPenColor takes an unsigned COLORREF. Convert it
    // before comparing: 0xFFFFFFFF, for example, would be -1 here.
    int32_t GetPenColor(const V3ObjectRef* ref) override;
    void SetFillKind(const V3ObjectRef* ref, int32_t kind) override;
    void SetFillParam1(const V3ObjectRef* ref, int32_t value) override;
    void SetFillParam2(const V3ObjectRef* ref, int32_t value) override;
    void SetFillParam3(const V3ObjectRef* ref, int32_t value) override;
    void SetFillParam4(const V3ObjectRef* ref, int32_t value) override;
    void SetFillColor(const V3ObjectRef* ref, COLORREF color) override;
    int32_t GetFillKind(const V3ObjectRef* ref) override;
    int32_t GetFillParam1(const V3ObjectRef* ref) override;
    int32_t GetFillParam2(const V3ObjectRef* ref) override;
    int32_t GetFillParam3(const V3ObjectRef* ref) override;
    int32_t GetFillParam4(const V3ObjectRef* ref) override;
    int32_t GetFillColor(const V3ObjectRef* ref) override;
    void AddFillStop(const V3ObjectRef* ref, COLORREF color, int32_t position) override;
    void ClearFillStops(const V3ObjectRef* ref) override;
    void SetShadowKind(const V3ObjectRef* ref, int32_t kind) override;
    void SetShadowParam1(const V3ObjectRef* ref, int32_t type) override;
    // Param2 and Param3 are doubles that come with a mapper, unlike the integers Param1 and
    // Param4.
    void SetShadowParam2(const V3ObjectRef* ref, const CV3Mapper* mapper, double offsetX) override;
    void SetShadowParam3(const V3ObjectRef* ref, const CV3Mapper* mapper, double offsetY) override;
    void SetShadowParam4(const V3ObjectRef* ref, int32_t strength) override;
    void SetShadowColor(const V3ObjectRef* ref, COLORREF color) override;
    int32_t GetShadowKind(const V3ObjectRef* ref) override;
    int32_t GetShadowParam1(const V3ObjectRef* ref) override;
    double GetShadowParam2(const V3ObjectRef* ref, const CV3Mapper* mapper) override;
    double GetShadowParam3(const V3ObjectRef* ref, const CV3Mapper* mapper) override;
    int32_t GetShadowParam4(const V3ObjectRef* ref) override;
    int32_t GetShadowColor(const V3ObjectRef* ref) override;
    HRESULT CreateEllipse(V3ObjectRef* out, const CV3Mapper* mapper, const V3Corners* corners) override;
    HRESULT CreatePolyline(V3ObjectRef* out) override;
    HRESULT AddPolylineNode(const V3ObjectRef* ref, const CV3Mapper* mapper, double x, double y, int32_t in,
                            int32_t out) override;
    HRESULT CreateRectangle(V3ObjectRef* out, const CV3Mapper* mapper, const V3Corners* corners, int32_t roundingMode,
                            double radius) override;
    HRESULT CreatePolygon(V3ObjectRef* out, const CV3Mapper* mapper, double x1, double y1, double x2, double y2,
                          int32_t corners) override;
    HRESULT CreateStar(V3ObjectRef* out, const CV3Mapper* mapper, double x1, double y1, double x2, double y2,
                       int32_t corners, int32_t inner) override;
    HRESULT CreateParagraphText(V3ObjectRef* out, const CV3Mapper* mapper, const RulerRect* rect) override;
    HRESULT SetParagraphText(const V3ObjectRef* ref, const CV3Mapper* mapper, const char* text,
                             const V3TextAttributes* style, int32_t position) override;
    HRESULT RelayoutParagraphText(const V3ObjectRef* ref) override;
    HRESULT GetParagraphInfo(const V3ObjectRef* ref, const CV3Mapper* mapper, int32_t position,
                             V3TextAttributes* out) override;
    HRESULT CreateBitmapObjectSimple(V3ObjectRef* out, const CV3Mapper* mapper, HGLOBAL image,
                                     const V3Corners* corners) override;
    HRESULT SetBitmapImageSimple(const V3ObjectRef* ref, HGLOBAL image) override;
    HRESULT CreateMetafileObject(V3ObjectRef* out, const CV3Mapper* mapper, HMETAFILE metafile, const RECT* frame,
                                 const V3Corners* corners) override;
    HRESULT CreateArtText(V3ObjectRef* out) override;
    HRESULT SetArtText(const V3ObjectRef* ref, const CV3Mapper* mapper, const char* text, const V3TextAttributes* font,
                       BOOL update) override;
    HRESULT ApplyAttributeSlots(const V3ObjectRef* ref) override;
    HRESULT CreateTable(V3ObjectRef* out, int32_t value, int32_t reserved, int32_t columns, int32_t rows) override;
    HRESULT TableCellCommand(const V3ObjectRef* ref, int32_t code, int32_t column, int32_t row) override;
    HRESULT TableCellSet(const V3ObjectRef* ref, int32_t reserved, int32_t code, int32_t column, int32_t row,
                         const LOGFONT* format, COLORREF color, double value, const char* text,
                         int32_t value2) override;
    HRESULT TableCommand(const V3ObjectRef* ref, int32_t argument, int32_t code, int32_t delta, int32_t index,
                         const void* record, int32_t value) override;
    HRESULT CreateBitmapObject(V3ObjectRef* out, const CV3Mapper* mapper, HGLOBAL image, HGLOBAL mask,
                               const V3Corners* corners, uint32_t transparentCount,
                               const KblTransparencyEntry* transparent) override;
    HRESULT SetBitmapImage(const V3ObjectRef* ref, HGLOBAL image, HGLOBAL mask, uint32_t transparentCount,
                           const KblTransparencyEntry* transparent) override;
    // `point` is in the ruler units of `mapper`, and `page` is an index: pasteColor converts its
    // drop point with ToRulerX and ToRulerY, and looks up the index in the document's pages. It
    // takes only S_OK as a hit, and then reads `out` and `hitFlags`, where fill, outline, text
    // path and shadow are tested as separate bits.
    HRESULT HitTest(IV3View* view, const RealPoint* point, const CV3Mapper* mapper, uint32_t page, uint32_t mode,
                    V3ObjectRef* out, uint32_t* hitFlags) override;
    // Works for attached and detached refs. The caller has to release the interface, which keeps
    // the object and its document alive. `*out` is set to null before the work starts, so no old
    // pointer is left in it if that fails.
    HRESULT GetObjectInterface(const V3ObjectRef* ref, IV3Object** out) override;
    // For an object with owners this is the name of the outermost one. An empty name gives
    // S_FALSE, and the buffer then has only the terminator.
    HRESULT GetObjectName(const V3ObjectRef* ref, char* buffer) override;
    HRESULT GroupSelection() override;
    HRESULT UngroupSelection() override;
    // The three reserved calls return E_NOTIMPL whatever they are given.
    HRESULT Reserved1(intptr_t value) override;
    HRESULT Reserved2() override;
    HRESULT Reserved3(intptr_t a, intptr_t b, intptr_t c) override;
    HRESULT MoveSelectionToLayer(const char* layerName) override;
    HRESULT GetSelectionInfo(uint32_t* page, uint32_t* count, uint32_t* state, const CV3Mapper* mapper,
                             RulerRect* bounds, RulerRect* outerBounds) override;

private:
    // Creates an object, and returns it in `out`.
    template <typename Kind, typename Make>
    HRESULT create(V3ObjectRef* out, const Make& make);
    // Calls `change` with a copy of the table's grid, which replaces the original if the call succeeds.
    template <typename Change>
    HRESULT changeTable(const V3ObjectRef* ref, const Change& change);
    // The result can be empty, which a caller can tell from S_OK, S_FALSE and failures alike.
    std::optional<HRESULT> runInEditor(const V3ObjectRef& ref, int32_t code, const void* record);
    // Like the other templates here it is only declared, so a source file that calls it needs the
    // body as well, or an instantiation made elsewhere.
    template <typename Work>
    HRESULT select(uint32_t page, const Work& work);
    template <typename Work>
    HRESULT transform(const Work& work);
};
