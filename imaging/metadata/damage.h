#pragma once

#include <string>

// Throws KxlError::damaged when a part of a photograph can't be read. Written anew in its place, the file would lose
// what better tools may still rescue.
void checkDamage(const std::string& path, int format);
