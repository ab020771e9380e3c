// Converts Qt's key events to those of the window layer.
#pragma once

#include <QKeyEvent>

#include <map>
#include <optional>
#include <vector>

#include "platform/windows/host.h"

class Keyboard {
public:
    // Empty for keys that the window layer must not get. A release may come together with the next key.
    std::vector<HostKey> translate(const QKeyEvent& event);
    bool changesLayout(const QKeyEvent& event); // the key was typed with another keyboard layout than the previous one
    // The keys that were pressed when the focus was lost: their release won't be reported.
    std::vector<HostKey> releaseAll();
    bool isDown(int virtualKey) const; // the current state

    // An input method composes texts from several keys. Both functions return what must be inserted.
    QString composed(const QInputMethodEvent& event);
    const QString& unfinishedText() const { return unfinished; }
    QString finishText(); // ends the composition with the text so far

private:
    struct Stroke {
        int keyCode = 0;
        uint32_t time = 0;
        bool operator==(const Stroke&) const = default;
    };
    std::optional<HostKey> press(const QKeyEvent& event, bool isRepeat);
    std::optional<HostKey> release(const Stroke& stroke);

    std::optional<Stroke> doubtful; // a release of a key that was still down; the next event tells whether it repeats
    std::map<int, HostKey> held;    // by key code, since the release may have another symbol than the press
    // The key code that was last used for each virtual key, which depends on the layout.
    std::map<int, int> seenKeyCodes;
    std::optional<uint32_t> layout; // index of the current layout
    QString unfinished;
    QString finished; // by finishText(); some input methods send this text once more when they are reset
    bool isFinishing = false;
};

unsigned mouseKeys(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers); // returns MK_ flags
