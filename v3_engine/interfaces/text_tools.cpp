/*
 * Recolours a text by changing a copy of its content and handing it back in one SetContent() call,
 * so there is one change to undo.
 */
#include "v3_engine/interfaces/text_tools.h"

#include <map>

#include "v3_engine/document/document_data.h"

void setTextColor(CV3ParaText& text, COLORREF color, const CV3Place* undo) {
    CV3TextContent content = text.GetContent();
    std::map<uint32_t, CV3TextStyleUse> colored; // by the handles of the old styles
    for (CV3TextChar& character : content.characters) {
        const CV3TextStyle* style = character.GetStyle();
        if (!style) continue;
        // A handle met for the first time gets an empty use, which the next test detects. So 500
        // letters in two styles need only two new styles.
        CV3TextStyleUse& use = colored[character.style.GetHandle()];
        if (!use.GetHandle()) {
            CV3TextStyle changed = *style;
            changed.color = CV3Color(color);
            use = addTextStyle(text.GetDocument()->GetTextStyles(), changed);
        }
        character.style = use;
    }
    text.SetContent(std::move(content), undo);
}
