// Reads the proxy from the desktop's settings.
#pragma once

#include <string>

// In curl's notation; "" = none, or an environment variable names one, which curl reads itself.
std::string systemProxy(const std::string& url);
