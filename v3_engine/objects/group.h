// Groups. Members stay on the layers of their page, and the group refers to them. A combined group shows the outlines
// of its members as one shape with its own look.
#pragma once

#include "v3_engine/document/object.h"

// How files refer to an object on a known page: by the index of its layer, and its index in the layer.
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
    // Sets the group's own node. Must be called before members are added.
    void SetNode(CV3ObjectNode& own) { node = own.weak_from_this(); }
    // Returns false if the object is in a group already, if the group would contain itself, or if groups would be
    // nested too deeply.
    bool AddMember(CV3ObjectNode& member);
    // For a group that is inserted after its members: OnDocumentLoaded() finds their nodes.
    void SetComingMembers(std::vector<std::shared_ptr<CV3Object>> objects) { coming = std::move(objects); }
    void SetMembers(Members to, const CV3Place* undo) override; // former members are in no group then
    Members GetMembers() const override { return members; }
    Members GetMembersInPageOrder() const;

    bool ConvertToTransport(V3Conversion& to) const override;
    void AddLinesTo(Lines& lines) const override;
    // Only the members are drawn and found under a pointer, not the group.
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
    std::vector<PlaceOnPage> loaded; // until OnDocumentLoaded() finds the members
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
