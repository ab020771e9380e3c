/*
 * Fills the list with the candidates, all of them marked, and hands those still marked to
 * Choice::take() when the user goes on. Files and items are matched by index, so the items must
 * stay in the order of the candidates. Changes of the marks end in showCount(), which brings the
 * number and the buttons up to date together.
 */
#include "photo_browser/publishing/picture_choice_page.h"

#include "KPX5Res_gallery_wizard_ids.h"
#include "photo_browser/base/application.h"
#include "platform/base/path.h"
#include "platform/windows/format_text.h"

bool CPictureChoicePage::OnInitDialog() {
    dialog.SetUpPictures(images, GetDlgItem(*this, controls.pictures), choice.previews, true);
    for (const std::string& file : choice.candidates)
        images.AddFile(path::fileName(file), file, 1);
    images.FitNames(140);
    images.StartLoading();
    showCount();
    return CWizardPage::OnInitDialog();
}

void CPictureChoicePage::markAll(int mark) {
    for (int i = 0; i < images.GetItemCount(); ++i)
        images.SetItemMark(i, mark);
    showCount();
}

void CPictureChoicePage::showCount() {
    SetDlgItemText(*this, controls.count,
                   formatText(GetAppText(KPX5Res_ids::ImagesMarked), {images.CountMarked(), images.GetItemCount()}));
    // The marks decide what CanGoOn() answers, so the buttons have to follow them.
    dialog.ShowButtons();
}

bool CPictureChoicePage::OnWizardNext() {
    std::vector<std::string> chosen;
    for (size_t i = 0; i < choice.candidates.size(); ++i)
        if (images.GetItemMark(int(i))) chosen.push_back(choice.candidates[i]);
    // Stores the checkbox in skipsNextTime first, so that take() already finds the new value
    // there.
    UpdateData(Exchange::Save);
    choice.take(std::move(chosen));
    return true;
}
