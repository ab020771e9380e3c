// The base class of shapes. A shape has a frame of four corners, styles, and an outline, from which bounds, hit tests
// and drawing are derived.
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "drawing/document/object_change.h"
#include "drawing/document/object_records.h"
#include "drawing/document/style.h"
#include "drawing/objects/object_cells.h"
#include "platform/geometry/matrix.h"
#include "platform/objects/component.h"

struct tagCOLORDATALITE;

// In the order of their references in records.
inline constexpr uint32_t rolesOfOutlines[] = {fillRole, transparencyRole, penRole, shadowRole};

struct ShapeClass {
    CLSID id, tool;
    int kind;
    uint32_t recordCode;
    uint32_t otherRecordCode = recordCode;             // another code that it can read
    std::span<const uint32_t> roles = rolesOfOutlines; // of the supported styles
};

class CShape : public Component<IVnxDrawObject> {
public:
    using Frame = ObjectFrame;

    HRESULT Init(IUnknown* document) override;
    HRESULT SetPlace(const tagOBJECTDATA* stored) override;
    HRESULT GetClassID(CLSID* id) override;
    int GetType() override { return description.kind; }
    HRESULT GetToolCLSID(CLSID* id) override;
    HRESULT CanGiveRecord(uint32_t recordKind, uint32_t flags) override;
    HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) override;
    HRESULT GetDataSize(uint32_t recordKind, uint32_t* size, uint32_t flags) override;
    HRESULT ReadData(uint32_t recordKind, uint32_t size, void* record, uint32_t flags) override;
    HRESULT GetColor(uint32_t role, tagCOLORDATALITE* color) override;
    int32_t GetStyle(uint32_t role) override;
    HRESULT SetStyle(uint32_t role, int32_t id) override;
    HRESULT GetFrame(POINT* corners) override;
    HRESULT SetFrame(const POINT* corners) override;
    HRESULT GetBounds(RECT* bounds, int extent) override;
    HRESULT HitTest(const POINT* point, int tolerance, int mode, intptr_t* detail) override;
    HRESULT Transform(const tagTRANSFORMMATRIX2D* matrix) override;
    HRESULT Straighten() override;
    HRESULT GetNodePoint(POINT* point) override;
    HRESULT GetLine(POINT* ends) override;
    HRESULT CanDo(int ability) override;
    HRESULT PublishCommands(IVnxSelection* selection, bool publish) override;
    HRESULT Draw(IVnxDrawContext* context) override;
    HRESULT GetShapes(std::vector<StyledShape>* shapes) override;

protected:
    explicit CShape(const ShapeClass& description)
        : description(description) {}
    ~CShape() override;

    // A temporary outline, or a reference to that of the shape.
    struct Outline {
        OutlineHolder made;
        std::optional<PackedOutline> own;
        tagMEGAPPLINE* get() { return own ? own->get() : made.get(); }
    };
    virtual void getOutline(Outline& outline) const = 0;
    // The outline for records of the kind recordCurve.
    virtual void getCurve(Outline& curve) const { getOutline(curve); }
    // The outline for bounds and hit tests.
    virtual void getArea(Outline& area) const { getOutline(area); }
    virtual bool isFilled() const;
    virtual bool isMadeOfOutlines() const { return true; }
    virtual HRESULT paint(IVnxDrawContext& context, const POINT* offset) const; // without shadow and transparency
    virtual std::array<int32_t, 4> outlineStyles() const { return {ids[0], ids[1], ids[2], ids[3]}; }
    // Handles records that contain neither the whole shape nor styles.
    virtual HRESULT change(const tagVNXTRANSPORTHEADER&) { return E_INVALIDARG; }

    // The body of the shape's own record; it follows the frame.
    static constexpr uint32_t bodyStart = sizeof(ObjectRecordHead);
    virtual uint32_t bodySize() const = 0;
    virtual void writeBody(RecordWriter& record) const = 0;
    // On failure the shape is unchanged.
    virtual HRESULT readBody(const tagVNXTRANSPORTHEADER& record, uint32_t end) = 0;
    virtual void fitFrame() {} // called after reading a record whose body contains further data of the frame
    virtual void mapFrame(const Frame& to) { frame = to; }
    virtual void transformBody(const tagTRANSFORMMATRIX2D&) {}

    // Encloses every change of the shape. `work` may throw. If it doesn't return S_OK, the shape must be unchanged.
    HRESULT write(uint32_t recordFlags, ObjectChange::News news, const std::function<HRESULT()>& work);
    virtual void forgetMade() {} // discards cached data, since the shape has changed
    virtual void publish(const ObjectCells&) const {}

    void takeStyles(const tagVNXTRANSPORTHEADER& record);
    HRESULT takeStyle(uint32_t role, int32_t id); // S_FALSE: it has this style already
    std::vector<StyleReference> references(std::span<const uint32_t> roles) const;

    const tagOBJECTDATA* place = nullptr; // null: not in a document
    Frame frame;                          // corners in order; may be rotated or distorted
    Holder<IVnxStyleList> styles;
    std::array<int32_t, textRole> ids = {-1, -1, -1, -1, -1, -1}; // style ids; index: role - 1

private:
    bool hasRole(uint32_t role) const { return std::ranges::find(description.roles, role) != description.roles.end(); }
    std::span<const uint32_t> rolesIn(uint32_t recordKind) const {
        return isOwnRecord(recordKind) ? description.roles : rolesOfOutlines;
    }
    bool isOwnRecord(uint32_t recordKind) const { return recordKind == 0 || recordKind == description.recordCode; }
    HRESULT applyColor(const tagVNXTRANSPORTHEADER& record);
    HRESULT applyStyles(const tagVNXTRANSPORTHEADER& record); // S_FALSE: no style has changed

    const ShapeClass& description;
    bool isChanging = false; // changes may be nested; only the outermost one is recorded
};
