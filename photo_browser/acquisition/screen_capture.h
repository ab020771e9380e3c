// While this window exists the Print Screen key belongs to the program: each press gives a picture, which opens in an
// editor or gets a file. The main window is out of the way meanwhile, and an icon in the notification area ends it.
#pragma once

#include "interface/system_tray.h"
#include "photo_browser/acquisition/capture_settings.h"
#include "platform/base/result.h"

class CScreenCapture : public CWnd {
public:
    explicit CScreenCapture(const CaptureSettings& settings)
        : settings(settings)
        , number(settings.start) {}

    static CScreenCapture* GetActive(); // null: the key is the desktop's
    // The main window minimises. False: the key can't be had, and the user knows.
    static bool Start(HWND mainWindow, const CaptureSettings& settings);
    void StopHotKey(); // the main window comes back

private:
    const MessageMap& GetMessageMap() const override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnDestroy();
    void takePicture();
    void openPicture(HIMAGE picture);
    void savePicture(HIMAGE picture);
    bool chooseName(std::string& name);
    Result<void> write(HIMAGE picture, const std::string& path, bool replaces) const;

    const CaptureSettings settings;
    int number; // of the next one
    bool hasKey = false, isAsking = false;
    CSystemTray tray;
};
