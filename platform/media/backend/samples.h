// Plays and records samples through ALSA, block by block. The functions return the text of an error, or "".
#pragma once

#include "platform/media/backend.h"

std::string playSamples(const SoundDevice& device, const SoundFormat& format, const MediaBackend::NextSamples& next);
std::string recordSamples(const SoundDevice& device, const SoundFormat& format, const MediaBackend::TakeSamples& take);
