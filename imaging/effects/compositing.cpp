/*
 * Combines a source with a target row by row, weighting both by their alphas as the operator
 * demands. composite splits the rows into ranges and gives each a Compositor of its own, because
 * its buffers are overwritten for each row. A row first collects its alphas and selection, and
 * then takes either the fast loop for the plain case or mixes pixel by pixel, with or without an
 * alpha in the target.
 */
#include "imaging/effects/compositing.h"

#include <vector>

#include "imaging/effects/point_filters.h"
#include "platform/base/vector_loops.h"

namespace {
// The weights of source and target, each from 0 to 255.
struct Shares {
    int source, target;
};

// a is the alpha of the source and b that of the target. The default case serves plus, which keeps
// both in full.
Shares sharesOf(Operator operation, int a, int b) {
    switch (operation) {
    case Operator::over: return {255, 255 - a};
    case Operator::in: return {b, 0};
    case Operator::out: return {255 - b, 0};
    case Operator::atop: return {b, 255 - a};
    case Operator::exclusive: return {255 - b, 255 - a};
    default: return {255, 255};
    }
}

// Takes one alpha per sample, not per pixel. The target must not overlap the inputs, as __restrict
// promises this to the compiler.
VECTOR_LOOP void layOver(const uint8_t* __restrict source, const uint8_t* __restrict alpha, uint8_t* __restrict target,
                         int count) {
    for (int i = 0; i < count; ++i)
        target[i] = by255(source[i] * alpha[i] + target[i] * (255 - alpha[i]));
}

class Compositor {
public:
    // Without a source alpha or a selection, the initial 255 stays: opaque and selected. An empty
    // spread tells row not to use the fast loop. The members must stay declared in this order,
    // since spread is sized from channels and alpha.
    Compositor(const Layers& layers, Operator operation)
        : layers(layers)
        , operation(operation)
        , channels(layers.target.channels)
        , alpha(size_t(layers.source.w), 255)
        , selected(alpha)
        , spread(layers.source.dense() ? alpha.size() * size_t(channels) : 0) {}

    void row(int y) {
        const int width = layers.source.w;
        if (layers.sourceAlpha) readRow(*layers.sourceAlpha, y);
        if (layers.selection) layers.selection(y, selected.data());
        const uint8_t* in = layers.source.row(y);
        uint8_t* out = ImageView(layers.target).row(y);
        if (!layers.targetAlpha && operation == Operator::over && !spread.empty()) {
            // Repeats the alpha for each channel. An unselected pixel gets 0, which leaves the
            // target as it is.
            for (size_t x = 0, i = 0; x < alpha.size(); ++x)
                for (int channel = 0; channel < channels; ++channel)
                    spread[i++] = selected[x] ? alpha[x] : 0;
            return layOver(in, spread.data(), out, width * channels);
        }
        uint8_t* under = layers.targetAlpha ? layers.targetAlpha->row(y) : nullptr;
        for (int x = 0; x < width; ++x, in += layers.source.stepX, out += layers.target.stepX) {
            if (!selected[size_t(x)]) continue;
            if (under)
                mixAlpha(in, alpha[size_t(x)], out, under[x * layers.targetAlpha->stepX]);
            else
                mix(in, alpha[size_t(x)], out);
        }
    }

private:
    void readRow(const ImageView& plane, int y) {
        const uint8_t* from = plane.row(y);
        for (size_t x = 0; x < alpha.size(); ++x)
            alpha[x] = from[x * size_t(plane.stepX)];
    }

    // For an opaque target, which stays opaque.
    void mix(const uint8_t* in, int a, uint8_t* out) const {
        // Since the target can't store an alpha, whatever an operator removes turns dark: in gives
        // the source times a / 255.
        const Shares shares = sharesOf(operation, a, 255);
        const int part = by255(a * shares.source);
        for (int i = 0; i < channels; ++i)
            out[i] = saturated((in[i] * part + out[i] * shares.target + 127) / 255);
    }

    // Weights are products of two bytes, so 65025 means full. Colour 200 with alpha 128 over 100
    // with alpha 128 gives the weights 32640 and 128 * 127 = 16256. Their sum 48896 makes colour
    // 167 and alpha 192. If the sum is 0, the colour stays and the alpha becomes 0.
    void mixAlpha(const uint8_t* in, int a, uint8_t* out, uint8_t& b) const {
        const Shares shares = sharesOf(operation, a, b);
        const int source = a * shares.source, target = b * shares.target, sum = source + target;
        // For plus the divisor stops at 65025, so that two opaque colours add up instead of being
        // averaged: 200 and 100 give 300, stored as 255.
        for (int i = 0; i < channels && sum > 0; ++i)
            out[i] = operation == Operator::plus ? saturated((in[i] * source + out[i] * target) / std::min(sum, 65025))
                                                 : uint8_t((in[i] * source + out[i] * target + sum / 2) / sum);
        b = saturated((sum + 127) / 255);
    }

    const Layers& layers;
    const Operator operation;
    const int channels;
    std::vector<uint8_t> alpha, selected, spread;
};
} // namespace

void composite(const Layers& layers, Operator operation) {
    // The selection is called from within these ranges, so it must cope with calls from several
    // threads.
    parallelRows(layers.source.h, size_t(layers.source.w) * 8, [&](int from, int to) {
        Compositor compositor(layers, operation);
        for (int y = from; y < to; ++y)
            compositor.row(y);
    });
}

void blend(const ImageView& first, const ImageView& second, ImageView target, int firstPart, int secondPart) {
    mapSamples(first, second, target,
               [=](int a, int b) { return uint8_t(std::min((a * firstPart + b * secondPart + 127) / 255, 255)); });
}
