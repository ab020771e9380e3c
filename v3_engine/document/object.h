// What is drawn on a page. Each kind is a class of its own in v3_engine/objects; what they all share is here: their
// look, place in groups, transformations, and their way into the file and into the drawing library.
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

// Of letters on a path, beside the look of the path itself.
struct CV3LetterLook {
    CV3Fill fill;
    CV3Pen pen;
    CV3Shadow shadow;
};

// How many objects there are of each kind, in the order in which callers get them.
struct CV3KindCensus {
    int32_t line = 0, rectangle = 0, ellipse = 0, star = 0, polygon = 0, bitmap = 0, metafile = 0, embedded = 0;
    int32_t table = 0, paragraphText = 0, artisticText = 0, group = 0, combinedGroup = 0, blend = 0;
};

class CV3Object : public CV3Persistent, public std::enable_shared_from_this<CV3Object> {
public:
    static constexpr uint16_t typeCode = 5;
    uint16_t GetTypeCode() const override { return typeCode; }
    uint16_t GetVersion() const final { return 3; } // of the fields that all kinds share; their own have none
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // Known from the moment that the object is read or inserted.
    CV3DocData* GetDocument() const { return document; }
    virtual void SetDocument(CV3DocData* to); // pictures and text styles go along

    // Worked out when somebody asks, also on several threads at once.
    const CV3Bounds& GetShapeBounds() const; // of its geometry
    const CV3Bounds& GetBounds() const;      // with outline and shadow; of a blend's members the whole blend
    const CV3Bounds& GetOwnBounds() const;   // theirs alone
    const std::vector<POINT>& GetPath() const;
    void Invalidate(); // after each change of geometry or look; groups around it follow

    // Changes file their way back when they get the object's place and the document records. A shape that can't follow
    // gives its place to a line that can.
    void Move(POINT by, const CV3Place* undo);
    virtual void MapRect(const RECT& from, const RECT& to, const CV3Place* undo);
    virtual void Mirror(POINT a, POINT b, const CV3Place* undo); // about the line through them
    virtual void Rotate(POINT center, float degrees, const CV3Place* undo);
    virtual void Skew(SkewSide side, const RECT& box, const Frame& to, const CV3Place* undo);
    virtual void Distort(const Frame& from, const Frame& to, const CV3Place* undo);
    void ClearRotation(); // can't be taken back

    const CV3Pen& GetPen() const { return pen; }
    const CV3Fill& GetFill() const { return fill; }
    const CV3Shadow& GetShadow() const { return shadow; }
    const CV3Fill* GetTransparency() const { return transparency.get(); } // null: opaque
    virtual void SetPen(const CV3Pen& with, const CV3Place* undo);
    virtual void SetPenColor(const CV3Color* color, const CV3Place* undo); // null: no outline
    virtual void SetFill(const CV3Fill& with, const CV3Place* undo);
    virtual void SetShadow(const CV3Shadow& with, const CV3Place* undo);
    void SetTransparency(const CV3Fill* with, const CV3Place* undo);
    float GetAngle() const { return angle; } // degrees, from 0 to 360
    void MarkColorsDeleted();                // what palettes define by themselves no longer follows them
    void TakeLook(const CV3Object& from);    // all of the above, and the data of callers
    // Null for all but texts on a path.
    virtual const CV3LetterLook* GetLetterLook() const { return nullptr; }
    virtual void SetLetterLook(const CV3LetterLook& /*look*/, const CV3Place* /*undo*/) {}

    // The group's node, or null.
    std::shared_ptr<CV3ObjectNode> GetOwner() const { return owner.lock(); }
    void SetOwner(const std::shared_ptr<CV3ObjectNode>& group) { owner = group; }
    // Members of combined groups and of blends are painted and converted by their owner alone.
    enum class Membership { none, combined, blended };
    Membership membership = Membership::none;

    // What only groups have. Members are known by their nodes, and know the group's.
    virtual std::vector<std::shared_ptr<CV3ObjectNode>> GetMembers() const { return {}; }
    virtual void SetMembers(std::vector<std::shared_ptr<CV3ObjectNode>> /*to*/, const CV3Place* /*undo*/) {}
    virtual void OnMemberFilled() {} // a member of a blend has got another fill

    // The whole document has been read, or what comes together is there: now objects find others by their places.
    virtual void OnDocumentLoaded(const CV3Place&) {} // its own

    void CountByKind(CV3KindCensus& census) const; // itself, without members

    std::string userData;                                     // of callers
    virtual std::string GetStorageName() const { return {}; } // of what lies in the document's embedded storages

    // Paints itself with its shadow. False: it is its path with its look, which the painter knows how to draw.
    virtual bool Draw(CV3Painter&) const { return false; }
    // Of members too. See v3_engine/document/hit_test.h
    virtual V3Hit HitTest(const V3Pointer& pointer) const;

    virtual bool IsDegenerate() const { return false; } // a line without length
    // The same as lines or other simple objects, from the lowest to the highest; nothing when it can't. See
    // CV3DocData::ConvertToCurves().
    virtual std::vector<std::shared_ptr<CV3Object>> ConvertToCurves() const { return {}; }
    // Adds the lines that it is, or can become: what a combined group shows of its members.
    using Lines = std::vector<std::vector<POINT>>;
    virtual void AddLinesTo(Lines& lines) const {
        if (!GetPath().empty()) lines.push_back(GetPath());
    }
    // Sends its records to the drawing library. False: there was nothing to send.
    virtual bool ConvertToTransport(V3Conversion&) const { return false; }

protected:
    // The way back is taken on the object that stands in the place by then, and files the way forward by itself.
    using WayBack = std::function<void(CV3Object& object, const CV3Place& place)>;
    void FileUndo(const CV3Place* undo, const std::function<WayBack()>& make) const;
    // The usual one calls the same function with the old values.
    template <typename Kind, typename... Given, typename... Old>
    void FileUndo(const CV3Place* undo, void (Kind::*set)(Given...), const Old&... old) const {
        FileUndo(undo, [&]() -> WayBack {
            return [=](CV3Object& o, const CV3Place& place) { (static_cast<Kind&>(o).*set)(old..., &place); };
        });
    }

    // What transformations change, in a form that fits all kinds.
    struct Geometry {
        float angle = 0;
        std::vector<POINT> points;      // that define the object
        std::vector<int32_t> degrees{}; // that turn with it: those of fill and transparency, then its own
        static constexpr size_t ownDegrees = 2;
    };
    Geometry GetGeometry() const;
    void SetGeometry(Geometry geometry, const CV3Place* undo);
    virtual void ReadGeometry(Geometry&) const {} // adds to it
    virtual void WriteGeometry(const Geometry&) {}

    // What each kind says of itself: the bounds around its points, and the outline that is drawn.
    virtual CV3Bounds CalcShapeBounds() const { return {}; }
    virtual CV3Bounds CalcBounds() const { return WithLook(GetShapeBounds()); }
    // With room for outline and shadow.
    CV3Bounds WithLook(CV3Bounds around) const { return WithLook(around, pen, shadow); }
    CV3Bounds WithLook(CV3Bounds around, const CV3Pen& pen, const CV3Shadow& shadow) const;
    virtual bool HasLineEnds() const { return false; } // where arrows can stand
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
