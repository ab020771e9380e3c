/*
 * Takes pictures of the screen whenever a hot key is pressed, using a hidden window owned by the
 * main window. Start creates that window, takes the key and ties the object's life to the window.
 * Each key press then arrives in WindowProc, and takePicture sends the image from the clipboard to
 * the editor or to a file. However the window is destroyed, OnDestroy gives the key back and
 * stores the next number.
 */
#include "photo_browser/acquisition/screen_capture.h"

#include <cerrno>

#include "KPX5Res_screen_capture_ids.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/refusals.h"
#include "imaging/core/saving.h"
#include "interface/own_messages.h"
#include "photo_browser/acquisition/capture_dialogs.h"
#include "photo_browser/acquisition/new_pictures.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/image_depth.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/companions.h"
#include "platform/shell/screen_grab.h"
#include "platform/shell/trash.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"
#include "platform/windows/icon.h"
#include "platform/windows/resources.h"

namespace ids = KPX5Res_ids;

namespace {
// Set only once the key has been taken, and reset in OnDestroy, so there is at most one working
// capture.
CScreenCapture* active = nullptr;
}

CScreenCapture* CScreenCapture::GetActive() { return active; }

bool CScreenCapture::Start(HWND mainWindow, const CaptureSettings& settings) {
    auto made = std::make_unique<CScreenCapture>(settings);
    CScreenCapture& capture = *made;
    // The test of active comes first, so that a second start creates no window. This failure is
    // silent, while a key that can't be taken is reported.
    if (active || !capture.Create({.hwndParent = mainWindow, .style = WS_POPUP})) return false;
    const auto pointer = settings.hasPointer ? GrabbedPointer::Drawn : GrabbedPointer::Hidden;
    capture.hasKey = InstallKBHook(capture, pointer);
    if (!capture.hasKey) {
        AppMessageBoxId(mainWindow, ids::KeyNotTaken);
        return false;
    }
    active = &capture;
    // Only the pointer moves; the object stays where it is, so the reference capture remains valid
    // below.
    LiveWithWindow(std::move(made));
    const HICON icon = LoadIcon(GetResourceModule(), ids::CaptureIcon);
    capture.tray.Create(nullptr, MSG_TRAY_ICON, GetAppText(ids::CaptureTip), icon, ids::CaptureMenu);
    DestroyIcon(icon);
    ShowWindow(mainWindow, SW_MINIMIZE);
    return true;
}

void CScreenCapture::StopHotKey() {
    // The owner must be fetched first, since a destroyed window can't be asked for it.
    const HWND mainWindow = GetWindow(*this, GW_OWNER);
    DestroyWindow(*this);
    if (IsIconic(mainWindow)) ShowWindow(mainWindow, SW_RESTORE);
    SetForegroundWindow(mainWindow);
}

const MessageMap& CScreenCapture::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_ENABLE>(&CScreenCapture::OnEnable),
                                on<WM_DESTROY>(&CScreenCapture::OnDestroy)};
    return map;
}

// A dialog of this hidden window only disables this one. A click in the main window or in a dialog that was open before
// would hide it.
void CScreenCapture::OnEnable(bool isEnabled) {
    if (isEnabled) {
        // The exchange empties the list, so a second call, such as the one from OnDestroy, does
        // nothing.
        for (const HWND each : std::exchange(disabled, {}))
            EnableWindow(each, true);
        return;
    }
    // Only windows that are enabled now are recorded. One that was disabled for another reason is
    // therefore not enabled by mistake later, and a missing modal dialog is passed over, as
    // IsWindowEnabled is false for null.
    for (const HWND each : {GetWindow(*this, GW_OWNER), GetModalDialog()})
        if (IsWindowEnabled(each)) {
            EnableWindow(each, false);
            disabled.push_back(each);
        }
}

// Also called when the program quits.
void CScreenCapture::OnDestroy() {
    OnEnable(true); // its dialog may still be open
    // If the key was never taken, active may belong to another capture and must not be reset.
    if (!std::exchange(hasKey, false)) return;
    active = nullptr;
    tray.RemoveIcon();
    // The number is already one step past the last one used, so the next session goes on from
    // there.
    KeepCaptureStart(number);
    if (!UnInstallKBHook(*this)) AppMessageBoxId(nullptr, ids::KeyNotGivenBack);
}

LRESULT CScreenCapture::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != GetPrintScreenMessage()) return CWnd::WindowProc(message, wParam, lParam);
    takePicture();
    return 0;
}

// ---- pictures -------------------------------------------------------------------------------------------------------

void CScreenCapture::takePicture() {
    if (isAsking) { // a question about the previous picture is still open, but may be covered or minimised
        const HWND question = GetModalDialog();
        if (IsIconic(question)) ShowWindow(question, SW_RESTORE);
        SetForegroundWindow(question);
        return;
    }
    OwnedImage picture(KBLCreateImageFromClipboard(*this));
    if (!picture) return;
    // The editor path gives the picture away, whereas savePicture only borrows it and leaves the
    // deletion to this function.
    if (settings.opensEditor)
        openPicture(picture.release());
    else
        savePicture(picture.get());
}

void CScreenCapture::openPicture(HIMAGE picture) {
    const HWND mainWindow = GetWindow(*this, GW_OWNER);
    // A slow window manager would activate the restored window only after the editor has opened, and cover the picture.
    if (IsIconic(mainWindow))
        ShowWindow(mainWindow, SW_SHOWNOACTIVATE);
    else
        SetForegroundWindow(mainWindow);
    MainFrameServices* const frame = GetMainFrame();
    // The picture still belongs to this function if there is no main frame or the editor refuses
    // it, so it is deleted here.
    if (!frame || !frame->GetContext().OpenImageInEditor(picture, false, 0)) KBLDeleteImage(picture);
}

bool CScreenCapture::chooseName(std::string& name) {
    if (!settings.asksName) {
        name = NumberedName(settings.prefix, number, settings.digits);
        // Advances even if the name turns out to be taken, so the next attempt gets a new one:
        // from 7 with a step of 5 the numbers are 7, 12, 17.
        number += settings.step;
        return true;
    }
    CCaptureNameDlg dialog(*this, settings.folder);
    const bool isNamed = dialog.DoModal() == IDOK;
    name = dialog.name;
    return isNamed;
}

void CScreenCapture::savePicture(HIMAGE picture) {
    // The dialogs below run message loops, in which another key press can reach takePicture. The
    // flag covers the whole loop, so that such a press brings up the open question instead of
    // starting a second picture.
    const struct Asking {
        explicit Asking(bool& flag)
            : flag(flag) {
            flag = true;
        }
        ~Asking() { flag = false; }
        bool& flag;
    } asking(isAsking);
    std::string extension, name;
    GetExportFormatExtension(extension, settings.format.format);
    while (chooseName(name)) {
        // A typed "door.jpg" stays as it is, while "door" gets the extension.
        const std::string path =
            path::join(settings.folder, path::hasExtension(name, extension) ? name : name + extension);
        bool replaces = fileExists(path);
        if (replaces) {
            const std::string question = formatText(GetAppText(ids::ReplaceCapture), {displayText(path)});
            // No asks for another name or takes the next number, Yes overwrites the file, and
            // Cancel ends the whole capture. No is the default, so a hasty Return doesn't
            // overwrite anything.
            const int answer = AppMessageBox(*this, question, MB_YESNOCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2);
            if (answer == IDNO) continue;
            if (answer != IDYES) return StopHotKey();
        }
        const Result<void> written = write(picture, path, replaces);
        // Another program has just created a file with this name.
        if (!written && written.error().code == EEXIST) continue;
        // After any other error the picture is given up; the capture itself goes on.
        if (!written) AppMessageBox(*this, formatText(GetAppText(ids::CaptureNotSaved), {displayText(path)}));
        return;
    }
}

Result<void> CScreenCapture::write(HIMAGE picture, const std::string& path, bool replaces) const {
    const CWaitCursor wait;
    const auto palette = settings.palette == 1 ? Palette256::fine : Palette256::fitted;
    const OwnedImage converted(ConvertImageBitDepth(picture, settings.depth, settings.dithering, palette));
    // With keep, a file that has appeared since the caller's check isn't overwritten; the save
    // fails, and savePicture looks for another name.
    const Existing existing = replaces ? Existing::replace : Existing::keep;
    KxlTakeRefusal(); // discards the reason of an earlier failure
    // A failed conversion skips the save. If no reason was recorded, the caller gets a general EIO
    // with the path.
    if (!converted || !KxlSaveImageAs(path, converted.get(), settings.format, existing))
        return KxlTakeRefusal().value_or(Error{EIO, path});
    if (replaces) partFromReplaced(path);
    return {};
}
