// Lets the user choose which parts of a photograph's backup are restored to the file.
#pragma once

#include <span>

#include "imaging/metadata/dialogs_interface.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "platform/classes/list_ctrl.h"

#pragma GCC visibility push(default)
extern "C" {
// Returns 1 for OK, 3 for Cancel, and 0 if the dialog couldn't be shown. Only OK changes the segments and
// *newThumbnail, which may be null.
int KxlDlgsJpegMarkerRestoreDialog(const char* path, JpegSegmentDescriptor* segments, int count, int* newThumbnail);
}
#pragma GCC visibility pop

class CJpegMarkerListDlg : public CImagingDialog {
public:
    CJpegMarkerListDlg(HWND owner, std::span<JpegSegmentDescriptor> segments, std::string path);
    int newThumbnail = 0;

protected:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;

private:
    void OnPreset();

    const std::span<JpegSegmentDescriptor> segments;
    const std::string path;
    CListCtrl list;
};
