// The commands of the picture view; see ViewCommand.
#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_editor_views_ids.h"
#include "KPX5Res_filters_ids.h"
#include "imaging/codecs/color_profile.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/pages.h"
#include "imaging/core/saving.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/painting.h"
#include "imaging/effects/picture_tools.h"
#include "interface/transparent_pictures.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/editor_views/bitmap_view_tools.h"
#include "photo_browser/editor_views/picture_tasks.h"
#include "platform/base/path.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/wait_cursor.h"
#include "platform/objects/streams.h"

using View = CKpxEditorViewBmp;

// An entry may name a question that decides whether the command is enabled, then the method that
// carries it out. With nullptr as the question there is no condition of its own, and an entry
// without a method has no handler in this table.
std::span<const CKpxEditorView::Command> View::commandTable() {
    using enum ViewCommand;
    static constexpr Command table[] = {
        {ViewCommand::ZoomIn},
        {ViewCommand::ZoomOut},
        {Listed},
        {ZoomFactors},
        {FitToWindow},
        {SaveSelection, asks<&View::hasSelection>},
        {Save},
        {Copy},
        {Information, nullptr, does<&View::showHistogram>},
        {Print, nullptr, does<&View::print>},
        {Transform, nullptr, does<&View::transform>},
        {Filter, nullptr, does<&View::filter>},
        {Crop, asks<&View::hasSelection>, does<&View::crop>},
        {SelectionShape, asks<&View::isSelecting>, does<&View::setSelectionShape>},
        {ViewCommand::Undo, asks<&View::hasUndo>, does<&View::undoChange>},
        {ApplyCorrection, asks<&View::canCorrect>, does<&View::correct>},
        {RedEyeSize, asks<&View::isMendingEyes>, does<&View::setRedEyeSize>},
        {HasSelection, asks<&View::hasSelection>},
        {ViewCommand::SelectAll, nullptr, does<&View::selectAll>},
    };
    return table;
}

bool View::hasSelection() const { return GetSelection().has_value(); }
bool View::hasUndo() const { return bool(undo.image); }
bool View::isSelecting() const { return GetCurrentTool() == SelectionTool; }
bool View::isMendingEyes() const { return GetCurrentTool() == RedEyeTool; }
// Straightening needs a drawn line. Perspective is enabled as soon as its tool is chosen, and
// correct() returns without a change if its corners need none.
bool View::canCorrect() const {
    return GetCurrentTool() == PerspectiveTool || (GetCurrentTool() == StraightenTool && tools->straighten.HasLine());
}

// The argument carries the address of a CropSpec and is read without a check, so a caller must
// pass a valid one, never 0.
void View::setSelectionShape(intptr_t shape) { tools->selection.SetShape(*reinterpret_cast<const CropSpec*>(shape)); }
void View::setRedEyeSize(intptr_t radius) { tools->redEye.SetRadius(int(radius)); }

void View::selectAll(intptr_t) {
    tools->selection.SelectAll();
    if (host && GetCurrentTool() != SelectionTool) host->SelectTool(SelectionTool);
}

void View::showHistogram(intptr_t) {
    if (const HIMAGE image = GetImage()) ShowHistogram(*this, image);
}

void View::print(intptr_t) {
    // Printed over white, since paper has no transparency.
    if (GetImage() && host) PrintPicture(*host, *this, shownImage());
}

// ---- changes --------------------------------------------------------------------------------------------------------

bool View::replaceOrTell(OwnedImage image) {
    // An empty image is allowed here, so callers can pass on the result of an operation directly.
    // Whether that operation or the replacement failed, the user gets the same message and the
    // caller false.
    if (image && ReplaceImage(std::move(image))) return true;
    AppMessageBoxId(*this, KPX5Res_ids::PictureNotChanged, MB_ICONERROR);
    return false;
}

void View::transform(intptr_t turn) {
    const CWaitCursor wait;
    if (const HIMAGE image = GetImage()) replaceOrTell(TurnedPage(image, int(turn)));
}

// The selection is cleared only after success, since its coordinates belong to the old picture.
// After a failure it stays for another try.
void View::crop(intptr_t) {
    // Also if the whole picture was selected.
    if (hasSelection() && replaceOrTell(selectedPart())) tools->selection.Clear();
}

void View::correct(intptr_t cropsCorners) {
    const CWaitCursor wait;
    const bool isPerspective = GetCurrentTool() == PerspectiveTool;
    const double angle = GetCurrentTool() == StraightenTool ? tools->straighten.GetAngle().value_or(0) : 0;
    const HIMAGE image = GetImage();
    // With any tool other than these two the angle is 0, so nothing happens. The same goes for a
    // straighten tool without a line.
    if (!image || (isPerspective ? !tools->perspective.IsNeeded() : angle == 0)) return;
    const auto upright = [&](HIMAGE each) { return tools->perspective.CorrectImage(each, cropsCorners != 0); };
    const EmptyCorners corners = cropsCorners ? EmptyCorners::Cut : EmptyCorners::Keep;
    if (!replaceOrTell(isPerspective ? ChangedWithTransparency(image, upright)
                                     : TurnedWithTransparency(image, angle, corners)))
        return;
    // Forgets the correction once it is in the pixels; otherwise the next command would apply the
    // same angle or corners again. After a failure it is kept.
    isPerspective ? tools->perspective.Reset() : tools->straighten.ClearLine();
}

void View::filter(intptr_t filterPage) {
    const HIMAGE image = GetImage();
    auto part = GetSelection();
    // A changed part is stretched back into its place, which would undo another size and distort another angle.
    const bool isForAll = filterPage == KPX5Res_ids::SizePage || filterPage == KPX5Res_ids::RotatePage;
    // A selection of the whole picture counts as none, which saves painting the result back into a
    // copy.
    if (isForAll || part == GetGeometry().GetBounds()) part.reset();
    const OwnedImage source = part ? selectedPart() : OwnedImage(KBLCreateImageFrom(image, true));
    if (!source) return;
    OwnedImage result = FilterPicture(*this, source.get(), int(filterPage), host ? host->GetPath() : "");
    // An empty result ends the command without a message, and neither picture nor selection
    // changes.
    if (!result) return;
    KeepTransparency(source.get(), result.get());
    // The result of the crop page becomes the whole picture, even if it was made from a part.
    // Results of other pages are painted back over the place they came from.
    if (part && filterPage != KPX5Res_ids::CropPage) {
        OwnedImage whole = copyToPaintOn();
        // The context lives only in this block. It is gone before replaceOrTell() gets the image,
        // whose bitmap must not stay selected, because GDI allows a bitmap in only one context at
        // a time.
        const CMemoryDC dc(nullptr);
        SelectObject(dc, KBLGetBitmap(whole.get()));
        paintImage(dc, result.get(), *part);
        TakeTransparencyOfPart(whole.get(), *part, result.get());
        result = std::move(whole);
    }
    // The selection stays where it is but counts as used, so that Enter no longer crops to it.
    if (replaceOrTell(std::move(result)) && part) tools->selection.NoteUse();
}

// ---- handing over ---------------------------------------------------------------------------------------------------

OwnedImage View::selectedPart() {
    const HIMAGE image = GetImage();
    const auto part = GetSelection();
    // Without a selection the whole page is copied, so the caller owns the result in both cases.
    if (!part) return OwnedImage(KBLCreateImageFrom(image, true));
    // The last column and row are given inclusively, while the selection ends behind them. A
    // selection from (20, 10) to (80, 50) becomes 20, 10, 79, 49 and gives 60 x 40 pixels.
    return OwnedImage(KBLCropImageEx(image, part->left, part->top, part->right - 1, part->bottom - 1, 1));
}

bool View::SaveFile(SaveRequest& request) {
    if (!CKpxEditorView::SaveFile(request) || !GetImage()) return false;
    if (request.selectionOnly && hasSelection()) {
        const OwnedImage part = selectedPart();
        if (!part) {
            AppMessageBoxId(*this, KPX5Res_ids::PictureNotChanged, MB_ICONERROR);
            return false;
        }
        if (!SavePicture(*this, part.get(), request)) return false;
        tools->selection.NoteUse();
        request.savesPart = true;
    } else {
        // The whole document is handed over, so the request must also say which page is shown.
        request.page = page;
        if (!SavePicture(*this, document.get(), request)) return false;
    }
    if (!request.savesPart) {
        // Undo mustn't bring back metadata that the user has removed.
        if (request.dropsData) KblDropAllButProfile(undo.image.get());
        // The document counts as saved as long as its state equals this one. A part saved to
        // another file leaves the mark alone, since the document itself was not stored.
        storedState = state;
    } else if (path::sameFile(request.path, request.origin)) {
        storedState = noState; // the whole document isn't in any file now
    }
    return true;
}

void View::KeepUnsaved(const std::string& name) {
    if (GetImage()) KeepUnsavedPicture(document.get(), name);
}

// Adds the picture with its transparency. A failure is silent, because CopyToDataObject() still
// hands over the opaque picture afterwards.
void View::addTransparent(IDataObject& data, HIMAGE image) {
    const FORMATETC format = transparentPicture();
    STGMEDIUM medium{.tymed = TYMED_HGLOBAL};
    Holder<IStream> stream;
    // With false, the memory outlives the stream. It goes to the data object if SetData() succeeds
    // and must be released here otherwise.
    if (FAILED(CreateStreamOnHGlobal(nullptr, false, stream.out()))) return;
    GetHGlobalFromStream(stream.get(), &medium.hGlobal);
    if (!KBLSaveImageOleStream(image, stream.get(), bmiFormat) || FAILED(data.SetData(&format, &medium, true)))
        ReleaseStgMedium(&medium);
}

bool View::CopyToDataObject(IDataObject* data, bool selectionOnly) {
    if (!CKpxEditorView::CopyToDataObject(data, selectionOnly) || !data || !GetImage()) return false;
    OwnedImage image = selectionOnly ? selectedPart() : OwnedImage(KBLCreateImageFrom(GetImage(), true));
    // OverWhite() gives an image only if there is transparency. The transparent form must be added
    // before the opaque one takes the place of the image.
    if (OwnedImage opaque = OverWhite(image.get())) { // other programs expect opaque pictures
        addTransparent(*data, image.get());
        image = std::move(opaque);
    }
    STGMEDIUM medium;
    medium.tymed = TYMED_HGLOBAL;
    medium.hGlobal = KBLGetGlobalBlock(image.get());
    // The last argument hands the memory over, but only on success. After a failure it still
    // belongs to this method, which releases it below.
    if (medium.hGlobal && SUCCEEDED(data->SetData(&packedBitmap, &medium, true))) {
        if (selectionOnly && hasSelection()) tools->selection.NoteUse();
        return true;
    }
    if (medium.hGlobal) ReleaseStgMedium(&medium);
    AppMessageBoxId(*this, KPX5Res_ids::PictureNotChanged, MB_ICONERROR);
    return false;
}
