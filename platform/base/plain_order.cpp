/*
 * Turns a text into a key whose byte order is the sort order. The table lists accented letters by
 * base letter and is turned around once into a map, which plainOrderKey() asks for each letter
 * outside ASCII. The key has three parts, written in one pass: base letters, letters with accents,
 * and case.
 */
#include "platform/base/plain_order.h"

#include <unordered_map>

#include "platform/base/text.h"

namespace {
struct Family {
    const char* base;
    // All letters that are sorted like the base letter unless the texts are otherwise equal.
    std::u32string_view letters;
};
// Letters are folded before the search, so only their folded forms belong here. A letter listed
// twice would get the base of the later row.
constexpr Family families[] = {
    {"a", U"àáâãäåāăąǎǟǡǻȁȃȧḁạảấầẩẫậắằẳẵặ"},
    {"ae", U"æǣǽ"},
    {"b", U"ḃḅḇ"},
    {"c", U"çćĉċčḉ"},
    {"d", U"ďđḋḍḏḑḓ"},
    {"e", U"èéêëēĕėęěȅȇȩḕḗḙḛḝẹẻẽếềểễệ"},
    {"f", U"ḟ"},
    {"g", U"ĝğġģǧǵḡ"},
    {"h", U"ĥħȟḣḥḧḩḫẖ"},
    {"i", U"ìíîïĩīĭįıǐȉȋḭḯỉị"},
    {"j", U"ĵǰ"},
    {"k", U"ķǩḱḳḵ"},
    {"l", U"ĺļľŀłḷḹḻḽ"},
    {"m", U"ḿṁṃ"},
    {"n", U"ñńņňǹṅṇṉṋ"},
    {"o", U"òóôõöøōŏőơǒǫǭǿȍȏȫȭȯȱṍṏṑṓọỏốồổỗộớờởỡợ"},
    {"oe", U"œ"},
    {"p", U"ṕṗ"},
    {"r", U"ŕŗřȑȓṙṛṝṟ"},
    {"s", U"śŝşšșṡṣṥṧṩ"},
    {"ss", U"ß"},
    {"t", U"ţťŧțṫṭṯṱẗ"},
    {"u", U"ùúûüũūŭůűųưǔǖǘǚǜȕȗṳṵṷṹṻụủứừửữự"},
    {"v", U"ṽṿ"},
    {"w", U"ŵẁẃẅẇẉẘ"},
    {"x", U"ẋẍ"},
    {"y", U"ýÿŷȳẏẙỳỵỷỹ"},
    {"z", U"źżžẑẓẕ"},
    {"α", U"ά"},
    {"ε", U"έ"},
    {"η", U"ή"},
    {"ι", U"ΐίϊ"},
    {"ο", U"ό"},
    {"υ", U"ΰϋύ"},
    {"ω", U"ώ"},
    {"е", U"ё"}, // from here on Cyrillic
};

// Null means that the letter has no base and is sorted by its own code.
const char* baseOf(char32_t letter) {
    static const auto bases = [] {
        std::unordered_map<char32_t, const char*> all;
        for (const Family& family : families)
            for (char32_t member : family.letters)
                all[member] = family.base;
        return all;
    }();
    auto found = bases.find(letter);
    return found == bases.end() ? nullptr : found->second;
}

bool isAccent(char32_t letter) {
    return letter >= 0x300 && letter < 0x370;
} // combining accents, as some systems write them in file names, follow their letter
} // namespace

std::string plainOrderKey(std::string_view text) {
    std::string letters, accents, cases;
    // Enough for ASCII texts: each letter adds one byte to each part, and there are two
    // separators.
    letters.reserve(text.size() * 3 + 2);
    for (size_t at = 0; at < text.size();) {
        const char32_t letter = nextCodePoint(text, at), folded = foldCase(letter);
        const char* base = folded < 0x80 ? nullptr : baseOf(folded);
        if (base)
            letters += base;
        else if (!isAccent(folded))
            appendCodePoint(letters, folded);
        appendCodePoint(accents, folded);
        // Lower case gets the smaller digit and so comes first among texts that are otherwise
        // equal.
        cases += folded == letter ? '1' : '2';
    }
    // The separator is smaller than any printable character, so "ab" comes before "abc". A later
    // part counts only if the earlier ones are equal: "ß" and "ss" both begin with "ss", and the
    // second part puts "ss" first.
    return letters.append(1, '\1').append(accents).append(1, '\1').append(cases);
}
