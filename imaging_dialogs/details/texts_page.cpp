#include "imaging_dialogs/details/texts_page.h"

#include "KXL5Res_properties_ids.h"
#include "imaging_dialogs/base/text_report.h"
#include "imaging_dialogs/details/keyword_pick_dialog.h"
#include "interface/modal_state.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/choice_controls.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr struct {
    int field, limit; // `limit` is in characters
} limits[] = {{ids::Title, 4096}, {ids::Author, 4096}, {ids::Copyright, 8192}, {ids::Description, 16384}};

const PicturePageEntry entry{PicturePages::Texts, [] { return std::make_unique<CTextsPage>(); }};
} // namespace

CTextsPage::CTextsPage()
    : CPicturePage(ids::TextsPage) {}

const MessageMap& CTextsPage::GetMessageMap() const {
    static const MessageMap map{
        CPicturePage::GetMessageMap(),
        notice(CBN_SELCHANGE, ids::CopyrightPart, &CTextsPage::OnCopyrightPart),
        command(ids::ChooseKeywords, &CTextsPage::OnChooseKeywords),
        command(ids::RemoveKeywords, &CTextsPage::OnRemoveKeywords),
        notice(LBN_SELCHANGE, ids::Keywords, &CTextsPage::OnKeywordSelected),
    };
    return map;
}

bool CTextsPage::OnInitDialog() {
    for (const auto& [field, limit] : limits)
        SendDlgItemMessage(*this, field, EM_LIMITTEXT, WPARAM(limit));
    for (const UINT text : {ids::CopyrightPhotographer, ids::CopyrightEditor})
        SendDlgItemMessage(*this, ids::CopyrightPart, CB_ADDSTRING, 0, LPARAM(ownText(text).c_str()));
    SendDlgItemMessage(*this, ids::CopyrightPart, CB_SETCURSEL, 0);
    return true;
}

void CTextsPage::Show(EditedPicture& newPicture) {
    picture = &newPicture;
    const CImageExifData* exif = picture->exif.Get();
    fill(TextsOf(exif));
    // A description that can't be read is replaced by a notice, and the controls that could change
    // its entry are disabled. The notice is set before typed() runs, so it counts as unchanged and
    // isn't saved as a description.
    const bool isForeign = HasForeignDescription(exif);
    for (const int id : {ids::Description, ids::Keywords, ids::ChooseKeywords})
        EnableWindow(GetDlgItem(*this, id), !isForeign);
    if (isForeign) SetDlgItemText(*this, ids::Description, ownText(ids::CommentUnreadable));
    shown = typed(); // read back, since the fields may change the texts
}

void CTextsPage::Clear() {
    picture = nullptr;
    fill({});
}

void CTextsPage::fill(const PictureTexts& texts) {
    SetDlgItemText(*this, ids::Title, texts.title);
    SetDlgItemText(*this, ids::Author, texts.author);
    SetDlgItemText(*this, ids::Description, texts.description);
    copyrights[0] = texts.photographer;
    copyrights[1] = texts.editor;
    SetDlgItemText(*this, ids::Copyright, copyrights[part]);
    FillKeywordList(GetDlgItem(*this, ids::Keywords), texts.keywords);
    // Refilling the list changes the selection, and the Remove button depends on it.
    OnKeywordSelected();
}

PictureTexts CTextsPage::typed() {
    // The field may be newer than the stored part, so it is fetched first. That is why this method
    // can't be const.
    copyrights[part] = GetDlgItemText(*this, ids::Copyright);
    return {.title = GetDlgItemText(*this, ids::Title),
            .author = GetDlgItemText(*this, ids::Author),
            .photographer = copyrights[0],
            .editor = copyrights[1],
            .description = GetDlgItemText(*this, ids::Description),
            .keywords = KeywordsInList(GetDlgItem(*this, ids::Keywords))};
}

bool CTextsPage::Save() {
    if (!HasChanges()) return true;
    // `shown` is what the user started from, `now` what the fields contain, and `wanted` what is
    // to be stored.
    PictureTexts now = typed(), before = shown, wanted = now;
    // Another user may have written keywords meanwhile, which share a tag with the description. So what wasn't changed
    // here is taken from the file.
    if (const auto file = KblPictureExif::Open(picture->path); file && !picture->exif.HasChanges()) {
        // If the list shows "sea", the file meanwhile has "sea;beach" and only the description was
        // edited, the new description is stored with both keywords. This is skipped if the
        // picture's Exif data already have unsaved changes; the comparison is then with `shown`.
        before = TextsOf(file->Get());
        for (const auto text : {&PictureTexts::title, &PictureTexts::author, &PictureTexts::photographer,
                                &PictureTexts::editor, &PictureTexts::description})
            if (now.*text == shown.*text) wanted.*text = before.*text;
        if (now.keywords == shown.keywords) wanted.keywords = before.keywords;
    }
    ChangeTexts(picture->exif, before, wanted);
    // Takes the content of the fields and not `wanted`, since later changes are measured against
    // what the user sees.
    shown = std::move(now);
    return true;
}

void CTextsPage::OnCopyrightPart() {
    // The field still belongs to the old part here, so it must be stored before `part` changes.
    copyrights[part] = GetDlgItemText(*this, ids::Copyright);
    // Anything but the second entry, even no selection, means the photographer, which keeps the
    // index valid.
    part = SendDlgItemMessage(*this, ids::CopyrightPart, CB_GETCURSEL) == 1 ? 1 : 0;
    SetDlgItemText(*this, ids::Copyright, copyrights[part]);
}

void CTextsPage::OnChooseKeywords() {
    if (!picture) return;
    const HWND list = GetDlgItem(*this, ids::Keywords);
    // The dialog starts with the keywords in the list, including changes that aren't saved yet.
    // The list is refilled only after OK.
    CKeywordPickDlg dialog(*this, picture->keywords, KeywordsInList(list));
    SetFocus(list); // `modal` returns there, so that the next Enter saves instead of pressing this button again
    const ModalScope modal(*this);
    if (dialog.DoModal() == IDOK) FillKeywordList(list, dialog.GetChosen());
    OnKeywordSelected();
}

void CTextsPage::OnRemoveKeywords() {
    TakeSelectedKeywords(GetDlgItem(*this, ids::Keywords));
    OnKeywordSelected();
}

void CTextsPage::OnKeywordSelected() {
    const HWND button = GetDlgItem(*this, ids::RemoveKeywords);
    const bool on = SendDlgItemMessage(*this, ids::Keywords, LB_GETSELCOUNT) > 0;
    // The focus must move before the button is disabled, or keys would go to a control that can't
    // react.
    if (!on && GetFocus() == button) SetFocus(GetDlgItem(*this, ids::Keywords));
    EnableWindow(button, on);
}

void CTextsPage::AddToReport(TextReport& report) const {
    std::string parts[] = {copyrights[0], copyrights[1]};
    parts[part] = GetDlgItemText(*this, ids::Copyright);
    report.AddTitle(ownText(ids::ReportTexts));
    report.AddControls(*this, ids::TitleLabel, ids::Title);
    report.AddControls(*this, ids::AuthorLabel, ids::Author);
    report.AddLine(ownText(ids::CopyrightEditor), parts[1]);
    report.AddLine(ownText(ids::CopyrightPhotographer), parts[0]);
    report.AddControls(*this, ids::DescriptionLabel, ids::Description);
    report.AddLine(ownText(ids::ReportKeywords), JoinKeywords(KeywordsInList(GetDlgItem(*this, ids::Keywords))));
    report.AddFreeLine();
}
