// The record that tells what is selected.
#pragma once

#include "drawing/document/layer_data.h"

struct tagSELECTIONINFO;

// Adds an object that lies in no group, with all that lies in it. The record is complete after each.
void countSelected(tagSELECTIONINFO& info, const CStdNode* entry);
