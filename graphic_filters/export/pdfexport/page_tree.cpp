/*
 * Builds the page tree from the leaves up, with one open node for each level. lift() hangs a node
 * on the next level before writing it, so that its parent has a number by then; write() empties
 * the node for reuse.
 */
#include "graphic_filters/export/pdfexport/page_tree.h"

#include <fmt/format.h>

namespace {
constexpr size_t mostChildren = 6;
}

void PageTree::hang(size_t level, int child) {
    Knot& knot = levels[level];
    if (knot.children.empty()) knot.object = file.reserve();
    knot.children.push_back(child);
}

int PageTree::addPage() {
    // Full nodes are lifted only when another page comes, so parent() stays right for the latest
    // page. Page 7 writes the first node.
    for (size_t level = 0; level + 1 < levels.size() && levels[level].children.size() == mostChildren; ++level)
        lift(level);
    const int page = file.reserve();
    hang(0, page);
    ++levels[0].pages;
    return page;
}

void PageTree::lift(size_t level) {
    hang(level + 1, levels[level].object);
    levels[level + 1].pages += levels[level].pages;
    write(level);
}

void PageTree::write(size_t level) {
    Knot& knot = levels[level];
    file.open(knot.object);
    file.line("<<\r\n/Type /Pages");
    if (level + 1 < levels.size() && levels[level + 1].object)
        file.line("/Parent " + PdfFile::reference(levels[level + 1].object));
    std::string children = "/Kids [ ";
    for (int child : knot.children)
        children += PdfFile::reference(child) + ' ';
    file.line(children + ']');
    file.line(fmt::format("/Count {}\r\n>>", knot.pages));
    file.close();
    knot = {};
}

int PageTree::finish() {
    // Needs at least one page, or the search would run past the first level.
    size_t top = levels.size() - 1;
    while (levels[top].children.empty())
        --top;
    for (size_t level = 0; level < top; ++level)
        if (!levels[level].children.empty()) lift(level);
    const int root = levels[top].object;
    write(top);
    return root;
}
