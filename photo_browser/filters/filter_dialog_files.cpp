// What the dialog does when its settings are applied.
#include "KPX5Res_filters_ids.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/filters/filtered_pages.h"
#include "platform/classes/wait_cursor.h"

void CFilterDlg::OnApply() {
    if (!page->Validate() || !GetWorkingImage()) return;
    page->SetFileName(currentPath);
    page->SaveSettings();
    if (!forEditor) {
        applyToFile(currentPath);
        return;
    }
    const CWaitCursor wait;
    HIMAGE made = 0;
    page->ApplyToImage(GetWorkingImage(), &made, 1);
    result.reset(made);
    if (made) EndDialog(*this, IDOK);
}

// With several files the next one comes into the preview.
void CFilterDlg::applyToFile(std::string path) {
    SaveAnswer answer = SaveAnswer::Failed;
    {
        const CWaitCursor wait;
        if (const OwnedImage changed = FilteredPages(*page, GetWorkingImage()))
            answer = SaveBack(changed.get(), path, *this, &depthPolicy);
    }
    if (answer == SaveAnswer::Failed) AppMessageBoxId(*this, KPX5Res_ids::PictureNotSaved, MB_ICONERROR);
    if (answer != SaveAnswer::Saved) return;
    if (files) files.strip.RemoveSelected();
    if (!files || files.strip.GetItems().empty()) EndDialog(*this, IDOK);
}
