// Text with all its looks as other frame texts take it from the clipboard, also those of other documents.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/texts/text_content.h"

// Characters that look alike, outside of any document.
struct CV3LooseText {
    std::string codes;
    CV3TextStyle style;
    uint32_t handle = 0; // of the style, in the document that it came from
};

// From UTF-8. They look as asked for, but have other character sets where one set hasn't all of them. What none has
// becomes a question mark.
std::vector<CV3LooseText> encodeLetters(const std::string& letters, const CV3TextStyle& like);

std::vector<uint8_t> writeTextBlock(std::span<const CV3TextChar> characters, const CV3Mapper& mapper,
                                    CV3TextSource source);

struct CV3TextBlock {
    enum Kind { sound, damaged, outdated } kind = damaged; // the last is for nobody here
    CV3TextSource source;
    std::vector<CV3LooseText> texts;
};
CV3TextBlock readTextBlock(std::span<const uint8_t> bytes);
