// A scanner's own dialog: how it scans, and the button that starts it. The device is reached and read in the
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
    // The receiver gets the notice whenever there is a page, and when the dialog wants to be closed.
    CScanDialog(ScannerInfo scanner, int wantedPages, HWND receiver); // -1: as many as the user likes
    ~CScanDialog() override;
    static UINT GetNotice();

    HGLOBAL GetPage() const { return pages.empty() ? nullptr : pages.front(); }
    HGLOBAL TakePage(); // the caller's own
    size_t CountPages() const { return pages.size(); }
    void DropPages();
    bool IsFinished() const { return finished; }

private:
    struct Device;   // reached by one piece of work after the other
    struct Progress; // of a page
    struct Area {
        std::string name;
        double width, height; // mm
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
