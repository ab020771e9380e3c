// Gain maps: a second picture that tells HDR screens how much to brighten each part of a photograph. An XMP packet
// contains its parameters.
#pragma once

#include <string>
#include <string_view>

constexpr std::string_view lightMapPrefix = "hdrgm:"; // the prefix of the parameters in most programs' packets

// Returns a packet that contains only the parameters from the gain map's own packet; empty if it isn't a gain map.
std::string lightMapPacket(std::string_view packet);
// Returns the packet that the photograph needs to announce a gain map of this size; empty if the map doesn't need one.
std::string packetAboutLightMap(std::string_view mapPacket, size_t mapSize);
