// The PostScript procedures that are written into each document, so that any interpreter knows its operators.
#pragma once

#include <string>

#include "platform/base/result.h"

// The first versions of Illustrator with layers and with gradients. Version 0 is plain PostScript with the operators of
// version 3.
constexpr int earliestLayers = 5, earliestGradients = 6;

struct DocumentNeeds {
    int version = 0;
    bool hasHatches = false;
};

// The document's comments "procset Adobe_cshow 1.1 0" and so on.
std::string suppliedSets(const DocumentNeeds& needs);
Result<std::string> procedureSets(const DocumentNeeds& needs);
std::string setsBegin(const DocumentNeeds& needs); // the lines that initialize them
std::string setsEnd(const DocumentNeeds& needs);   // the lines that terminate them

// For pictures in plain PostScript. The text begins a dictionary, which the page has to end.
Result<std::string> pictureProcedures();
