// While this window exists, the Print Screen key is handled by the program: each captured picture is opened in an
// editor or saved to a file. The main window is minimised meanwhile, and an icon in the notification area ends the
// capturing.
#pragma once

#include "interface/system_tray.h"
#include "photo_browser/acquisition/capture_settings.h"
#include "platform/base/result.h"

class CScreenCapture : public CWnd {
public:
    explicit CScreenCapture(const CaptureSettings& settings)
        : settings(settings)
        , number(settings.start) {}

    static CScreenCapture* GetActive(); // null while capturing isn't active
    // Minimises the main window. If the key can't be used, tells the user and returns false.
    static bool Start(HWND mainWindow, const CaptureSettings& settings);
    void StopHotKey(); // also restores the main window

private:
    const MessageMap& GetMessageMap() const override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnEnable(bool isEnabled);
    void OnDestroy();
    void takePicture();
    void openPicture(HIMAGE picture);
    void savePicture(HIMAGE picture);
    bool chooseName(std::string& name);
    Result<void> write(HIMAGE picture, const std::string& path, bool replaces) const;

    const CaptureSettings settings;
    int number; // for the next file
    bool hasKey = false, isAsking = false;
    std::vector<HWND> disabled; // the windows that OnEnable() has disabled
    CSystemTray tray;
};
