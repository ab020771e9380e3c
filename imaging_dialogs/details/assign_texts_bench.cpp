// Assigns an author to 1,000 photographs on a file system in memory, compared with copying the files and with exiftool.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <random>

#include "imaging_dialogs/details/text_assignment.h"
#include "platform/base/file.h"
#include "platform/base/parallel.h"

namespace {
constexpr int count = 1000, workers = 4; // the same number of workers as in the dialog

// Makes one photograph with external tools and copies it under the names 0.jpg to 999.jpg. A
// failing step aborts the program, so no benchmark measures an incomplete folder.
struct Photographs {
    std::string folder = "/dev/shm/texts-XXXXXX";
    std::vector<std::string> files;

    Photographs() {
        // Replaces the X characters in `folder` itself, so the paths below must be built
        // afterwards.
        if (!mkdtemp(folder.data())) std::abort();
        const std::string first = folder + "/0.jpg"; // about 600 kB
        run("convert -size 1200x900 -seed 1 plasma:fractal -attenuate 0.5 +noise Gaussian -quality 90 " + first);
        run("exiftool -q -overwrite_original -Make=Camera -Artist=Somebody " + first);
        for (int i = 0; i < count; ++i)
            files.push_back(folder + "/" + std::to_string(i) + ".jpg");
        // Starts at 1, since file 0 is the source of the copies.
        for (int i = 1; i < count; ++i)
            if (!copyFile(first, files[size_t(i)])) std::abort();
    }
    // The asterisk also covers the folder with \"-copies\" at its end, which the copying benchmark
    // makes beside this one.
    ~Photographs() { run("rm -r " + folder + "*"); }
    static void run(const std::string& command) {
        if (std::system(command.c_str()) != 0) std::abort();
    }
};
const Photographs photographs;

void assignHere(benchmark::State& state) {
    int round = 0;
    for (auto _ : state) {
        // The number grows with each round, so a round never assigns the author that the round
        // before it has written.
        const TextAssignment assignment{.author = "Author number " + std::to_string(++round)};
        inParallel(count, workers, [&](int from, int to) {
            for (int i = from; i < to; ++i)
                if (!assignment.ApplyTo(photographs.files[size_t(i)])) std::abort();
        });
    }
}
// Real time is measured because the work is done by worker threads, whose processor time the main
// thread's clock would miss.
BENCHMARK(assignHere)->Name("texts for 1000 photographs, limit 1.5")->Unit(benchmark::kMillisecond)->UseRealTime();

void copy(benchmark::State& state) {
    // Because of -T, the target is the folder itself: later rounds overwrite the same copies
    // instead of nesting a new folder in the old one.
    for (auto _ : state)
        Photographs::run("cp -rT " + photographs.folder + " " + photographs.folder + "-copies");
}
BENCHMARK(copy)->Name("texts for 1000 photographs, as plain copies")->Unit(benchmark::kMillisecond)->UseRealTime();

void assignRival(benchmark::State& state) {
    for (auto _ : state)
        Photographs::run("cd " + photographs.folder + " && exiv2 -M 'set Exif.Image.Artist Somebody else' *.jpg");
}
BENCHMARK(assignRival)->Name("texts for 1000 photographs, as exiv2")->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
