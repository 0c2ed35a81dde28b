#pragma once

#include "engine/utility/errors.h"

class BundleSynth;
class ORVENAFILE;

// Writes the banks and presets of a synthesizer as a MIDINameDocument into a new temporary file. Without a
// synthesizer it has no banks.
ORVENA_ERROR CreateMidnamNameDoc(ORVENAFILE& file, const BundleSynth* synth);
