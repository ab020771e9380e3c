// Photographs for bright screens bring a map of their lights as a second picture. A packet of texts says how it is to
// be used.
#pragma once

#include <string>
#include <string_view>

constexpr std::string_view lightMapPrefix = "hdrgm:"; // of its numbers, for most programs

// A packet with these numbers alone, of the map's own one; empty: it is no such map.
std::string lightMapPacket(std::string_view packet);
// What the photograph itself has to say where the map needs it: that one of this size follows. Else empty.
std::string packetAboutLightMap(std::string_view mapPacket, size_t mapSize);
