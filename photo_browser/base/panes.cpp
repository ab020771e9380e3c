/*
 * Keeps a factory for each kind of pane, so panes can be created without knowing their classes. A
 * kind without a factory gets an empty pane.
 */
#include "photo_browser/base/panes.h"

#include <map>

#include "photo_browser/base/empty_panes.h"
#include "platform/windows/window.h"

namespace {
std::map<PaneKind, PaneFactory>& factories() {
    // Created on first use, so factories can be registered even during static initialisation.
    static std::map<PaneKind, PaneFactory> all;
    return all;
}
} // namespace

bool Pane::HasKeys() const { return GetFocus() == PaneWindow() || IsChild(PaneWindow(), GetFocus()); }

// A second registration replaces the first.
void RegisterPane(PaneKind kind, PaneFactory factory) { factories()[kind] = std::move(factory); }

bool HasPane(PaneKind kind) { return factories().contains(kind); }

std::unique_ptr<Pane> CreatePane(PaneKind kind, HWND parent, CAppContext& context) {
    const auto found = factories().find(kind);
    return found == factories().end() ? CreateEmptyPane(kind, parent) : found->second(parent, context);
}
