/*
 * Runs a scanner from a modeless dialog: opening it, changing its settings and scanning are jobs
 * on a queue, and their answers update the dialog. A successful start sends the chosen settings
 * first and then scans page by page until the wanted number is reached or the scanner has no more.
 * Complete pages wait in a list until the receiver, told by a posted notice, takes them. The
 * scanner sits in a shared Device that can outlive the dialog, since jobs hold it as well.
 */
#include "photo_browser/acquisition/scan_dialog.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <mutex>

#include "KPX5Res_scanning_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "platform/base/memory_block.h"
#include "platform/classes/basic_controls.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr const char* section = "Dialogs\\Scan";
constexpr UINT progressTimer = 1, progressMilliseconds = 100;

// SANE devices report their modes in English.
constexpr struct {
    const char* name;
    UINT text;
} modeNames[] = {{"Color", ids::ScanColours}, {"Gray", ids::ScanGreys}, {"Lineart", ids::ScanBlackAndWhite}};

// Sizes in millimetres, upright.
constexpr struct {
    UINT text;
    double width, height;
} papers[] = {{ids::PaperA4, 210, 297},
              {ids::PaperA5, 148, 210},
              {ids::PaperLetter, 215.9, 279.4},
              {ids::PaperLargePhoto, 130, 180},
              {ids::PaperPhoto, 100, 150}};

std::string modeName(const std::string& mode) {
    for (const auto& each : modeNames)
        if (mode == each.name) return GetAppText(each.text);
    // Modes that aren't in the table are shown as the scanner calls them.
    return mode;
}

// Selects the value that was used last if this scanner supports it.
void recall(ScanChoice& choice, const char* name) {
    const std::string last = SettingsReadString(section, name);
    if (std::ranges::find(choice.values, last) != choice.values.end()) choice.value = last;
}

// The entries have the same order as choice.values, because takeChosen() uses the index in the
// list as the index of the value. If there are no values, a single entry says that the scanner
// decides.
void fill(CComboBox& list, const ScanChoice& choice, const std::function<std::string(const std::string&)>& textOf) {
    list.ResetContent();
    for (const std::string& value : choice.values)
        list.AddString(textOf(value));
    const auto chosen = std::ranges::find(choice.values, choice.value);
    // A current value that isn't among the supported ones selects the first entry.
    list.SetCurSel(chosen == choice.values.end() ? 0 : int(chosen - choice.values.begin()));
    if (!choice.values.empty()) return;
    list.AddString(GetAppText(ids::ScannerDecides));
    list.SetCurSel(0);
}

void takeChosen(ScanChoice& choice, const CComboBox& list) {
    // Without a selection, -1 becomes a huge size_t and fails the comparison. The entry for "the
    // scanner decides" fails it as well, since 0 isn't less than the size 0. In both cases the
    // value stays as it was.
    if (const auto index = size_t(list.GetCurSel()); index < choice.values.size()) choice.value = choice.values[index];
}

bool isSameLength(double one, double other) { return std::abs(one - other) < 1; }

// Exists longer than the dialog, since a scanner needs a moment to stop.
WorkQueue& scans() {
    static WorkQueue& queue = WorkQueue::lasting("scanning", 1);
    return queue;
}
} // namespace

// Must be closed before the scanner can be opened again. This takes time, so it happens after the dialog was destroyed.
struct CScanDialog::Device {
    // Guards the scanner and is held as long as it is in use, which may be a whole page.
    std::mutex lock;
    std::unique_ptr<Scanner> scanner;

    // Fails if the scanner was closed meanwhile, since a job may start after the dialog was closed.
    template <typename Use>
    auto With(Use use) -> decltype(use(*scanner)) {
        const std::lock_guard guard(lock);
        if (!scanner) return Error{ECANCELED, "the scanner is closed"};
        return use(*scanner);
    }

    // Doesn't take the lock of the device, so the main thread needn't wait for a page that is
    // still being scanned.
    static void Leave(std::shared_ptr<Device> device) {
        const std::lock_guard guard(leftLock);
        left.push_back(std::move(device));
    }
    // Closes all scanners passed to Leave(). If another thread is already doing this, waits for it.
    static void CloseLeft() {
        // Must be locked before the list is taken. Otherwise a second caller could find the list
        // empty and go on to open a scanner that the first caller is still closing.
        const std::lock_guard closing(closeLock);
        for (const auto& each : takeLeft()) {
            const std::lock_guard use(each->lock);
            // Closes the scanner even if a job still holds the Device; With() then returns
            // ECANCELED to that job.
            each->scanner = nullptr;
        }
    }
    static std::vector<std::shared_ptr<Device>> takeLeft() {
        const std::lock_guard guard(leftLock);
        // Empties the list in one step, so that leftLock is free again before the slow closing
        // begins.
        return std::exchange(left, {});
    }
    static inline std::mutex closeLock; // held while scanners are being closed, which can take seconds
    static inline std::mutex leftLock;  // held only briefly, since the main thread uses it, too
    static inline std::vector<std::shared_ptr<Device>> left;
};

struct CScanDialog::Progress {
    // Written by the job that scans and read by the timer of the dialog, hence atomic.
    std::atomic<int> percent = 0;
};

CScanDialog::CScanDialog(ScannerInfo scanner, int wantedPages, HWND receiver)
    : CDialog(ids::ScanDialog, receiver)
    , scanner(std::move(scanner))
    , wantedPages(wantedPages)
    , receiver(receiver)
    , device(std::make_shared<Device>())
    , work(scans()) {}

CScanDialog::~CScanDialog() {
    // The answers of the jobs use this dialog, so they have to be dropped before its members go.
    work.drop();
    DropPages();
    // Has to come before the job is added, which might otherwise run too early and find nothing to
    // close.
    Device::Leave(std::move(device));
    scans().add(jobOf([](const std::stop_token&) { Device::CloseLeft(); }, [](const auto&) {}));
}

UINT CScanDialog::GetNotice() {
    // Registered by name, so the number can't collide with the receiver's own WM_USER or WM_APP
    // messages.
    static const UINT notice = RegisterWindowMessage("KPX5 scanner notice");
    return notice;
}

const MessageMap& CScanDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(), on<WM_TIMER>(&CScanDialog::OnTimer)};
    return map;
}

bool CScanDialog::OnInitDialog() {
    SetWindowText(*this, scanner.name);
    sources.Attach(GetDlgItem(*this, ids::ScanSourceList));
    modes.Attach(GetDlgItem(*this, ids::ScanModeList));
    resolutions.Attach(GetDlgItem(*this, ids::ScanResolutionList));
    areaList.Attach(GetDlgItem(*this, ids::ScanAreaList));
    ShowWindow(GetDlgItem(*this, ids::ScanProgress), SW_HIDE);
    SetDlgItemText(*this, ids::ScanState, GetAppText(ids::ReachingScanner));
    enableControls(false);
    // The job gets copies of the device pointer and the name and doesn't touch the dialog, which
    // may be destroyed while the scanner is being opened.
    work.ask(
        [device = device, name = scanner.device](const std::stop_token&) -> Result<ScanSettings> {
            // The scanner of an earlier dialog may still be open, and it may be the same one.
            Device::CloseLeft();
            const std::lock_guard guard(device->lock);
            auto opened = openScanner(name);
            if (!opened) return opened.error();
            device->scanner = std::move(*opened);
            return device->scanner->settings();
        },
        [this](const Result<ScanSettings>& found) {
            if (found) return showSettings(*found);
            SetDlgItemText(*this, ids::ScanState, "");
            AppMessageBox(*this, formatText(GetAppText(ids::ScannerNotReached), {scanner.name, found.error().text}));
            finish();
        });
    CDialog::OnInitDialog();
    return false; // enableControls() has set the focus
}

// ---- settings -------------------------------------------------------------------------------------------------------

void CScanDialog::showSettings(const ScanSettings& now) {
    // The order matters: recall() sets the values that fill() selects, and enableControls() counts
    // the alternatives in the lists, including those that showAreas() has found.
    settings = now;
    recall(settings.source, "Source");
    recall(settings.mode, "Mode");
    recall(settings.resolution, "Resolution");
    fill(sources, settings.source, [](const std::string& name) { return name; });
    fill(modes, settings.mode, modeName);
    fill(resolutions, settings.resolution,
         [](const std::string& dots) { return formatText(GetAppText(ids::DotsPerInch), {dots}); });
    showAreas();
    SetDlgItemText(*this, ids::ScanState, "");
    enableControls(true);
}

// Offers the whole area and the papers that fit, and selects the entry that matches the current
// size. If several match, the last one is selected: on a scanner of 210 x 297 mm set to its full
// size, that is A4 rather than the whole area. Each entry of the list has the same index in areas.
void CScanDialog::showAreas() {
    areas.clear();
    areaList.ResetContent();
    const auto add = [&](const std::string& name, double width, double height) {
        areas.push_back({name, width, height});
        areaList.AddString(name);
        if (isSameLength(width, settings.width) && isSameLength(height, settings.height))
            areaList.SetCurSel(int(areas.size()) - 1);
    };
    if (settings.widest > 0) add(GetAppText(ids::WholeArea), settings.widest, settings.longest);
    // One millimetre of tolerance keeps papers that are slightly larger than the glass: a width of
    // 215.9 is still offered if the widest is 215. If the widest is 0, no paper fits.
    for (const auto& paper : papers)
        if (paper.width <= settings.widest + 1 && paper.height <= settings.longest + 1)
            add(GetAppText(paper.text), paper.width, paper.height);
    // The current size matches no entry, so it gets one of its own, which add() selects because it
    // equals itself. A size of 120.4 x 80.6 is shown as 120 x 81.
    if (settings.widest > 0 && areaList.GetCurSel() < 0)
        add(formatText(GetAppText(ids::AreaInMillimetres), {int(settings.width + 0.5), int(settings.height + 0.5)}),
            settings.width, settings.height);
    if (!areas.empty()) return;
    areaList.AddString(GetAppText(ids::ScannerDecides));
    areaList.SetCurSel(0);
}

// Also stores the choices for the next dialog. The area isn't stored; it starts from what the
// scanner reports.
ScanSettings CScanDialog::chosenSettings() {
    takeChosen(settings.source, sources);
    takeChosen(settings.mode, modes);
    takeChosen(settings.resolution, resolutions);
    // The entry for "the scanner decides" has no area, so width and height remain unchanged.
    if (const auto index = size_t(areaList.GetCurSel()); index < areas.size()) {
        settings.width = areas[index].width;
        settings.height = areas[index].height;
    }
    SettingsWriteString(section, "Source", settings.source.value);
    SettingsWriteString(section, "Mode", settings.mode.value);
    SettingsWriteString(section, "Resolution", settings.resolution.value);
    return settings;
}

// A list without alternatives is disabled. While "Scan" is disabled, the focus is on the progress bar: on "Close",
// Enter and Space would lose the page.
void CScanDialog::enableControls(bool on) {
    EnableWindow(sources, on && settings.source.values.size() > 1);
    EnableWindow(modes, on && settings.mode.values.size() > 1);
    EnableWindow(resolutions, on && settings.resolution.values.size() > 1);
    EnableWindow(areaList, on && areas.size() > 1);
    EnableWindow(GetDlgItem(*this, IDOK), on);
    if (!on)
        SetFocus(GetDlgItem(*this, ids::ScanProgress));
    else if (GetActiveWindow() == *this) // SetFocus() would activate the dialog
        SetFocus(GetDlgItem(*this, IDOK));
}

// ---- scanning -------------------------------------------------------------------------------------------------------

void CScanDialog::OnOK() {
    // Comes first, so that "Scan" can't be pressed again while the jobs run.
    enableControls(false);
    ShowWindow(GetDlgItem(*this, ids::ScanProgress), SW_SHOWNA);
    SetTimer(*this, progressTimer, progressMilliseconds);
    work.ask(
        [device = device, wanted = chosenSettings()](const std::stop_token&) -> Result<void> {
            return device->With([&](Scanner& open) { return open.set(wanted); });
        },
        [this](const Result<void>& done) {
            if (done) return scanPage();
            // The error becomes a failed Result<Scanned>, so it is reported like a page that
            // couldn't be scanned.
            takeScanned(done.error());
        });
}

namespace {
// Reports the progress.
class CountedPage : public ScannedPage {
public:
    explicit CountedPage(std::shared_ptr<std::atomic<int>> percent)
        : percent(std::move(percent)) {}
    Result<void> begin(const ScanFrame& frame, int resolution) override {
        // The height may be unknown in advance. Then all is 0 and the percentage isn't changed.
        all = frame.height > 0 ? frame.rowBytes * size_t(frame.height) : 0;
        done = 0;
        return ScannedPage::begin(frame, resolution);
    }
    Result<void> add(const uint8_t* bytes, size_t count) override {
        done += count;
        // For 1000 bytes per row and 2000 rows, all is 2000000; after 500000 bytes this gives 25.
        if (all) *percent = int(done * 100 / all);
        return ScannedPage::add(bytes, count);
    }

private:
    const std::shared_ptr<std::atomic<int>> percent;
    size_t all = 0, done = 0;
};
} // namespace

void CScanDialog::scanPage() {
    SetDlgItemText(*this, ids::ScanState, formatText(GetAppText(ids::ScanningPage), {scannedPages + 1}));
    progress = std::make_shared<Progress>();
    // Points to the number but shares ownership of the whole Progress, so the job can go on
    // writing after the dialog has dropped it.
    const std::shared_ptr<std::atomic<int>> percent(progress, &progress->percent);
    work.ask(
        [device = device, percent](const std::stop_token& stop) -> Result<Scanned> {
            auto page = std::make_shared<CountedPage>(percent);
            // The stop token is passed on because this call holds the lock of the device until the
            // page ends, and closing the scanner has to wait for that.
            const auto end = device->With([&](Scanner& open) { return open.scan(*page, stop); });
            if (!end) return end.error();
            return Scanned{page, *end};
        },
        [this](const Result<Scanned>& scanned) { takeScanned(scanned); });
}

void CScanDialog::OnTimer(uintptr_t) {
    // The timer already runs while the settings are being sent, before the first page has created
    // its progress.
    if (progress) SendMessage(GetDlgItem(*this, ids::ScanProgress), PBM_SETPOS, WPARAM(progress->percent.load()));
}

// Called after each page, and also if the settings were refused. Pages from before an error stay
// in the list. For example, a feeder that reports MayHaveMore for three sheets and then
// NoMorePaper ends here with three pages and the dialog open for further ones.
void CScanDialog::takeScanned(const Result<Scanned>& scanned) {
    const bool hasPage = scanned && scanned->end != ScanEnd::NoMorePaper;
    const Result<HGLOBAL> page = hasPage ? scanned->page->take() : Result<HGLOBAL>(nullptr);
    if (!scanned || !page) {
        const std::string reason = scanned ? page.error().text : scanned.error().text;
        stopScanning("");
        AppMessageBox(*this, formatText(GetAppText(ids::PageNotScanned), {scannedPages + 1, reason}));
        return;
    }
    if (hasPage) {
        ++scannedPages;
        // From here on, the dialog owns the memory until TakePage() or DropPages().
        pages.push_back(*page);
        PostMessage(receiver, GetNotice());
    }
    // Doesn't apply to -1, since scannedPages isn't negative.
    if (scannedPages == wantedPages) return finish();
    if (scanned->end == ScanEnd::MayHaveMore) return scanPage();
    stopScanning(formatText(GetAppText(ids::PagesScanned), {scannedPages}));
}

void CScanDialog::stopScanning(const std::string& state) {
    KillTimer(*this, progressTimer);
    ShowWindow(GetDlgItem(*this, ids::ScanProgress), SW_HIDE);
    SetDlgItemText(*this, ids::ScanState, state);
    enableControls(true);
}

// Only hides the dialog and tells the receiver; pages that are still waiting can be taken
// afterwards. The notice is posted, so the receiver doesn't handle it in the middle of a method of
// this dialog. finished has to be set before, as IsFinished() tells this notice from that of a
// page.
void CScanDialog::finish() {
    work.drop();
    finished = true;
    ShowWindow(*this, SW_HIDE);
    PostMessage(receiver, GetNotice());
}

HGLOBAL CScanDialog::TakePage() {
    const HGLOBAL page = GetPage();
    if (page) pages.pop_front();
    return page;
}

void CScanDialog::DropPages() {
    while (!pages.empty())
        GlobalFree(TakePage());
}
