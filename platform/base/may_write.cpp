/*
 * Asks with the rights of the effective user; a path that doesn't exist gives false.
 */
#include "platform/base/may_write.h"

#include <fcntl.h>
#include <unistd.h>

bool mayWrite(const std::string& path) { return faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) == 0; }
