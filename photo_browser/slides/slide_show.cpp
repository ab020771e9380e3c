#include "photo_browser/slides/slide_show.h"

#include <cstdlib>

#include "browser_core/library.h"
#include "photo_browser/base/info_template.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/files/side_files.h"
#include "photo_browser/viewer/viewer_parts.h"
#include "platform/base/text.h"
#include "platform/graphics/scale.h"
#include "platform/shell/file_operation.h"
#include "platform/windows/modal_loop.h"

namespace {
constexpr UINT tickTime = 100, pumpTime = 100;
constexpr UINT timeToUnfold = 2000; // additional time for animations, films and drawings with pages
// Maximum time to wait for a slide that isn't loaded, since a PostScript program may never end.
constexpr UINT mostPatience = 30'000;
constexpr int timeToNotice = 500; // ms after an automatic change; until then, Delete is meant for the previous slide
} // namespace

SlideShow::SlideShow(CViewerWnd& viewer, SlideList& slides, const SlideShowParams& params)
    : viewer(viewer)
    , params(params)
    , walk(slides, params.loop)
    , strip([this](int index) { GoToSlide(index); })
    , pointer(viewer, params.cursorHideDelay)
    , hasSound(params.sound) {
    for (CWnd* over : {static_cast<CWnd*>(&strip), static_cast<CWnd*>(&header), static_cast<CWnd*>(&footer)})
        over->Create(viewer, 0, {}, over == &strip ? WS_CHILD | WS_BORDER : WS_CHILD);
    header.SetLook(params.header);
    footer.SetLook(params.footer);
    viewer.SetShow(this);
}

SlideShow::~SlideShow() {
    KillTimer(viewer, ShowTimer);
    viewer.SetShow(nullptr);
}

std::string SlideShow::Run() {
    header.Show(params.header.shown);
    footer.Show(params.footer.shown);
    if (params.stripShown) strip.Show(walk.GetSlides());
    layOut();
    SetTimer(viewer, ShowTimer, tickTime);
    SetFocus(viewer);
    if (params.startIndex > 0)
        GoToSlide(params.startIndex);
    else
        Navigate(SlideCommand::First);

    // Also delivers results of the browser core. When there are no messages, the loop's idle handling does that.
    ModalLoop loop;
    loop.done = [this] { return isOver; };
    // Makes IsAnythingModal() true, so that new cards and later starts open no windows over the slide show.
    loop.idleSender = viewer;
    loop.translate = [this](MSG& message) {
        KpxCheckForEvents(pumpTime);
        // Key messages for a bar are redirected to the viewer, so that they control the slide show.
        if (message.message == WM_KEYDOWN && IsChild(viewer, message.hwnd)) message.hwnd = viewer;
        return isOver || strip.PreTranslateMessage(message);
    };
    loop.run();
    return shownLast;
}

// ---- changing slides ------------------------------------------------------------------------------------------------

bool SlideShow::step(SlideCommand command) {
    switch (command) {
    case SlideCommand::First: return walk.First();
    case SlideCommand::Last: return walk.Last();
    case SlideCommand::Next: return walk.Next();
    case SlideCommand::Previous: return walk.Previous();
    default: return false;
    }
}

void SlideShow::Navigate(SlideCommand command) {
    switch (command) {
    case SlideCommand::Pause:
        isPaused = !isPaused;
        countedSince = 0;
        break;
    case SlideCommand::Delete: deleteSlide(); break;
    case SlideCommand::Header: header.Show(!header.IsShown()); break;
    case SlideCommand::Footer: footer.Show(!footer.IsShown()); break;
    case SlideCommand::Sound: toggleSound(); break;
    case SlideCommand::Strip: toggleStrip(); break;
    default:
        if (step(command))
            showSlide();
        else
            end();
    }
}

void SlideShow::GoToSlide(int index) {
    if (walk.GoTo(index))
        showSlide();
    else
        end();
}

void SlideShow::showSlide() {
    shownLast = walk.GetCurrent()->path;
    isReady = false;
    countedSince = advancedAt = 0;
    viewer.ShowPath(shownLast);
    if (viewer.GetShown()) isReady = true; // the viewer doesn't notify if the file was already shown
    strip.Select(walk.GetIndex());
    updateCaptions();
    if (const Slide* following = walk.GetFollowing()) viewer.Prefetch(following->path);
}

void SlideShow::deleteSlide() {
    if (!walk.GetCurrent()) return;
    // The key may also have been pressed just before the change.
    if (advancedAt && std::abs(int(GetMessageTime() - advancedAt)) < timeToNotice) Navigate(SlideCommand::Previous);
    const Slide slide = *walk.GetCurrent();
    SHFILEOPSTRUCT operation{.hwnd = viewer, .wFunc = FO_DELETE, .pFrom = {slide.GetItem()}, .fFlags = FOF_ALLOWUNDO};
    {
        const Question question(*this);
        if (RunWithSideFiles(operation) || operation.fAnyOperationsAborted) return;
        ShowTrash();
        if (isOver) return;
    }
    strip.Remove(walk.GetIndex());
    shownLast.clear();
    if (walk.Remove())
        showSlide();
    else
        end();
    viewer.ForgetFile(slide.path);
}

void SlideShow::OnItemReady(int kind) {
    shownKind = kind;
    if (!std::exchange(isReady, true)) countedSince = 0;
    if (hasSound && kind == KpxBitmap) note.Play(viewer, shownLast);
}

void SlideShow::onTick() {
    raiseActiveWindow();
    const uint32_t now = GetMessageTime();
    pointer.Look(now);
    if (!params.advanceDelay || isPaused || questions) return;
    if (!countedSince) countedSince = now;
    if (note.IsPlaying()) return; // the slide stays until its audio note has ended
    const bool unfolds = shownKind != KpxNoImage && shownKind != KpxBitmap;
    const uint32_t time = isReady ? params.advanceDelay + (unfolds ? timeToUnfold : 0) : mostPatience;
    if (now - countedSince > time) {
        Navigate(SlideCommand::Next);
        advancedAt = now;
    }
}

void SlideShow::toggleSound() {
    hasSound = !hasSound;
    if (!hasSound)
        note.Stop();
    else if (isReady && shownKind == KpxBitmap)
        note.Play(viewer, shownLast);
}

// ---- captions and strip ---------------------------------------------------------------------------------------------

void SlideShow::updateCaptions() {
    const auto number = [this](std::string_view name) -> std::string {
        const std::string wanted = lowerText(name);
        if (wanted == "ic") return std::to_string(walk.GetCount());
        if (wanted == "ii" || wanted == "imgnr") return std::to_string(walk.GetIndex() + 1);
        return {};
    };
    const auto texts =
        ExpandInfoTemplate(shownLast, {params.header.text, params.footer.text}, InfoTokens::anyCase, number);
    header.SetText(texts[0]);
    footer.SetText(texts[1]);
}

void SlideShow::layOut() {
    const RECT client = GetClientRect(viewer);
    MoveWindow(strip, 0, 0, client.right, px(CSlideStrip::Height), true);
    header.SetEdge(strip.IsShown() ? px(CSlideStrip::Height) + 1 : 0);
    footer.SetEdge(client.bottom - barHeight);
}

void SlideShow::toggleStrip() {
    if (strip.IsShown()) {
        strip.Hide();
    } else {
        strip.Show(walk.GetSlides());
        strip.Select(walk.GetIndex());
    }
    SendMessage(viewer, WM_SIZE); // makes the viewer place the picture again
}

int SlideShow::GetStripHeight() const { return strip.IsShown() ? px(CSlideStrip::Height) : 0; }

void SlideShow::OnBarHeight(int height) {
    barHeight = height;
    layOut();
}

void SlideShow::OnFrameShown() {
    for (const HWND over : {HWND(strip), HWND(header), HWND(footer)})
        InvalidateRect(over, nullptr, false);
}
