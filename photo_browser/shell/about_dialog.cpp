/*
 * Fills the about dialog when it opens: the picture is centred at the height of a hidden
 * placeholder, and the version text is completed. A command opens the licences as a further modal
 * dialog.
 */
#include "photo_browser/shell/about_dialog.h"

#include "KPX5Res_about_ids.h"
#include "imaging/core/images.h"
#include "platform/graphics/scale.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
// Control id of the picture, which is created at run time. kpx_app_tests.cpp finds it by this
// number.
constexpr int aboutPicture = 1064;
}

CAboutDialog::CAboutDialog(HWND parent)
    : CDialog(ids::AboutDialog, parent) {}

const MessageMap& CAboutDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(), command(ids::AboutLicences, &CAboutDialog::OnLicences)};
    return map;
}

bool CAboutDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    const HIMAGE image = LoadDataFilePicture(0);
    // The picture is stored in double size for high resolutions.
    const int width = image ? px(KBLWidth(image)) / 2 : 0, height = image ? px(KBLHeight(image)) / 2 : 0;
    const HWND place = GetDlgItem(*this, ids::AboutPlace);
    POINT top{0, GetWindowRect(place).top};
    ScreenToClient(*this, &top);
    // In a client area 300 wide, a picture of 64 starts at (300 - 64) / 2 = 118.
    const int left = (GetClientRect(*this).width() - width) / 2;
    ShowWindow(place, SW_HIDE);
    picture.Create(*this, aboutPicture, {left, top.y, left + width, top.y + height}, WS_CHILD | WS_VISIBLE);
    picture.SetImage(image);
    // The control's own text serves as the pattern for the three numbers.
    SetDlgItemText(*this, ids::AboutVersion, formatText(GetDlgItemText(*this, ids::AboutVersion), {5, 0, 4}));
    return true;
}

void CAboutDialog::OnLicences() { CDialog(ids::LicencesDialog, *this).DoModal(); }
