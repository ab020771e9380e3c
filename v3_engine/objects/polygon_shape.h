// The base class of polygons and stars, which are defined by their centre and first corner.
#pragma once

#include "drawing/document/object_records.h"
#include "v3_engine/document/object.h"
#include "v3_engine/geometry/node_path.h"

class CV3PolygonShape : public CV3Object {
public:
    static constexpr uint16_t typeCode = 7;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    POINT GetCenter() const { return center; }
    POINT GetVertex() const { return vertex; }
    void SetPoints(POINT center, POINT vertex, const CV3Place* undo);
    // For another centre and corner, during a drag.
    virtual NodePath GetOutline(POINT /*middle*/, POINT /*corner*/) const { return {}; }

    // These replace the object by a line if it wouldn't be regular any more.
    void MapRect(const RECT& from, const RECT& to, const CV3Place* undo) override;
    void Skew(SkewSide side, const RECT& box, const Frame& to, const CV3Place* undo) override;
    void Distort(const Frame& from, const Frame& to, const CV3Place* undo) override;
    std::vector<std::shared_ptr<CV3Object>> ConvertToCurves() const override;
    bool ConvertToTransport(V3Conversion& to) const override;

protected:
    void ReadGeometry(Geometry& geometry) const override;
    void WriteGeometry(const Geometry& geometry) override;
    CV3Bounds CalcShapeBounds() const override;
    std::vector<POINT> BuildPath() const override { return flattened(GetOutline(center, vertex).nodes); }
    virtual SimpleStarBody GetTransportBody() const { return {}; }

private:
    // Replaces the object by a line in the same place, and returns that; null if it is in no document or can't be
    // converted.
    std::shared_ptr<CV3Object> giveWayToCurves(const CV3Place* undo);

    POINT center = {}, vertex = {};
};

class CV3Polygon final : public CV3PolygonShape {
public:
    static constexpr uint16_t typeCode = 18;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    void SetCornerCount(int32_t to, const CV3Place* undo);
    NodePath GetOutline(POINT middle, POINT corner) const override;

protected:
    SimpleStarBody GetTransportBody() const override;

private:
    int32_t corners = 6;
};

class CV3Star final : public CV3PolygonShape {
public:
    static constexpr uint16_t typeCode = 17;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    void SetStarParams(int32_t tips, int32_t innerPercent, const CV3Place* undo);
    NodePath GetOutline(POINT middle, POINT corner) const override;

protected:
    SimpleStarBody GetTransportBody() const override;

private:
    int32_t tips = 5, inner = 30; // inner: radius in percent of the outer one
};
