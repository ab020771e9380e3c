#include "photo_browser/publishing/option_page.h"

#include <algorithm>

#include "look_tokens.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"

namespace {
constexpr int firstControl = 100; // ids of dialog buttons are smaller

DialogTemplate emptyPage() {
    DialogTemplate page;
    page.flags = DialogTemplate::Page;
    return page;
}
} // namespace

COptionPage::COptionPage(std::function<void()> changed)
    : CDialog(emptyPage())
    , changed(std::move(changed)) {}

COptionPage::~COptionPage() = default;

const MessageMap& COptionPage::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(), on<WM_SIZE>(&COptionPage::OnSize)};
    return map;
}

void COptionPage::Add(CWnd& window, CTemplateControl& owner, DWORD style, std::string_view text, bool seen) {
    window.Create(*this, firstControl + int(owners.size()), {}, WS_CHILD | (seen ? DWORD(WS_VISIBLE) : 0) | style,
                  text);
    owners[window] = &owner;
}

void COptionPage::NeedLabelColumn(int indent, const std::string& label) {
    SIZE size;
    GetTextExtentPoint(CClientDC(nullptr), label, &size);
    int& column = labelColumns[indent];
    column = std::max(column, int(size.cx) + px(look::spaceLabelGap));
}

int COptionPage::GetLabelColumn(int indent) const {
    if (indent <= 0) return 0;
    const auto needed = labelColumns.find(indent);
    return std::max(unitsAcross(indent) + px(look::spaceInline), needed == labelColumns.end() ? 0 : needed->second);
}

Answer COptionPage::OnCommand(UINT id, int code, HWND control) {
    const auto owner = owners.find(control);
    if (isOpen && owner != owners.end()) owner->second->OnNotice(control, code);
    return CDialog::OnCommand(id, code, control);
}

void COptionPage::OnSize(int, SIZE client) {
    Default();
    if (content) content->Move({0, 0, client.cx, client.cy});
}
