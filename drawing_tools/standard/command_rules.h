// What the commands of a document do to each other, whoever carries them out: switches, choices of which one is on, and
// commands that stand for a value of another one.
#pragma once

#include "drawing_tools/standard/command_set.h"

void followRules(const CommandSet& commands, int item); // which was invoked
