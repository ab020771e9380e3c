// Groups: members stay where they are on their page's layers, and the group knows them. A combined group shows their
// outlines as one shape with its own look.
#pragma once

#include "v3_engine/document/object.h"

// How a file names an object of a known page: by its layer, and its place in that.
struct PlaceOnPage {
    uint32_t layer = 0, object = 0;
    auto operator<=>(const PlaceOnPage&) const = default;
};

class CV3Group : public CV3Object {
public:
    static constexpr uint16_t typeCode = 30;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void OnDocumentLoaded(const CV3Place& place) override;

    using Members = std::vector<std::shared_ptr<CV3ObjectNode>>;
    // Where the group itself stands; comes before its members.
    void SetNode(CV3ObjectNode& own) { node = own.weak_from_this(); }
    // False for what has a group already, and for what would put the group into itself or into too many others.
    bool AddMember(CV3ObjectNode& member);
    // Of a group that comes into a document behind them: it finds their nodes there.
    void SetComingMembers(std::vector<std::shared_ptr<CV3Object>> objects) { coming = std::move(objects); }
    void SetMembers(Members to, const CV3Place* undo) override; // those that had this group are free
    Members GetMembers() const override { return members; }
    Members GetMembersInPageOrder() const;

    bool ConvertToTransport(V3Conversion& to) const override;
    void AddLinesTo(Lines& lines) const override;
    // Its members are seen and hit, not the group.
    bool Draw(CV3Painter&) const override { return true; }
    V3Hit HitTest(const V3Pointer& pointer) const override;

protected:
    bool HasLineEnds() const override { return true; }
    CV3Bounds CalcShapeBounds() const override;
    CV3Bounds CalcBounds() const override;
    virtual Membership GetMembership() const { return Membership::none; }

    Members members;

private:
    int countLevels() const;

    std::weak_ptr<CV3ObjectNode> node;
    std::vector<PlaceOnPage> loaded; // until the whole document is there
    std::vector<std::shared_ptr<CV3Object>> coming;
};

class CV3CombinedGroup final : public CV3Group {
public:
    static constexpr uint16_t typeCode = 31;
    uint16_t GetTypeCode() const override { return typeCode; }
    bool ConvertToTransport(V3Conversion& to) const override;
    bool Draw(CV3Painter& painter) const override;

protected:
    Membership GetMembership() const override { return Membership::combined; }
};
