#include "tools/KVect5/palette/palette.h"

#include "KVect5_palette_ids.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"

namespace ids = KVect5_ids;

namespace {
constexpr int sideMargin = 4, partGap = 8, paletteWidth = PalettePage::usualWidth + 2 * sideMargin;

constexpr CommandRowLook toolRows[] = {
    {ids::SelectRow, ids::SelectTools, ids::SelectPictures}, {ids::LineRow, ids::LineTools, ids::LinePictures},
    {ids::ShapeRow, ids::ShapeTools, ids::ShapePictures},    {ids::StarRow, ids::StarTools, ids::StarPictures},
    {ids::TextRow, ids::TextTools, ids::TextPictures},       {ids::PlaceRow, ids::PlaceTools, ids::PlacePictures},
};
constexpr PaletteLook tools{ids::ToolsPage, toolRows};
} // namespace

int Palette::width() { return px(paletteWidth); }

const MessageMap& Palette::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_CREATE>(&Palette::OnCreate),
        on<WM_SIZE>(&Palette::OnSize),
        on<WM_PAINT>(&Palette::OnPaint),
    };
    return map;
}

int Palette::OnCreate() {
    parts.push_back(std::make_unique<PalettePage>(tools));
    for (const auto& part : parts) {
        if (!part->Create(*this)) return -1;
        ShowWindow(*part, SW_SHOW);
    }
    return 0;
}

void Palette::OnSize() {
    int y = px(partGap) / 2;
    for (const auto& part : parts) {
        const SIZE size = part->GetNaturalSize();
        MoveWindow(*part, px(sideMargin), y, size.cx, size.cy, true);
        y += size.cy + px(partGap);
    }
}

void Palette::OnPaint() {
    const CPaintDC dc(*this);
    const RECT client = GetClientRect(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_BTNFACE));
    Style::line(dc, {client.right - px(1), 0, client.right, client.bottom});
}
