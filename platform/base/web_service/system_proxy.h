// The proxy that the desktop's settings name.
#pragma once

#include <string>

std::string systemProxy(const std::string& url); // as curl takes it; "": none, or the environment names one
