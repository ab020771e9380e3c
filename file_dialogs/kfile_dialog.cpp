#include "file_dialogs/kfile_dialog.h"

#include "FileDlg5Res_file_dialog_ids.h"
#include "Platform_common_dialogs_ids.h"
#include "common/file_dialogs.h"
#include "file_dialogs/file_types.h"
#include "file_dialogs/state.h"
#include "imaging/core/formats.h"
#include "imaging/drawings/drawings.h"
#include "interface/dialog_elements.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/resources.h"
#include "platform/windows/theme.h"

namespace ids = FileDlg5Res_ids;

namespace {
constexpr int picturePlace = 3087;
constexpr uintptr_t lookTimer = 100;
constexpr UINT lookInterval = 1000;

// Codes of WM_COMMAND messages to the dialog, with a parameter in lParam.
enum DialogOrder : UINT {
    ShowPicture = 1000,     // an image, of which the dialog takes the ownership
    IsSelected = 1001,      // a path; returns 1 if it is the selected one
    ShowInformation = 1005, // a text; null = none
};

// Returns the default extension if the name has another one of the same format; otherwise null.
const char* usualExtension(const std::string& name) {
    constexpr std::pair<const char*, const char*> others[] = {{".tiff", ".tif"}, {".jpe", ".jpg"}, {".jfif", ".jpg"}};
    for (const auto& [other, usual] : others)
        if (path::hasExtension(name, other)) return usual;
    return nullptr;
}

// The hidden element keeps its place, so that the others don't move.
void hide(DialogTemplate& description, int id) {
    if (DialogElement* element = FindElement(description.children, id)) element->style &= ~WS_VISIBLE;
}
} // namespace

CKFileDialog::CKFileDialog(Purpose purpose, HWND owner, const CFormatListSet& lists)
    : CFileDialog(purpose, owner)
    , lists(lists)
    , request([this](HIMAGE image) { SendMessage(*this, WM_COMMAND, ShowPicture, LPARAM(image)); }) {}

const MessageMap& CKFileDialog::GetMessageMap() const {
    static const MessageMap map{
        CFileDialog::GetMessageMap(),
        on<WM_DESTROY>(&CKFileDialog::OnDestroy),
        on<WM_TIMER>(&CKFileDialog::OnTimer),
        on<WM_CTLCOLORSTATIC>(&CKFileDialog::OnColorStatic),
        on<WM_SIZE>(&CKFileDialog::OnSize),
        command(ids::ShowPreview, &CKFileDialog::OnPreview),
        command(ids::SavePassword, &CKFileDialog::OnOptions),
        command(ids::SaveSelected, &CKFileDialog::OnOptions),
        command(ids::SaveCompressed, &CKFileDialog::OnOptions),
    };
    return map;
}

// ---- opening --------------------------------------------------------------------------------------------------------

void CKFileDialog::PrepareTemplate(DialogTemplate& description) {
    CFileDialog::PrepareTemplate(description);
    std::optional<DialogTemplate> parts = LoadDialogTemplate(ownTexts(), ids::FileDialogParts);
    if (!parts) return;
    // The rows for the information and for "compressed".
    std::vector<DialogElement>& left = parts->children[0].children[0].children;
    left.erase(left.begin() + (compressed ? 0 : 1));
    if (DialogElement* line = FindElement(left, ids::Information)) line->style &= ~WS_BORDER;
    std::vector<DialogElement>& rows = description.children;
    left.insert(left.begin(), std::move_iterator(rows.begin()), std::move_iterator(rows.end() - 1));
    rows = {std::move(parts->children[0]), std::move(rows.back())};
    description.width = parts->width;
    description.height = parts->height;
    if (!selected) hide(description, ids::SaveSelected);
    if (!password) hide(description, ids::SavePassword);
}

bool CKFileDialog::OnInitDialog() {
    const bool focus = CFileDialog::OnInitDialog();
    picture.Create(*this, picturePlace, {}, preview ? WS_CHILD | WS_VISIBLE : DWORD(WS_CHILD));
    CheckDlgButton(*this, ids::ShowPreview, preview);
    CheckDlgButton(*this, ids::SavePassword, password == SaveOptionOn);
    CheckDlgButton(*this, ids::SaveSelected, selected == SaveOptionOn);
    CheckDlgButton(*this, ids::SaveCompressed, compressed == SaveOptionOn);
    SetDlgItemText(*this, ids::Information, information);
    SetTimer(*this, lookTimer, lookInterval);
    placePreview();
    look();
    return focus;
}

void CKFileDialog::OnDestroy() {
    KillTimer(*this, lookTimer);
    request.cancel();
    Default();
}

// The information is a read-only field, so that it can be selected and copied, but is painted like a text.
Answer CKFileDialog::OnColorStatic(HDC dc, HWND control) {
    if (GetDlgCtrlID(control) != ids::Information) return {};
    SetTextColor(dc, themeColor(Color::TextQuiet));
    return LRESULT(themeBrush(Color::Face));
}

void CKFileDialog::OnSize() {
    Default(); // lets the layout move the controls
    if (picture) placePreview();
}

void CKFileDialog::placePreview() {
    RECT area;
    GetWindowRect(GetDlgItem(*this, ids::PreviewArea), &area);
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&area), 2);
    picture.SetArea(area);
}

// ---- what is chosen -------------------------------------------------------------------------------------------------

// Updates the information and the preview if another file is selected. Also called by the timer, because typing a name
// sends no notification.
void CKFileDialog::look() {
    const std::string chosen = selectedPath();
    if (information.empty() && std::exchange(informed, chosen) != chosen)
        SetDlgItemText(*this, ids::Information, lists.information(chosen));
    if (!preview || std::exchange(previewed, chosen) == chosen) return;
    request.cancel();
    picture.SetImage(0);
    if (lists.hasPreview(chosen)) request.ask(chosen);
}

void CKFileDialog::OnTimer() {
    look();
    request.poll();
}

LRESULT CKFileDialog::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND) {
        const auto* text = reinterpret_cast<const char*>(lParam);
        switch (wParam) {
        case ShowPicture: picture.SetImage(HIMAGE(lParam)); return 0;
        case IsSelected: return text && selectedPath() == text;
        case ShowInformation: SetDlgItemText(*this, ids::Information, text ? text : ""); return 0;
        }
    }
    return CFileDialog::WindowProc(message, wParam, lParam);
}

void CKFileDialog::OnPreview() {
    preview = IsDlgButtonChecked(*this, ids::ShowPreview);
    ShowWindow(picture, preview ? SW_SHOWNA : SW_HIDE);
    look();
}

void CKFileDialog::OnOptions() {
    const std::pair<int&, int> options[] = {
        {password, ids::SavePassword}, {selected, ids::SaveSelected}, {compressed, ids::SaveCompressed}};
    for (const auto& [state, box] : options)
        if (state) state = IsDlgButtonChecked(*this, box) ? SaveOptionOn : SaveOptionOff;
}

// ---- names ----------------------------------------------------------------------------------------------------------

// Returns false for "Summer 2.5", whose ending isn't that of a format.
bool CKFileDialog::HasKnownExtension(const std::string& name) const {
    return typeOfExtension(filter, name) || KBLGetFormatFileNDA(name.c_str()) || KVLGetFormatFileNDA(name.c_str()) ||
           usualExtension(name);
}

// Other extensions of the same format count as well: "lake.jpeg" isn't changed to "lake.jpeg.jpg".
bool CKFileDialog::HasExtension(const std::string& name) const {
    if (purpose != Purpose::Save) return HasKnownExtension(name);
    return typeOfExtension(filter, name) || CFileDialog::HasExtension(WithUsualExtension(name));
}

std::string CKFileDialog::WithUsualExtension(const std::string& name) const {
    const char* const usual = usualExtension(name);
    return usual ? path::withExtension(name, usual) : name;
}

// Removes the old extension, so that the new type's one is added.
void CKFileDialog::OnTypeChange() {
    const std::string name = GetDlgItemText(*this, Platform_ids::FileName);
    if (purpose == Purpose::Save && HasKnownExtension(name))
        SetDlgItemText(*this, Platform_ids::FileName, path::withExtension(name, ""));
    look();
}

bool CKFileDialog::OnFileNameOK() {
    shownInformation = compressed ? information : GetDlgItemText(*this, ids::Information);
    if (path::isTooLong(path)) return refuse(ids::PathTooLong);
    if (purpose != Purpose::Save) return true;
    const Result<FileInfo> there = fileInfo(path);
    if (there && there->attributes & FILE_ATTRIBUTE_READONLY) return refuse(ids::FileIsReadOnly);
    return true;
}

bool CKFileDialog::refuse(UINT text) {
    const std::string name = displayText(path::fileName(path));
    MessageBox(*this, FormatString(ownTexts(), text, name), GetWindowText(*this), MB_ICONWARNING);
    return false;
}
