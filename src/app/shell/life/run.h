#pragma once

#include <vector>

#include "platform/files/files.h"

// The program from its start to its end, with the files of the command line; answers the exit status. When
// another one runs already, that one gets the files.
int RunProgram(const std::vector<platform::FilePath>& files);
