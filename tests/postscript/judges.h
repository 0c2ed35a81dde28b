#pragma once

#include <string>

// What a program says of these bytes, which it gets as a file. The test fails when the program does.
std::string judged(const std::string& command, const std::string& bytes);
// The same for a command that names its files.
std::string run(const std::string& command);
