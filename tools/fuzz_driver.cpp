// Runs a fuzz target for a short time: first with each seed file, then with random changes of them, which are the same
// in each run.
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>
#include <vector>

// The target that is linked in. Its result is not used: a run fails only when the target crashes
// or ends the process.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size);

namespace {
using Bytes = std::vector<uint8_t>;

// A file that can't be opened gives no bytes, which is still a valid seed.
Bytes readFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return Bytes(std::istreambuf_iterator<char>(file), {});
}

// Makes one to eight changes in place. Cutting at position 0 empties the data, and the loop must
// then stop, as the remainder by a size of 0 is undefined.
void mutate(Bytes& bytes, std::mt19937& random) {
    // Values at the limits of signed and unsigned bytes, where comparisons and lengths tend to go
    // wrong.
    static const uint8_t edges[] = {0, 1, 0x7f, 0x80, 0xfe, 0xff};
    for (unsigned changes = 1 + random() % 8; changes > 0 && !bytes.empty(); --changes) {
        size_t at = random() % bytes.size();
        switch (random() % 6) {
        case 0: bytes[at] ^= uint8_t(1u << (random() % 8)); break;
        case 1: bytes[at] = uint8_t(random()); break;
        case 2: bytes[at] = edges[random() % std::size(edges)]; break;
        case 3: bytes.resize(at); break;
        case 4: bytes.insert(bytes.begin() + long(at), 1 + random() % 16, uint8_t(random())); break;
        default:
            // Overwrites up to four bytes in a row, enough for a 32-bit number; near the end there
            // are fewer.
            for (size_t i = at; i < bytes.size() && i < at + 4; ++i)
                bytes[i] = edges[random() % std::size(edges)];
        }
    }
}
} // namespace

int main(int count, char** arguments) {
    std::vector<Bytes> seeds;
    for (int i = 1; i < count; ++i) {
        std::error_code missing;
        if (std::filesystem::is_regular_file(arguments[i])) seeds.push_back(readFile(arguments[i]));
        // With the error code, a plain file or a missing path gives an empty loop and no
        // exception.
        for (const auto& entry : std::filesystem::directory_iterator(arguments[i], missing))
            if (entry.is_regular_file()) seeds.push_back(readFile(entry.path()));
    }
    if (seeds.empty()) seeds.emplace_back(64);
    for (const Bytes& seed : seeds)
        LLVMFuzzerTestOneInput(seed.data(), seed.size());

    std::mt19937 random(12345);
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(2);
    unsigned runs = 0;
    for (; runs < 20000 && std::chrono::steady_clock::now() < end; ++runs) {
        // A copy, so that changes don't pile up in the seeds.
        Bytes bytes = seeds[random() % seeds.size()];
        mutate(bytes, random);
        LLVMFuzzerTestOneInput(bytes.data(), bytes.size());
    }
    std::printf("%zu seeds, %u mutations\n", seeds.size(), runs);
}
