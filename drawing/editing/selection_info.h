// Computes the record that describes the selection.
#pragma once

#include "drawing/document/layer_data.h"

struct tagSELECTIONINFO;

// Adds an entry of the selection, including the members of a group. The record is valid after each call.
void countSelected(tagSELECTIONINFO& info, const CStdNode* entry);
