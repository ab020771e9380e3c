/*
 * Fills a newly drawn frame with an empty text or a small table, then, once the object is made,
 * opens the editor that fits it so that its contents can be written at once.
 */
#include "v3_engine/editing/text_makers.h"

#include "v3_engine/editing/editors.h"
#include "v3_engine/tables/table.h"
#include "v3_engine/texts/para_text.h"

void V3WritingMaker::OnMade(const CV3Place& place) { startEditing(document, editorFor(place, document, view)); }

std::shared_ptr<CV3Object> V3FrameTextMaker::Make(const Frame& frame) {
    auto text = std::make_shared<CV3ParaText>();
    text->SetDocument(&document);
    text->SetCorners(frame, nullptr);
    const CV3TextStyleUse style = addTextStyle(document.GetTextStyles(), document.GetDefaultTextStyle());
    // Without any characters, the content still holds one entry for the text's style.
    text->SetContent({{}, {{style, style, 0}}}, nullptr);
    return text;
}

std::shared_ptr<CV3Object> V3TableMaker::Make(const Frame& frame) {
    constexpr size_t columns = 3, rows = 3; // users can add more
    auto table = std::make_shared<CV3Table>();
    table->SetDocument(&document);
    table->SetCorners(frame, nullptr);
    table->BuildGrid(columns, rows, nullptr);
    return table;
}
