// Dependencies between the commands of a document: toggles, groups in which one command is on, and commands that set a
// value of another one.
#pragma once

#include "drawing_tools/standard/command_set.h"

void followRules(const CommandSet& commands, int item); // `item` is the invoked command
