// Decides where the groups of a page are sent. The members of old groups can be anywhere on their page, and are painted
// at their own places. In the drawing library they follow each other.
#pragma once

#include <unordered_map>
#include <vector>

#include "v3_engine/document/document_data.h"

struct V3Conversion;

class V3PageGroups {
public:
    V3PageGroups(const CV3DocData& document, const CV3Page& page, V3Conversion& to);

    // To be called for each object of the page, in their order. Sends a group instead of its topmost member, if that
    // doesn't change the picture; else its members are sent at their own places, without the group.
    void Send(CV3Object& object);

private:
    using Places = std::vector<size_t>; // indexes of painted objects, the lowest first
    enum class From { thisPage, otherPage };
    void add(CV3Object& object, const CV3Layer& layer, From page);
    bool canMove(const Places& members) const;
    void sendAt(size_t place, const CV3Object* within);

    V3Conversion& to;
    struct Painted {
        CV3Object* object;
        const CV3Layer* layer;
    };
    std::vector<Painted> painted;
    std::unordered_map<const CV3Object*, size_t> places;
    std::unordered_map<const CV3Object*, Places> groups; // those that are sent, with the members of inner groups
};
