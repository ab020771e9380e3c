// The application object. It starts the program in a fixed sequence of steps, delivers results of the browser core, and
// shuts everything down in reverse order. Any step may fail; the shutdown handles incomplete starts.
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

    // Loads the skin and updates all windows. If it can't be loaded, keeps the current one, tells the user and returns
    // false.
    bool ApplySkin(const std::string& name);

    CThreadList threads; // threads whose owners were destroyed

protected:
    virtual bool StepDone(int number) { return number > 0; } // called after each step; false ends the start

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

    bool fail(const std::string& reason); // tells the user the reason; returns false
    bool pump();                          // returns whether more results may be waiting

    CommandLine commandLineParts;
    OpenService openService;
    bool hasHandedOver = false; // a running instance has taken over the command line, so this one ends
    HMODULE texts = nullptr;
    bool coreRuns = false, drawingsRun = false, pumping = false;
    std::string skinName;
    std::vector<std::string> notices; // problems during the start, which are shown at its end
    std::unique_ptr<CMainFrame> frame;
    std::unique_ptr<DeviceWindow> devices;
    HHOOK modalHook = nullptr;
};
