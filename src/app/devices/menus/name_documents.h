#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/records/midi_patch.h"
#include "platform/files/files.h"

// What a MIDINameDocument calls the sounds of a device.

struct NamedPatch {
    std::string name;
    std::optional<TMX_PATCH> patch;  // none: it takes other messages than a patch can hold
};

struct NamedBank {
    std::string name;
    std::vector<NamedPatch> patches = {};
};

// Those of a channel from 0 to 15; none when the file can't be read.
std::vector<NamedBank> ReadPatchBanks(const FSSpec& document, int16_t channel);

FSSpec GeneralMidiNames(bool with_level_2);
// From a folder of the maker's name under "MIDI Devices", among the person's data or the system's; else the
// General MIDI names.
FSSpec FindNameDocument(const std::string& maker, const std::string& model);
