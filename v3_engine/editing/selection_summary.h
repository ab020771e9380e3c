// What is selected, counted, and as a text.
#pragma once

#include <optional>

#include "v3_engine/document/document_data.h"

struct V3SelectionSummary {
    explicit V3SelectionSummary(const CV3Selection& selection);

    size_t count = 0;
    CV3Bounds shapes, bounds; // without and with outlines and shadows
    CV3KindCensus kinds;
    struct Groups {
        size_t outer = 0, combined = 0, blends = 0; // in no other group; the first counts all three kinds
        size_t inner = 0;
        size_t members = 0; // that are no groups themselves
    } groups;
    std::string layer;                           // empty when there are several
    std::optional<std::pair<POINT, POINT>> line; // the ends, when it is the only object and has no other nodes
    float angle = 0;                             // of the object that was selected last
};

std::string describeSelection(const CV3Selection& selection); // "3× Circle on Main"
