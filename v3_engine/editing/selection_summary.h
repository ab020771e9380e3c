// Counts the selected objects, and describes them as a text.
#pragma once

#include <optional>

#include "v3_engine/document/document_data.h"

struct V3SelectionSummary {
    explicit V3SelectionSummary(const CV3Selection& selection);

    size_t count = 0;
    CV3Bounds shapes, bounds; // `bounds` include outlines and shadows
    CV3KindCensus kinds;
    struct Groups {
        // Groups that are in no other group; `outer` counts all three kinds.
        size_t outer = 0, combined = 0, blends = 0;
        size_t inner = 0;
        size_t members = 0; // members of groups that aren't groups themselves
    } groups;
    std::string layer;                           // empty if the objects are on several layers
    std::optional<std::pair<POINT, POINT>> line; // both ends, if the only selected object is a line of two nodes
    float angle = 0;                             // that of the object that was selected last
};

std::string describeSelection(const CV3Selection& selection); // "3× Circle on Main"
