#include "photo_browser/filters/filter_dialog.h"

#include <algorithm>

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "KPX5Res_filters_ids.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/pages.h"
#include "imaging/effects/transparency.h"
#include "imaging/metadata/transforms.h"
#include "interface/dialog_elements.h"
#include "interface/image_geometry.h"
#include "interface/own_messages.h"
#include "interface/transparent_pictures.h"
#include "look_tokens.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/stored_lengths.h"
#include "photo_browser/filters/conversion_page.h"
#include "photo_browser/filters/filter_pages.h"
#include "photo_browser/filters/filtered_pages.h"
#include "photo_browser/filters/format_page.h"
#include "photo_browser/filters/target_names.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/graphics/scale.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

namespace {
constexpr const char* section = "Dialogs\\Filter";
constexpr int pageMargin = 8; // the page is larger than its place by this margin
constexpr int leastPageHeight = 201, aboveHeading = 6, aboveRow = 9,
              aboveSteps = look::tabHeight + 11; // distance of the first row to the top of the tabs
constexpr uintptr_t firstPreviewTimer = 0, newPictureTimer = 1;
constexpr UINT timeToSee = 300; // ms

constexpr int stripWidth = 89; // the strip reaches the edges of the dialog

void remove(std::vector<DialogElement>& elements, int id) {
    std::erase_if(elements, [&](const DialogElement& element) { return element.id == id; });
    for (DialogElement& element : elements)
        remove(element.children, id);
}

bool startsWithHeading(const std::vector<DialogElement>& elements) {
    return !elements.empty() &&
           (elements.front().kind == DialogElement::Group || startsWithHeading(elements.front().children));
}

// What is shown below the pictures.
CImagePreview::Info infoOf(int pageId) {
    switch (pageId) {
    case conversionPage: return CImagePreview::Info::Both;
    case FormatPage: return CImagePreview::Info::FileSize;
    case SizePage:
    case BorderPage: return CImagePreview::Info::Pixels;
    default: return CImagePreview::Info::None;
    }
}

RECT placeOf(HWND dialog, int control) {
    RECT place;
    GetWindowRect(GetDlgItem(dialog, control), &place);
    MapWindowPoints(nullptr, dialog, reinterpret_cast<POINT*>(&place), 2);
    return place;
}

// The field of the page that users type in first; null if there is none. The fields for sizes are enabled only for the
// chosen method.
HWND typingField(HWND page) {
    for (const int id :
         {PictureText, NamePattern, CutWidth, RotateAngle, WholeLeft, FitWidth, FitHeight, CutToWidth, SizePercent})
        if (const HWND field = GetDlgItem(page, id); IsWindowEnabled(field)) return field;
    return nullptr;
}

bool isBlackAndWhite(HIMAGE page) {
    if (KBLbpp(page) != 1 || KBLIsImageTransparent(page)) return false;
    constexpr RGBQUAD black{}, white{255, 255, 255};
    const RGBQUAD* const colors = KBLGetBitmapInfoHeader(page)->bmiColors;
    return std::all_of(colors, colors + 2, [&](const RGBQUAD& color) { return color == black || color == white; });
}
} // namespace

CFilterDlg::CFilterDlg(HWND owner, int pageId, KpxContext previews, const std::vector<std::string>& paths)
    : CDialog(FilterDialog, owner)
    , paths(paths)
    , givesResult(false)
    , pageId(pageId)
    , page(MakeFilterPage(pageId)) {
    const CWaitCursor wait;
    // In the editor, these pages often cover or blur a part, which mustn't be offered for the next original.
    if (pageId == ColorPage) page->SetText("Dialogs\\Filters\\Colors\\Files");
    if (pageId == SharpenPage) page->SetText("Dialogs\\Filters\\Sharpen\\Files");
    if (paths.size() > 1) files.strip.SetFiles(previews, paths);
    if (!paths.empty()) readFile(paths.front());
}

CFilterDlg::CFilterDlg(HWND owner, int pageId, HIMAGE image, const std::string& path)
    : CDialog(FilterDialog, owner)
    , givesResult(true)
    , pageId(pageId)
    , page(MakeFilterPage(pageId)) {
    SetWorkingImage(KBLCreateImageFrom(image, 1), path);
}

CFilterDlg::CFilterDlg(HWND owner, HIMAGE image, const tagKxlFormatInfo* start, bool formatFixed)
    : CFilterDlg(owner, FormatPage, image, {}) {
    auto& format = static_cast<CFormatPage&>(*page);
    const int depth = std::ranges::all_of(PagesOf(image), isBlackAndWhite) ? 1 : 24;
    format.ForceSettings(start ? start->format : 0, depth, -1, -1);
    format.EnableFormatChoice(!formatFixed);
    tagKxlFormatInfo own;
    KxlGetFormatInfo(image, own);
    format.SetForOneFile(own);
}

CFilterDlg::~CFilterDlg() = default;

const MessageMap& CFilterDlg::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        on<WM_SIZE>(&CFilterDlg::OnSize),
        on<WM_DESTROY>(&CFilterDlg::OnDestroy),
        on<WM_TIMER>(&CFilterDlg::OnTimer),
        on<MSG_STRIP_FILE_CHOSEN>(&CFilterDlg::OnFileChosen),
        command(AutoPreview, &CFilterDlg::OnAutoPreview),
        command(PreviewNow, &CFilterDlg::OnPreviewNow),
        command(FilterDefaults, &CFilterDlg::OnDefaults),
        command(ApplyFilter, &CFilterDlg::OnApply),
        command(ApplyToAll, &CFilterDlg::OnApplyToAll),
    };
    return map;
}

// Aligns the first row of the page with the preview buttons.
int CFilterDlg::abovePage() const { return hasHeading ? aboveHeading : aboveRow; }

// ---- the window -----------------------------------------------------------------------------------------------------

void CFilterDlg::PrepareTemplate(DialogTemplate& description) {
    const bool makesFiles = pageId == conversionPage || pageId == FormatPage;
    const auto isTiff = [](const std::string& path) { return KBLGetFormatFileNDA(path.c_str()) == tiffFormat; };
    // Of several files, only the first one has been read.
    const bool hasPages = paths.size() > 1 ? std::ranges::any_of(paths, isTiff) : PagesOf(first.get()).size() > 1;
    if (givesResult && pageId == SizePage && !currentPath.empty())
        FindElement(description.children, FilesThemselves)->text = GetAppText(SavingReplacesOriginal);
    else if (givesResult || makesFiles)
        remove(description.children, FilesThemselves);
    else if (pageId == RenamePage || hasPages)
        FindElement(description.children, FilesThemselves)->text =
            GetAppText(pageId == RenamePage ? MovesOriginals : ChangesAllPages);
    if (pageId != conversionPage) remove(description.children, FolderOfCopies);
    if (paths.size() > 1) {
        FindElement(description.children, ApplyFilter)->text =
            GetAppText(pageId == conversionPage ? ConvertThis : ApplyToThis);
        if (pageId == conversionPage) {
            DialogElement& all = *FindElement(description.children, ApplyToAll);
            all.text = GetAppText(ConvertAll);
            std::swap(all.style, FindElement(description.children, ApplyFilter)->style); // makes it the default button
        }
        MakeRoomForStrip(description);
    } else {
        remove(description.children, ApplyToAll);
        if (givesResult && pageId == FormatPage)
            FindElement(description.children, ApplyFilter)->text = GetAppText(SaveInFormat);
    }
    const auto ownTemplate = LoadDialogTemplate(resources(), UINT(pageId));
    hasHeading = ownTemplate && startsWithHeading(ownTemplate->children);
    const int height = int(page->GetNaturalSize().cy / screenScale()) - 2 * pageMargin + abovePage();
    FindElement(description.children, PagePlace)->height = std::max(height, leastPageHeight);
    if (pageId == conversionPage)
        FindElement(description.children, PreviewGap)->height = aboveSteps;
    else if (!hasHeading)
        FindElement(description.children, PreviewGap)->height = 1;
}

void CFilterDlg::DoDataExchange(CDataExchange& data) { DDX_Check(data, AutoPreview, autoPreview); }

bool CFilterDlg::OnInitDialog() {
    autoPreview = pageId != conversionPage && SettingsReadDword(section, "AutoPreview", 0);
    CDialog::OnInitDialog();

    preview.Create(
        *this, placeOf(*this, PreviewPlace), section, [this] { return page->MakePreviewFilter(); }, infoOf(pageId));
    if (first) preview.SetImage(first.release());
    page->SetPreview(&preview);
    page->SetMostWidth(int(placeOf(*this, PagePlace).width() / screenScale())); // limited by the controls beside it
    page->Create(*this);
    page->SetEmbeddedMode(givesResult);
    refresh(false);
    SetWindowPos(*page, GetDlgItem(*this, PagePlace), 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    ShowWindow(*page, SW_SHOWNA);
    if (paths.size() > 1) files.Create(*this, {});
    restoreSize();
    placeParts();

    updateTitle(paths.empty() ? currentPath : paths.front());
    EnableWindow(GetDlgItem(*this, AutoPreview), pageId != conversionPage); // all steps together are too slow
    EnableWindow(GetDlgItem(*this, PreviewNow), !autoPreview);
    const auto* const conversion = dynamic_cast<const CConversionPage*>(page.get());
    if (const HWND field = typingField(conversion ? conversion->GetActiveStep() : *page))
        focusControl(field);
    else
        SetFocus(conversion ? conversion->GetTabControl() : GetDlgItem(*this, ApplyFilter));
    SetTimer(*this, firstPreviewTimer, 10);
    return false;
}

// Ctrl+Tab and the like switch between the steps wherever the focus is, as in property sheets. The second press of a
// double click isn't meant for the next picture, which nobody has seen yet.
bool CFilterDlg::PreTranslateMessage(MSG& message) {
    if (pageId == conversionPage) showFolder(); // any control of the page may have changed it
    if (message.message == WM_LBUTTONDBLCLK &&
        (message.hwnd == GetDlgItem(*this, ApplyFilter) || message.hwnd == GetDlgItem(*this, ApplyToAll)))
        return true;
    if (isTooEarly(message)) return true;
    auto* conversion = dynamic_cast<CConversionPage*>(page.get());
    return (conversion && conversion->TurnPages(message)) || CDialog::PreTranslateMessage(message);
}

// If nothing seems to happen, users press "Apply to this" again, and the next picture comes up at that moment.
void CFilterDlg::letUserSee() {
    WaitUntilShown(*this);
    isPictureNew = true;
    SetTimer(*this, newPictureTimer, timeToSee);
}

// Another key shows that the user has gone on to the next picture: a text and Enter may be typed ahead for each.
bool CFilterDlg::isTooEarly(const MSG& message) {
    const bool isOnButton = message.hwnd == GetDlgItem(*this, ApplyFilter);
    if (message.message == WM_LBUTTONDOWN) return isPictureNew && isOnButton;
    if (message.message != WM_KEYDOWN) return false;
    isPictureNew &= message.wParam == VK_RETURN || (message.wParam == VK_SPACE && isOnButton);
    return isPictureNew;
}

void CFilterDlg::placeParts() {
    if (!preview) return;
    const auto put = [this](HWND window, const RECT& place) {
        MoveWindow(window, place.left, place.top, place.width(), place.height(), true);
    };
    for (const int place : {PreviewPlace, PagePlace})
        ShowWindow(GetDlgItem(*this, place), SW_HIDE);
    put(preview, placeOf(*this, PreviewPlace));
    const RECT own = placeOf(*this, PagePlace);
    const int margin = px(pageMargin), left = own.left - (pageId == conversionPage ? px(look::spaceMarginSheet) : 0);
    put(*page, {left - margin, own.top - margin + px(abovePage()), own.right + margin, own.bottom + margin});
    if (files) put(files, {0, 0, px(stripWidth), GetClientRect(*this).bottom});
}

void CFilterDlg::OnSize(int, SIZE) {
    Default();
    placeParts();
}

// The stored size excludes the file strip. The dialog is resized about its centre and moved onto the screen, which may
// be smaller than before.
void CFilterDlg::restoreSize() {
    RECT now;
    GetWindowRect(*this, &now);
    const auto read = [](const char* name) { return SettingsReadLength(section, name, 0, 0, 32768); };
    const int width = read("cx"), height = read("cy");
    if (!width || !height) return;
    const int wider = std::max<int>(0, width + (files ? px(stripWidth) : 0) - now.width());
    const int higher = std::max<int>(0, height - now.height());
    const RECT place = MovedInside(
        {now.left - wider / 2, now.top - higher / 2, now.right + wider - wider / 2, now.bottom + higher - higher / 2},
        GetWorkArea(*this));
    MoveWindow(*this, place.left, place.top, place.width(), place.height(), true);
}

void CFilterDlg::OnDestroy() {
    UpdateData(Exchange::Save);
    if (pageId != conversionPage) SettingsWriteDword(section, "AutoPreview", autoPreview);
    RECT now;
    GetWindowRect(*this, &now);
    SettingsWriteLength(section, "cx", now.width() - (files ? px(stripWidth) : 0));
    SettingsWriteLength(section, "cy", now.height());
    Default();
}

void CFilterDlg::updateTitle(const std::string& path) {
    const std::string name(path::fileName(path)), caption = GetWindowText(*page);
    SetWindowText(*this, name.empty() ? caption : caption + " - " + name);
}

void CFilterDlg::showFolder() {
    const TargetNames* const names = NamesOf(*page);
    const std::string folder = names ? names->GetFolder() : "";
    // The size may have been chosen long ago for a mail, and these copies are meant for prints.
    const bool areSmaller = page->MakesSmaller();
    std::string text = folder.empty()
                           ? GetAppText(areSmaller ? SmallerCopiesStayBeside : CopiesStayBeside)
                           : formatText(GetAppText(areSmaller ? SmallerCopiesGoTo : CopiesGoTo), {displayText(folder)});
    if (page->StripMetadata()) text = GetAppText(DatesAreLeftOut) + " " + text;
    if (GetDlgItemText(*this, FolderOfCopies) != text) SetDlgItemText(*this, FolderOfCopies, text);
}

// ---- pictures -------------------------------------------------------------------------------------------------------

bool CFilterDlg::SetWorkingImage(HIMAGE image, const std::string& path) {
    OwnedImage shown(image);
    if (image && (KBLbpp(image) != 24 || KBLIsImageTransparent(image))) {
        OwnedImage colored = InTrueColors(image);
        // The pages are shared, not moved, since the image may be the editor's document.
        for (int number = 2; number <= KblGetPageCount(image); ++number) {
            OwnedImage next(KBLCreateImageFrom(KblGetPage(image, number), true));
            if (KblAddPage(colored.get(), next.get(), number - 1)) next.release(); // `colored` owns the reference now
        }
        shown = std::move(colored);
    }
    const bool isThere(shown);
    currentPath = isThere ? path : std::string();
    if (preview)
        preview.SetImage(shown.release());
    else
        first = std::move(shown);
    return isThere;
}

// Makes the first preview when the dialog is visible.
void CFilterDlg::OnTimer(uintptr_t id) {
    if (id == newPictureTimer) {
        KillTimer(*this, newPictureTimer);
        isPictureNew = false;
    }
    if (id != firstPreviewTimer || !IsWindowVisible(*this)) return;
    KillTimer(*this, firstPreviewTimer);
    page->SetAutoPreview(autoPreview);
}

void CFilterDlg::OnAutoPreview() {
    UpdateData(Exchange::Save);
    EnableWindow(GetDlgItem(*this, PreviewNow), !autoPreview);
    page->SetAutoPreview(autoPreview);
}

void CFilterDlg::refresh(bool force) {
    page->SetFileName(currentPath);
    if (CFormatPage* const format = FormatOf(*page)) format->ShowSizes();
    page->UpdatePreview(force);
}

void CFilterDlg::OnFileChosen(WPARAM, LPARAM chosen) { showFile(reinterpret_cast<const CThumbItem*>(chosen)->path); }

void CFilterDlg::readFile(const std::string& path) {
    stamp = FileStamp::of(path);
    SetWorkingImage(KblLoadUprightImage(nullptr, path.c_str()), path);
}

void CFilterDlg::showFile(const std::string& path) {
    const CWaitCursor wait;
    readFile(path);
    updateTitle(path);
    refresh(false);
    const HWND focus = GetFocus();
    if (IsChild(*page, focus)) focusControl(focus); // what is typed for this picture replaces what was typed before
}
