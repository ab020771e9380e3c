// The third step: the user places the pictures.
#include <algorithm>
#include <ranges>

#include "KPX5Res_page_wizard_ids.h"
#include "interface/image_button.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/layouts/placement_view.h"
#include "photo_browser/layouts/publish_sheet.h"
#include "photo_browser/previews/preview_list.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/path.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
struct SizeName {
    UINT text;
    PictureFit::Size size;
};
// The row numbers are also the indexes in the combo box, so the fields are filled in this order
// and read by index. The same holds for the turns below.
constexpr SizeName sizes[] = {{ids::FitTrimmed, PictureFit::trimmed},
                              {ids::FitWhole, PictureFit::whole},
                              {ids::FitStretched, PictureFit::stretched}};
struct TurnName {
    UINT text;
    PictureFit::Turn turn;
};
constexpr TurnName turns[] = {{ids::PictureUpright, PictureFit::upright},
                              {ids::PictureTurnedLeft, PictureFit::turnedLeft},
                              {ids::PictureTurnedRight, PictureFit::turnedRight},
                              {ids::PictureMirroredSideways, PictureFit::mirroredSideways},
                              {ids::PictureMirroredUpright, PictureFit::mirroredUpright},
                              {ids::PictureUpsideDown, PictureFit::upsideDown}};

// Connects the list of chosen pictures with the view of the pages. The selected place is
// `wizard.composer.current`, or -1, and the place numbers run through all pages; an index in the
// list is also one in `wizard.chosen`. Whatever changes the selection calls showFit() for the two
// fields and showState() for the buttons and the page number.
class CPublishImagePlace : public CPublishPage {
public:
    explicit CPublishImagePlace(CPublishSheet& wizard)
        : CPublishPage({ids::PlacePage, ids::PlaceStep, ids::PlaceStepText}, wizard)
        , view(wizard.composer) {}

    HWND GetFirstField() const override { return list; }

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    bool OnSetActive() override;
    bool OnKillActive() override;
    bool OnWizardNext() override;

    void OnItemChanged() { showState(); }
    void OnBeginDrag(const NMLISTVIEW& drag);
    void OnPlace();
    void OnEmpty();
    void OnFitChanged();
    void OnPreviousPage() { turnTo(view.GetPage() - 1, -1); }
    void OnNextPage() { turnTo(view.GetPage() + 1, -1); }
    void OnAddPage();
    void OnDeletePage();

    void place(int where, int item);
    bool addPage();
    void turnTo(int page, int place);
    // Pages count from 1: with 28 places per page, page 3 starts at place 56.
    int firstPlaceOf(int page) const { return (page - 1) * wizard.composer.GetPlacesPerPage(); }
    // Both fields must have a selection, because an index of -1 would lie outside the tables.
    // OnSetActive() sees to this with showFit().
    PictureFit shownFit() const { return {sizes[size.GetCurSel()].size, turns[turn.GetCurSel()].turn}; }
    bool showsOwnTurn() const;
    PictureFit fitForOthers() const;
    void showFit();
    void showState();

    CPreviewList list;
    CPublishPlacementView view;
    CComboBox size, turn;
    CImageButton previousButton, nextButton;
    PictureFit next;           // shown while an empty place is selected
    int dragged = -1;          // index in the list, or -1
    bool hasSparePage = false; // the last page was added automatically, because the one before is full
};

const MessageMap& CPublishImagePlace::GetMessageMap() const {
    static const MessageMap map{
        CPublishPage::GetMessageMap(),
        notify(LVN_ITEMCHANGED, ids::PlacedImages, &CPublishImagePlace::OnItemChanged),
        notify(LVN_BEGINDRAG, ids::PlacedImages, &CPublishImagePlace::OnBeginDrag),
        notice(CBN_SELCHANGE, ids::PictureFit, &CPublishImagePlace::OnFitChanged),
        notice(CBN_SELCHANGE, ids::PictureTurn, &CPublishImagePlace::OnFitChanged),
        command(ids::PlacePicture, &CPublishImagePlace::OnPlace),
        command(ids::EmptyPlace, &CPublishImagePlace::OnEmpty),
        command(ids::PreviousPlacePage, &CPublishImagePlace::OnPreviousPage),
        command(ids::NextPlacePage, &CPublishImagePlace::OnNextPage),
        command(ids::AddPlacePage, &CPublishImagePlace::OnAddPage),
        command(ids::DeletePlacePage, &CPublishImagePlace::OnDeletePage),
    };
    return map;
}

bool CPublishImagePlace::OnInitDialog() {
    wizard.SetUpPictures(list, GetDlgItem(*this, ids::PlacedImages), wizard.previews, false);
    view.Attach(GetDlgItem(*this, ids::PlacementView));
    // A choice made in the view goes both ways: the fields take over the fit of the picture there,
    // and the buttons follow.
    view.onChosen = [this] {
        showFit();
        showState();
    };
    // The view knows only where something was dropped; the picture is the one noted by
    // OnBeginDrag().
    view.onDropped = [this](int where) { place(where, dragged); };
    size.Attach(GetDlgItem(*this, ids::PictureFit));
    for (const SizeName& each : sizes)
        size.AddString(GetAppText(each.text));
    turn.Attach(GetDlgItem(*this, ids::PictureTurn));
    for (const TurnName& each : turns)
        turn.AddString(GetAppText(each.text));
    previousButton.SetImages(StepBackPicture, toolPictureMask);
    previousButton.Attach(GetDlgItem(*this, ids::PreviousPlacePage));
    nextButton.SetImages(StepForwardPicture, toolPictureMask);
    nextButton.Attach(GetDlgItem(*this, ids::NextPlacePage));
    return CPublishPage::OnInitDialog();
}

bool CPublishImagePlace::OnSetActive() {
    // Everything is set up again on each visit, as the earlier steps may have changed the pictures
    // or the usual fit.
    next = {.size = wizard.usualFit};
    showFit();
    list.DeleteAllItems();
    for (const std::string& file : wizard.chosen)
        list.AddFile(path::fileName(file), file);
    list.FitNames(98); // shows two columns
    list.StartLoading();
    // Selecting the first picture lets the user press the button for placing at once when a place
    // is selected too.
    list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    view.Open();
    // From now on, the view keeps its pictures in memory.
    if (std::exchange(wizard.isFirstPageHeld, false)) wizard.composer.ReleasePage(1);
    // With placing by hand, the first place is selected for the first picture; otherwise the user
    // sees the finished pages without a selection.
    view.Choose(wizard.placeMethod == CPublishSheet::byHand ? 0 : -1);
    showState();
    return CPublishPage::OnSetActive();
}

bool CPublishImagePlace::OnKillActive() {
    view.Close();
    // No place stays selected outside this step, so showFit() starts with `next` when the user
    // comes back.
    wizard.composer.current = -1;
    return CPublishPage::OnKillActive();
}

// Deletes the page that was added automatically behind the last picture if it is still empty.
bool CPublishImagePlace::OnWizardNext() {
    const int last = wizard.composer.GetPageCount();
    const auto isEmpty = [this](int place) { return !wizard.composer.GetSlot(place); };
    // The range ends before the total number of places: with two pages of 28 it covers 28 to 55.
    const auto places = std::views::iota(firstPlaceOf(last), wizard.composer.GetPlaceCount());
    // The flag is cleared even if the page turns out to be in use. The first page is never
    // deleted, even when it is empty.
    if (std::exchange(hasSparePage, false) && last > 1 && std::ranges::all_of(places, isEmpty)) {
        const CWaitCursor busy;
        if (wizard.composer.DeletePage(last)) wizard.composer.UpdatePageTexts();
        turnTo(view.GetPage(), -1);
    }
    return CPublishPage::OnWizardNext();
}

// Whether the fields show a turn that was chosen automatically, which suits only the selected picture.
bool CPublishImagePlace::showsOwnTurn() const {
    // The fields are compared too: as soon as the user picks another turn, it counts as a wish and
    // no longer as automatic. Without a selected picture the answer is no.
    const auto* slot = wizard.composer.GetSlot(wizard.composer.current);
    return slot && slot->isTurnedToFit && slot->fit.turn == shownFit().turn;
}

// The fit for pictures that are placed now.
PictureFit CPublishImagePlace::fitForOthers() const {
    // If the selected picture was turned left automatically and is shown whole, others get whole
    // and upright; a left turn picked by the user is passed on.
    return {shownFit().size, showsOwnTurn() ? PictureFit::upright : shownFit().turn};
}

// Shows the fit of the selected picture, or that of the next one to be placed.
void CPublishImagePlace::showFit() {
    const auto* slot = wizard.composer.GetSlot(wizard.composer.current);
    const PictureFit fit = slot ? slot->fit : next;
    // Setting the selection from code sends no CBN_SELCHANGE, so this doesn't lead back to
    // OnFitChanged() and place the picture again.
    size.SetCurSel(int(std::ranges::find(sizes, fit.size, &SizeName::size) - sizes));
    turn.SetCurSel(int(std::ranges::find(turns, fit.turn, &TurnName::turn) - turns));
}

void CPublishImagePlace::showState() {
    const int page = view.GetPage(), pages = wizard.composer.GetPageCount();
    const bool isChosen = wizard.composer.current >= 0;
    SetDlgItemText(*this, ids::CurrentPlacePage, formatText(GetAppText(ids::PlacePageOf), {page, pages}));
    // On the only page, the buttons for turning and deleting are all off. Placing needs both a
    // selected place and a selected picture, emptying a place that has one.
    const std::pair<int, bool> states[] = {{ids::PreviousPlacePage, page > 1},
                                           {ids::NextPlacePage, page < pages},
                                           {ids::DeletePlacePage, pages > 1},
                                           {ids::PlacePicture, isChosen && list.GetSelectedItem() >= 0},
                                           {ids::EmptyPlace, wizard.composer.GetSlot(wizard.composer.current)}};
    for (const auto& [control, isOn] : states)
        EnableWindow(GetDlgItem(*this, control), isOn);
}

// ---- pictures -------------------------------------------------------------------------------------------------------

void CPublishImagePlace::place(int where, int item) {
    // The item is -1 when nothing is selected in the list or nothing has been dragged yet.
    if (item < 0 || size_t(item) >= wizard.chosen.size()) return;
    const std::string& path = wizard.chosen[size_t(item)];
    // Comes before any change, so the pages stay as they are if the picture doesn't get ready.
    if (!wizard.ReadAhead(path)) return;
    const CWaitCursor busy;
    // Taken before the place is chosen below, since a drop may go to another place than the
    // selected one, whose fit would then replace the contents of the fields.
    const PictureFit fit = fitForOthers();
    // The picture is turned automatically only while the field says upright; any other turn is
    // used as it is.
    const bool turns = fit.turn == PictureFit::upright && wizard.placeMethod == CPublishSheet::turnedToFit;
    const auto placed =
        turns ? wizard.composer.PlaceTurned(where, path, fit.size) : wizard.composer.PlaceImage(where, path, fit);
    if (placed) wizard.NoteHandwork();
    view.Choose(where);
    showFit();
    showState();
    // The message comes last, when the view and the fields already show the state after the
    // failure.
    if (!placed) AppMessageBox(*this, placed.error().text);
}

void CPublishImagePlace::OnBeginDrag(const NMLISTVIEW& drag) {
    dragged = drag.iItem;
    view.BeginDrag();
}

// Selects the next picture and the next place, so that the button can be pressed again.
void CPublishImagePlace::OnPlace() {
    // Both are noted first, because place() selects again and updates the fields.
    const int item = list.GetSelectedItem(), where = wizard.composer.current;
    place(where, item);
    // If the place is still empty, both selections stay, and the user can try another picture.
    if (!wizard.composer.GetSlot(where)) return;
    if (item + 1 < list.GetItemCount())
        list.SetItemState(item + 1, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    // Filling the very last place, such as 55 of 56, adds a page to go on with. It is marked as
    // spare, so OnWizardNext() can remove it if it stays empty.
    if (where + 1 == wizard.composer.GetPlaceCount())
        hasSparePage = addPage();
    else
        turnTo(where / wizard.composer.GetPlacesPerPage() + 1, where + 1);
}

void CPublishImagePlace::OnEmpty() {
    const CWaitCursor busy;
    // Only a place that was really cleared counts as the user's work.
    if (wizard.composer.ClearPlaceholder(wizard.composer.current)) wizard.NoteHandwork();
    view.Choose(wizard.composer.current);
    showState();
}

void CPublishImagePlace::OnFitChanged() {
    // Kept for the next empty place, even if a picture is selected now. The automatic turn of that
    // picture isn't carried over.
    next = fitForOthers();
    const PictureFit fit = shownFit();
    const int where = wizard.composer.current;
    const auto* slot = wizard.composer.GetSlot(where);
    if (!slot || slot->fit == fit) return;
    const CWaitCursor busy;
    // Copied, because placing replaces the contents of the slot that holds the path.
    const std::string path = slot->path;
    // A change of size alone lets the composer choose the turn again for a picture that was turned
    // automatically. After a change of the turn, exactly that turn is used.
    const auto placed = showsOwnTurn() ? wizard.composer.PlaceTurned(where, path, fit.size)
                                       : wizard.composer.PlaceImage(where, path, fit);
    wizard.NoteHandwork();
    if (!placed) AppMessageBox(*this, placed.error().text);
}

// ---- pages ----------------------------------------------------------------------------------------------------------

void CPublishImagePlace::turnTo(int page, int place) {
    view.ShowPage(page);
    view.Choose(place);
    showFit();
    showState();
}

// The new page goes behind the one in view, not to the end, and its first place is selected:
// behind page 2 with 28 places each, that is place 56. The texts of the pages are renewed because
// they may contain page numbers and the total.
bool CPublishImagePlace::addPage() {
    const CWaitCursor busy;
    const int page = view.GetPage();
    if (!wizard.composer.InsertPageAfter(page)) {
        AppMessageBoxId(*this, ids::PageNotMade);
        return false;
    }
    wizard.composer.UpdatePageTexts();
    turnTo(page + 1, firstPlaceOf(page + 1));
    return true;
}

void CPublishImagePlace::OnAddPage() {
    // Must be found out before the page is added, as the count changes. A page inserted further
    // ahead leaves a spare page at the end what it is.
    const bool isLast = view.GetPage() == wizard.composer.GetPageCount();
    if (addPage() && isLast) hasSparePage = false; // the user has added this page, so it is kept
}

void CPublishImagePlace::OnDeletePage() {
    const int page = view.GetPage();
    {
        // The scope ends with the question, before the wait cursor appears and the page is
        // deleted.
        const ModalScope modal(*this);
        if (ShowMessage(*this, GetAppText(ids::DeletePageQuestion), GetWindowText(wizard), MessageSign::Question,
                        {{IDYES, GetAppText(ids::DeletePageButton)}, {IDNO, GetAppText(ids::KeepPageButton)}}, IDYES,
                        IDNO) != IDYES)
            return;
    }
    const CWaitCursor busy;
    // Compared before deleting. A spare page is the last one, so the flag goes only when that page
    // does.
    const bool isLast = page == wizard.composer.GetPageCount();
    if (!wizard.composer.DeletePage(page)) return;
    if (isLast) hasSparePage = false;
    wizard.NoteHandwork();
    wizard.composer.UpdatePageTexts();
    // The view is asked for its page again, since the number from above may no longer exist: after
    // page 3 of 3 is deleted, there are only two.
    turnTo(view.GetPage(), firstPlaceOf(view.GetPage()));
}
} // namespace

std::unique_ptr<CWizardPage> MakePlaceStep(CPublishSheet& wizard) {
    return std::make_unique<CPublishImagePlace>(wizard);
}
