// The second step: the user chooses a template and the texts of the pages.
#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_page_wizard_ids.h"
#include "KPX5Res_progress_ids.h"
#include "imaging/core/formats.h"
#include "interface/hyper_link.h"
#include "interface/image_button.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/old_text.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/files/read_picture.h"
#include "photo_browser/filters/placeholder_menu.h"
#include "photo_browser/layouts/publish_sheet.h"
#include "photo_browser/previews/image_preview.h"
#include "photo_browser/publishing/template_rows.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/file_stamp.h"
#include "platform/base/ini_file.h"
#include "platform/base/memory_use.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/associations.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/size_text.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
// Ties one text of the pages to its controls, its key in the template and its member of Texts, so
// that the methods below can loop over the table instead of handling each text by name.
struct TextField {
    UINT label, edit, names, menu;
    const char* key; // of the label in "details.ini" of the template; key + "Value" has the initial text
    std::string CPublishComposer::Texts::*text;
};
// The dialog's array of name buttons takes its size from this table and names[i] belongs to
// fields[i]. A new row also needs an entry for its button in GetMessageMap.
constexpr TextField fields[] = {
    {ids::HeaderLabel, ids::HeaderText, ids::HeaderNames, ids::PageTextMenu, "Header",
     &CPublishComposer::Texts::header},
    {ids::FooterLabel, ids::FooterText, ids::FooterNames, ids::PageTextMenu, "Footer",
     &CPublishComposer::Texts::footer},
    {ids::TitleLabel, ids::TitleText, ids::TitleNames, ids::PictureTextMenu, "Title", &CPublishComposer::Texts::title},
    {ids::DescriptionLabel, ids::DescriptionText, ids::DescriptionNames, ids::PictureTextMenu, "Description",
     &CPublishComposer::Texts::description},
};

struct FitName {
    UINT text;
    const char* name; // in "details.ini"
    PictureFit::Size fit;
};
// The position in this table is also the position in the list of fits: OnInitDialog adds the rows
// in this order and the selected index is used here directly. The list must therefore stay
// unsorted.
constexpr FitName fits[] = {{ids::FitTrimmed, "Trim", PictureFit::trimmed},
                            {ids::FitWhole, "Fit", PictureFit::whole},
                            {ids::FitStretched, "Stretch", PictureFit::stretched}};

// Selecting a template unpacks it, sets its drawing as the current document and fills the controls
// from its details. Next then either updates the texts of pages arranged by hand or makes new
// pages from the document. What the user types is kept for each drawing, so that looking at
// another template loses nothing.
class CPublishTemplateSelect : public CPublishPage {
public:
    explicit CPublishTemplateSelect(CPublishSheet& wizard)
        : CPublishPage({ids::PageTemplatePage, ids::PageTemplateStep, ids::PageTemplateStepText}, wizard) {}

    bool CanGoOn() const override { return !document.empty(); }
    HWND GetFirstField() const override { return list; }
    bool OnWizardNext() override;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    bool OnKillActive() override;
    void OnCategory() { showCategory(); }
    void OnItemChanged(const NMLISTVIEW& change);
    void OnMoreTemplates();
    void OnNames(UINT button);
    void showCategory();
    void showTemplate();
    void showDetails(const IniText& details);
    int askForHandwork(); // IDYES: keep the pages, IDNO: make new ones
    CPublishComposer::Texts shownTexts();
    bool makePages();
    bool hasRoomForCopies();
    bool placePictures();

    CTemplateList templates;
    CComboBox categories, fit, method;
    CPreviewList list;
    CImagePreview preview;
    CHyperLink more;
    std::array<CImageButton, std::size(fields)> names;
    std::string document;                                 // path of the template's drawing; "" if there is none
    std::string used;                                     // the drawing that the present pages were made from
    std::map<std::string, CPublishComposer::Texts> typed; // the texts of templates that were shown, by their drawings
    // Set while the list is being refilled, so that its notifications don't each unpack and draw a
    // template.
    bool isFilling = false;
};

const MessageMap& CPublishTemplateSelect::GetMessageMap() const {
    static const MessageMap map{
        CPublishPage::GetMessageMap(),
        notice(CBN_SELCHANGE, ids::PageCategory, &CPublishTemplateSelect::OnCategory),
        notify(LVN_ITEMCHANGED, ids::PageTemplates, &CPublishTemplateSelect::OnItemChanged),
        command(ids::MorePageTemplates, &CPublishTemplateSelect::OnMoreTemplates),
        command(ids::HeaderNames, &CPublishTemplateSelect::OnNames),
        command(ids::FooterNames, &CPublishTemplateSelect::OnNames),
        command(ids::TitleNames, &CPublishTemplateSelect::OnNames),
        command(ids::DescriptionNames, &CPublishTemplateSelect::OnNames),
    };
    return map;
}

// The controls must be attached and filled before showCategory runs, since that leads through
// showTemplate to showDetails, which selects items in the lists of fits and methods.
bool CPublishTemplateSelect::OnInitDialog() {
    const CWaitCursor busy;
    for (size_t i = 0; i < names.size(); ++i) {
        SetDlgItemText(*this, fields[i].names, GetAppText(ids::InsertNameTip));
        names[i].SetImages(PlaceholderPicture, toolPictureMask);
        names[i].Attach(GetDlgItem(*this, fields[i].names));
    }
    categories.Attach(GetDlgItem(*this, ids::PageCategory));
    fit.Attach(GetDlgItem(*this, ids::TemplateFit));
    for (const FitName& each : fits)
        fit.AddString(GetAppText(each.text));
    method.Attach(GetDlgItem(*this, ids::PlaceMethod));
    // The index of the selected item is used as the place method, in wizard.placeMethod and in
    // comparisons with inOrder, turnedToFit and byHand. The texts must keep the order of those
    // values.
    for (const UINT text : {ids::PlaceAutomatically, ids::PlaceTurned, ids::PlaceByHand})
        method.AddString(GetAppText(text));
    method.SetCurSel(wizard.placeMethod);
    more.ModifyLinkStyle(0, LinkTellsParent);
    more.Attach(GetDlgItem(*this, ids::MorePageTemplates));
    preview.Attach(GetDlgItem(*this, ids::TemplateView));
    list.Attach(GetDlgItem(*this, ids::PageTemplates));
    list.Setup({.width = 70, .height = 70, .textHeight = 9});
    list.SetIconSpacing(90, 110);

    templates.Fill(wizard.templateFolder, "*.kpt");
    for (const std::string& category : templates.categories)
        categories.AddString(category);
    const int last = SettingsReadInt(CPublishSheet::section, "TemplateCategory", 0, 0, 32768);
    // There may be fewer categories than when the index was stored: a stored 5 with only 3
    // categories selects the first one.
    categories.SetCurSel(last < categories.GetCount() ? last : 0);
    showCategory();
    return CPublishPage::OnInitDialog();
}

bool CPublishTemplateSelect::OnKillActive() {
    // Stores a position and not a name, so the same number can mean another category once the set
    // of categories has changed.
    SettingsWriteInt(CPublishSheet::section, "TemplateCategory", categories.GetCurSel());
    return CPublishPage::OnKillActive();
}

// Refills the list with notifications ignored, then shows the resulting selection once.
void CPublishTemplateSelect::showCategory() {
    isFilling = true;
    ShowTemplates(list, templates, categories.GetText(categories.GetCurSel()));
    isFilling = false;
    showTemplate();
}

void CPublishTemplateSelect::OnItemChanged(const NMLISTVIEW& change) {
    // Reacts only if the selected bit itself has changed. A selected item that merely gains the
    // focus goes from state 2 to 3; the difference is 1, which doesn't contain LVIS_SELECTED (2),
    // so nothing is unpacked again.
    if (!isFilling && (change.uNewState ^ change.uOldState) & LVIS_SELECTED) showTemplate();
}

// Also runs when nothing is selected. Then package is null, the details are empty and the document
// becomes "", which clears the preview and keeps CanGoOn false.
void CPublishTemplateSelect::showTemplate() {
    const CWaitCursor busy;
    auto* package = static_cast<CTemplatePackage*>(list.GetItemObject(list.GetSelectedItem()));
    const IniText details(package ? FromOldText(package->ReadMember("details.ini")) : "");
    // Must come before document changes and before showDetails overwrites the fields, as the texts
    // on the screen still belong to the previous drawing.
    if (!document.empty()) typed[document] = shownTexts();
    const std::string folder = package ? package->ExtractAll() : "",
                      file = details.value("General", "File").value_or("");
    // Both parts are needed: a package that can't be unpacked, or details without a "File" entry,
    // count as having no drawing.
    document = folder.empty() || file.empty() ? "" : path::join(folder, file);
    // release() gives up the drawn image here and passes it on to the preview; 0 stands for no
    // image.
    preview.SetImage(document.empty() ? 0 : wizard.composer.DrawTemplate(document).release());
    // Looks up the typed texts by document, so document must already be the new one.
    showDetails(details);
    wizard.ShowButtons();
}

void CPublishTemplateSelect::showDetails(const IniText& details) {
    const std::string usual = lowerText(details.value("General", "DefTrim").value_or(""));
    // Upper and lower case don't matter: "STRETCH" selects item 2. A missing or unknown name
    // selects item 0, trimmed.
    const auto* found = std::ranges::find(fits, usual, [](const FitName& each) { return lowerText(each.name); });
    fit.SetCurSel(found == std::end(fits) ? 0 : int(found - fits));
    const auto turn = details.value("General", "Turn"); // given in templates for prints, but not for albums
    // A user who has chosen to place pictures by hand keeps that choice. Otherwise "yes" selects
    // turning and any other value selects placing in order; without the entry the method stays as
    // it was.
    if (turn && method.GetCurSel() != CPublishSheet::byHand)
        method.SetCurSel(lowerText(*turn) == "yes" ? CPublishSheet::turnedToFit : CPublishSheet::inOrder);
    // Found only if this template was shown before. What the fields held then takes precedence
    // over the initial texts of the template, even where the user has emptied a field.
    const auto known = typed.find(document);
    for (const TextField& field : fields) {
        const auto label = details.value("Text", field.key);
        std::string text = details.value("Text", std::string(field.key) + "Value").value_or("");
        // The file has a backslash and an "n" for a line break, while an edit control needs CR and
        // LF. In "A\nB" the two characters at position 1 are replaced; the search goes on from
        // there and can't match its own result, which has no backslash.
        for (size_t at = 0; (at = text.find("\\n", at)) != text.npos;)
            text.replace(at, 2, "\r\n");
        if (known != typed.end()) text = known->second.*field.text;
        SetDlgItemText(*this, int(field.label), label.value_or(""));
        // A text without a label isn't used by the template. Its field is emptied as well as
        // hidden, because shownTexts reads the hidden fields too.
        SetDlgItemText(*this, int(field.edit), label ? text : "");
        // Behind the text, where a chosen name is expected.
        SendDlgItemMessage(*this, int(field.edit), EM_SETSEL, text.size(), LPARAM(text.size()));
        // Hiding alone isn't enough: the access key of a hidden label would still work, so the
        // controls are disabled too.
        for (const UINT control : {field.label, field.edit, field.names}) {
            EnableWindow(GetDlgItem(*this, int(control)), label.has_value());
            ShowWindow(GetDlgItem(*this, int(control)), label ? SW_SHOW : SW_HIDE);
        }
    }
}

void CPublishTemplateSelect::OnMoreTemplates() {
    if (auto opened = openFiles({wizard.templateFolder}); !opened) AppMessageBox(*this, opened.error().text);
}

void CPublishTemplateSelect::OnNames(UINT button) {
    // The result of the search is used unchecked, so each button that GetMessageMap sends here
    // must be in the table.
    const TextField& field = *std::ranges::find(fields, button, &TextField::names);
    const auto name = AskPlaceholder(field.menu, GetDlgItem(*this, int(button)));
    if (!name) return;
    const HWND edit = GetDlgItem(*this, int(field.edit));
    // The last item of the menu empties the field. Any other is inserted at the caret or replaces
    // the selected text, and the user can undo that.
    if (name->isLast)
        SetWindowText(edit, "");
    else
        SendMessage(edit, EM_REPLACESEL, true, LPARAM(name->text.c_str()));
    // The button took the focus; giving it back lets the user type on behind the inserted name.
    SetFocus(edit);
}

// Asks whether to keep pages that the user has arranged, since he may have come back only to change a title.
int CPublishTemplateSelect::askForHandwork() {
    // Without handwork there is nothing to lose, so new pages are made without a question.
    if (!wizard.hasHandwork) return IDNO;
    const ModalScope modal(*this);
    return ShowMessage(*this, GetAppText(ids::PagesChangedByHand), GetWindowText(wizard), MessageSign::Question,
                       {{IDYES, GetAppText(ids::KeepPagesButton)},
                        {IDNO, GetAppText(ids::NewPagesButton)},
                        {IDCANCEL, GetAppText(ids::CancelWork)}},
                       IDYES, IDCANCEL);
}

bool CPublishTemplateSelect::OnWizardNext() {
    const int answer = askForHandwork();
    if (answer == IDCANCEL) return false;
    if (answer == IDYES) {
        const CWaitCursor busy;
        // The texts for the used drawing are in the map in that case, since showTemplate stored
        // them when the user moved to another template. Method, fit and used stay unchanged here,
        // as the pages do.
        wizard.composer.SetTexts(document == used ? shownTexts() : typed[used]); // another template may be shown now
        wizard.composer.UpdatePageTexts();
        wizard.composer.UpdatePictureTexts();
        wizard.areKept = false;
        return true;
    }
    // Pages that were arranged by hand come back if no new ones can be made. All others are removed before the new ones
    // are made, since the copies of their pictures take up room.
    const auto make = [this] { return makePages(); };
    if (!(wizard.hasHandwork ? wizard.composer.ReplacePages(make) : make())) return false;
    // Set only after success. After a failure, used must go on naming the drawing of the pages
    // that came back, or a later answer to keep them would take the wrong texts.
    used = document;
    wizard.placeMethod = method.GetCurSel();
    // Relies on a selected item; showDetails selects one each time it runs.
    wizard.usualFit = fits[fit.GetCurSel()].fit;
    wizard.hasHandwork = wizard.areKept = false;
    return true;
}

CPublishComposer::Texts CPublishTemplateSelect::shownTexts() {
    CPublishComposer::Texts texts;
    for (const TextField& field : fields)
        texts.*field.text = GetDlgItemText(*this, int(field.edit));
    return texts;
}

// When placing by hand, this only opens the template and fills in the page texts; the check for
// room and the placing are left out.
bool CPublishTemplateSelect::makePages() {
    wizard.composer.SetTexts(shownTexts());
    if (const auto opened = wizard.composer.OpenTemplate(document); !opened) {
        AppMessageBox(*this, opened.error().text);
        return false;
    }
    if (method.GetCurSel() != CPublishSheet::byHand && !placePictures()) return false;
    wizard.composer.UpdatePageTexts();
    return true;
}

// The drawing keeps a copy of each photograph, on the disk or, when that is full, in memory. Returns false if there
// isn't enough room and the user was told.
bool CPublishTemplateSelect::hasRoomForCopies() {
    constexpr uint64_t keptFree = 1 << 30;
    uint64_t needed = 0;
    // The set counts a photograph that was chosen several times only once.
    for (const std::string& path : std::set<std::string>(wizard.chosen.begin(), wizard.chosen.end()))
        if (KBLGetFormatFileNDA(path.c_str())) needed += FileStamp::of(path).value_or(FileStamp()).size;
    const auto disk = diskSpace(cacheFolder());
    // Compared before subtracting, because the numbers are unsigned and would wrap around. With
    // 1.5 GiB free, 0.5 GiB is usable; with less than 1 GiB free, nothing is.
    const uint64_t usable = disk && disk->free > keptFree ? disk->free - keptFree : 0;
    // If the free space can't be found out, the work goes on. Pictures too big for the disk still
    // pass if they take at most a tenth of the memory: 1 GiB passes on a machine with 16 GiB.
    if (!disk || needed <= usable || needed <= machineMemory() / 10) return true;
    AppMessageBox(*this, formatText(GetAppText(ids::PicturesNeedRoom),
                                    {FormatFileSize(int64_t(needed)), FormatFileSize(int64_t(usable))}));
    return false;
}

// Leaves out files that can't be read and names them in a message. Returns false if no picture was placed or the user
// has cancelled.
bool CPublishTemplateSelect::placePictures() {
    if (!hasRoomForCopies()) return false;
    const int count = int(wizard.chosen.size());
    const PictureFit::Size size = fits[fit.GetCurSel()].fit;
    const bool turns = method.GetCurSel() == CPublishSheet::turnedToFit;
    std::vector<std::string> leftOut;
    int placed = 0;
    {
        // The inner block ends the life of the progress window before the message about left-out
        // files appears.
        CPublishProgressWnd window;
        window.Create(wizard, GetAppText(ids::PlacingTitle), count);
        // Announces the whole batch before the loop waits for the pictures one by one; cancelling
        // replaces it with an empty list.
        wizard.composer.ExpectPictures(wizard.chosen);
        for (int i = 0; i < count; ++i) {
            window.SetStatus(i + 1, count, ids::PlacingPicture);
            // The bar shows finished pictures and the text the current one: at the third of 10,
            // the text gets 3 and the bar 2.
            window.SetPosition(i);
            const std::string& path = wizard.chosen[size_t(i)];
            if (!wizard.composer.IsReady(path)) window.SetStatusText(ReadingText(path));
            // Cancelling must end the wait too, as the picture may not be ready yet; Continue then
            // tells the two cases apart.
            window.WaitFor([&] { return wizard.composer.IsReady(path) || window.IsCancelled(); });
            if (!window.Continue()) {
                wizard.composer.ExpectPictures({});
                return false;
            }
            // Counts placed pictures and not i, so that a file that is left out leaves no gap: if
            // the second of three fails, the others get 0 and 1.
            if (wizard.composer.PlaceAutomatically(placed, path, size, turns))
                ++placed;
            else
                leftOut.push_back(displayText(path::fileName(path)));
        }
    }
    if (!leftOut.empty()) AppMessageBox(*this, FailureList(GetAppText(ids::PicturesLeftOut), leftOut));
    if (placed == 0) return false;
    wizard.composer.HoldPage(1);
    wizard.isFirstPageHeld = true;
    return true;
}
} // namespace

// The class is local to this file, so the step is made here. It works directly on the sheet's
// state, and the sheet must outlive it.
std::unique_ptr<CWizardPage> MakeTemplateStep(CPublishSheet& wizard) {
    return std::make_unique<CPublishTemplateSelect>(wizard);
}
