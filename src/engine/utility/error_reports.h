#pragma once

#include <cstdint>
#include <string>

#include "engine/utility/errors.h"

class ORVENAFILE;

// Tells a person what an engine error means: with the file's name and the reason when there is a file.
// Answers the alert's button. kNoTemporaryFolder ends the program.
int16_t HardError(ORVENA_ERROR error, const ORVENAFILE* file = nullptr);

// Shows the alert of this number from resources/alerts as a stop; up to four texts fill it.
int16_t HardAlert(int32_t alert, const std::string& first = {}, const std::string& second = {},
                  const std::string& third = {}, const std::string& fourth = {});

// The message of an error: why something failed, in a sentence.
std::string OrvenaErrNumToString(ORVENA_ERROR error);
// The same, or better what the system said when it refused the file.
std::string ReasonOfFileError(ORVENA_ERROR error, const ORVENAFILE& file);
