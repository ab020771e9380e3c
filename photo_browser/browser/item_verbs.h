// Implements the desktop's commands to edit, find and print files in this program.
#pragma once

void RegisterItemVerbs(); // to be called once at the start
