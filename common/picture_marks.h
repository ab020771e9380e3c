// Comments in enhanced metafiles for programs that convert them to other formats: they mark which shapes form a layer,
// and which areas form a gradient. Readers that ignore them show the same picture. The graphic filters read them in
// driver_support/operation_comment.h.
#pragma once

#include <string_view>
#include <vector>

#include "platform/graphics/gdi.h"

class PictureMark {
public:
    static constexpr uint32_t sign = 0x4F504647; // "GFPO"
    enum Kind : uint32_t {
        GradientCenter = 0x57a, // x and y in percent of twice the area's size, where 50 is its centre; then 1
        GradientAngle = 0x57c,  // direction of the gradient, in tenths of a degree from the upward direction
        // Number of steps, number of positions, the positions in 1/65536, then one colour more than positions.
        GradientStops = 0x57d,
        // 1 linear, 2 radial: the next shape is the gradient's area, followed by the same gradient as areas of one
        // colour, up to a comment with 0.
        GradientKind = 0x57e,
        LayerBegins = 0x660, // number, flags, name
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
