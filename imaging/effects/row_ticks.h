// Reports progress on the caller's thread while other threads process the rows.
#pragma once

#include <algorithm>

#include "imaging/core/image_types.h"
#include "imaging/effects/parallel_rows.h"

class RowTicks {
public:
    // passes: how often all rows are processed; each pass counts as a fraction of a row.
    explicit RowTicks(KblYield progress, int passes = 1)
        : progress(progress)
        , passes(passes) {}

    void row() {
        if (++done % passes == 0 && progress) progress();
    }

    // Like parallelRows(), but calls the progress callback from time to time, if there is one.
    void rows(int count, size_t bytesPerRow, const std::function<void(int from, int to)>& work) {
        const int strip = progress ? 256 : std::max(count, 1);
        for (int from = 0; from < count; from += strip) {
            const int height = std::min(strip, count - from);
            parallelRows(height, bytesPerRow, [&](int first, int last) { work(from + first, from + last); });
            for (int i = 0; i < height; ++i)
                row();
        }
    }

private:
    const KblYield progress;
    const int passes;
    int done = 0;
};
