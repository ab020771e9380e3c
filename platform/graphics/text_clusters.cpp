/*
 * Lays out a text for a context and merges its characters into clusters, with positions converted
 * to logical units. An unknown context gives an empty list.
 */
#include "platform/graphics/text_clusters.h"

#include "platform/base/numbers.h"
#include "platform/graphics/text_line.h"

std::vector<TextCluster> GetTextClusters(HDC dc, std::string_view text) {
    const auto context = contexts().find(dc);
    if (!context) return {};
    const TextLine line = setLine(*context, text);
    const double scale = scaleOf(*context).x;
    std::vector<TextCluster> clusters;
    clusters.reserve(line.count());
    size_t start = 0;
    for (size_t i = 0; i < line.count(); ++i) {
        const TextLine::Character character = line.character(i);
        // A continuing character needs a cluster before it and extends only its bytes; position
        // and direction stay those of the first character.
        if (character.continues)
            clusters.back().end = character.end;
        else
            clusters.push_back({start, character.end, roundHalfAway(character.left / scale),
                                roundHalfAway(character.right / scale), character.rightToLeft});
        start = character.end;
    }
    return clusters;
}
