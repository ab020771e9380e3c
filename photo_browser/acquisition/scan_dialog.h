// The dialog of a scanner, with its settings and the button that starts it. All access to the device happens in the
// background.
#pragma once

#include <atomic>
#include <deque>
#include <memory>

#include "platform/base/latest_request.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"
#include "platform/media/scanned_page.h"

class CScanDialog : public CDialog {
public:
    // The receiver gets the message GetNotice() when a page is complete, and when the dialog is to be closed.
    CScanDialog(ScannerInfo scanner, int wantedPages, HWND receiver); // wantedPages: -1 for any number
    ~CScanDialog() override;
    static UINT GetNotice();

    HGLOBAL GetPage() const { return pages.empty() ? nullptr : pages.front(); }
    HGLOBAL TakePage(); // the caller owns it
    size_t CountPages() const { return pages.size(); }
    void DropPages();
    bool IsFinished() const { return finished; }

private:
    struct Device;   // used by one job at a time
    struct Progress; // of the current page
    struct Area {
        std::string name;
        double width, height; // in mm
    };
    struct Scanned {
        std::shared_ptr<ScannedPage> page;
        ScanEnd end = ScanEnd::LastPage;
    };

    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override { finish(); }
    void OnTimer(uintptr_t);

    void showSettings(const ScanSettings& now);
    void showAreas();
    ScanSettings chosenSettings();
    void scanPage();
    void takeScanned(const Result<Scanned>& scanned);
    void stopScanning(const std::string& state);
    void enableControls(bool on);
    void finish();

    const ScannerInfo scanner;
    const int wantedPages;
    const HWND receiver;
    std::shared_ptr<Device> device;
    std::shared_ptr<Progress> progress;
    ScanSettings settings;
    std::vector<Area> areas;
    std::deque<HGLOBAL> pages;
    int scannedPages = 0;
    bool finished = false;

    CComboBox sources, modes, resolutions, areaList;
    LatestRequest work;
};
