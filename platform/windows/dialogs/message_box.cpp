#include <algorithm>
#include <optional>

#include "Platform_pictures_ids.h"
#include "Platform_texts_ids.h"
#include "look_tokens.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/edit_lines.h"
#include "platform/windows/desktop_link.h"
#include "platform/windows/dialogs/dialog_window.h"
#include "platform/windows/dialogs/message_buttons.h"
#include "platform/windows/resources.h"

namespace {
constexpr int boxWidth = 400, linePitch = 19, signSize = 24;
constexpr POINT signPlace{4, 6}, textPlace{44, 3};
constexpr int plainWidth = boxWidth - 2 * (look::spaceMargin + look::lineWidth);
constexpr int textWidth = plainWidth - textPlace.x - look::spaceMargin;

EditLines linesOf(std::string_view text, bool sign) {
    EditLines lines;
    lines.layOut(text, GetInterfaceFont(), true, px(sign ? textWidth : plainWidth), 0);
    return lines;
}

// The icon and the text beside it. The control's id is that of the icon.
class MessageContent : public Control {
    void paint(HDC dc, const RECT& area) override {
        FillSolidRect(dc, area, themeColor(Color::Face));
        bool sign = id() > 0;
        if (sign)
            Style::icon(dc, area.left + px(signPlace.x), area.top + px(signPlace.y), UINT(id()),
                        themeColor(id() == Platform_ids::WarningSign ? Color::Warning : Color::Icon));
        std::string message = text();
        EditLines lines = linesOf(message, sign);
        const bool besideSign = sign && lines.all().size() == 1; // a single line is vertically centred beside the icon
        int x = area.left + (sign ? px(textPlace.x) : 0), y = area.top + px(besideSign ? signPlace.y : textPlace.y);
        y += (px(besideSign ? signSize : linePitch) - lines.lineHeight()) / 2;
        SetTextColor(dc, themeColor(Color::ButtonText));
        for (const EditLines::Line& line : lines.all()) {
            TextOut(dc, x, y, lines.shown(line.start, line.end));
            y += px(linePitch);
        }
    }
    UINT dialogCode(const MSG*) const override { return DLGC_STATIC; }
};

// Any command closes the box. Escape and the close button of the caption arrive as IDCANCEL.
intptr_t procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM) {
    if (message == WM_INITDIALOG) return true;
    if (message != WM_COMMAND) return false;
    int id = LOWORD(wParam);
    bool known = GetDlgItem(dialog, id);
    EndDialog(dialog, known ? id : int(GetWindowLong(dialog, GWL_USERDATA)));
    return true;
}

// Text that the user goes on typing when a message comes up. Its blanks and its Enter must not answer the message. Only
// characters that reach the message count: after a name typed elsewhere, a quick Enter may well be the answer.
class StrayText {
public:
    explicit StrayText(HWND dialog)
        : dialog(dialog) {}

    // Returns true if the key is to be ignored.
    bool contains(const MSG& message) {
        if (message.hwnd != dialog && !IsChild(dialog, message.hwnd)) return false;
        if (message.message == WM_CHAR && message.wParam > ' ') lastCharacter = windowClock();
        if (message.message != WM_KEYDOWN || !lastCharacter || windowClock() - *lastCharacter >= pause) return false;
        switch (message.wParam) {
        case VK_SPACE: return true;
        case VK_RETURN: lastCharacter.reset(); return true;
        case VK_TAB:
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
        case VK_DOWN: lastCharacter.reset(); // the user has seen the message
        }
        return false;
    }

private:
    static constexpr uint64_t pause = 1000; // ms without a character, after which the text has ended
    const HWND dialog;
    std::optional<uint64_t> lastCharacter; // a value of windowClock()
};

DialogElement buttonElement(const MessageButton& button, bool isDefault) {
    DialogElement element;
    element.windowClass = "Button";
    element.id = button.id;
    element.text = button.text;
    element.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | (isDefault ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON);
    return element;
}
} // namespace

int ShowMessage(HWND owner, std::string_view text, std::string_view caption, MessageSign sign,
                const std::vector<MessageButton>& buttons, int defaultId, int escapeId) {
    constexpr int signs[] = {0, Platform_ids::QuestionSign, Platform_ids::WarningSign};
    constexpr int belowButtons = 2; // more space than in other dialogs
    DialogElement content;
    content.windowClass = "MessageContent";
    content.id = signs[int(sign)];
    content.text = text;
    content.style = WS_CHILD | WS_VISIBLE;
    content.width = plainWidth;
    int lines = int(linesOf(text, sign != MessageSign::None).all().size());
    content.height =
        std::max(textPlace.y + lines * linePitch + 2, sign == MessageSign::None ? 0 : signPlace.y + signSize);
    DialogElement row;
    row.kind = DialogElement::Buttons;
    for (const MessageButton& button : buttons)
        row.children.push_back(buttonElement(button, button.id == defaultId));
    DialogTemplate dialog;
    dialog.title = caption;
    dialog.height = look::dialogCaption + look::lineWidth + 2 * look::spaceMargin + content.height + look::spaceGroup +
                    look::buttonHeight + belowButtons;
    dialog.children = {content, row};

    // Work in the background may report to a window that has opened a dialog meanwhile. The message belongs to that
    // dialog, which could otherwise hide it, but not end before it.
    if (owner && !IsWindowEnabled(GetTopLevel(owner)) && GetModalDialog()) owner = GetModalDialog();
    HWND window = CreateDialogIndirectParam(dialog, nullptr, owner, procedure, 0);
    if (!window) return 0;
    SetWindowLong(window, GWL_USERDATA, escapeId);
    SetFocus(GetDlgItem(window, defaultId));
    StrayText strayText(window);
    const auto result = int(RunModalDialog(window, [&](MSG& message) { return strayText.contains(message); }));
    DestroyWindow(window);
    // -1: the program is quitting. Answer with the escape button, or callers that repeat the question never end.
    return result == -1 ? escapeId : result;
}

MessageButtons messageButtons(UINT flags) {
    struct Set {
        std::vector<int> ids;
        int escape;
    };
    static const Set sets[] = {{{IDOK}, IDOK},
                               {{IDOK, IDCANCEL}, IDCANCEL},
                               {{IDABORT, IDRETRY, IDIGNORE}, IDABORT},
                               {{IDYES, IDNO, IDCANCEL}, IDCANCEL},
                               {{IDYES, IDNO}, IDNO},
                               {{IDRETRY, IDCANCEL}, IDCANCEL}};
    const Set& set = sets[std::min<UINT>(flags & 15, std::size(sets) - 1)];
    std::vector<MessageButton> buttons;
    for (int id : set.ids)
        buttons.push_back({id, LoadString(platformResources(), UINT(Platform_ids::OkText + id - IDOK))});
    size_t first = std::min<size_t>(flags >> 8 & 3, buttons.size() - 1);
    UINT icon = flags & 0xF0;
    MessageSign sign = icon == MB_ICONQUESTION                          ? MessageSign::Question
                       : icon == MB_ICONERROR || icon == MB_ICONWARNING ? MessageSign::Warning
                                                                        : MessageSign::None;
    return {buttons, buttons[first].id, set.escape, sign};
}

int MessageBox(HWND owner, std::string_view text, std::string_view caption, UINT flags) {
    const MessageButtons usual = messageButtons(flags);
    return ShowMessage(owner, text, caption, usual.sign, usual.buttons, usual.defaultId, usual.escapeId);
}

void registerMessageContent() { registerControl<MessageContent>("MessageContent"); }
