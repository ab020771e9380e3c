#include "platform/desktop/qt_host/keyboard.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <algorithm>
#include <iterator>
#include <utility>

#include "platform/desktop/qt_host/x11.h"
#include "platform/windows/messages.h"

namespace {
struct Symbol {
    uint32_t first, last; // keysyms
    int virtualKey;       // for the first symbol; the others follow it
    bool extended = false;
};

constexpr Symbol symbols[] = {
    {0xFF08, 0xFF09, VK_BACK}, // backspace and tab
    {0xFE20, 0xFE20, VK_TAB},  // tab with shift
    {0xFF0B, 0xFF0B, VK_CLEAR},
    {0xFF0D, 0xFF0D, VK_RETURN},
    {0xFF13, 0xFF13, VK_PAUSE},
    {0xFF1B, 0xFF1B, VK_ESCAPE},
    {0xFF50, 0xFF50, VK_HOME, true},
    {0xFF51, 0xFF54, VK_LEFT, true}, // left, up, right, down
    {0xFF55, 0xFF55, VK_PRIOR, true},
    {0xFF56, 0xFF56, VK_NEXT, true},
    {0xFF57, 0xFF57, VK_END, true},
    {0xFF61, 0xFF61, VK_SNAPSHOT, true},
    {0xFF63, 0xFF63, VK_INSERT, true},
    {0xFF67, 0xFF67, VK_APPS, true},
    {0xFF6A, 0xFF6A, VK_HELP},
    {0xFF7F, 0xFF7F, VK_NUMLOCK, true},
    {0xFF8D, 0xFF8D, VK_RETURN, true}, // the keypad begins here
    {0xFF95, 0xFF95, VK_HOME},
    {0xFF96, 0xFF99, VK_LEFT},
    {0xFF9A, 0xFF9A, VK_PRIOR},
    {0xFF9B, 0xFF9B, VK_NEXT},
    {0xFF9C, 0xFF9C, VK_END},
    {0xFF9D, 0xFF9D, VK_CLEAR},
    {0xFF9E, 0xFF9E, VK_INSERT},
    {0xFF9F, 0xFF9F, VK_DELETE},
    {0xFFAA, 0xFFAB, VK_MULTIPLY}, // multiply and add
    {0xFFAC, 0xFFAC, VK_DECIMAL},
    {0xFFAD, 0xFFAE, VK_SUBTRACT}, // subtract and decimal
    {0xFFAF, 0xFFAF, VK_DIVIDE, true},
    {0xFFB0, 0xFFB9, VK_NUMPAD0},
    {0xFFBE, 0xFFD5, VK_F1},
    {0xFFE1, 0xFFE1, VK_SHIFT},
    {0xFFE2, 0xFFE2, VK_SHIFT},
    {0xFFE3, 0xFFE3, VK_CONTROL},
    {0xFFE4, 0xFFE4, VK_CONTROL, true},
    {0xFFE5, 0xFFE5, VK_CAPITAL},
    {0xFFE7, 0xFFE7, VK_MENU}, // with shift, alt becomes meta
    {0xFFE9, 0xFFE9, VK_MENU},
    {0xFFEA, 0xFFEA, VK_MENU, true},
    {0xFFFF, 0xFFFF, VK_DELETE, true},
    {0x20, 0x20, VK_SPACE},
    {'a', 'z', 'A'},
    {'A', 'Z', 'A'},
    {'+', '+', VK_OEM_PLUS},
    {',', ',', VK_OEM_COMMA},
    {'-', '-', VK_OEM_MINUS},
    {'.', '.', VK_OEM_PERIOD},
};

// Virtual keys by their position on the usual keyboard, for layouts with non-Latin letters and for keys with other
// symbols.
constexpr int firstPlace = 20;
constexpr uint8_t places[] = {VK_OEM_MINUS, VK_OEM_PLUS,   0,   0,   'Q', 'W', 'E', 'R', 'T', 'Y', 'U', 'I', 'O',
                              'P',          219,           221, 0,   0,   'A', 'S', 'D', 'F', 'G', 'H', 'J', 'K',
                              'L',          186,           222, 192, 0,   220, 'Z', 'X', 'C', 'V', 'B', 'N', 'M',
                              VK_OEM_COMMA, VK_OEM_PERIOD, 191};
constexpr int extraKeyCode = 94; // beside the left shift key
constexpr uint32_t levelThreeShift = 0xFE03;

int placeKey(int keyCode) {
    if (keyCode >= 10 && keyCode <= 18) return '1' + keyCode - 10;
    if (keyCode == 19) return '0';
    if (keyCode == extraKeyCode) return 226;
    int place = keyCode - firstPlace;
    return place >= 0 && place < int(std::size(places)) ? places[place] : 0;
}

const Symbol* findSymbol(uint32_t keySymbol) {
    const auto* found = std::find_if(std::begin(symbols), std::end(symbols), [&](const Symbol& symbol) {
        return keySymbol >= symbol.first && keySymbol <= symbol.last;
    });
    return found == std::end(symbols) ? nullptr : found;
}
} // namespace

bool Keyboard::changesLayout(const QKeyEvent& event) {
    constexpr int groupShift = 13; // where the X server stores the layout in the state of a key event
    const uint32_t now = event.nativeModifiers() >> groupShift & 3;
    return std::exchange(layout, now).value_or(now) != now;
}

// While a key is held, the X server sends a release and a press with the same time for each repeat. Qt's own answer
// isn't reliable: it misses repeats whose press hasn't arrived yet when it handles the release, and if a held key was
// released in another program, it takes the next press for a repeat.
std::vector<HostKey> Keyboard::translate(const QKeyEvent& event) {
    const Stroke stroke{int(event.nativeScanCode()), uint32_t(event.timestamp())};
    const std::optional<Stroke> before = std::exchange(doubtful, std::nullopt);
    std::vector<HostKey> keys;
    const auto add = [&](const std::optional<HostKey>& key) {
        if (key) keys.push_back(*key);
    };
    if (before && before != stroke) add(release(*before));
    if (event.type() == QEvent::KeyPress)
        add(press(event, before == stroke));
    else if (event.isAutoRepeat() || x11::keyIsDown(stroke.keyCode))
        doubtful = stroke;
    else
        add(release(stroke));
    return keys;
}

std::optional<HostKey> Keyboard::release(const Stroke& stroke) {
    auto pressed = held.extract(stroke.keyCode);
    if (!pressed) return std::nullopt;
    HostKey key = pressed.mapped();
    key.down = key.repeat = false;
    key.text.clear();
    key.time = stroke.time;
    return key;
}

std::optional<HostKey> Keyboard::press(const QKeyEvent& event, bool isRepeat) {
    const int keyCode = int(event.nativeScanCode());
    const uint32_t keySymbol = event.nativeVirtualKey();
    // AltGr selects characters; as an Alt key it would open menus.
    if (keySymbol == levelThreeShift) return std::nullopt;
    HostKey key;
    // The keys of the digit row count as digits, whatever symbols the layout has there.
    if (keyCode >= 10 && keyCode <= 19) {
        key.virtualKey = placeKey(keyCode);
    } else if (const Symbol* symbol = findSymbol(keySymbol)) {
        key.virtualKey = symbol->virtualKey + int(keySymbol - symbol->first);
        key.extended = symbol->extended;
    } else {
        key.virtualKey = placeKey(keyCode);
    }
    key.scanCode = keyCode >= 8 ? keyCode - 8 : 0;
    key.down = true;
    key.repeat = isRepeat;
    key.time = uint32_t(event.timestamp());
    // The event of a modifier contains the state before the press.
    key.shift = event.modifiers().testFlag(Qt::ShiftModifier) || key.virtualKey == VK_SHIFT;
    key.control = event.modifiers().testFlag(Qt::ControlModifier) || key.virtualKey == VK_CONTROL;
    key.alt = event.modifiers().testFlag(Qt::AltModifier) || key.virtualKey == VK_MENU;
    // Qt also provides texts for shortcuts. A field would insert some of them: Ctrl+Minus must not type a minus. With
    // others the window layer couldn't add the right one: Ctrl+Space would be a zero, which marks nothing.
    const bool isShortcut = key.control && !key.alt;
    if (key.virtualKey != VK_DELETE && !isShortcut) key.text = event.text().toStdString();
    held[keyCode] = key;
    if (key.virtualKey) seenKeyCodes[key.virtualKey] = keyCode;
    return key;
}

std::vector<HostKey> Keyboard::releaseAll() {
    std::vector<HostKey> released;
    for (auto& [keyCode, key] : held) {
        key.down = key.repeat = false;
        key.text.clear();
        released.push_back(key);
    }
    held.clear();
    return released;
}

bool Keyboard::isDown(int virtualKey) const {
    switch (virtualKey) {
    case VK_SHIFT: return x11::keyIsDown(50) || x11::keyIsDown(62);
    case VK_CONTROL: return x11::keyIsDown(37) || x11::keyIsDown(105);
    case VK_MENU: return x11::keyIsDown(64);
    case VK_ESCAPE: return x11::keyIsDown(9);
    case VK_SPACE: return x11::keyIsDown(65);
    default: break;
    }
    if (auto seen = seenKeyCodes.find(virtualKey); seen != seenKeyCodes.end()) return x11::keyIsDown(seen->second);
    for (int keyCode = 10; keyCode <= extraKeyCode; ++keyCode)
        if (placeKey(keyCode) == virtualKey) return x11::keyIsDown(keyCode);
    // The key wasn't pressed in one of our windows.
    return std::any_of(std::begin(symbols), std::end(symbols), [&](const Symbol& symbol) {
        const int offset = virtualKey - symbol.virtualKey, most = int(symbol.last - symbol.first);
        return offset >= 0 && offset <= most && x11::keyIsDown(x11::keyCodeOf(symbol.first + uint32_t(offset)));
    });
}

QString Keyboard::composed(const QInputMethodEvent& event) {
    if (isFinishing) return {}; // reset() may send the text, too
    const QString& text = event.commitString();
    unfinished = event.preeditString();
    const bool isRepeated = !text.isEmpty() && text == finished;
    if (!text.isEmpty() || !unfinished.isEmpty()) finished.clear();
    return isRepeated ? QString() : text;
}

QString Keyboard::finishText() {
    finished = std::exchange(unfinished, {});
    isFinishing = true;
    QGuiApplication::inputMethod()->reset();
    isFinishing = false;
    return finished;
}

unsigned mouseKeys(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers) {
    return (buttons.testFlag(Qt::LeftButton) ? MK_LBUTTON : 0u) |
           (buttons.testFlag(Qt::RightButton) ? MK_RBUTTON : 0u) |
           (buttons.testFlag(Qt::MiddleButton) ? MK_MBUTTON : 0u) |
           (modifiers.testFlag(Qt::ShiftModifier) ? MK_SHIFT : 0u) |
           (modifiers.testFlag(Qt::ControlModifier) ? MK_CONTROL : 0u);
}
