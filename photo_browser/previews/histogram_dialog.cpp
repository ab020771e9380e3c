/*
 * Shows the distribution of levels of one picture, with its statistics as text. OnInitDialog hands
 * the pixels to the histogram control and then calls OnChannelChange, which also runs when the
 * channel or the check box for sums changes. The control does the counting; the dialog reads the
 * numbers back and formats them. Mouse messages update a second group of fields, about the level
 * or range under the pointer.
 */
#include "photo_browser/previews/histogram_dialog.h"

#include <fmt/format.h>

#include "KPX5Res_previews_ids.h"
#include "imaging/effects/image_header.h"
#include "photo_browser/base/application.h"

namespace ids = KPX5Res_ids;

namespace {
struct ChannelChoice {
    UINT name;
    BYTE channel;
    COLORREF color;
};
// The index in this table is also the index in the combo box, so both must keep the same order.
constexpr ChannelChoice choices[] = {
    {ids::AllColours, CHistogramCtrl::Luminance, RGB(255, 255, 255)},
    {ids::RedChannel, CHistogramCtrl::Red, RGB(255, 0, 0)},
    {ids::GreenChannel, CHistogramCtrl::Green, RGB(0, 255, 0)},
    {ids::BlueChannel, CHistogramCtrl::Blue, RGB(0, 0, 255)},
};
} // namespace

CHistogramDialog::CHistogramDialog(HWND parent, HIMAGE image)
    : CDialog(ids::HistogramDialog, parent)
    , image(image) {}

const MessageMap& CHistogramDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        notice(CBN_SELCHANGE, ids::HistogramChannel, &CHistogramDialog::OnChannelChange),
        command(ids::HistogramSum, &CHistogramDialog::OnChannelChange),
        on<WM_MOUSEMOVE>(&CHistogramDialog::OnPointer),
        on<WM_LBUTTONDOWN>(&CHistogramDialog::OnPointer),
    };
    return map;
}

void CHistogramDialog::DoDataExchange(CDataExchange& data) {
    DDX_Control(data, ids::HistogramChannel, channels);
    DDX_Control(data, ids::HistogramSum, sum);
    DDX_Control(data, ids::Histogram, histogram);
    DDX_Control(data, ids::HistogramColors, colors);
}

bool CHistogramDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    for (const ChannelChoice& choice : choices)
        channels.AddString(GetAppText(choice.name));
    channels.SetCurSel(0);
    // Pictures that don't have 24 bits are converted first. The copy is freed when this function
    // returns; the dialog's own image stays untouched.
    const OwnedImage colored(KBLbpp(image) == 24 ? HIMAGE(0) : KblMakeTrueColor(image));
    histogram.SetImage(colored ? colored.get() : image);
    // SetCurSel sends no CBN_SELCHANGE, so the first numbers must be requested here.
    OnChannelChange();
    return true;
}

void CHistogramDialog::OnChannelChange() {
    // Without a selection GetCurSel returns -1, which is taken as the first entry.
    const ChannelChoice& choice = choices[std::max(channels.GetCurSel(), 0)];
    histogram.SetChannel(BYTE(choice.channel | (sum.GetCheck() ? CHistogramCtrl::Cumulative : 0)));
    colors.SetColors(0, choice.color);
    InvalidateRect(colors, nullptr, false);
    const CHistogramCtrl::Statistics numbers = histogram.GetStatistics();
    show(ids::HistogramMean, fmt::format("{:.2f}", numbers.mean));
    show(ids::HistogramDeviation, fmt::format("{:.2f}", numbers.deviation));
    show(ids::HistogramMedian, std::to_string(numbers.median));
    show(ids::HistogramPixels, std::to_string(numbers.pixels));
}

void CHistogramDialog::OnPointer(UINT, POINT point) {
    Default();
    MapWindowPoints(*this, histogram, &point, 1);
    // During a selection the pointer may leave the control and the fields go on following it;
    // otherwise they are emptied outside.
    if (!histogram.IsSelecting() && !GetClientRect(histogram).contains(point)) {
        for (const int field : {ids::HistogramLevel, ids::LevelPixels, ids::LevelPercent})
            show(field, {});
        return;
    }
    const CHistogramCtrl::Levels levels = histogram.GetLevelStatistics();
    // A negative last level means a single level: 40 and -1 give "40", 40 and 60 give "40..60".
    show(ids::HistogramLevel,
         levels.last < 0 ? std::to_string(levels.first) : fmt::format("{}..{}", levels.first, levels.last));
    show(ids::LevelPixels, std::to_string(levels.pixels));
    show(ids::LevelPercent, fmt::format("{:.2f}", levels.percent));
}
