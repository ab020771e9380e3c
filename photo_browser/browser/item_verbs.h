// The desktop's commands to edit, find and print files, which the program answers itself.
#pragma once

void RegisterItemVerbs(); // at the program's start
