/*
 * Shows a picture and its filtered version in two panes that scroll and zoom together, under a row
 * of buttons for zoom and layout. SetResult receives a finished picture, or none if the filter
 * from `filterSource` is to make it. In that case `quick` filters what the view needs, and
 * showFiltered displays it. After a pause, `exact` filters the whole picture, which returns
 * through SetResult as a finished one. SetImage and OnDestroy stop both tasks.
 */
#include "photo_browser/previews/double_preview.h"

#include "KPX5Res_previews_ids.h"
#include "imaging/core/image_sources.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/time.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr const char* modeValue = "previewMode";
// Sizes before scaling, so they must go through px(). A pitch of 27 leaves 3 between buttons of
// width 24.
constexpr int firstButton = 100, buttonWidth = 24, buttonHeight = 22, buttonPitch = 27;
constexpr int rowHeight = 28, gap = 6;

struct PreviewButton {
    UINT tip, picture;
};
// The index is the command. The first four buttons zoom, and the others must follow the order of
// the layout modes, since OnCommand calculates the mode from the index.
constexpr PreviewButton previewButtons[] = {
    {ids::ZoomInTip, ZoomInPicture},  {ids::ZoomOutTip, ZoomOutPicture},    {ids::ActualSizeTip, ActualSizePicture},
    {ids::FitTip, FitWindowPicture},  {ids::SideBySide, SideBySidePicture}, {ids::OneAboveOther, OneAboveOtherPicture},
    {ids::BeforeOnly, BeforePicture}, {ids::AfterOnly, AfterPicture},
};
constexpr int zoomButtons = 4;

// Milliseconds. The result of a filter that is faster than this is shown even if newer settings are waiting, so that
// the picture follows a slider continuously. The result of a slower one is dropped when the settings change.
constexpr uint32_t patience = 50;
constexpr uint32_t rest = 250; // pause without changes before the whole picture is filtered
enum Timer : uintptr_t { AskAgain = 1, Rested = 2 };

HIMAGE shared(HIMAGE image) { return KBLCreateImageFrom(image, true); }
} // namespace

const MessageMap& CDoublePreview::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_SIZE>(&CDoublePreview::OnSize),
        on<WM_PAINT>(&CDoublePreview::OnPaint),
        on<WM_TIMER>(&CDoublePreview::OnTimer),
        on<WM_DESTROY>(&CDoublePreview::OnDestroy),
    };
    return map;
}

bool CDoublePreview::Create(HWND parent, const RECT& place, const std::string& settings, FilterSource given,
                            CImagePreview::Info info) {
    section = settings;
    filterSource = std::move(given);
    mode = SettingsReadInt(section, modeValue, SideBySide, SideBySide, AfterOnly);
    if (!CWnd::Create(parent, 0, place, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, "DoublePreview")) return false;
    source.Create(*this, {}, info);
    result.Create(*this, {}, info);
    source.onScroll = [this] { follow(source, result); };
    result.onScroll = [this] { follow(result, source); };
    // When the view of the result changes, a filter that made only a part has to run again for the
    // new view.
    result.onViewChange = [this] { return filterAgain(); };
    for (int i = 0; i < buttonCount; ++i) {
        buttons[i].Create(*this, firstButton + i, {}, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | BS_OWNERDRAW,
                          GetAppText(previewButtons[i].tip));
        buttons[i].SetImages(previewButtons[i].picture, toolPictureMask);
    }
    showMode(mode);
    return true;
}

void CDoublePreview::OnDestroy() {
    // The answers of both tasks call back into this object, so they are dropped before the window
    // goes.
    stopFiltering();
    SettingsWriteInt(section, modeValue, mode);
}

void CDoublePreview::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_BTNFACE));
}

// ---- choosing and placing the panes ---------------------------------------------------------------------------------

void CDoublePreview::showMode(int next) {
    mode = next;
    arrange();
    ShowWindow(source, mode == AfterOnly ? SW_HIDE : SW_SHOWNA);
    ShowWindow(result, mode == BeforeOnly ? SW_HIDE : SW_SHOWNA);
}

void CDoublePreview::OnSize() {
    // WM_SIZE can arrive while the window is being created, before the panes exist. Create calls
    // showMode at its end, which arranges them.
    if (source && result) arrange();
}

void CDoublePreview::arrange() {
    const RECT client = GetClientRect(*this);
    // Both panes start with the whole area below the buttons. The modes with a single pane leave
    // it so, and showMode hides the other pane.
    RECT first{0, px(rowHeight), client.right, client.bottom}, second = first;
    if (mode == SideBySide) {
        // Both panes get the same width, and the gap takes an odd pixel: with a gap of 6, a width
        // of 407 gives 200, 7 and 200.
        first.right = (client.right - px(gap)) / 2;
        second.left = client.right - first.right;
    } else if (mode == OneAboveOther) {
        const int height = (first.height() - px(gap)) / 2;
        first.bottom = first.top + height;
        second.top = client.bottom - height;
    }
    MoveWindow(source, first.left, first.top, first.width(), first.height(), true);
    MoveWindow(result, second.left, second.top, second.width(), second.height(), true);
    for (int i = 0; i < buttonCount; ++i) {
        // The layout buttons are aligned to the right. With eight buttons and no scaling, the
        // fifth starts 24 + 3 * 27 = 105 before the right edge.
        const int right = client.right - px(buttonWidth) - px(buttonPitch) * (buttonCount - 1 - i);
        MoveWindow(buttons[i], i < zoomButtons ? px(buttonPitch) * i : right, 0, px(buttonWidth), px(buttonHeight),
                   true);
    }
}

Answer CDoublePreview::OnCommand(UINT id, int code, HWND control) {
    switch (id - firstButton) {
    case 0: source.ZoomIn(); break;
    case 1: source.ZoomOut(); break;
    case 2: source.SetZoom(1); break;
    case 3: source.SetZoom(0); break;
    default:
        if (id < firstButton + zoomButtons || id >= firstButton + buttonCount)
            return CWnd::OnCommand(id, code, control);
        // Id 105 becomes mode 1. Changing the layout returns here, as it leaves the zoom alone.
        showMode(int(id) - firstButton - zoomButtons);
        return 0;
    }
    // Copies the zoom that the source pane has arrived at, instead of stepping both panes, so they
    // can't drift apart.
    result.SetZoom(source.GetZoom());
    return 0;
}

void CDoublePreview::SetZoom(float zoom) {
    source.SetZoom(zoom);
    result.SetZoom(zoom);
}

// If the pictures have different sizes, both panes show the same part in their middle.
void CDoublePreview::follow(const CImagePreview& moved, CImagePreview& other) {
    const SIZE from = moved.GetPictureSize(), to = other.GetPictureSize();
    const RECT view = other.GetView(to, other.GetZoom()).area;
    // Converts the middle of the view, not its edge. With offset 300, room 200 and lengths 1000
    // and 500, the middle 400 becomes 200 and the new offset 100. The max avoids a division by
    // zero for an empty picture.
    const auto sameMiddle = [](int offset, int room, int length, int otherLength) {
        const float half = float(room) / 2;
        return int((float(offset) + half) * float(otherLength) / float(std::max(length, 1)) - half + 0.5F);
    };
    const POINT offset = moved.GetOffset();
    other.ScrollTo(from == to ? offset
                              : POINT{sameMiddle(offset.x, view.width(), from.cx, to.cx),
                                      sameMiddle(offset.y, view.height(), from.cy, to.cy)});
}

// ---- pictures -------------------------------------------------------------------------------------------------------

void CDoublePreview::SetImage(HIMAGE image) {
    stopFiltering();
    // The unfiltered part belongs to the old picture. askFilter would use it again if the new
    // picture had the same view.
    plain = {};
    source.SetImage(image);
    result.SetImage(KBLCreateImageFrom(image, false));
}

void CDoublePreview::SetInfoTexts(const std::string& sourceSize, const std::string& resultSize) {
    source.SetSizeText(sourceSize);
    result.SetSizeText(resultSize);
}

void CDoublePreview::SetResult(HIMAGE image) {
    // A whole result still being made is for older settings. `quick` isn't dropped here, because
    // askFilter decides whether it may finish.
    exact.drop();
    KillTimer(*this, Rested);
    // With a finished picture, or without a source, the filter stays empty and the picture is
    // shown directly.
    filter = image || !filterSource || !source.GetImage() ? PreviewFilter() : filterSource();
    if (filter.run) return askFilter();
    stopFiltering();
    result.SetImage(image ? image : result.GetImage());
}

// ---- filtering ------------------------------------------------------------------------------------------------------

void CDoublePreview::stopFiltering() {
    quick.drop();
    exact.drop();
    askAgain = false;
    // An empty filter also makes OnTimer ignore timer messages that still arrive.
    filter = {};
}

// Complete results don't need the filter again, since the pane can zoom them itself.
bool CDoublePreview::filterAgain() {
    if (!filter.run || filter.reach == PreviewFilter::Picture) return false;
    askFilter();
    return true;
}

void CDoublePreview::askFilter() {
    // Unsigned subtraction stays right when the tick count starts again at 0: from 0xFFFFFFFB to 5
    // the age is 10.
    const uint32_t now = GetTickCount(), age = now - askedAt;
    // A young request may finish first: at an age of 20 the timer is set to 30. If the result
    // arrives earlier, showFiltered sees `askAgain` and asks at once.
    if (quick.isWaiting() && age < patience) {
        askAgain = true;
        SetTimer(*this, AskAgain, patience - age);
        return;
    }
    askAgain = false;
    askedAt = now;
    const bool wantsWhole = filter.reach == PreviewFilter::Picture;
    // A filter that needs the whole picture gets the view for zoom 0, whatever the pane's zoom is.
    const ZoomedView view = result.GetView(source.GetPictureSize(), wantsWhole ? 0 : result.GetZoom());
    ZoomedPart known;
    // If only the settings have changed, the view is the same and the unfiltered part of the last
    // answer is passed on for use again.
    if (!plain.stale && plainView.display == view.display && plainView.area == view.area)
        known = {OwnedImage(shared(plain.image.get())), plain.place, plain.scale, false};
    // The task gets its own picture handle and copies of the view and filter, since the members
    // can change while it runs.
    quick.ask(
        [picture = OwnedImage(shared(source.GetImage())), view, known = std::move(known),
         filter = filter](const std::stop_token& stop) mutable {
            return FilterPart(picture.get(), view, std::move(known), filter, stop);
        },
        [this](Result<FilteredPart> part) {
            if (part) showFiltered(std::move(*part));
        });
}

void CDoublePreview::showFiltered(FilteredPart part) {
    plain = std::move(part.plain);
    plainView = part.view;
    ZoomedPart& made = part.filtered;
    if (part.reach != PreviewFilter::Picture) {
        result.SetImageWithPart(shared(source.GetImage()), std::move(made), part.view);
    } else if (made.image) {
        const HIMAGE reduced = made.image.release();
        // Finds the size that the result has at full scale. A side that the filter hasn't changed
        // gets the exact length of the source, as the division could miss it by rounding.
        // Otherwise 300 at scale 0.5 gives 600.
        const auto whole = [&](int length, int before, int picture) {
            return length == before ? picture : int(float(length) / made.scale + 0.5F);
        };
        const SIZE picture = source.GetPictureSize();
        result.SetImage(reduced, {whole(KBLWidth(reduced), KBLWidth(plain.image.get()), picture.cx),
                                  whole(KBLHeight(reduced), KBLHeight(plain.image.get()), picture.cy)});
    }
    // Waiting settings go first. If there are none, the timer starts again with each result, so
    // the whole picture is filtered only after a pause. A reach of Pixels needs no such second
    // pass.
    if (askAgain)
        askFilter();
    else if (part.reach != PreviewFilter::Pixels)
        SetTimer(*this, Rested, rest);
}

void CDoublePreview::OnTimer(uintptr_t id) {
    // Windows timers repeat, so each one is ended at its first message.
    KillTimer(*this, id);
    if (!filter.run) return;
    // The flag is tested because showFiltered may already have asked again, which clears it but
    // leaves the timer running.
    if (id == AskAgain && askAgain) askFilter();
    if (id == Rested) askExact();
}

void CDoublePreview::askExact() {
    exact.ask([picture = OwnedImage(shared(source.GetImage())),
               filter = filter](const std::stop_token& stop) { return RunFilter(filter, picture.get(), 1, stop); },
              [this](Result<OwnedImage> whole) {
                  // SetResult gets a finished picture here and therefore clears the filter. From
                  // then on filterAgain returns false, and changes of the view start no new
                  // filtering.
                  if (whole && *whole) SetResult(whole->release());
              });
}
