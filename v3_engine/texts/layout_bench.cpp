// Types a letter into a frame text of 10,000 words, and for comparison computes the whole layout.
#include <benchmark/benchmark.h>

#include "v3_engine/document/document_data.h"
#include "v3_engine/texts/para_text.h"

namespace {
// A filled text whose layout is already computed, so that the benchmarks time only their own step.
// `text` is destroyed before `document`, to which it was given a pointer, because members go in
// reverse order.
class LongText {
public:
    LongText() {
        constexpr int words = 10000, wordsOfParagraph = 150, width = 160000, height = 250000;
        constexpr const char* some[] = {"letters ", "and ", "words ", "on ", "a ", "drawing's ", "page. "};
        const CV3TextStyleUse style = addTextStyle(document.GetTextStyles(), CV3TextStyle());
        CV3TextContent content;
        // Counting from 1 puts the first paragraph's end behind word 150. 10000 / 150 gives 66
        // ends, and the last 100 words stand in a paragraph without one.
        for (int i = 1; i <= words; ++i) {
            for (const char letter : std::string_view(some[size_t(i) % std::size(some)]))
                content.characters.push_back({uint8_t(letter), style});
            if (i % wordsOfParagraph == 0) content.characters.push_back({CV3TextChar::paragraphEnd, style});
        }
        content.paragraphs = {{style, style, 0}};
        text.SetDocument(&document);
        text.SetCorners({POINT{0, 0}, {width, 0}, {width, height}, {0, height}}, nullptr);
        text.SetContent(std::move(content), nullptr);
        // Replace() updates only a layout that exists, so without this call the first letter typed
        // would pay for a whole layout.
        text.GetLayout();
    }

    CV3DocData document{CV3PageSetup()};
    CV3ParaText text;
};

void whole(benchmark::State& state) {
    const LongText of;
    const CV3Mapper mapper(of.document.GetMeasure(), CV3Unit::Of(CV3Unit::points));
    for (auto _ : state)
        benchmark::DoNotOptimize(CV3TextLayout(of.text.GetContent(), mapper, of.text.GetLayout().GetSpace()));
}
void typed(benchmark::State& state) {
    LongText of;
    // The text has about 55,700 characters, so one pass over it takes about seven insertions, and
    // the remainder shifts the places of the next pass.
    constexpr size_t step = 7919; // so that the letters are inserted all over the text
    for (size_t place = 0; auto _ : state) {
        place = (place + step) % of.text.GetContent().characters.size();
        of.text.Replace(place, 0, {{of.text.GetContent().characters[place]}, {}}, nullptr);
        benchmark::DoNotOptimize(of.text.GetLayout());
    }
}
BENCHMARK(whole)->Name("A text of 10,000 words laid out")->Unit(benchmark::kMicrosecond);
BENCHMARK(typed)->Name("A letter typed into it, limit 0.1")->Unit(benchmark::kMicrosecond);
} // namespace
