/*
 * Builds one window with the preview controls and joins them to a common picture. open() lists the
 * folder, creates the controls and shows the first file. A file chosen in the strip arrives in
 * OnFileChosen, and show() hands one loaded image to the preview, the histogram and the placement.
 * The slider changes what filter() reads for the preview, and both buttons open dialogs on the
 * preview's source image.
 */
#include "tools/widget_gallery/previews_page.h"

#include "imaging/core/image_sources.h"
#include "imaging/core/loading.h"
#include "imaging/effects/processing.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/previews/histogram_dialog.h"
#include "photo_browser/previews/print_placement_dialog.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"
#include "tools/widget_gallery/specimens.h"

namespace {
constexpr DWORD shown = WS_CHILD | WS_VISIBLE;
constexpr int histogramButton = 100, placementButton = 101;
// At 300 dots per inch 2480 by 3508 is about 210 by 297 mm. The inner rectangle keeps 60 dots,
// about 5 mm, free at each side.
const PaperSize a4{300, 300, {0, 0, 2480, 3508}, {60, 60, 2420, 3448}};
} // namespace

const MessageMap& PreviewsPage::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&PreviewsPage::OnPaint),
        on<WM_DESTROY>(&PreviewsPage::OnDestroy),
        on<WM_HSCROLL>(&PreviewsPage::OnSlider),
        on(MSG_STRIP_FILE_CHOSEN, &PreviewsPage::OnFileChosen),
        command(histogramButton, &PreviewsPage::OnHistogram),
        command(placementButton, &PreviewsPage::OnPlacement),
    };
    return map;
}

// Fails only if the window cannot be created. A folder that cannot be listed counts as empty: the
// controls appear without pictures.
bool PreviewsPage::open(const std::string& folder) {
    if (!Create({.cx = px(1280), .cy = px(800), .lpszName = "Previews"})) return false;
    std::vector<std::string> paths;
    for (const FileInfo& file : listFolder(folder, "*.jpg;*.png").valueOr({}))
        paths.push_back(path::join(folder, file.name));
    const KpxContext cache = GetApplicationState().cache;
    files.strip.SetFiles(cache, paths);
    files.Create(*this, placeAt(0, 0, 89, 770));
    preview.Create(
        *this, placeAt(102, 12, 945, 379), "Gallery", [this] { return filter(); }, CImagePreview::Info::Both);
    preview.SetInfoTexts("5.7 MB (5 976 883 bytes)", {});
    saturation.Create(*this, 1, placeAt(102, 400, 300, 26), shown | WS_TABSTOP);
    saturation.SetRange(-100, 100);
    saturation.SetPos(60);
    // The ids come from counting on: 100 for the histogram and 101, which equals placementButton,
    // for the placement. The message map depends on the two constants staying neighbours.
    for (int i = 0; const char* text : {"Histogram...", "Placement..."}) {
        buttons[i].Create(*this, histogramButton + i, placeAt(420 + 110 * i, 400, 100, 26), shown | WS_TABSTOP, text);
        ++i;
    }

    marked.Create(*this, 2, placeAt(102, 436, 560, 330), shown | WS_BORDER | WS_TABSTOP);
    marked.Setup({.width = 68, .height = 50, .textHeight = 5, .checkBoxes = true}, cache);
    marked.SetIconSpacing(90, 85);
    tiles.Create(*this, 3, placeAt(674, 436, 372, 330), shown | WS_BORDER | WS_TABSTOP);
    tiles.Setup({.width = 92, .height = 69, .textHeight = 30, .style = CPreviewList::Style::Tiles, .checkBoxes = true},
                cache);
    tiles.SetIconSpacing(114, 120);
    // i is raised in the first call and is therefore 1 for the first file in both. The last
    // argument is false for files 4, 8 and so on in marked, and true for files 3, 6 and so on in
    // tiles.
    for (int i = 0; const std::string& path : paths) {
        marked.AddFile(path::fileName(path), path, ++i % 4 != 0);
        tiles.AddFile("A text for " + path::fileName(path), path, i % 3 == 0);
    }
    marked.SetItemState(5, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    tiles.SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);
    // Loading starts after all files have been added to both lists.
    marked.StartLoading();
    tiles.StartLoading();

    histogram.Create(*this, 4, placeAt(1060, 40, 208, 102), shown | BS_OWNERDRAW);
    placement.Create(*this, 5, placeAt(1060, 160, 208, 280), shown | WS_BORDER);
    placement.SetPaper(a4);
    // Comes after the histogram and the placement are created, because show() passes the image to
    // them too.
    if (!paths.empty()) show(paths.front());
    ShowWindow(*this, SW_SHOW);
    SetFocus(marked);
    return true;
}

void PreviewsPage::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_3DFACE));
}

// The message carries the address of the chosen item, from which the path is read.
void PreviewsPage::OnFileChosen(WPARAM, LPARAM item) { show(reinterpret_cast<const CThumbItem*>(item)->path); }

void PreviewsPage::show(const std::string& path) {
    const HIMAGE image = KBLLoadImage(nullptr, path.c_str(), nullptr);
    preview.SetImage(image);
    preview.SetResult(0);
    histogram.SetImage(image);
    placement.SetImage(image);
}

// The slider is read when the filter is made and its position is copied into the function, so the
// work on a part never touches the control. The result goes into a new image that the caller
// receives.
PreviewFilter PreviewsPage::filter() const {
    return {PreviewFilter::Pixels, [amount = saturation.GetPos()](HIMAGE part, float, const std::stop_token&) {
                const HIMAGE result = KBLCreateImageFrom(part, false);
                // The right and bottom edges belong to the area: a part 100 pixels wide runs from
                // 0 to 99.
                const RECT all{0, 0, KBLWidth(part) - 1, KBLHeight(part) - 1};
                IPLHSVColorBalance(part, result, all, 0, amount, 0);
                return result;
            }};
}

void PreviewsPage::OnHistogram() { CHistogramDialog(*this, preview.GetSourceImage()).DoModal(); }

void PreviewsPage::OnPlacement() {
    // Lives for this call alone, so the dialog starts from the default options each time.
    PlacementOptions options;
    CPrintPlacementDialog(*this, preview.GetSourceImage(), a4, options).DoModal();
}
