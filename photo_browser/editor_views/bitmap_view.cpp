/*
 * Shows one page of a picture and replaces it on each change, with the previous page kept as the
 * undo step. A file is either read whole at once, or shown as a reduced photograph while Loading
 * reads the rest; until finishLoading() takes over that image, the document is empty. Code that
 * needs the real pixels calls GetImage(), which ends the loading and commits an open brush stroke.
 * The versions made for painting derive from the page, so prepareShown() has to run whenever the
 * page or its source changes, and paintedImage() then chooses among them.
 */
#include "photo_browser/editor_views/bitmap_view.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "KPX5Res_editor_views_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "browser_core/events.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/pages.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/processing.h"
#include "imaging/metadata/photograph.h"
#include "imaging/metadata/transforms.h"
#include "interface/geometry.h"
#include "interface/transparent_pictures.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/late_release.h"
#include "photo_browser/base/long_wait.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/editor_views/bitmap_view_tools.h"
#include "photo_browser/editor_views/picture_tasks.h"
#include "photo_browser/files/read_picture.h"
#include "photo_browser/filters/filtered_pages.h"
#include "platform/classes/wait_cursor.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/streams.h"
#include "platform/windows/resources.h"

namespace ids = KPX5Res_ids;

namespace {
SIZE sizeOf(HIMAGE image) { return {KBLWidth(image), KBLHeight(image)}; }

// A picture of 2000 x 2000 pixels just reaches this limit and gets a half-size copy.
constexpr int64_t worthHalving = 4'000'000; // in pixels; smaller pictures are reduced fast enough

OwnedImage halved(HIMAGE image) {
    constexpr int meanOfArea = 3;
    // Rounds up, so 5 pixels become 3 and a side of 1 stays 1 instead of vanishing.
    const int width = (KBLWidth(image) + 1) / 2, height = (KBLHeight(image) + 1) / 2;
    OwnedImage half(KBLCreateImageFast(width, height, 24, 0));
    if (!IPLResize(image, half.get(), width, height, meanOfArea)) half.reset();
    return half;
}

// Files of many pages are read in the background, since that can take minutes. Others stay on this thread: their
// formats may ask the user something. Returns nothing if the user has cancelled.
std::optional<OwnedImage> readAll(HWND owner, const std::string& path) {
    tagKblFileInfo info;
    const bool isTiff = KBLGetFormatFile(path.c_str()) == tiffFormat;
    if (!isTiff || !KBLGetInfoFile(path.c_str(), &info) || info.count < 2)
        return OwnedImage(KblLoadUprightImage(owner, path.c_str()));
    // Shared with the task, so the image outlives this call for as long as the task's closure
    // exists.
    const auto image = std::make_shared<OwnedImage>();
    const bool isRead = WorkPatiently(owner, {GetAppText(ids::EditorCaption), ReadingText(path)},
                                      [image, path](const std::stop_token& stop) {
                                          *image = OwnedImage(KblLoadUprightImage(nullptr, path.c_str(), stop));
                                      });
    // An empty optional means cancelled, while an optional with an empty image means unreadable.
    // OpenFile() shows its error message only for the second.
    return isRead ? std::optional(std::move(*image)) : std::nullopt;
}
} // namespace

// Reads the whole file once: in the background, or on the main thread if that needs it first. The other thread waits.
struct CKpxEditorViewBmp::Loading {
    std::string path;
    std::once_flag once;
    OwnedImage image;

    void load() {
        // The first caller reads the file and a second one waits here until the image is set. The
        // path must therefore be set before any call. An unreadable file leaves the image empty,
        // and later calls don't try again.
        std::call_once(once, [&] { image = OwnedImage(KblLoadUprightImage(nullptr, path.c_str())); });
    }
};

CKpxEditorViewBmp::CKpxEditorViewBmp()
    : CKpxEditorView(commandTable())
    , tools(std::make_unique<Tools>(*this)) {}

// Defined here because Tools is incomplete in the header, and unique_ptr needs the whole type to
// delete it.
CKpxEditorViewBmp::~CKpxEditorViewBmp() = default;

void CKpxEditorViewBmp::SetEditorWnd(EditorHost* window) {
    CKpxEditorView::SetEditorWnd(window);
    updateRoom();
}

CEditorTool* CKpxEditorViewBmp::GetTool(int number) { return tools->find(number); }

std::optional<RECT> CKpxEditorViewBmp::GetSelection() const {
    return GetCurrentTool() == SelectionTool ? tools->selection.GetSelection() : std::nullopt;
}

// ---- opening --------------------------------------------------------------------------------------------------------

bool CKpxEditorViewBmp::CanOpenType(int imageType) { return imageType == KpxBitmap; }

bool CKpxEditorViewBmp::CanPasteDataObject(IDataObject* data) {
    return data && data->QueryGetData(&packedBitmap) == S_OK;
}

bool CKpxEditorViewBmp::OpenFile(const std::string& path) {
    if (!CKpxEditorView::OpenFile(path)) return false;
    // If no reduced version can be had, the whole file is read below.
    if (showReduced(path)) return true;
    const CWaitCursor wait;
    std::optional<OwnedImage> image = readAll(*this, path);
    if (!image) {
        if (host) host->OnReadingCancelled();
        return false;
    }
    if (openDocument(std::move(*image))) {
        // openDocument() has closed the old document and thereby set storedState to noState.
        // Without this line, the file would count as modified even after all changes were taken
        // back.
        storedState = state;
        return true;
    }
    TellNotOpened(*this, path);
    return false;
}

FORMATETC CKpxEditorViewBmp::transparentPicture() {
    static const UINT format = RegisterClipboardFormat("Transparent picture");
    return {.cfFormat = WORD(format)};
}

OwnedImage CKpxEditorViewBmp::ImageIn(IDataObject& data) {
    STGMEDIUM medium;
    const FORMATETC transparent = transparentPicture();
    if (SUCCEEDED(data.GetData(&transparent, &medium))) {
        Holder<IStream> stream;
        OwnedImage image;
        // With false, the stream doesn't free the memory block. The block belongs to the medium
        // and is released with it below.
        if (SUCCEEDED(CreateStreamOnHGlobal(medium.hGlobal, false, stream.out())))
            image = OwnedImage(KBLLoadImageOleStream(nullptr, stream.get(), nullptr));
        ReleaseStgMedium(&medium);
        if (image) return image;
    }
    if (FAILED(data.GetData(&packedBitmap, &medium))) return {};
    OwnedImage image(KBLCreateImageFromGlobal(medium.hGlobal));
    ReleaseStgMedium(&medium);
    return image;
}

// storedState stays at noState, which is -1 and never equals a state, since those count up from 0.
// A picture from the clipboard thus differs from any stored one.
bool CKpxEditorViewBmp::OpenImage(OwnedImage image) { return openDocument(std::move(image)); }

bool CKpxEditorViewBmp::openDocument(OwnedImage image) {
    // Tested before closing, so an empty image leaves the present document as it is.
    if (!image) return false;
    CloseDocument();
    document = std::move(image);
    showPage(true);
    return true;
}

std::shared_ptr<ReducedPhotograph> CKpxEditorViewBmp::ReadAhead(const std::string& path) const {
    return ReducedPhotograph::Begin(path, place.GetFittedRoom(), zoomedView().mode);
}

// A window that was never painted appears at once, and its picture when it is read. In other windows the previous
// picture stays visible until then.
bool CKpxEditorViewBmp::showReduced(const std::string& path) {
    const auto next = ReducedPhotograph::Begin(path, place.GetFittedRoom());
    if (!next || (next->IsReady() && !next->Get())) return false;
    // Waits before anything is closed, so if reading fails, the previous picture is still there. A
    // host that hasn't been seen yet skips the wait and gets the picture through the request
    // below.
    if (!next->IsReady() && (!host || host->IsSeen())) {
        const CWaitCursor wait;
        if (!next->Wait()) return false;
    }
    CloseDocument();
    storedState = state;
    reduced = next;
    // Must be set before showPage(): prepareShown() drops the reduced picture when nothing is
    // being loaded.
    loading = std::make_shared<Loading>();
    loading->path = path;
    showPage(true);
    if (reduced->IsReady()) return true;
    request.ask([next](std::stop_token) { next->Wait(); },
                [this](const auto&) {
                    kept.stale = true;
                    Repaint();
                    ShowPlace({});
                });
    return true;
}

// Called when the reduced picture is on the screen, since reading the whole file would delay that.
void CKpxEditorViewBmp::loadWhole() {
    // The closure holds its own reference, so the thread can finish reading even if the document
    // is closed meanwhile.
    request.ask([loading = loading](std::stop_token) { loading->load(); }, [this](const auto&) { finishLoading(); });
}

void CKpxEditorViewBmp::finishLoading() {
    if (!loading) return;
    // Reads the file here if the background hasn't begun, or waits for it if it has.
    loading->load();
    request.drop();
    // Cleared before prepareShown(), which makes no half-size copy while loading is set, and
    // before shownImage(), which would still return the reduced picture.
    const auto loaded = std::exchange(loading, nullptr);
    changeSource([&] {
        document = std::move(loaded->image);
        // prepareShown() drops the reduced picture, so it is held here and put back. At small
        // zooms paintedImage() then returns the same image as before, and nothing needs
        // repainting.
        const auto small = reduced;
        prepareShown();
        if (document) reduced = small;
    });
    ShowPlace({});
    if (document) return;
    TellNotOpened(*this, loaded->path);
    if (host) host->OnFileRead();
}

// The state numbers aren't reset, so they go on counting from one document to the next. The images
// are handed to ReleaseLater() and everything derived from them is cleared, so this may also be
// called when nothing is open.
void CKpxEditorViewBmp::CloseDocument() {
    request.drop();
    loading.reset();
    for (OwnedImage* image : {&document, &working, &undo.image, &flat, &half})
        ReleaseLater(std::move(*image));
    undo = {};
    storedState = noState;
    page = 1;
    prepareShown();
    kept = {};
    place.SetPicture({});
    if (*this) InvalidateRect(*this, nullptr, false);
}

// ---- pages and pictures ---------------------------------------------------------------------------------------------

HIMAGE CKpxEditorViewBmp::pageImage() const { return working ? working.get() : KblGetPage(document.get(), page); }

// Converts palettes to true colours, since their entries can't be mixed when the picture is reduced.
void CKpxEditorViewBmp::prepareShown() {
    kept.stale = true;
    // During loading this is the only picture there is. Afterwards it would show the pixels from
    // before a change.
    if (!loading) reduced.reset();
    half.reset();
    halving.drop();
    const HIMAGE image = pageImage();
    flat = OverWhite(image);
    if (!flat && image && KBLbpp(image) < 24) flat.reset(KblMakeTrueColor(image));
    // Multiplied in 64 bits, since 50,000 x 50,000 is 2.5 billion and exceeds an int. No half is
    // made during a stroke, whose pixels keep changing.
    if (working || loading || int64_t(KBLWidth(image)) * KBLHeight(image) < worthHalving) return;
    // The thread works on its own copy, because the page may be changed or released here in the
    // meantime.
    const auto whole = std::make_shared<OwnedImage>(KBLCreateImageFrom(shownImage(), true));
    halving.ask([whole](std::stop_token) { return halved(whole->get()); },
                [this](Result<OwnedImage> made) {
                    if (made) changeSource([&] { half = std::move(*made); });
                });
}

// Returns the smallest version that has enough pixels for the present size on the screen.
HIMAGE CKpxEditorViewBmp::paintedImage() const {
    // For a picture of 6000 x 4000 with a half of 3000 x 2000, a display of 2400 x 1600 uses the
    // half, and one of 3600 x 2400 the full page, as the half would have to be enlarged.
    const RECT display = place.GetDisplay();
    const SIZE size{display.width(), display.height()};
    if (const HIMAGE exact = reduced ? reduced->GetFitted(size, zoomedView().mode) : HIMAGE()) return exact;
    for (const HIMAGE small : {reduced ? reduced->Get() : HIMAGE(), half.get()})
        if (small && display.width() <= KBLWidth(small) && display.height() <= KBLHeight(small)) return small;
    return shownImage();
}

// Repaints only if the change provides a better version for the present size on the screen.
void CKpxEditorViewBmp::changeSource(const std::function<void()>& change) {
    const HIMAGE painted = paintedImage();
    const bool wasStale = kept.stale;
    change();
    // Assigned rather than combined, because prepareShown() sets the flag within the change. Only
    // a flag that was set before, or a different image, leads to repainting.
    kept.stale = wasStale || paintedImage() != painted;
    if (kept.stale && *this) InvalidateRect(*this, nullptr, false);
}

HIMAGE CKpxEditorViewBmp::shownImage() const { return loading ? reduced->Get() : flat ? flat.get() : pageImage(); }

// Gives the size of the whole photograph even while the reduced one is shown. finishLoading()
// relies on this: it doesn't set the size of the place again, so zoom and scroll position stay
// valid.
SIZE CKpxEditorViewBmp::shownSize() const { return loading ? reduced->GetWholeSize() : sizeOf(shownImage()); }

HIMAGE CKpxEditorViewBmp::GetImage() {
    // Comes first, since committing a stroke needs the document that loading provides.
    finishLoading();
    CommitWorkingCopy();
    return pageImage();
}

int CKpxEditorViewBmp::GetPageCount() const { return document ? KblGetPageCount(document.get()) : 1; }

bool CKpxEditorViewBmp::HasPagesBeside() const { return HoldsPagesBeside(document.get(), page); }

void CKpxEditorViewBmp::SetCurrentPage(int number) {
    // GetImage() is also called for its effect: it commits an open stroke while `page` still names
    // the page it was painted on.
    if (number == page || !GetImage() || !KblGetPage(document.get(), number)) return;
    page = number;
    showPage(true);
}

// Keeps a copy only of the replaced page. The other pages stay in the document.
bool CKpxEditorViewBmp::replacePage(int number, OwnedImage image, int newState) {
    OwnedImage before(KBLCreateImageFrom(KblGetPage(document.get(), number), true));
    HIMAGE first = 0;
    KxlKeepResolution(image.get(), [&] { first = KblReplacePage(document.get(), image.get(), number); });
    if (!first) return false;
    // The document now owns the new page, and its first handle may have changed if page 1 was
    // replaced. Both owners let go before the document takes that handle, so nothing is freed
    // twice. After a failure they keep what they had, and the undo step is untouched.
    image.release();
    document.release();
    document.reset(first);
    undo.page = number;
    undo.image = std::move(before);
    // The old state goes with the old page. From stored state 0, a change gives 1 and undoing it
    // gives 0 again, so the picture is no longer modified.
    undo.state = std::exchange(state, newState);
    if (host) host->SetModified(state != storedState);
    return true;
}

bool CKpxEditorViewBmp::ReplaceImage(OwnedImage image) {
    finishLoading();
    const HIMAGE now = KblGetPage(document.get(), page);
    const bool isSameSize = sizeOf(now) == sizeOf(image.get());
    // If nothing has visibly changed, the existing undo step is kept, unless it would repeat a change that was taken
    // back.
    if (!IsSamePage(now, image.get())) {
        const bool isBack = undo.page == page && IsSamePage(undo.image.get(), image.get()); // rotated there and back
        if (isBack) image = std::move(undo.image); // the same picture in its own depth
        // Rotating there and back takes state 0 to 1 and then to 0 again, not to 2, so the picture
        // counts as unmodified.
        if (!replacePage(page, std::move(image), isBack ? undo.state : ++newestState)) return false;
    } else if (undo.state > state) {
        // After an undo, the step holds the newer state, such as 1 while the present one is 0.
        undo = {};
    }
    showPage(!isSameSize);
    return true;
}

void CKpxEditorViewBmp::undoChange(intptr_t) {
    // GetImage() commits an open stroke first, which makes that stroke the undo step, so it is the
    // stroke that is taken back.
    if (!GetImage() || !undo.image) return;
    const SIZE before = sizeOf(pageImage());
    replacePage(undo.page, std::move(undo.image), undo.state); // the replaced page becomes the next undo step
    // The last change may be on another page than the visible one. The view goes there and fits it
    // to the window, as for a new picture.
    const bool isOther = std::exchange(page, undo.page) != undo.page;
    showPage(isOther || before != sizeOf(pageImage()));
}

void CKpxEditorViewBmp::showPage(bool sizeChanged) {
    // Has to precede shownSize(), which reads the versions made here. Zoom and position are reset
    // only if the size changed, so an edit of the same size leaves the view where it was.
    prepareShown();
    place.SetPicture(shownSize());
    OnImageReplaced(sizeChanged);
    if (sizeChanged) zoomTo(PicturePlace::fitted, {}, {});
    if (host) host->SetZoomValue(place.GetZoom());
    if (*this) InvalidateRect(*this, nullptr, false);
    if (host && sizeChanged) host->SetStatusText(2, ""); // the text belongs to the previous size
    ShowPlace({});
}

void CKpxEditorViewBmp::OnImageReplaced(bool sizeChanged) {
    CKpxEditorView::OnImageReplaced(sizeChanged);
    // Needs the numbers from ZoomTool to RedEyeTool to be without gaps, and a tool for each, since
    // the result of find() isn't tested.
    for (int number = ZoomTool; number <= RedEyeTool; ++number)
        tools->find(number)->OnImageChanged(sizeChanged);
}

// ---- strokes --------------------------------------------------------------------------------------------------------

OwnedImage CKpxEditorViewBmp::copyToPaintOn() {
    const HIMAGE image = GetImage();
    return KBLbpp(image) >= 24 ? OwnedImage(KBLCreateImageFrom(image, false)) : InTrueColors(image);
}

HIMAGE CKpxEditorViewBmp::BeginWorkingCopy() {
    // Further strokes go into the same copy until it is committed, so together they form one undo
    // step.
    if (working) return working.get();
    working = copyToPaintOn();
    prepareShown();
    return working.get();
}

void CKpxEditorViewBmp::CommitWorkingCopy() {
    // Moving into the parameter empties `working` before ReplaceImage() runs, so showPage() finds
    // the new page of the document and not the copy.
    if (working) ReplaceImage(std::move(working));
}

void CKpxEditorViewBmp::DiscardWorkingCopy() {
    if (!working) return;
    // The strokes changed only the copy, so the document needs no repair.
    working.reset();
    prepareShown();
    Repaint();
}

// ---- the status bar -------------------------------------------------------------------------------------------------

void CKpxEditorViewBmp::ShowPlace(std::optional<POINT> point) {
    if (!host) return;
    const HIMAGE image = shownImage();
    if (!image) return host->SetStatusText(1, "");
    const SIZE size = shownSize();
    // While the file is loading there is no page yet, so the depth comes from the reduced picture.
    const int bits = KBLbpp(loading ? image : pageImage());
    const HMODULE texts = GetResourceModule();
    host->SetStatusText(1, GetPageCount() == 1 ? FormatString(texts, ids::PictureSize, size.cx, size.cy, bits)
                                               : FormatString(texts, ids::PictureSizeWithPage, size.cx, size.cy, bits,
                                                              page, GetPageCount()));
    // Without a point, the second pane keeps its text.
    if (!point) return;
    const CImageGeometry geometry = GetGeometry();
    // An empty geometry can't convert the point, so one outside the picture stands in. Then only
    // the size of a selection is shown, or an empty text that clears the pane.
    const POINT pixel = geometry.IsEmpty() ? POINT{-1, -1} : geometry.ScreenToImage(*point);
    const auto part = GetSelection();
    std::string text;
    if (geometry.Contains(pixel))
        text = part ? FormatString(texts, ids::PlaceAndSelection, pixel.x, pixel.y, part->width(), part->height())
                    : FormatString(texts, ids::PlaceInPicture, pixel.x, pixel.y);
    else if (part)
        text = FormatString(texts, ids::SelectionSize, part->width(), part->height());
    host->SetStatusText(2, text);
}
