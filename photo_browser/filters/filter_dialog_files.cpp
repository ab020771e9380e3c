// What the dialog does when its settings are applied.
#include "KPX5Res_filters_ids.h"
#include "imaging/metadata/transforms.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/filters/filtered_pages.h"
#include "platform/classes/wait_cursor.h"

void CFilterDlg::OnApply() {
    if (!page->Validate() || !GetWorkingImage()) return;
    page->SaveSettings();
    if (!forEditor) {
        if (!changeFile(GetWorkingImage(), currentPath)) return;
        if (files) files.strip.RemoveSelected(); // the next one comes into the preview
        if (!files || files.strip.GetItems().empty()) EndDialog(*this, IDOK);
        return;
    }
    const CWaitCursor wait;
    HIMAGE made = 0;
    page->SetFileName(currentPath);
    page->ApplyToImage(GetWorkingImage(), &made, 1);
    result.reset(made);
    if (made) EndDialog(*this, IDOK);
}

// Those that are done leave the strip; where one fails, it and the rest stay.
void CFilterDlg::OnApplyToAll() {
    if (!page->Validate()) return;
    page->SaveSettings();
    CFileStrip& strip = files.strip;
    {
        const int total = int(strip.GetItems().size());
        CPublishProgressWnd progress;
        progress.Create(*this, GetWindowText(*page), total);
        for (int i = 0; i < total && progress.Continue(); ++i) {
            progress.SetStatus(i + 1, total, KPX5Res_ids::ChangingPicture);
            strip.SelectItem(0, CFileStrip::Notify::Nobody);
            const std::string path = strip.GetSelectedItem()->path;
            const OwnedImage image(KblLoadUprightImage(nullptr, path.c_str()));
            if (!changeFile(image.get(), path)) break;
            strip.RemoveSelected(CFileStrip::Notify::Nobody);
            progress.SetPosition(i + 1);
        }
    }
    if (const CThumbItem* next = strip.GetSelectedItem())
        showFile(next->path);
    else
        EndDialog(*this, IDOK);
}

bool CFilterDlg::changeFile(HIMAGE image, std::string path) {
    SaveAnswer answer = SaveAnswer::Failed;
    {
        const CWaitCursor wait;
        page->SetFileName(path);
        const OwnedImage changed = image ? FilteredPages(*page, image) : OwnedImage();
        if (changed) answer = SaveBack(changed.get(), path, *this, &depthPolicy);
    }
    if (answer == SaveAnswer::Failed) AppMessageBoxId(*this, KPX5Res_ids::PictureNotSaved, MB_ICONERROR);
    return answer == SaveAnswer::Saved;
}
