// State and helpers that the functions for playing enhanced records share.
#pragma once

#include <cmath>
#include <cstring>

#include "platform/base/numbers.h"
#include "platform/base/reader.h"
#include "platform/graphics/metafiles/emf_state.h"
#include "platform/graphics/metafiles/metafile_objects.h"
#include "platform/graphics/metafiles/metafile_regions.h"

struct EmfPlay {
    HDC dc;
    MetaHandleTable& table;
    EmfState& state;
    ByteReader in;

    EmfPlay(HDC dc, MetaHandleTable& table, std::span<const uint8_t> parameters)
        : dc(dc)
        , table(table)
        , state(*table.enhanced)
        , in(parameters) {}

    float real() {
        const uint32_t bits = in.u32();
        float value = 0;
        std::memcpy(&value, &bits, sizeof value);
        return value == value && value > -1e9f && value < 1e9f ? value : 0;
    }
    RealPoint finePoint() {
        const double x = in.i32(), y = in.i32();
        return {x, y};
    }
    POINT point() { return state.point(finePoint()); }
    RECT rect() {
        const int left = in.i32(), top = in.i32(), right = in.i32(), bottom = in.i32();
        return {left, top, right, bottom};
    }
    COLORREF color() { return colorOf(dc, in.u32()); }
    // Objects are stored at the index that the record gives. Pens and fonts are created only when they are selected, in
    // the size of the current transform.
    bool put(size_t index, const EmfPen& pen) { return clear(index) && (state.pens[index] = pen, true); }
    bool put(size_t index, const LOGFONT& font) { return clear(index) && (state.fonts[index] = font, true); }
    bool put(size_t index, MetaObject object) {
        state.pens.erase(index);
        state.fonts.erase(index);
        return table.put(index, object);
    }
    bool clear(size_t index) { return put(index, MetaObject()); }

    // A part of the record, given by its offset from the start of the record.
    std::span<const uint8_t> part(uint32_t offset, uint32_t size) const {
        ByteReader whole = in;
        return offset >= emfRecordHead && whole.seek(offset - emfRecordHead) ? whole.bytes(size)
                                                                             : std::span<const uint8_t>();
    }
};

struct EmfEntry {
    Emf function;
    bool (*play)(EmfPlay&);
};
std::span<const EmfEntry> emfShapes();
std::span<const EmfEntry> emfPictures();
std::span<const EmfEntry> emfTexts();

// The rectangles of a region record; empty if it is damaged.
std::vector<RECT> readRegionData(std::span<const uint8_t> data);
// Converts logical rectangles to a region in the target's units.
HRGN toTargetRegion(const std::vector<RECT>& rects, const Matrix& matrix);
