// The steps of starting and quitting the program.
#include "KPX5Res_main_frame_ids.h"
#include "KPX5Res_preferences_ids.h"
#include "KPX5Res_program_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "browser_core/utilities.h"
#include "common/components/drawing_library.h"
#include "common/language/language_files.h"
#include "common/language/language_resources.h"
#include "file_dialogs/file_dialogs.h"
#include "imaging/core/file_sync.h"
#include "imaging/core/keywords.h"
#include "imaging/drawings/drawings.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/browse_path.h"
#include "photo_browser/base/editor_formats.h"
#include "photo_browser/base/favorites.h"
#include "photo_browser/base/file_associations.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/unsaved_work.h"
#include "photo_browser/shell/keywords.h"
#include "photo_browser/shell/kpx_app.h"
#include "photo_browser/shell/update_reminder.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/settings_store.h"
#include "platform/base/time.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"
#include "platform/windows/host.h"

bool CKpxApp::InitInstance() {
    constexpr Step steps[] = {
        &CKpxApp::readCommandLine, &CKpxApp::loadTexts,        &CKpxApp::startOpenService,
        &CKpxApp::startCore,       &CKpxApp::startDrawings,    &CKpxApp::nameLinks,
        &CKpxApp::createKeywords,  &CKpxApp::loadSkin,         &CKpxApp::openCache,
        &CKpxApp::noteHelp,        &CKpxApp::createFrame,      &CKpxApp::forgetLayout,
        &CKpxApp::showFrame,       &CKpxApp::joinFrameAndCore, &CKpxApp::askForFolders,
        &CKpxApp::findCompanions,  &CKpxApp::noteUpdateDay,    &CKpxApp::takeSkinAsPreference,
        &CKpxApp::watchModalLoops, &CKpxApp::watchDevices,     &CKpxApp::tellNotices,
        &CKpxApp::remindOfUpdates, &CKpxApp::openForOthers,
    };
    int number = 0;
    for (const Step step : steps)
        if (!(this->*step)() || !StepDone(++number)) return false;
    return true;
}

bool CKpxApp::readCommandLine() {
    commandLineParts = CommandLine::parse(arguments);
    return true;
}

// Must be the first step that can show messages. If there are no texts, the program quits without one.
bool CKpxApp::loadTexts() {
    if (LoadLanguageResources("KPX5Res", &texts) != S_OK) return false;
    SetResourceModule(texts);
    return true;
}

// If the user has chosen to open all files in one instance, passes the command line to the running one and quits.
bool CKpxApp::startOpenService() {
    if (!IsDdeExecRegistered()) return true;
    openService.Start();
    hasHandedOver = !openService.IsOpen() && !commandLineParts.path.empty() && OpenService::HandOver(commandLineParts);
    return !hasHandedOver;
}

bool CKpxApp::startCore() {
    coreRuns = KpxInit();
    if (!coreRuns) return fail(GetAppText(KPX5Res_ids::LoaderNotStarted));
    KVLInitLibraries();
    KblSetMessageCallback([](MSG* message) -> BOOL { return GetApp() && GetApp()->PreTranslateMessage(*message); });
    return true;
}

bool CKpxApp::startDrawings() {
    drawingsRun = true;
    const auto started = DrawingLibrary::open();
    return started || fail(started.error().text);
}

bool CKpxApp::nameLinks() {
    const std::string shortcut = GetAppText(KPX5Res_ids::ShortcutWord), to = GetAppText(KPX5Res_ids::ShortcutTo);
    const KpxResourceTexts words{.shortcut = shortcut.c_str(), .to = to.c_str()};
    KpxUtilInitResource(&words);
    return true;
}

bool CKpxApp::createKeywords() { return LoadKeywords() || fail(GetAppText(KPX5Res_ids::OutOfMemory)); }

bool CKpxApp::loadSkin() {
    host(); // initialises the desktop's scale, which the skin needs to choose its images
    skinName = SettingsReadString("Preferences\\General", "KPXSkin", defaultSkinName);
    auto skin = std::make_unique<CSkin>();
    if (const auto loaded = skin->Load(skinName); !loaded) {
        if (skinName == defaultSkinName) return fail(loaded.error().text);
        if (const auto other = skin->Load(defaultSkinName); !other) return fail(other.error().text);
        notices.push_back(formatText(GetAppText(KPX5Res_ids::SkinReplaced), {loaded.error().text}));
        skinName = defaultSkinName;
    }
    setTheme(skin->GetTheme());
    SetAppSkin(std::move(skin));
    return true;
}

bool CKpxApp::openCache() {
    constexpr const char* section = "Preferences\\Cache";
    std::string folder = SettingsReadPath(section, "CachePath");
    if (!path::isAbsolute(folder)) {
        folder = GetAppDataFolder();
        SettingsWriteString(section, "CachePath", folder);
    }
    // These sizes are used for a new cache file. An existing one contains its own.
    const KpxPreviewParams params{.capacity = SettingsReadInt(section, "Size", 2000, 100, 20000),
                                  .width = SettingsReadInt(section, "PreviewWidth", 92, 48, 250),
                                  .height = SettingsReadInt(section, "PreviewHeight", 69, 48, 250)};
    KpxContext& cache = GetApplicationState().cache;
    // Without a file, thumbnails are kept in memory. Accessing a disk that doesn't answer would block the start.
    const std::string file = isOutOfReach(folder) ? "" : path::join(folder, "KPX5Cache.dat");
    cache = KpxContextCreate_V5(file.c_str(), &params);
    if (!KpxContextGetCacheInfo(cache, nullptr, nullptr))
        notices.push_back(formatText(GetAppText(KPX5Res_ids::CacheNotUsable), {folder}));
    OsdSetKpxContext(cache);
    OsdSetRegistryRoot(GetSettingsRootPath().c_str());
    return true;
}

// The help file is in the program's folder. Its name contains the language of the texts.
bool CKpxApp::noteHelp() {
    GetAppDataFolder();
    const std::string program = path::join(programFolder(), path::baseName(programPath()));
    const std::string language = path::extension(LanguageFiles(programFolder()).find("KPX5Res").valueOr({}));
    SettingsWriteString("Settings", "HelpPath", program + (language == ".res" ? "" : language) + ".html");
    return true;
}

// ---- the main window ------------------------------------------------------------------------------------------------

bool CKpxApp::createFrame() {
    frame = std::make_unique<CMainFrame>();
    CommandLine& wanted = commandLineParts;
    if (!wanted.silentPath.empty()) notices.push_back(GetReasonAgainst(wanted.silentPath));
    const bool editOnly = CMainFrame::IsForEditor(wanted);
    const std::string reason = editOnly || wanted.path.empty() ? "" : GetReasonAgainst(wanted.path);
    if (!reason.empty()) {
        notices.push_back(reason);
        wanted = {}; // opens the last folder instead
    }
    frame->start = {
        .editOnly = editOnly, .openPath = wanted.wish != CommandLine::Nothing, .path = {wanted.path, wanted.files}};
    if (!frame->LoadFrame(KPX5Res_ids::ProgramName)) return fail(GetAppText(KPX5Res_ids::OutOfMemory));
    mainWindow = frame.get();
    return true;
}

// Holding F8 during the start resets the arrangement of windows.
bool CKpxApp::forgetLayout() {
    if (GetAsyncKeyState(VK_F8) < 0) SettingsDeleteKeyTree("Windows");
    return true;
}

bool CKpxApp::showFrame() {
    if (frame->start.editOnly) {
        frame->OpenEditorStart(commandLineParts.path);
        return true;
    }
    frame->RestorePlacement();
    SetFocus(*frame);
    frame->OpenInitialPath(); // also restores the floating panes, which come to the front
    return true;
}

bool CKpxApp::joinFrameAndCore() {
    KpxContextSetParentWindow(GetApplicationState().cache, *frame);
    LoadFavorites();
    return true;
}

// Doesn't ask for the folders if the program was started to edit a file.
bool CKpxApp::askForFolders() {
    frame->RegisterShellExtensionOnce();
    if (!frame->IsLayoutDeferred()) frame->ChooseStartFolder(false);
    // This is the initial folder of file dialogs that don't remember one.
    const std::string pictures = frame->GetContext().GetMyPicturesFolder(false);
    path::setCurrentFolder(!isOutOfReach(pictures) && folderExists(pictures) ? pictures : homeFolder());
    return true;
}

bool CKpxApp::findCompanions() {
    CAppContext& context = frame->GetContext();
    context.CheckFilterSupport();
    context.hasTransferClientFL = IsInstalled("XferClient5FL");
    context.hasTransferClientFS = IsInstalled("XferClient5FS");
    return true;
}

// At the first start, begins the interval of the update reminder.
bool CKpxApp::noteUpdateDay() {
    if (SettingsReadInt(updateSection, "LastDay", -1) == -1) NoteUpdateDay();
    return true;
}

bool CKpxApp::takeSkinAsPreference() {
    frame->GetContext().SetSkin(skinName);
    frame->GetContext().ClearChanges(); // this skin is already shown
    return true;
}

bool CKpxApp::watchModalLoops() {
    modalHook = SetCallWindowHook([this](HWND, UINT message, WPARAM, LPARAM) {
        if (message != WM_ENTERIDLE) return;
        pump();
        if (frame) frame->UpdateIdle();
    });
    return true;
}

bool CKpxApp::watchDevices() {
    devices = std::make_unique<DeviceWindow>([this](const std::string& volume) {
        if (frame && *frame) frame->OnDeviceArrival(volume);
    });
    return true;
}

bool CKpxApp::tellNotices() {
    if (std::string notice = SettingsStore::shared().takeNotice(); !notice.empty())
        notices.push_back(std::move(notice));
    if (std::string unsaved = TakeUnsavedNotice(); !unsaved.empty()) notices.push_back(std::move(unsaved));
    std::string text;
    for (const std::string& each : std::exchange(notices, {}))
        text += (text.empty() ? "" : "\n\n") + each;
    const HWND front = GetActiveWindow(); // an editor may have been opened in front of the frame
    if (!text.empty()) AppMessageBox(front ? front : HWND(*frame), text);
    return true;
}

bool CKpxApp::remindOfUpdates() {
    if (IsUpdateReminderDue()) PostMessage(*frame, WM_COMMAND, KPX5Res_ids::CheckForUpdates);
    return true;
}

bool CKpxApp::openForOthers() {
    openService.Serve(*frame);
    frame->preferencesClosed = [this] {
        if (IsDdeExecRegistered() && !openService.IsOpen()) openService.Start();
    };
    return true;
}

// ---- quitting -------------------------------------------------------------------------------------------------------

int CKpxApp::ExitInstance() {
    ApplicationState& state = GetApplicationState();
    devices.reset();
    if (modalHook) UnhookWindowsHook(std::exchange(modalHook, nullptr));
    openService.Stop();
    threads.StopAll(); // must end before the objects that they use
    frame.reset();
    OsdSetKpxContext(nullptr);
    if (state.cache) KpxContextClose(std::exchange(state.cache, nullptr));
    if (state.keywords) {
        SaveKeywords();
        KblDeleteKeywordSet(state.keywords);
    }
    if (std::exchange(drawingsRun, false)) DrawingLibrary::close();
    KblSetMessageCallback(nullptr);
    if (std::exchange(coreRuns, false)) {
        KVLFreeLibraries();
        KpxDone();
    }
    SetAppSkin(nullptr);
    SetResourceModule(nullptr);
    FreeLanguageResources(std::exchange(texts, nullptr));
    return hasHandedOver ? 0 : exitCode;
}
