#pragma once

void RegisterItemVerbs(); // at the program's start
