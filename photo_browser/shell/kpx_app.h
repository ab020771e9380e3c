// The program: it starts in a fixed order, keeps the browser core's results coming, and ends in the reverse order.
// Every step of the start may fail; the end takes down whatever stands by then.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "photo_browser/base/worker_threads.h"
#include "photo_browser/shell/command_line.h"
#include "photo_browser/shell/device_window.h"
#include "photo_browser/shell/main_frame.h"
#include "photo_browser/shell/open_service.h"
#include "platform/classes/win_app.h"

class CKpxApp : public CWinApp {
public:
    CKpxApp();
    ~CKpxApp() override;

    bool InitInstance() override;
    int ExitInstance() override;
    bool OnIdle(int count) override;
    bool PreTranslateMessage(MSG& message) override;
    const MessageMap& GetMessageMap() const override;

    // Shows the skin everywhere. False: it can't be used, nothing has changed, and the user has been told.
    bool ApplySkin(const std::string& name);

    CThreadList threads; // whose owners have gone

protected:
    virtual bool StepDone(int number) { return number > 0; } // false ends the start behind that step

private:
    using Step = bool (CKpxApp::*)();
    bool readCommandLine();
    bool startOpenService();
    bool loadTexts();
    bool startCore();
    bool startDrawings();
    bool nameLinks();
    bool createKeywords();
    bool loadSkin();
    bool openCache();
    bool noteHelp();
    bool createFrame();
    bool forgetLayout();
    bool showFrame();
    bool joinFrameAndCore();
    bool askForFolders();
    bool findCompanions();
    bool noteUpdateDay();
    bool takeSkinAsPreference();
    bool watchModalLoops();
    bool watchDevices();
    bool tellNotices();
    bool remindOfUpdates();
    bool openForOthers();

    bool fail(const std::string& reason); // tells the user; false
    bool pump();                          // true: there may be more

    CommandLine commandLineParts;
    OpenService openService;
    bool hasHandedOver = false; // to another program; this one ends
    HMODULE texts = nullptr;
    bool coreRuns = false, drawingsRun = false, pumping = false;
    std::string skinName, keywordsAtStart;
    std::vector<std::string> notices; // what was damaged and how the program went on
    std::unique_ptr<CMainFrame> frame;
    std::unique_ptr<DeviceWindow> devices;
    HHOOK modalHook = nullptr;
};
