// Marks in enhanced metafiles for those who write other files from them: which shapes are a layer, and which bands of
// colour are a gradient. Whoever passes over them sees the same picture. The graphic filters read them in
// driver_support/operation_comment.h.
#pragma once

#include <string_view>
#include <vector>

#include "platform/graphics/gdi.h"

class PictureMark {
public:
    static constexpr uint32_t sign = 0x4F504647; // "GFPO"
    enum Kind : uint32_t {
        GradientCenter = 0x57a, // x, y in percent of the area's double size, from its middle at 50; 1
        GradientAngle = 0x57c,  // where the colours run to, in tenths of a degree from the way up
        GradientStops = 0x57d,  // steps, how many positions, these in parts of 65536, then one colour more
        GradientKind = 0x57e,   // 1 linear, 2 radial: the next area, and then the same in bands, until 0 comes
        LayerBegins = 0x660,    // number, flags, name
        LayerEnds = 0x661,
    };
    enum LayerFlags : uint32_t { Visible = 1, Locked = 2 };

    explicit PictureMark(Kind kind) { *this << sign << kind; }
    PictureMark& operator<<(uint32_t value) {
        for (int shift = 0; shift < 32; shift += 8)
            bytes.push_back(uint8_t(value >> shift));
        return *this;
    }
    PictureMark& operator<<(std::string_view text) {
        bytes.insert(bytes.end(), text.begin(), text.end());
        return *this;
    }
    void write(HDC metafile) const { GdiComment(metafile, bytes); }
    const std::vector<uint8_t>& data() const { return bytes; }

private:
    std::vector<uint8_t> bytes;
};
