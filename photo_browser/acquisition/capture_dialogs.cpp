/*
 * Lets the user choose how captured pictures are opened or stored, type a name for a picture, and
 * decide what happens to a capture that is already running. The options dialog loads its settings
 * in the constructor, moves most of them to and from the controls through DoDataExchange(), and
 * stores them in OnOK() once the input is accepted. Each dialog leaves its result in a public
 * member, which the caller reads after DoModal() has returned IDOK.
 */
#include "photo_browser/acquisition/capture_dialogs.h"

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_preferences_ids.h"
#include "KPX5Res_screen_capture_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/filters/format_dialogs.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/places.h"
#include "platform/base/text.h"

namespace ids = KPX5Res_ids;

namespace {
// Shows a message if the name contains a slash, which would turn it into a path. An empty name
// passes, so a caller that needs one must check for that itself.
bool isName(HWND owner, const std::string& name) {
    if (name.find('/') == name.npos) return true;
    AppMessageBoxId(owner, ids::NameHasSlash);
    return false;
}
} // namespace

// ---- options --------------------------------------------------------------------------------------------------------

CScreenCaptureDlg::CScreenCaptureDlg(HWND owner, const std::string& folder)
    : CDialog(ids::ScreenCaptureDialog, owner) {
    settings.Load();
    settings.folder = folder;
    // Turns the flag into the index of a radio button: true gives 0, the first button of the pair.
    // OnOK() converts it back.
    destination = !settings.opensEditor;
    naming = !settings.asksName;
}

const MessageMap& CScreenCaptureDlg::GetMessageMap() const {
    // Built once and shared by all instances. The base class's map comes first, and the four radio
    // buttons share one handler because each of them can change which controls are enabled.
    static const MessageMap map{
        CDialog::GetMessageMap(),
        command(ids::OpenCaptures, &CScreenCaptureDlg::OnChoice),
        command(ids::SaveCaptures, &CScreenCaptureDlg::OnChoice),
        command(ids::AskCaptureName, &CScreenCaptureDlg::OnChoice),
        command(ids::NumberCaptures, &CScreenCaptureDlg::OnChoice),
        command(ids::BrowseCaptureFolder, &CScreenCaptureDlg::OnBrowse),
        command(ids::CaptureFormatOptions, &CScreenCaptureDlg::OnFormat),
    };
    return map;
}

// The folder and the prefix aren't exchanged here. OnInitDialog() puts them into their combo
// boxes, and OnOK() reads them from there.
void CScreenCaptureDlg::DoDataExchange(CDataExchange& data) {
    DDX_Control(data, ids::CaptureStart, start);
    DDX_Control(data, ids::CaptureStep, step);
    DDX_Control(data, ids::CaptureDigits, digits);
    DDX_Radio(data, ids::OpenCaptures, destination);
    DDX_Radio(data, ids::AskCaptureName, naming);
    DDX_Check(data, ids::CapturePointer, settings.hasPointer);
    DDX_NumberEdit(data, start, settings.start);
    DDX_NumberEdit(data, step, settings.step);
    DDX_NumberEdit(data, digits, settings.digits);
}

bool CScreenCaptureDlg::OnInitDialog() {
    SetWindowText(GetDlgItem(*this, ids::BrowseCaptureFolder), GetAppText(ids::BrowseTip));
    browse.SetImages(BrowsePicture, toolPictureMask);
    browse.Attach(GetDlgItem(*this, ids::BrowseCaptureFolder));
    start.Attach(GetDlgItem(*this, ids::CaptureStart));
    start.SetRange(0, 999999, 1);
    start.SetFormat("%6.0f");
    step.Attach(GetDlgItem(*this, ids::CaptureStep));
    step.SetRange(1, 999999, 1);
    step.SetFormat("%6.0f");
    digits.Attach(GetDlgItem(*this, ids::CaptureDigits));
    // Six digits are enough for 999999, the largest start number.
    digits.SetRange(1, 6, 1);
    digits.SetFormat("%1.0f");
    folders.Attach(GetDlgItem(*this, ids::CaptureFolder));
    folders.LoadHistory("ScreenCaptureFolder");
    if (!settings.folder.empty()) folders.AddEntry(settings.folder, true);
    prefixes.Attach(GetDlgItem(*this, ids::CapturePrefix));
    prefixes.LoadHistory("ScreenCapturePrefix", ids::CaptureName);
    // Comes after LoadHistory(), so that a stored prefix replaces whatever text the history has
    // put into the field.
    if (!settings.prefix.empty()) SetWindowText(prefixes, settings.prefix);
    showFormat();
    const bool answer = CDialog::OnInitDialog();
    // Must follow the base class's OnInitDialog(), which fills the controls. OnChoice() reads them
    // back into the members, so an earlier call would replace the loaded choices with those of
    // unfilled buttons.
    OnChoice();
    return answer;
}

void CScreenCaptureDlg::showFormat() {
    std::string name;
    GetExportFormatDescription(name, settings.format.format);
    SetDlgItemText(*this, ids::CaptureFormat, name);
}

void CScreenCaptureDlg::OnChoice() {
    UpdateData(Exchange::Save);
    // Numbering matters only for pictures that are saved. With destination 0, both groups below
    // are disabled; with destination 1 and naming 0, only the first is enabled; with 1 and 1, both
    // are.
    const bool saves = destination == 1, numbers = saves && naming == 1;
    for (const int id : {ids::CaptureFolderLabel, ids::CaptureFolder, ids::BrowseCaptureFolder, ids::CaptureFormatLabel,
                         ids::CaptureFormat, ids::CaptureFormatOptions, ids::AskCaptureName, ids::NumberCaptures})
        EnableWindow(GetDlgItem(*this, id), saves);
    for (const int id : {ids::CapturePrefixLabel, ids::CapturePrefix, ids::CaptureStartLabel, ids::CaptureStart,
                         ids::CaptureStepLabel, ids::CaptureStep, ids::CaptureDigitsLabel, ids::CaptureDigits})
        EnableWindow(GetDlgItem(*this, id), numbers);
}

void CScreenCaptureDlg::OnBrowse() {
    // Passes the current text as the starting value and receives the chosen folder in the same
    // variable. If the user cancels, the field keeps its text.
    std::string folder = GetWindowText(folders);
    if (BrowseForFolder(*this, ids::ChooseCaptureFolder, folder)) folders.AddEntry(folder, true);
}

void CScreenCaptureDlg::OnFormat() {
    const ModalScope modal(*this);
    CFormatSettingsDialog dialog(*this, settings.format);
    // The dialog works on its own copies of these values, so cancelling it leaves the settings as
    // they were.
    dialog.depth = settings.depth;
    dialog.palette = settings.palette;
    dialog.dithering = settings.dithering;
    if (dialog.DoModal() != IDOK) return;
    settings.format = dialog.record;
    settings.depth = dialog.depth;
    settings.palette = dialog.palette;
    settings.dithering = dialog.dithering;
    showFormat();
}

void CScreenCaptureDlg::OnOK() {
    if (!UpdateData(Exchange::Save)) return;
    settings.opensEditor = destination == 0;
    settings.asksName = naming == 0;
    // Must run before settings.folder is overwritten below, since typedPath() gets the previous
    // folder to interpret the text. The result goes back into the field, where the next statement
    // reads it.
    if (const std::string typed = GetWindowText(folders); !typed.empty())
        SetWindowText(folders, typedPath(typed, settings.folder));
    settings.folder = GetWindowText(folders);
    settings.prefix = GetWindowText(prefixes);
    // If a check fails, the dialog stays open and nothing has been stored yet. A bad prefix ends
    // the test at once, so the folder is checked only with a valid one. Pictures for the editor
    // need neither.
    if (!settings.opensEditor && (!isName(*this, settings.prefix) || !CheckFolderWritable(settings.folder, *this)))
        return;
    settings.Save();
    folders.SaveHistory();
    prefixes.SaveHistory();
    EndDialog(*this, IDOK);
}

// ---- file name ------------------------------------------------------------------------------------------------------

CCaptureNameDlg::CCaptureNameDlg(HWND owner, std::string folder)
    : CDialog(ids::CaptureNameDialog, owner)
    , folder(std::move(folder)) {}

bool CCaptureNameDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    SetForegroundWindow(*this);
    SetDlgItemText(*this, ids::CaptureNameFolder, displayText(folder));
    names.Attach(GetDlgItem(*this, ids::CaptureNameField));
    names.LoadHistory("ScreenCaptureName", ids::CaptureName);
    SetFocus(names);
    // False tells the dialog manager to leave the focus where SetFocus() has put it.
    return false;
}

void CCaptureNameDlg::OnOK() {
    // Assigned before the checks, so the member is meaningful only after DoModal() has returned
    // IDOK.
    name = GetWindowText(names);
    // An empty name is refused without a message.
    if (name.empty() || !isName(*this, name)) return;
    SettingsWriteString("Dialogs\\ScreenCapture", "LastSavedName", name);
    names.SaveHistory();
    EndDialog(*this, IDOK);
}

// ---- already active -------------------------------------------------------------------------------------------------

CCaptureRunningDlg::CCaptureRunningDlg(HWND owner)
    : CDialog(ids::CaptureRunningDialog, owner) {}

const MessageMap& CCaptureRunningDlg::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        command(ids::EndCapturing, &CCaptureRunningDlg::OnOK),
        command(ids::ChangeCapturing, &CCaptureRunningDlg::OnSettings),
    };
    return map;
}

// Both buttons close the dialog with IDOK, and only this flag tells them apart. The caller ends
// the running capture in either case, but shows the options only if the flag is set.
void CCaptureRunningDlg::OnSettings() {
    wantsSettings = true;
    EndDialog(*this, IDOK);
}
