#pragma once

#include <chrono>
#include <string>

namespace support {

// Where a test writes the picture of this name, so that a person can look at it: build/check/pictures.
std::string picture_path(const std::string& name);

// Packs a folder that is built like resources/, for platform::AddedResources.
std::string pack_resources(const std::string& folder);

// How long random and fuzzing tests go on: a moment in `make test`, longer in `make soak`.
std::chrono::milliseconds soak_time();

}  // namespace support
