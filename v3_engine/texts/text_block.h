// The clipboard format for text with all its styles, also for texts of other documents.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/texts/text_content.h"

// Characters of the same style that don't belong to a document.
struct CV3LooseText {
    std::string codes;
    CV3TextStyle style;
    uint32_t handle = 0; // of the style in the original document; 0: unknown
};

// Converts UTF-8 to characters in the given style. Letters that its character set doesn't contain get another set;
// those that no set contains become question marks.
std::vector<CV3LooseText> encodeLetters(const std::string& letters, const CV3TextStyle& like);

std::vector<uint8_t> writeTextBlock(std::span<const CV3TextChar> characters, const CV3Mapper& mapper,
                                    CV3TextSource source);

struct CV3TextBlock {
    enum Kind { sound, damaged, outdated } kind = damaged; // outdated: an older format, which isn't read
    CV3TextSource source;
    std::vector<CV3LooseText> texts;
};
CV3TextBlock readTextBlock(std::span<const uint8_t> bytes);
