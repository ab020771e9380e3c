/*
 * Feeds arbitrary bytes to readWave() and rebuilds whatever it accepts.
 */
#include "imaging_dialogs/sound/wave_file.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (const Result<WaveFile> wave = readWave({data, size})) (void)buildWave(*wave);
    return 0;
}
