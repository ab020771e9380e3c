// The operations of a batch, for single files.
#pragma once

#include <string>
#include <vector>

int runResize(const std::vector<std::string>& arguments);  // WIDTHxHEIGHT FILE OUT [TYPE]
int runCaption(const std::vector<std::string>& arguments); // TEXT FILE OUT [HEIGHT]
int runBorder(const std::vector<std::string>& arguments);  // WIDTH FILE OUT
int runRename(const std::vector<std::string>& arguments);  // PATTERN FILE...
