// Parts of frame texts on the clipboard: with all their looks for other frame texts, plain and rich for other programs.
#pragma once

#include "platform/windows/window.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/texts/text_block.h"

bool copyText(HWND owner, CV3DocData& document, std::span<const CV3TextChar> characters);

bool hasTextToPaste();
// Nothing when there is none, or when it is damaged. Plain text looks as asked for; letters that no character set has
// become question marks. Handles are those of the document, or 0.
std::vector<CV3LooseText> getTextToPaste(HWND owner, const CV3DocData& document, const CV3TextStyle& like);
