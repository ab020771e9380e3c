/*
 * Keeps the views of a document in a numbered list and passes commands on to them. New views enter
 * through add(), which first brings them to the current nesting state, and forEach() walks the
 * list by means of next(). SendCommand() maintains the nesting depths that add() consults.
 */
#include "drawing/document/view_list.h"

#include <algorithm>

Holder<IVnxView> CPaintServer::AddPaintOnHWND(HWND window, int flags, const RECT* area) {
    auto view = makeView ? makeView(document, window, flags, area) : Holder<IVnxView>();
    if (view) add(view, window);
    return view;
}

void CPaintServer::add(Holder<IVnxView> view, HWND window) {
    // The new view joins updates and database locks that are in progress.
    if (updates > 0) view->Command(IVnxView::beginUpdate, nullptr);
    if (databases > 0) view->Command(IVnxView::leaveDatabase, nullptr);
    // Numbers start at 1 and only grow, so the list stays sorted and position 0 lies before the
    // first view.
    views.push_back({++lastNumber, window, std::move(view)});
}

void CPaintServer::remove(IVnxView* view) {
    std::erase_if(views, [&](const Entry& entry) { return entry.view.get() == view; });
}

Holder<IVnxView> CPaintServer::next(uint32_t& position) const {
    // Looks for the first greater number, so the view at the position may be gone: at position 1,
    // with views 1 and 2 removed, it finds 3.
    const auto found = std::ranges::upper_bound(views, position, {}, &Entry::number);
    position = found == views.end() ? 0 : found->number;
    return found == views.end() ? Holder<IVnxView>() : found->view;
}

Holder<IVnxView> CPaintServer::findByWindow(HWND window) const {
    const auto found = std::ranges::find(views, window, &Entry::window);
    return found == views.end() ? Holder<IVnxView>() : found->view;
}

void CPaintServer::SendCommand(IVnxView* skip, int command, void* data) {
    if (command == IVnxView::drawTextAsCurves || command == IVnxView::drawTextAsText)
        textAsCurves = command == IVnxView::drawTextAsCurves;
    auto begin = [](int& nesting) { return nesting++ == 0; };
    // An end command without a begin is dropped and leaves the depth at 0.
    auto end = [](int& nesting) { return nesting > 0 && --nesting == 0; };
    using View = IVnxView;
    const bool passOn = command == View::beginUpdate     ? begin(updates)
                        : command == View::endUpdate     ? end(updates)
                        : command == View::leaveDatabase ? begin(databases)
                        : command == View::enterDatabase ? end(databases)
                                                         : true;
    if (passOn) forEach([&](IVnxView& view) { view.Command(command, data); }, skip);
}

void CPaintServer::SetOrigin(POINT origin) {
    forEach([&](IVnxView& view) { view.SetOrigin(&origin); });
}
