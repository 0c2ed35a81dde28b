#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// What is set in the instrument plug-ins that a document sounds through. Banks count from 1, one for each
// group of sixteen virtual channels; 0 is the reverb.

inline constexpr int16_t kBankPresetTag = 275;
inline constexpr uint16_t kSoundBanks = 8;

// Empty when the document holds none. It can come from a plug-in of any other system.
std::string LoadBankPreset(uint16_t bank);
// An empty one deletes it.
void SaveBankPreset(uint16_t bank, std::string_view preset);

// As they are stored: a length of four bytes, the preset, and zeros up to the end of the last record.
std::vector<uint8_t> ReadBankPresetDataFromOrvenaDatabase(uint16_t bank);
void WriteBankPresetDataToOrvenaDatabase(uint16_t bank, const void* data, size_t length);
