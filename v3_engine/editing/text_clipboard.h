// Copies and pastes parts of frame texts: with all styles between frame texts, as plain text and RTF for other
// programs.
#pragma once

#include "platform/windows/window.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/texts/text_block.h"

bool copyText(HWND owner, CV3DocData& document, std::span<const CV3TextChar> characters);

bool hasTextToPaste();
// Returns nothing if there is no text, or if it is damaged. Plain text gets the style `like`; letters that no character
// set contains become question marks. Handles are those of this document, or 0.
std::vector<CV3LooseText> getTextToPaste(HWND owner, const CV3DocData& document, const CV3TextStyle& like);
