#include "platform/desktop/qt_host/surface.h"

#include <sys/mman.h>

#include <QGuiApplication>
#include <QInputMethod>
#include <QMimeData>
#include <QPainter>
#include <QScreen>
#include <QTimer>
#include <algorithm>
#include <climits>
#include <cstring>

#include "platform/desktop/qt_host/drop_data.h"
#include "platform/desktop/qt_host/x11.h"
#include "platform/windows/messages.h"

namespace {
constexpr int wheelNotch = 120;
constexpr int giveBackMilliseconds = 200;
// The backing store grows in steps: if it fitted exactly, a growing window would have an unpainted edge.
constexpr int storeStep = 512;

QRect toRect(const RECT& r) { return {r.left, r.top, std::max<int>(r.width(), 1), std::max<int>(r.height(), 1)}; }
RECT fromRect(const QRect& r) { return {r.left(), r.top(), r.left() + r.width(), r.top() + r.height()}; }
POINT fromPoint(QPointF p) { return {LONG(std::floor(p.x())), LONG(std::floor(p.y()))}; }

Qt::WindowFlags flagsFor(const HostSurfaceOptions& options) {
    Qt::WindowFlags flags = Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint;
    switch (options.kind) {
    // Only dialogs stay above their owner.
    case SurfaceKind::Normal: flags |= options.owner ? Qt::Dialog : Qt::Window; break;
    case SurfaceKind::Dialog: flags |= Qt::Dialog; break;
    case SurfaceKind::Popup: flags |= Qt::Popup; break;
    case SurfaceKind::Tooltip: flags |= Qt::ToolTip; break;
    }
    if (options.topMost) flags |= Qt::WindowStaysOnTopHint;
    return flags;
}

SurfaceState stateOf(Qt::WindowStates states) {
    if (states & Qt::WindowMinimized) return SurfaceState::Minimized;
    if (states & Qt::WindowFullScreen) return SurfaceState::FullScreen;
    if (states & Qt::WindowMaximized) return SurfaceState::Maximized;
    return SurfaceState::Normal;
}

Qt::Edges edgesOf(int hitTest) {
    switch (hitTest) {
    case HTLEFT: return Qt::LeftEdge;
    case HTRIGHT: return Qt::RightEdge;
    case HTTOP: return Qt::TopEdge;
    case HTBOTTOM: return Qt::BottomEdge;
    case HTTOPLEFT: return Qt::TopEdge | Qt::LeftEdge;
    case HTTOPRIGHT: return Qt::TopEdge | Qt::RightEdge;
    case HTBOTTOMLEFT: return Qt::BottomEdge | Qt::LeftEdge;
    case HTBOTTOMRIGHT: return Qt::BottomEdge | Qt::RightEdge;
    default: return {};
    }
}

// Calls the obsolete exposeEvent(): Qt recommends paint events, but a window that accepts them gets no expose events.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"
QRegion exposedRegion(const QExposeEvent& event) { return event.region(); }
#pragma GCC diagnostic pop

int buttonNumber(Qt::MouseButton button) {
    switch (button) {
    case Qt::LeftButton: return 1;
    case Qt::RightButton: return 2;
    case Qt::MiddleButton: return 3;
    default: return 0;
    }
}
} // namespace

Surface::Surface(HostClient& client, Keyboard& keyboard, uint64_t number, const HostSurfaceOptions& options,
                 QWindow* owner)
    : number(number)
    , client(client)
    , keyboard(keyboard)
    , store(this)
    , options(options) {
    setSurfaceType(RasterSurface);
    setFlags(flagsFor(options));
    if (owner) setTransientParent(owner);
    setTitle(QString::fromStdString(options.title));
    setGeometry(toRect(options.place));
    truth = geometry();
}

void Surface::appear(bool activate) {
    setProperty("_q_showWithoutActivating", !activate || options.noActivate);
    isToBeRaised = !activate && !options.noActivate;
    // Plasma and Xfce would raise the owner, too, above the window in which the user has gone on. So they learn who it
    // is only when this window is on the screen.
    QWindow* const owner = transientParent();
    if (isToBeRaised) setTransientParent(nullptr);
    setVisible(true);
    setTransientParent(owner);
    isOwnerBehind = isToBeRaised && owner;
    setGround(true); // showing may have created a new native window
    x11::flush();
    prepareStore(); // done while the window manager is working
}

void Surface::setGround(bool on) {
    if (!isVisible()) return;
    on ? x11::setBackground(*this, options.ground) : x11::removeBackground(*this);
}

void Surface::setPlace(const RECT& place) {
    setGeometry(toRect(place));
    if (!isVisible()) truth = geometry(); // hidden windows get no move events
}

void Surface::setState(SurfaceState wanted) {
    askedState = wanted;
    if (!x11::hasWindowManager()) return setStateWithoutManager(wanted);
    switch (wanted) {
    case SurfaceState::Normal: setWindowStates(Qt::WindowNoState); break;
    case SurfaceState::Minimized:
        isVisible() ? x11::minimize(*this) : setWindowStates(windowStates() | Qt::WindowMinimized);
        break;
    case SurfaceState::Maximized: setWindowStates(Qt::WindowMaximized); break;
    case SurfaceState::FullScreen: setWindowStates(Qt::WindowFullScreen); break;
    }
}

void Surface::setStateWithoutManager(SurfaceState wanted) {
    // Otherwise a minimized window would never come back, since there is no window manager.
    if (wanted == SurfaceState::Minimized || !screen()) return;
    if (state == SurfaceState::Normal) normalPlace = geometry();
    switch (wanted) {
    case SurfaceState::Maximized: setGeometry(screen()->availableGeometry()); break;
    case SurfaceState::FullScreen: setGeometry(screen()->geometry()); break;
    default: setGeometry(normalPlace); break;
    }
    newState = wanted;
}

void Surface::prepareStore() {
    const auto inSteps = [](int length, int screenLength) {
        return std::min((length + storeStep - 1) / storeStep * storeStep,
                        length > screenLength ? INT_MAX : screenLength);
    };
    const QSize most = screen() ? screen()->size() : QSize();
    // The state may change only after this call.
    const bool isFull = windowStates() & (Qt::WindowMaximized | Qt::WindowFullScreen);
    // A screen that mirrors a larger one is smaller than the windows that fill both.
    const QSize needed =
        isFull ? most.expandedTo(size()) : QSize(inSteps(width(), most.width()), inSteps(height(), most.height()));
    if (store.size() == needed) return;
    store.resize(needed);
    // Allocates the memory at once, which is much faster than page by page on first access, especially on virtual
    // machines.
    store.beginPaint(QRect(0, 0, 1, 1));
    if (auto* image = dynamic_cast<QImage*>(store.paintDevice())) {
        constexpr qsizetype page = 4096;
        const qsizetype size = image->sizeInBytes();
        uint8_t* const bits = image->bits();
        madvise(bits, size_t(size), MADV_POPULATE_WRITE);
        for (qsizetype at = 0; at < size; at += page)
            static_cast<volatile uint8_t*>(bits)[at] = 0;
    }
    store.endPaint();
}

void Surface::reportExposed(const QRegion& region) {
    std::vector<RECT> parts;
    for (const QRect& part : region)
        parts.push_back(fromRect(part));
    client.exposed(number, parts);
}

void Surface::present(std::span<const RECT> dirty) {
    QRegion region;
    for (const RECT& rect : dirty)
        if (!rect.empty()) region += toRect(rect);
    present(region);
}

void Surface::present(const QRegion& asked) {
    if (!isExposed()) return; // the next expose event presents the whole window
    const HostBuffer buffer = client.buffer(number);
    if (!buffer.pixels) return;
    const QRegion region = asked & QRect(0, 0, std::min(buffer.width, width()), std::min(buffer.height, height()));
    if (region.isEmpty()) return;

    prepareStore();
    store.beginPaint(region);
    auto* image = dynamic_cast<QImage*>(store.paintDevice());
    if (image && image->depth() == 32) {
        uint8_t* bits = image->bits();
        const size_t rowBytes = size_t(image->bytesPerLine());
        for (const QRect& part : region)
            for (int y = part.top(); y <= part.bottom(); ++y)
                std::memcpy(bits + size_t(y) * rowBytes + size_t(part.left()) * 4,
                            buffer.pixels + size_t(y) * buffer.rowBytes + size_t(part.left()) * 4,
                            size_t(part.width()) * 4);
    } else { // displays with less than 24 bits
        QPainter painter(store.paintDevice());
        const QImage source(buffer.pixels, buffer.width, buffer.height, qsizetype(buffer.rowBytes),
                            QImage::Format_RGB32);
        for (const QRect& part : region)
            painter.drawImage(part, source, part);
    }
    store.endPaint();
    store.flush(region);
}

// A second start during the same press would keep the window attached to the pointer after the release. So would a
// start after the release, if the program was busy during a quick drag.
bool Surface::handToManager(const std::function<bool()>& start) {
    if (!inManagersHands) inManagersHands = QGuiApplication::mouseButtons() && start();
    return inManagersHands;
}

bool Surface::startMove() {
    return handToManager([this] { return x11::hasWindowManager() && startSystemMove(); });
}

bool Surface::startResize(int hitTest) {
    const Qt::Edges edges = edgesOf(hitTest);
    return edges && handToManager([&] { return x11::hasWindowManager() && startSystemResize(edges); });
}

void Surface::inputBrokeOff() { inManagersHands = false; }

void Surface::reportChanges() {
    // The state first: if the window layer hasn't asked for it, it assumes a stored place, which the desktop's place
    // has to correct.
    if (auto changed = std::exchange(newState, std::nullopt); changed && *changed != state) {
        state = *changed;
        placeChanged |= std::exchange(askedState, std::nullopt) != changed;
        client.stateChanged(number, state);
    }
    if (std::exchange(placeChanged, false)) client.placed(number, fromRect(truth));
}

bool Surface::event(QEvent* event) {
    switch (event->type()) {
    case QEvent::Expose:
        if (!isExposed()) return true;
        if (std::exchange(isToBeRaised, false)) {
            raise();
            if (transientParent()) x11::setOwner(*this, *transientParent());
            x11::demandNoAttention(*this);
        }
        reportExposed(exposedRegion(*static_cast<QExposeEvent*>(event)));
        return true;
    case QEvent::Paint: // ignored: accepting it would suppress later expose events
        event->ignore();
        return false;
    case QEvent::Move:
        truth.moveTopLeft(static_cast<QMoveEvent*>(event)->pos());
        placeChanged = true;
        return true;
    case QEvent::Resize:
        truth.setSize(static_cast<QResizeEvent*>(event)->size());
        placeChanged = true;
        return true;
    case QEvent::WindowStateChange:
        if (x11::hasWindowManager()) newState = stateOf(windowStates());
        return true;
    case QEvent::Close:
        event->ignore();
        finishText();
        client.closeAsked(number);
        return true;
    case QEvent::FocusAboutToChange: finishText(); return true;
    case QEvent::FocusIn:
        reportChanges();
        if (std::exchange(isOwnerBehind, false) && transientParent()) transientParent()->raise();
        if (!std::exchange(focusOnLoan, false)) client.activated(number, true);
        return true;
    case QEvent::FocusOut:
        // While the window manager moves or resizes the window, it takes the focus away temporarily, which isn't
        // reported.
        if (inManagersHands)
            focusOnLoan = true;
        else
            focusLeft();
        return true;
    case QEvent::MouseButtonPress:
        inManagersHands = false;
        finishText();
        pointer(*static_cast<QMouseEvent*>(event), PointerAction::Down);
        return true;
    case QEvent::MouseButtonRelease:
        // The window manager may have taken over only after the release. It would hold the window until the next click.
        if (inManagersHands) x11::endMove(*this);
        pointer(*static_cast<QMouseEvent*>(event), PointerAction::Up);
        if (focusOnLoan) QTimer::singleShot(giveBackMilliseconds, this, &Surface::endLoan);
        return true;
    case QEvent::MouseButtonDblClick: return true; // sent in addition to the second press
    case QEvent::MouseMove:
        // After it was moved or resized, Qt sends an additional move, which is ignored.
        if (!inManagersHands) pointer(*static_cast<QMouseEvent*>(event), PointerAction::Move);
        return true;
    case QEvent::Leave: {
        HostPointer left;
        left.action = PointerAction::Leave;
        client.pointer(number, left);
        return true;
    }
    case QEvent::Wheel: wheel(*static_cast<QWheelEvent*>(event)); return true;
    case QEvent::KeyPress:
    case QEvent::KeyRelease: key(*static_cast<QKeyEvent*>(event)); return true;
    case QEvent::InputMethodQuery: {
        // Without this answer, accents typed with dead keys get lost.
        auto* query = static_cast<QInputMethodQueryEvent*>(event);
        if (query->queries() & Qt::ImEnabled) query->setValue(Qt::ImEnabled, true);
        if (query->queries() & Qt::ImCursorRectangle)
            query->setValue(Qt::ImCursorRectangle, toRect(client.caret()).translated(-position()));
        query->accept();
        return true;
    }
    case QEvent::InputMethod:
        insert(keyboard.composed(*static_cast<QInputMethodEvent*>(event)));
        client.composing(keyboard.unfinishedText().toStdString());
        QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle);
        return true;
    case QEvent::DragEnter:
    case QEvent::DragMove: {
        auto* over = static_cast<QDragMoveEvent*>(event);
        const unsigned answer = drag(event->type() == QEvent::DragEnter ? HostDrag::Enter : HostDrag::Over, *over);
        over->setDropAction(toDropAction(answer));
        over->setAccepted(answer != DropNone);
        return true;
    }
    case QEvent::DragLeave: {
        HostDrag left;
        left.step = HostDrag::Leave;
        left.screen = dragPoint;
        client.drag(number, left);
        dragged.reset();
        return true;
    }
    case QEvent::Drop: {
        auto* drop = static_cast<QDropEvent*>(event);
        const unsigned answer = drag(HostDrag::Drop, *drop);
        drop->setDropAction(toDropAction(answer));
        drop->setAccepted(answer != DropNone);
        dragged.reset();
        return true;
    }
    default: return QWindow::event(event);
    }
}

void Surface::pointer(const QMouseEvent& event, PointerAction action) {
    reportChanges();
    HostPointer report;
    report.action = action;
    report.screen = fromPoint(event.globalPosition());
    report.button = buttonNumber(event.button());
    report.keys = mouseKeys(event.buttons(), event.modifiers());
    report.time = uint32_t(event.timestamp());
    if (action == PointerAction::Move || report.button) client.pointer(number, report);
}

void Surface::wheel(const QWheelEvent& event) {
    const int step = event.angleDelta().y();
    if (step == 0) return;                            // fingers on a touchpad also move sideways
    if ((step > 0) != (wheelRest > 0)) wheelRest = 0; // the direction has changed
    wheelRest += step;
    const int notches = wheelRest / wheelNotch;
    if (notches == 0) return;
    wheelRest %= wheelNotch;
    HostPointer report;
    report.action = PointerAction::Wheel;
    report.screen = fromPoint(event.globalPosition());
    report.wheel = notches * wheelNotch;
    report.keys = mouseKeys(event.buttons(), event.modifiers());
    report.time = uint32_t(event.timestamp());
    client.pointer(number, report);
}

void Surface::key(const QKeyEvent& event) {
    if (keyboard.changesLayout(event)) client.inputLanguageChanged();
    // Some input methods pass shortcuts on without finishing the text first.
    if (event.type() == QEvent::KeyPress && event.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) finishText();
    for (const HostKey& report : keyboard.translate(event))
        client.key(number, report);
}

// Called before the focus may move, since the text belongs to the field that has it.
void Surface::finishText() {
    if (keyboard.unfinishedText().isEmpty()) return;
    insert(keyboard.finishText());
    client.composing({});
}

void Surface::insert(const QString& text) {
    if (!text.isEmpty()) client.inputText(number, text.toStdString());
}

// When the window manager is done, another window may have the focus.
void Surface::endLoan() {
    inManagersHands = false;
    if (std::exchange(focusOnLoan, false)) focusLeft();
}

void Surface::focusLeft() {
    // Reports the loss of the focus first, so that releasing the Alt key doesn't open a menu.
    client.activated(number, false);
    for (const HostKey& released : keyboard.releaseAll())
        client.key(number, released);
}

unsigned Surface::drag(HostDrag::Step step, const QDropEvent& event) {
    reportChanges();
    HostDrag report;
    report.step = step;
    report.screen = dragPoint = fromPoint(mapToGlobal(event.position()));
    report.allowed = fromDropActions(event.possibleActions());
    report.keys = mouseKeys(event.buttons(), event.modifiers());
    // Drags from other programs don't report the pressed button.
    if (!(report.keys & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON)) && step != HostDrag::Drop) report.keys |= MK_LBUTTON;
    if (!dragged || step == HostDrag::Enter) dragged = droppedData(event.mimeData());
    report.data = dragged;
    return client.drag(number, report) & report.allowed;
}
