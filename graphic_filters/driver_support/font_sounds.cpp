// Reduces a name to its consonants as they sound in English, so that "Garamond" and "Garramond" are equal.
#include <algorithm>
#include <vector>

#include "graphic_filters/driver_support/font_names.h"

namespace {
// The order of the values counts: key() finally drops kinds up to LetterY, so EndingY and
// VowelGroup stay in the key like consonants.
enum Kind : int { Vowel = -1, LetterY = 0, Consonant = 1, EndingY = 99, VowelGroup = 100 };
// Can't be mistaken for a letter, since the constructor keeps only a to z.
constexpr char gone = '+';

bool isOneOf(char letter, std::string_view letters) { return letters.find(letter) != letters.npos; }

// Rewrites a word in passes. `letters` and `kinds` run in parallel, so set() and compact() change
// both. The passes mark letters as gone, and compact() closes the gaps.
class Sound {
public:
    explicit Sound(std::string_view name) {
        constexpr size_t longest = 40;
        for (char letter : name.substr(0, longest)) {
            if (letter >= 'A' && letter <= 'Z') letter = char(letter - 'A' + 'a');
            if (letter < 'a' || letter > 'z') continue;
            letters += letter;
            kinds.push_back(isOneOf(letter, "aeiou") ? Vowel : letter == 'y' ? LetterY : Consonant);
        }
    }

    std::string key() {
        // The order is essential. Soft c must become s before doubled() turns the other c's into
        // k, and silent() needs those k's to find "ks". Vowels go last, because the rules look at
        // them; compacting in between makes the remaining letters neighbours.
        beginnings();
        middles();
        endings();
        compact();
        doubled();
        compact();
        silent();
        compact();
        for (size_t i = 1; i < letters.size(); ++i)
            if (kinds[i] <= LetterY) letters[i] = gone;
        compact();
        constexpr size_t longestKey = 20;
        return letters.substr(0, longestKey);
    }

private:
    bool has(size_t at, std::string_view text) const { return letters.compare(at, text.size(), text) == 0; }
    // `least` must not be below the length of the text, or the subtraction could wrap around. It
    // also exempts short words from a rule.
    bool endsWith(std::string_view text, size_t least) const {
        return letters.size() >= least && has(letters.size() - text.size(), text);
    }
    // Behind the end there is a consonant here and a blank in letter(), so rules can look ahead
    // without checking the length.
    int kind(size_t at) const { return at < kinds.size() ? kinds[at] : Consonant; }
    char letter(size_t at) const { return at < letters.size() ? letters[at] : ' '; }
    void set(size_t at, char letter, int kind) {
        letters[at] = letter;
        kinds[at] = kind;
    }
    void compact() {
        size_t kept = 0;
        for (size_t i = 0; i < letters.size(); ++i)
            if (letters[i] != gone) {
                letters[kept] = letters[i];
                kinds[kept++] = kinds[i];
            }
        letters.resize(kept);
        kinds.resize(kept);
    }

    void beginnings() {
        for (size_t i = 0; i < letters.size(); ++i) {
            if (letters[i] == 'c' && isOneOf(letter(i + 1), "eiy")) letters[i] = 's';
            if (letters[i] == 'z' && i > 0) letters[i] = 's';
            if (has(i, "qu")) {
                letters[i] = 'k';
                set(i + 1, 'w', Consonant);
            }
        }
        if (has(0, "wr") || has(0, "who")) letters[0] = gone;
        for (size_t i = 0; i < letters.size(); ++i) {
            if (has(i, "wh") && isOneOf(letter(i + 2), "aeiy")) letters[i + 1] = gone;
            // Leaves "kh", which is also what "ch" becomes once doubled() has replaced its c. The
            // "tu" in middles() gets the same spelling.
            if (has(i, "tch")) {
                letters[i] = gone;
                letters[i + 1] = 'k';
            }
        }
    }

    void middles() {
        for (size_t i = 1; i + 2 < letters.size(); ++i) {
            if (!has(i, "tu")) continue;
            const bool opens = isOneOf(letters[i + 2], "aeo");
            const bool rolls = isOneOf(letters[i + 2], "lmnr") && kind(i + 3) <= LetterY && letter(i + 3) != 'u';
            if (!opens && !rolls) continue;
            letters[i] = 'k';
            set(i + 1, 'h', Consonant);
            // Marked as a consonant, this vowel stays in the key: "Virtual" becomes "vrkhol".
            if (opens) set(i + 2, 'o', Consonant);
        }
        // Gives the endings ie, y and i one sign, so "Tony", "Toni" and "Tonie" all have the key
        // "tnY".
        if (endsWith("ie", 4)) {
            letters[letters.size() - 2] = gone;
            set(letters.size() - 1, 'Y', EndingY);
        } else if (endsWith("y", 3) || endsWith("i", 3)) {
            set(letters.size() - 1, 'Y', EndingY);
        }
        for (size_t i = 1; i < letters.size(); ++i) {
            if (!isOneOf(letters[i], "iy")) continue;
            // Between vowels the sound is kept as Y; behind a consonant it is a vowel and will be
            // dropped.
            if (kinds[i - 1] == Vowel && kind(i + 1) == Vowel)
                set(i++, 'Y', EndingY);
            else if (kinds[i - 1] == Consonant)
                set(i, 'i', Vowel);
        }
        // Spells "tion" and the like with sh: "Nation" becomes "nshn".
        for (size_t i = 2; i + 2 < letters.size(); ++i)
            if (isOneOf(letters[i], "st") && letters[i + 1] == 'i' && isOneOf(letters[i + 2], "aou")) {
                letters[i] = 's';
                set(i + 1, 'h', Consonant);
            }
    }

    void endings() {
        if (endsWith("gue", 5)) letters[letters.size() - 2] = gone;
        for (size_t i = 0; i + 1 < letters.size(); ++i)
            if (has(i, "ue")) letters[i] = letters[i + 1] = 'o';
        // A w or u that only colours the vowel before it becomes a vowel too and vanishes later:
        // "Brown" becomes "brn". The end of the word counts as a consonant, so "New" becomes "n".
        for (size_t i = 1; i < letters.size(); ++i)
            if (isOneOf(letters[i], "wu") && isOneOf(letters[i - 1], "eoa") && !isOneOf(letter(i + 1), "wz") &&
                kind(i + 1) == Consonant) {
                letters[i - 1] = 'o';
                set(i, 'o', Vowel);
            }
        // A final a, alone or in one of these pairs, becomes a single underscore, which stays in
        // the key.
        const size_t pair = endsWith("ea", 4) || endsWith("ia", 4) || endsWith("ae", 5) ? 2 : 1;
        if (pair == 1 && !endsWith("a", 4)) return;
        if (pair == 2) letters[letters.size() - 2] = gone;
        set(letters.size() - 1, '_', VowelGroup);
    }

    void doubled() {
        size_t vowels = 0;
        // All vowels at the beginning become one underscore, so the key tells that there was a
        // vowel but not which.
        while (vowels < letters.size() && kinds[vowels] == Vowel)
            letters[vowels++] = gone;
        if (vowels) set(0, '_', VowelGroup);
        for (size_t i = 0; i < letters.size(); ++i) {
            if (has(i, "dg")) letters[i] = gone;
            if (letters[i] == 'c') letters[i] = 'k';
        }
        // Runs after c has become k, so that "ck" also shrinks to one letter: "Rockwell" becomes
        // "rkwl".
        for (size_t i = 0; i + 1 < letters.size(); ++i)
            if (kinds[i] >= LetterY && letters[i] == letters[i + 1] && letters[i] != 'z') letters[i] = gone;
    }

    void silent() {
        for (size_t i = 0; i + 1 < letters.size(); ++i) {
            if (has(i, "ks")) {
                letters[i] = gone;
                letters[i + 1] = 'x';
            }
            if (i > 0 && has(i, "xion")) set(i + 1, 'h', Consonant);
        }
        if (has(0, "ps")) letters[0] = gone;
        for (size_t i = 1; i < letters.size(); ++i) {
            if (letters[i] != 'h') continue;
            // Makes "ph" an f, and drops the h of "rh" and the whole "gh" before t.
            if (letters[i - 1] == 'p') {
                letters[i - 1] = 'f';
                letters[i] = gone;
            } else if (letters[i - 1] == 'r' || (letters[i - 1] == 'g' && letter(i + 1) == 't')) {
                letters[i] = gone;
                if (letters[i - 1] == 'g') letters[i - 1] = gone;
            }
        }
        if (has(0, "kn") || has(0, "pn")) letters[0] = gone;
        for (size_t i = 0; i + 1 < letters.size(); ++i) {
            if (has(i, "gn")) letters[i] = gone;
            if (has(i, "xs")) letters[i + 1] = gone;
        }
    }

    std::string letters;
    std::vector<int> kinds;
};
} // namespace

std::string soundOf(std::string_view name) { return Sound(name).key(); }
