// The PostScript that written documents bring along, so that any interpreter understands their operators.
#pragma once

#include <string>

#include "platform/base/result.h"

// Documents are written for these versions of Illustrator; 0 is plain PostScript, which has the operators of 3.
constexpr int earliestLayers = 5, earliestGradients = 6;

struct DocumentNeeds {
    int version = 0;
    bool hasHatches = false;
};

// "procset Adobe_cshow 1.1 0" and so on, in the order of the document's comments.
std::string suppliedSets(const DocumentNeeds& needs);
Result<std::string> procedureSets(const DocumentNeeds& needs);
std::string setsBegin(const DocumentNeeds& needs); // the lines that put them to work
std::string setsEnd(const DocumentNeeds& needs);   // and those that end it

// For pictures in plain PostScript. It begins a dictionary, which the page has to end.
Result<std::string> pictureProcedures();
