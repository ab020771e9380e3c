// A short description of the selection, for example "3x rectangle on Base".
#pragma once

#include <string>

class IVnxDocument;
struct tagSELECTIONINFO;

std::string describeSelection(const tagSELECTIONINFO& info, IVnxDocument& document);
