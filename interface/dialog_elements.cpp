#include "interface/dialog_elements.h"

#include "platform/windows/window.h"

DialogElement* FindElement(std::vector<DialogElement>& elements, int id) {
    for (DialogElement& element : elements) {
        if (element.id == id) return &element;
        if (DialogElement* inside = FindElement(element.children, id)) return inside;
    }
    return nullptr;
}

void RemoveElement(std::vector<DialogElement>& elements, int id) {
    std::erase_if(elements, [id](const DialogElement& element) { return element.id == id; });
    for (DialogElement& element : elements)
        RemoveElement(element.children, id);
}

void MakeRoomForStrip(DialogTemplate& description) {
    constexpr int roomWidth = 82, widening = 89; // the strip extends to the edges of the dialog
    DialogElement room{.style = WS_CHILD, .flags = DialogElement::Grow, .width = roomWidth, .windowClass = "Static"};
    DialogElement rest{.kind = DialogElement::Column, .children = std::move(description.children)};
    description.children = {{.kind = DialogElement::Row, .children = {std::move(room), std::move(rest)}}};
    description.width += widening;
}
