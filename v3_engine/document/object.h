// The base class of all objects on a page; each kind has a class in v3_engine/objects. It has what they share: look,
// membership in groups, transformations, reading and writing, and conversion to the drawing library.
#pragma once

#include <atomic>
#include <functional>
#include <vector>

#include "v3_engine/base/bounds.h"
#include "v3_engine/document/attributes.h"
#include "v3_engine/document/place.h"
#include "v3_engine/geometry/points.h"

class CV3Painter;
struct V3Conversion;
struct V3Pointer;
enum class V3Hit : int32_t;

// The look of letters on a path; the path has a look of its own.
struct CV3LetterLook {
    CV3Fill fill;
    CV3Pen pen;
    CV3Shadow shadow;
};

// The number of objects of each kind. Callers receive this structure, so the order of its fields is fixed.
struct CV3KindCensus {
    int32_t line = 0, rectangle = 0, ellipse = 0, star = 0, polygon = 0, bitmap = 0, metafile = 0, embedded = 0;
    int32_t table = 0, paragraphText = 0, artisticText = 0, group = 0, combinedGroup = 0, blend = 0;
};

class CV3Object : public CV3Persistent, public std::enable_shared_from_this<CV3Object> {
public:
    static constexpr uint16_t typeCode = 5;
    uint16_t GetTypeCode() const override { return typeCode; }
    uint16_t GetVersion() const final { return 3; } // version of the fields that all kinds share; the others have none
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // Set when the object is read or inserted.
    CV3DocData* GetDocument() const { return document; }
    virtual void SetDocument(CV3DocData* to); // moves the pictures and text styles that it uses there

    // Computed when needed and cached. They may be called on several threads at once.
    const CV3Bounds& GetShapeBounds() const; // of the geometry, without outline and shadow
    const CV3Bounds& GetBounds() const;      // with outline and shadow; for members of a blend those of the whole blend
    const CV3Bounds& GetOwnBounds() const;   // the same, but for members of a blend their own
    const std::vector<POINT>& GetPath() const;
    void Invalidate(); // must be called after each change of geometry or look; also invalidates the groups around it

    // If `undo` is the place of the object and the document is recording, these add an undo record. A shape that can't
    // be transformed in this way is replaced by a line.
    void Move(POINT by, const CV3Place* undo);
    virtual void MapRect(const RECT& from, const RECT& to, const CV3Place* undo);
    virtual void Mirror(POINT a, POINT b, const CV3Place* undo); // about the line through a and b
    virtual void Rotate(POINT center, float degrees, const CV3Place* undo);
    virtual void Skew(SkewSide side, const RECT& box, const Frame& to, const CV3Place* undo);
    virtual void Distort(const Frame& from, const Frame& to, const CV3Place* undo);
    void ClearRotation(); // can't be undone

    const CV3Pen& GetPen() const { return pen; }
    const CV3Fill& GetFill() const { return fill; }
    const CV3Shadow& GetShadow() const { return shadow; }
    const CV3Fill* GetTransparency() const { return transparency.get(); } // null: opaque
    virtual void SetPen(const CV3Pen& with, const CV3Place* undo);
    virtual void SetPenColor(const CV3Color* color, const CV3Place* undo); // null: removes the outline
    virtual void SetFill(const CV3Fill& with, const CV3Place* undo);
    virtual void SetShadow(const CV3Shadow& with, const CV3Place* undo);
    void SetTransparency(const CV3Fill* with, const CV3Place* undo);
    float GetAngle() const { return angle; } // degrees, from 0 to 360
    void MarkColorsDeleted();                // copies the colours that only a palette defines
    void TakeLook(const CV3Object& from);    // all of the above, and the user data
    // Null for all objects except texts on a path.
    virtual const CV3LetterLook* GetLetterLook() const { return nullptr; }
    virtual void SetLetterLook(const CV3LetterLook& /*look*/, const CV3Place* /*undo*/) {}

    // The node of the group or blend that it is a member of, or null.
    std::shared_ptr<CV3ObjectNode> GetOwner() const { return owner.lock(); }
    void SetOwner(const std::shared_ptr<CV3ObjectNode>& group) { owner = group; }
    // Members of combined groups and of blends are painted and converted only by these.
    enum class Membership { none, combined, blended };
    Membership membership = Membership::none;

    // For groups and blends only. They refer to the nodes of their members, and the members to theirs.
    virtual std::vector<std::shared_ptr<CV3ObjectNode>> GetMembers() const { return {}; }
    virtual void SetMembers(std::vector<std::shared_ptr<CV3ObjectNode>> /*to*/, const CV3Place* /*undo*/) {}
    virtual void OnMemberFilled() {} // called on a blend when the fill of one of its members has changed

    // Called when the whole document was read, or all objects of an insertion are in place. From then on objects can
    // find each other.
    virtual void OnDocumentLoaded(const CV3Place&) {} // place: of this object

    void CountByKind(CV3KindCensus& census) const; // counts only the object itself, not its members

    std::string userData; // data that other programs have attached
    // Its storage among the document's embedded storages; "" if none.
    virtual std::string GetStorageName() const { return {}; }

    // Paints the object with its shadow. False: the painter must draw GetPath() with the object's look.
    virtual bool Draw(CV3Painter&) const { return false; }
    // Also called for members of groups. See v3_engine/document/hit_test.h
    virtual V3Hit HitTest(const V3Pointer& pointer) const;

    virtual bool IsDegenerate() const { return false; } // true for a line without length
    // Returns the lines or other simple objects that look the same, the lowest first; empty if it can't be converted.
    // See CV3DocData::ConvertToCurves().
    virtual std::vector<std::shared_ptr<CV3Object>> ConvertToCurves() const { return {}; }
    // Adds the lines of the object, or those to which it can be converted, for the combined group that it is a member
    // of.
    using Lines = std::vector<std::vector<POINT>>;
    virtual void AddLinesTo(Lines& lines) const {
        if (!GetPath().empty()) lines.push_back(GetPath());
    }
    // Sends its records to the drawing library. False: nothing was sent.
    virtual bool ConvertToTransport(V3Conversion&) const { return false; }

protected:
    // Called with the object that is in the place when the change is undone. It must add the record for a redo itself.
    using WayBack = std::function<void(CV3Object& object, const CV3Place& place)>;
    void FileUndo(const CV3Place* undo, const std::function<WayBack()>& make) const;
    // For the usual case: undo calls the same function with the old values.
    template <typename Kind, typename... Given, typename... Old>
    void FileUndo(const CV3Place* undo, void (Kind::*set)(Given...), const Old&... old) const {
        FileUndo(undo, [&]() -> WayBack {
            return [=](CV3Object& o, const CV3Place& place) { (static_cast<Kind&>(o).*set)(old..., &place); };
        });
    }

    // The values that transformations change, in a form that suits all kinds.
    struct Geometry {
        float angle = 0;
        std::vector<POINT> points; // the points that define the object
        // Angles that are rotated with it: of the fill and the transparency, then those of the class.
        std::vector<int32_t> degrees{};
        static constexpr size_t ownDegrees = 2;
    };
    Geometry GetGeometry() const;
    void SetGeometry(Geometry geometry, const CV3Place* undo);
    virtual void ReadGeometry(Geometry&) const {} // adds the values of the class
    virtual void WriteGeometry(const Geometry&) {}

    // Implemented by each kind: its bounds, and the outline that is drawn.
    virtual CV3Bounds CalcShapeBounds() const { return {}; }
    virtual CV3Bounds CalcBounds() const { return WithLook(GetShapeBounds()); }
    // Enlarges the bounds for outline and shadow.
    CV3Bounds WithLook(CV3Bounds around) const { return WithLook(around, pen, shadow); }
    CV3Bounds WithLook(CV3Bounds around, const CV3Pen& pen, const CV3Shadow& shadow) const;
    virtual bool HasLineEnds() const { return false; } // true if it can have arrows
    virtual std::vector<POINT> BuildPath() const { return {}; }

    float angle = 0;

private:
    template <typename Map>
    void mapPoints(const Map& map, const CV3Place* undo);

    template <typename Value>
    struct Cached {
        std::atomic<bool> isValid = false;
        Value value;
    };
    template <typename Value, typename Make>
    const Value& cached(Cached<Value>& cache, const Make& make) const;

    CV3DocData* document = nullptr;
    CV3Pen pen;
    CV3Fill fill;
    CV3Shadow shadow;
    std::unique_ptr<CV3Fill> transparency;
    std::weak_ptr<CV3ObjectNode> owner;
    mutable Cached<CV3Bounds> shapeBounds, bounds;
    mutable Cached<std::vector<POINT>> path;
};
