/*
 * Draws a scale beside the page in the units of the drawing, with up to two marks on it. At each
 * paint, the view's mapper converts the ends of the ruler to document points and the unit turns
 * these into numbers, from which the divisions follow. A click invokes the command for a new
 * guideline along the ruler's direction. `isUpright` decides which coordinate is used throughout.
 */
#include "tools/KVect5/ruler.h"

#include <cmath>

#include <fmt/format.h>

#include "common/drawing/document.h"
#include "common/drawing/layers.h"
#include "common/drawing/mapper.h"
#include "drawing_tools/base/tool_commands.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/theme.h"

const MessageMap& Ruler::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&Ruler::OnPaint),
                                on<WM_LBUTTONDOWN>(&Ruler::OnLButtonDown)};
    return map;
}

void Ruler::show(Holder<IVnxView> shown, Holder<IVnxUnit> inUnit) {
    view = std::move(shown);
    unit = std::move(inUnit);
    InvalidateRect(*this);
}

// A null pointer removes that mark.
void Ruler::mark(const POINT* start, const POINT* end) {
    const std::optional<POINT> now[] = {start ? std::optional(*start) : std::nullopt,
                                        end ? std::optional(*end) : std::nullopt};
    // Avoids repainting the whole ruler when neither mark has moved.
    if (now[0] == marks[0] && now[1] == marks[1]) return;
    std::copy_n(now, 2, marks);
    InvalidateRect(*this);
}

// Needs a view; OnPaint checks for one before it draws any marks.
int Ruler::pixelOf(POINT point) const {
    Holder<IVnxMapper> mapper;
    POINT pixel;
    view->GetDefaultMapper(mapper.out());
    mapper->TransformPoints(&point, &pixel, 1);
    return isUpright ? pixel.y : pixel.x;
}

// The line is one pixel thick and starts at the right edge of an upright ruler, or at the bottom
// edge of the other.
void Ruler::line(HDC dc, const RECT& client, int at, int length, COLORREF color) const {
    const RECT along = isUpright ? RECT{client.right - length, at, client.right, at + 1}
                                 : RECT{at, client.bottom - length, at + 1, client.bottom};
    FillSolidRect(dc, along, color);
}

// The guidelines of the master page are initially hidden.
static void makeMasterGuidelinesVisible(IVnxView& view) {
    using Layers = IVnxVirtualLayers;
    constexpr int visible = Layers::visible;
    Holder<IVnxDocument> document;
    Holder<Layers> layers;
    intptr_t isVisible = true;
    if (SUCCEEDED(view.GetDocument(document.out())) && SUCCEEDED(document->GetVirtualLayers(layers.out())))
        layers->AccessLayerProperties(true, Layers::masterGuidelines, &visible, &isVisible, 1);
}

void Ruler::OnLButtonDown(UINT, POINT) {
    constexpr int masterPage = 0;
    Holder<IVnxUIManager> commands;
    int state = -1, page = 1;
    if (!view || FAILED(view->GetViewUIManager(commands.out(), true))) return;
    // Comes before the command, as a new guideline on the master page would otherwise stay hidden.
    if (SUCCEEDED(view->GetCurrentPage(&page)) && page == masterPage) makeMasterGuidelinesVisible(*view);
    if (SUCCEEDED(commands->FindState(&UIStates::view, &state)))
        commands->InvokeItem(state,
                             isUpright ? ViewCommands::newVerticalGuideline : ViewCommands::newHorizontalGuideline);
}

void Ruler::OnPaint() {
    const CPaintDC dc(*this);
    const RECT client = GetClientRect(*this);
    FillSolidRect(dc, client, GetSysColor(COLOR_BTNFACE));
    if (!view || !unit) return;
    drawScale(dc, client);
    for (const auto& mark : marks)
        if (mark)
            line(dc, client, pixelOf(*mark), isUpright ? client.width() : client.height(), GetSysColor(COLOR_BTNTEXT));
}

void Ruler::drawScale(HDC dc, const RECT& client) const {
    const int length = isUpright ? client.height() : client.width();
    Holder<IVnxMapper> mapper;
    view->GetDefaultMapper(mapper.out());
    // The two ends of the ruler in pixels, which are converted to document points in place.
    POINT ends[] = {{0, 0}, isUpright ? POINT{0, length} : POINT{length, 0}}, origin;
    mapper->TransformPoints(ends, ends, 2, {IVnxMapper::toDocument});
    mapper->GetRoundingOrigin(&origin);
    // ToUnits gets single coordinates instead of points, so it has to be told when they are y
    // values.
    const uint32_t axis = isUpright ? uint32_t(IVnxMapper::firstIsY) : 0;
    const int32_t places[] = {isUpright ? ends[0].y : ends[0].x, isUpright ? ends[1].y : ends[1].x};
    double values[2] = {}, step = 0, parts[3] = {};
    for (int i = 0; i < 2; ++i)
        unit->ToUnits(&places[i], &values[i], 1, &origin, axis);
    // The maximum prevents a division by zero in an empty ruler. The result is negative if the
    // numbers fall along the ruler.
    const double perPixel = (values[1] - values[0]) / std::max(length, 1);
    const int room = px(50); // minimum width of a number
    // Requests a step that leaves room for a number: at 96 dpi and 0.5 units per pixel, 25 units
    // are passed.
    unit->GetRulerSteps(std::abs(perPixel) * room, &step, &parts[0], &parts[1], &parts[2]);
    // Both are divisors below. The negated comparison also catches a step that isn't a number.
    if (perPixel == 0 || !(step > 0)) return;

    const Selected font(dc, HFONT(SendMessage(GetParent(*this), WM_GETFONT)));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));
    // Starts at the full step before the visible range, so that the divisions at the edge are
    // drawn. With values from -30 to 480 and a step of 50, `first` is -1 and `last` is 9.6, which
    // gives numbers from -50 to 450.
    const double first = std::floor(std::min(values[0], values[1]) / step),
                 last = std::max(values[0], values[1]) / step;
    constexpr int divisions = 10;
    for (double i = first; i <= last; ++i)
        for (int k = 0; k < divisions; ++k) {
            // Calculated from the indices instead of adding up small steps, so that rounding
            // errors don't accumulate.
            const double value = (i + double(k) / divisions) * step;
            // With -30 at the start and 0.5 units per pixel, the value 50 is at pixel 160.
            const int at = int(std::lround((value - values[0]) / perPixel));
            // At 96 dpi, full steps get lines of 12 pixels, halves 6 and the other tenths 4.
            line(dc, client, at, px(k == 0 ? 12 : k == divisions / 2 ? 6 : 4), GetSysColor(COLOR_GRAYTEXT));
            if (k > 0) continue;
            const std::string number = fmt::format("{:g}", value);
            TextOut(dc, isUpright ? px(2) : at + px(3), isUpright ? at + px(1) : 0, number);
        }
}
