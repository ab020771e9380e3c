// Plain samples to and from sound devices, block by block. Each gives an error's text, or an empty one.
#pragma once

#include "platform/media/backend.h"

std::string playSamples(const SoundDevice& device, const SoundFormat& format, const MediaBackend::NextSamples& next);
std::string recordSamples(const SoundDevice& device, const SoundFormat& format, const MediaBackend::TakeSamples& take);
