/*
 * Shows one picture file at a time on several pages and writes their changes back to it. load()
 * fills the window for a path and release() empties it; between them `exif` holds the data, and
 * the pages work on it through `picture`. Saving goes the other way: each page puts its changes
 * into `exif`, which is then written in one step. With several files, a strip beside the pages
 * chooses the next one, and its message leads through mayLeave() to load(). OK removes the
 * finished file from the strip until none is left.
 */
#include "imaging_dialogs/details/properties_dialog.h"

#include <algorithm>

#include "KXL5Res_properties_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/metadata/photograph.h"
#include "imaging_dialogs/base/dialog_table.h"
#include "imaging_dialogs/base/text_report.h"
#include "imaging_dialogs/details/failure_text.h"
#include "imaging_dialogs/details/keyword_dialog.h"
#include "imaging_dialogs/details/moment_text.h"
#include "interface/dialog_elements.h"
#include "interface/modal_state.h"
#include "interface/own_messages.h"
#include "platform/base/exported.h"
#include "platform/base/file.h"
#include "platform/base/memory_block.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/graphics/scale.h"
#include "platform/objects/clipboard.h"
#include "platform/shell/size_text.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/format_text.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr int stripWidth = 100; // reaches the edges of the dialog
// The height of the tabs and of the space below them, and the space on both sides of the pages.
constexpr int tabsHeight = 32, besidePage = 6, insidePage = 8;
constexpr SIZE previewSize{320, 240};

// Opens the file on its own, independently of `exif`, so that showPicture can run it as a request.
OwnedImage loadPreview(const std::string& path) {
    return OwnedImage(KblPhotograph(path.c_str()).preview(px(previewSize.cx), px(previewSize.cy)));
}

void setClipboardText(HWND owner, const std::string& text) {
    if (!OpenClipboard(owner)) return;
    EmptyClipboard();
    // GHND fills the block with zeros, so the additional byte ends the text.
    const HGLOBAL block = GlobalAlloc(GHND, text.size() + 1);
    std::ranges::copy(text, static_cast<char*>(GlobalLock(block)));
    GlobalUnlock(block);
    // Once the clipboard has accepted the block, the system owns it. It may be freed here only
    // after a failure.
    if (!SetClipboardData(CF_TEXT, block)) GlobalFree(block);
    CloseClipboard();
}

const DialogEntry entry{&KxlDlgsInterface::ShowPropertiesDialog, KxlDlgsShowPropertiesDialog};
} // namespace

// The pages are made here and not in OnInitDialog, since PrepareTemplate needs their sizes before
// there is a window. The first path is copied before the body moves the files to the strip.
CImagePropertiesDlg::CImagePropertiesDlg(HWND owner, std::vector<CThumbItem> files, int keywords,
                                         std::string audioEditor, FirstPage firstPage)
    : CImagingDialog(ids::PictureProperties, owner)
    , path(files.empty() ? std::string() : files.front().path)
    , keywords(keywords)
    , audioEditor(std::move(audioEditor))
    , firstPage(firstPage)
    , pages(PicturePageEntry::makeAll()) {
    strip.list.SetItems(std::move(files));
}

const MessageMap& CImagePropertiesDlg::GetMessageMap() const {
    static const MessageMap map{
        CImagingDialog::GetMessageMap(),
        command(ids::SaveNow, &CImagePropertiesDlg::OnSaveNow),
        command(ids::CopyReport, &CImagePropertiesDlg::OnCopyReport),
        on<MSG_STRIP_FILE_CHOSEN>(&CImagePropertiesDlg::OnFileChosen),
    };
    return map;
}

// ---- the window -----------------------------------------------------------------------------------------------------

void CImagePropertiesDlg::PrepareTemplate(DialogTemplate& description) {
    SIZE largest;
    // All pages share one place, so it must fit the widest and the highest of them, which can be
    // different pages.
    for (const auto& page : pages) {
        const SIZE size = page->GetNaturalSize();
        largest = {std::max(largest.cx, size.cx), std::max(largest.cy, size.cy)};
    }
    DialogElement& place = *FindElement(description.children, ids::PagesPlace);
    // Page sizes are in screen pixels, but the template isn't scaled yet. At a scale of 1.5, a
    // page of 600 by 450 gives a width of 400 - 16 = 384 and a height of 300 + 32 = 332.
    place.width = int(largest.cx / screenScale()) - 2 * insidePage;
    place.height = int(largest.cy / screenScale()) + tabsHeight;
    // The strip has no window yet, so hasStrip() goes by the number of files here.
    if (!hasStrip()) return;
    FindElement(description.children, IDOK)->text = ownText(ids::SaveAndNext);
    MakeRoomForStrip(description);
}

bool CImagePropertiesDlg::OnInitDialog() {
    thumbnail.Attach(GetDlgItem(*this, ids::PictureButton));
    for (const auto& page : pages)
        sheet.AddPage(*page);
    sheet.Create(*this);
    const HWND place = GetDlgItem(*this, ids::PagesPlace);
    RECT area;
    GetWindowRect(place, &area);
    // A RECT is two points, hence the 2: both corners are converted from screen to dialog
    // coordinates.
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&area), 2);
    ShowWindow(place, SW_HIDE);
    const int edge = px(besidePage + insidePage); // aligns the content of the pages with the picture above
    SetWindowPos(sheet, place, area.left - edge, area.top, 0, 0, SWP_NOACTIVATE | SWP_NOSIZE);
    // Every page needs its window before load() calls Show on it. Counting down leaves the first
    // page active.
    for (int i = sheet.GetPageCount(); i-- > 0;) // activating a page creates its window
        sheet.SetActivePage(i);
    if (hasStrip()) strip.Create(*this, {0, 0, px(stripWidth), GetClientRect(*this).bottom});
    load(path);
    if (firstPage == FirstPage::AllData) sheet.SetActivePage(sheet.GetPageCount() - 1);
    focusPage();
    // False tells the dialog manager to leave the focus where focusPage has set it.
    return false;
}

// Sets the focus to the first field, so that the user can type immediately after changing to another picture.
void CImagePropertiesDlg::focusPage() {
    const HWND first = GetNextDlgTabItem(*sheet.GetActivePage(), nullptr, false);
    if (!first) return;
    SetFocus(first);
    // Start and end of the selection are both behind the last character, so typing appends to the
    // text instead of replacing it.
    const auto end = WPARAM(GetWindowText(first).size());
    if (GetClassName(first) == "Edit") SendMessage(first, EM_SETSEL, end, LPARAM(end));
}

// Ctrl+Tab switches between the pages, as in property sheets.
bool CImagePropertiesDlg::PreTranslateMessage(MSG& message) {
    const int step = PageStepOf(message), count = sheet.GetPageCount();
    if (!step) return CImagingDialog::PreTranslateMessage(message);
    // Adding `count` keeps the index from becoming negative: with 4 pages, a step of -1 from page
    // 0 gives (0 - 1 + 4) % 4 = 3. Without data the pages are hidden, so the key is used up but
    // has no effect.
    if (exif) sheet.SetActivePage((sheet.GetActiveIndex() + step + count) % count);
    return true;
}

// ---- one file -------------------------------------------------------------------------------------------------------

void CImagePropertiesDlg::load(const std::string& newPath) {
    // Also called for the next files, so everything from the previous one has to go first. An
    // empty path leaves the dialog cleared.
    const CWaitCursor wait;
    release();
    path = newPath;
    if (path.empty()) return;
    if (hasStrip()) {
        SetWindowText(*this, formatText(ownText(ids::PropertiesOf), {displayText(path::fileName(path))}));
        // On the last file of the strip the button offers to close the dialog, as OnOK will do
        // then.
        SetDlgItemText(*this, IDOK, ownText(strip.list.GetCount() > 1 ? ids::SaveAndNext : ids::SaveAndClose));
    }
    // File data and preview don't depend on `exif`, so they are shown even if the data turn out to
    // be unreadable.
    showFacts();
    showPicture();
    Result<KblPictureExif> opened = KblPictureExif::Open(path);
    if (opened) {
        exif = std::move(*opened);
        // The pages keep the address of `picture`, which in turn uses *exif. Both must stay in
        // place until release().
        picture.emplace(EditedPicture{path, *exif, keywords, audioEditor});
        for (const auto& page : pages)
            page->Show(*picture);
    }
    // Shown instead of the pages if the data can't be read.
    SetDlgItemText(*this, ids::PagesPlace, ownText(ids::DataUnreadable));
    ShowWindow(GetDlgItem(*this, ids::PagesPlace), opened ? SW_HIDE : SW_SHOWNA);
    ShowWindow(sheet, opened ? SW_SHOWNA : SW_HIDE);
}

// Works from the users to the used: the pages forget `picture` before it is destroyed, and `exif`
// goes last. Changes that haven't been saved are lost, so callers first ask or save.
void CImagePropertiesDlg::release() {
    preview.drop();
    thumbnail.SetImage({});
    for (const auto& page : pages)
        page->Clear();
    picture.reset();
    exif.reset();
}

// Also called after saving, which changes the size and the date of the file. If the file can't be
// queried, the size is 0 and the date stays empty.
void CImagePropertiesDlg::showFacts() {
    const Result<FileInfo> file = fileInfo(path);
    const uint64_t size = file ? file->size : 0;
    tagKblFileInfo info{};
    KblGetShownInfo(path.c_str(), &info);
    const std::pair<int, std::string> facts[] = {
        {ids::FileName, displayText(path::fileName(path))},
        {ids::Folder, displayText(path::withSeparator(path::parent(path)))},
        {ids::FileSize, FormatFileSize(int64_t(size)) + " (" + FormatByteCountGrouped(size) + ")"},
        {ids::Pixels, formatText(ownText(ids::PictureSize), {info.width, info.height})},
        {ids::Depth, formatText(ownText(ids::ColorDepth), {info.bpp})},
        {ids::Changed, file ? MomentText(file->written) : std::string()},
    };
    for (const auto& [control, text] : facts)
        SetDlgItemText(*this, control, text);
}

// Shows the caller's preview immediately, since loading the file can take a while.
void CImagePropertiesDlg::showPicture() {
    // The strip holds the previews even for a single file without a strip window. The button gets
    // a copy, so the strip keeps its own image.
    const auto& files = strip.list.GetItems();
    const auto item = std::ranges::find(files, path, &CThumbItem::path);
    if (item != files.end() && item->image) thumbnail.SetImage(OwnedImage(KBLCreateImageFrom(item->image.get(), 1)));
    // The path is captured by value because `path` may already name another file while this one is
    // loading. If loading fails, the caller's preview stays.
    preview.ask([file = path](std::stop_token) { return std::make_shared<OwnedImage>(loadPreview(file)); },
                [this](Result<std::shared_ptr<OwnedImage>> loaded) {
                    if (loaded && **loaded) thumbnail.SetImage(std::move(**loaded));
                });
}

// ---- changes --------------------------------------------------------------------------------------------------------

bool CImagePropertiesDlg::isBusy() {
    // Tells the user itself why nothing happens, so callers simply stop when it returns true.
    if (std::ranges::none_of(pages, [](const auto& page) { return page->IsBusy(); })) return false;
    const ModalScope modal(*this);
    MessageBox(*this, ownText(ids::NoteIsBusy), ownText(ids::DetailsTitle), MB_ICONWARNING);
    return true;
}

// Both places count: after a failed write a page may have passed its changes to `exif` already,
// and then only `exif` still knows of them.
bool CImagePropertiesDlg::hasChanges() const {
    return exif &&
           (exif->HasChanges() || std::ranges::any_of(pages, [](const auto& page) { return page->HasChanges(); }));
}

bool CImagePropertiesDlg::save() {
    if (isBusy()) return false;
    // Unreadable data leave nothing to save. This counts as success, so that OK can go on to the
    // next file.
    if (!exif) return true;
    const CWaitCursor wait;
    // All pages must have stored their changes before the single write. If one refuses, the file
    // isn't touched.
    for (const auto& page : pages)
        if (!page->Save()) return false;
    if (const Result<void> written = exif->Write(thumbnail.GetImage()); !written) {
        const ModalScope modal(*this);
        MessageBox(*this, NotSavedText(path, written.error()), ownText(ids::DetailsTitle), MB_ICONERROR);
        return false;
    }
    // Only now are the changes in the file, so the pages mustn't hear of it any earlier.
    for (const auto& page : pages)
        page->OnWritten();
    showFacts();
    return true;
}

bool CImagePropertiesDlg::mayLeave() {
    if (isBusy()) return false;
    if (!hasChanges()) return true;
    const ModalScope modal(*this);
    const int answer = ShowMessage(
        *this, formatText(ownText(ids::SaveChangesQuestion), {displayText(path::fileName(path))}),
        ownText(ids::DetailsTitle), MessageSign::Question,
        {{IDYES, ownText(ids::SaveChanges)}, {IDNO, ownText(ids::LoseChanges)}, {IDCANCEL, ownText(ids::StayHere)}},
        IDYES, IDCANCEL);
    // "No" leaves without saving, "Yes" only if saving succeeds, and everything else stays.
    return answer == IDNO || (answer == IDYES && save());
}

void CImagePropertiesDlg::OnFileChosen(WPARAM, LPARAM chosen) {
    // The path is copied before a question can be shown, as the item belongs to the strip.
    const std::string next = reinterpret_cast<const CThumbItem*>(chosen)->path;
    if (mayLeave()) return load(next);
    const auto& files = strip.list.GetItems();
    const auto current = std::ranges::find(files, path, &CThumbItem::path);
    // The strip has already selected the new file, so the selection goes back to the current one.
    // A notification would call OnFileChosen again.
    strip.list.SelectItem(int(current - files.begin()), CFileStrip::Notify::Nobody);
}

void CImagePropertiesDlg::OnOK() {
    if (!save()) return;
    release(); // before the next file is selected, so that the user isn't asked whether to save
    // Removing the file selects the next one, which is loaded through OnFileChosen. With 3 files
    // the dialog stays open twice and closes after the third OK.
    if (strip) strip.list.RemoveSelected();
    if (strip && strip.list.GetCount() > 0) return focusPage();
    EndDialog(*this, IDOK);
}

void CImagePropertiesDlg::OnCancel() {
    if (!mayLeave()) return;
    release();
    EndDialog(*this, IDCANCEL);
}

// ---- the report -----------------------------------------------------------------------------------------------------

void CImagePropertiesDlg::OnCopyReport() {
    // The report reads the controls, so it contains exactly what the user sees.
    constexpr int facts[][2] = {{ids::FileNameLabel, ids::FileName}, {ids::FolderLabel, ids::Folder},
                                {ids::FileSizeLabel, ids::FileSize}, {ids::PixelsLabel, ids::Pixels},
                                {ids::DepthLabel, ids::Depth},       {ids::ChangedLabel, ids::Changed}};
    TextReport report;
    report.AddTitle(ownText(ids::ReportFile));
    for (const auto& [label, value] : facts)
        report.AddControls(*this, label, value);
    report.AddFreeLine();
    // Without Exif data the report ends after the file data.
    if (exif && exif->Get())
        for (const auto& page : pages)
            page->AddToReport(report);
    setClipboardText(*this, report.GetText());
}

// ---- the exported function ------------------------------------------------------------------------------------------

int KxlDlgsShowPropertiesDialog(HWND parent, int fileCount, const char** files, HIMAGE* images, const char* audioEditor,
                                int keywordSet, int openAllData) {
    return exported([&] {
        if (!files) return 0;
        std::vector<CThumbItem> items;
        // The first entry is tried even if fileCount is 0, and null entries are skipped without
        // ending the list.
        for (int i = 0; i < std::max(fileCount, 1); ++i)
            if (files[i]) items.push_back({files[i], OwnedImage(images ? KBLCreateImageFrom(images[i], 1) : 0)});
        const KeywordSetOrOwn keywords(keywordSet, {"Set not defined!", "Kavex", "Pictorium"});
        const auto page = openAllData ? CImagePropertiesDlg::FirstPage::AllData : CImagePropertiesDlg::FirstPage::Texts;
        const int answer =
            CImagePropertiesDlg(parent, std::move(items), keywords.get(), audioEditor ? audioEditor : "", page)
                .DoModal();
        // Other results of DoModal mean that the dialog wasn't shown, and callers get 0 for them.
        return answer == IDOK || answer == IDCANCEL ? answer : 0;
    });
}
