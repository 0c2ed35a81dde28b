#include <algorithm>
#include <array>
#include <cstring>

#include "engine/files/asks.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/playback/playback_steps.h"
#include "engine/files/version_text.h"
#include "engine/records/midi_patch.h"
#include "engine/records/playback_tags.h"
#include "engine/score/performance/bank_presets.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/entries.h"

using namespace conversion;

namespace {

constexpr int16_t kOldPatchTag = 142;
constexpr uint16_t kOldChannels = 64;

struct ThreePatches {
    TMX_PATCH patches[3];
};

}  // namespace

// Each channel had a program, until release 3.6 without a bank.
void ConvertInitialPatchData(Conversion&) {
    std::array<uint16_t, kOldChannels> programs;
    LoadArrayFromOthers(kOldPatchTag, 0, 0, programs.data(), sizeof programs);
    std::array<TMX_PATCH, kOldChannels> patches;
    for (size_t i = 0; i < patches.size(); ++i) patches[i] = {kProgramOnly, uint8_t(programs[i])};
    SaveArrayToOthers(kOldPatchTag, 0, 0, patches.data(), sizeof patches);
}

// Since release 11 each instrument has a patch of its own.
void ConvertAllOutputChannels_R11v7(Conversion&) {
    struct Instrument {
        uint16_t channel;
        TMX_PATCH patch;
        uint16_t unused[3];
    };
    constexpr uint16_t kChannel = 0x3FFF, kNoChannel = 0x3FFF;
    const auto patches = records_of<ThreePatches>(kOldPatchTag, 0);
    for (uint16_t number = 1; number <= kOldChannels; ++number) {
        Instrument instrument;
        if (!LoadOther(kOutputChannelTag, number, 0, &instrument)) continue;
        const uint16_t channel = instrument.channel & kChannel;
        instrument.channel = channel == kNoChannel ? uint16_t(-1) : channel;
        instrument.patch = channel != kNoChannel && channel / 3u < patches.size()
                               ? patches[channel / 3u].patches[channel % 3u]
                               : TMX_PATCH();
        SaveOther(kOutputChannelTag, number, 0, &instrument);
    }
    SweepDeleteOthers(kOldPatchTag);
}

// A staff had one word of switches, two bits for each of what it plays.
void ConvertPlayInst_R11v7(Conversion&) {
    static constexpr int kSwitches[] = {0, 2, 4, 6, 12, 14};
    for (eOtherKey key; key.SweepOthers(kStaffPlaybackTag); key.inci = kAfterLastInci) {
        struct {
            int16_t instruments[std::size(kSwitches)];
            uint16_t switches;
        } old;
        LoadArrayFromOthers(kStaffPlaybackTag, key.cmper, 0, &old, sizeof old);
        PlayedThrough entries[std::size(kSwitches)];
        for (size_t i = 0; i < std::size(kSwitches); ++i) {
            const int bits = old.switches >> kSwitches[i];
            entries[i] = {old.instruments[i], (bits & 1) != 0, (bits & 2) != 0};
        }
        SaveStaffPlayback(int16_t(key.cmper), entries);
    }
}

void ConvertPlayDefs_R11v8(Conversion&) {
    OTHERBLOCK defaults;
    if (!LoadOther(kPlayDefaultsTag, 0, 0, &defaults)) return;
    defaults.words[2] = 0;
    SaveOther(kPlayDefaultsTag, 0, 0, &defaults);
}

// Reverb was on where nobody had asked for it.
void ConvertChannelPlaySpecs_R11a4(Conversion&) {
    constexpr uint16_t kChannels = 128, kOn = 0x0001;
    for (uint16_t channel = 0; channel < kChannels; ++channel) {
        struct {
            uint16_t volume, volume_flags, pan, pan_flags, reverb, reverb_flags;
        } levels;
        if (!LoadOther(kChannelPlaybackTag, channel, 0, &levels)) continue;
        levels.reverb_flags &= ~kOn;
        SaveOther(kChannelPlaybackTag, channel, 0, &levels);
    }
}

void ConvertLivelyPlaybackDefault_TmxR9b22(Conversion&) {
    const StUnpackedOptions options;  // the swing decides too
    StoreLivelyPlaybackStyle();
}

// What lively playback had changed was marked.
void ResetLPEntryFlags_R10a9(Conversion&) {
    constexpr uint32_t kOfEntries = 0x0A000000, kOfNotes = 0x00000080;
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
        HENTRY entry(number);
        bool changed = (entry.flags & kOfEntries) != 0;
        entry.flags &= ~kOfEntries;
        for (int16_t i = 0; i < entry.numNotes; ++i) {
            changed |= entry.notes[i].has(kOfNotes);
            entry.notes[i].set(kOfNotes, false);
        }
        if (changed) entry.SaveEntry();
    }
}

// Those of sound plug-ins, which Windows had stored with its bytes the other way round.
void ConvertAUVSTPresets_TmxR12(Conversion& conversion) {
    if (conversion.platform != kWindowsPlatform) return;
    for (uint16_t bank = 0; bank <= kSoundBanks; ++bank) {
        std::vector<uint8_t> data = ReadBankPresetDataFromOrvenaDatabase(bank);
        if (data.empty()) continue;
        // The length, which is stored as a number, had been turned with the rest: its halves are exchanged.
        std::swap_ranges(data.begin(), data.begin() + 2, data.begin() + 2);
        uint32_t length = 0;
        std::memcpy(&length, data.data(), sizeof length);
        if (length > data.size() - sizeof length) continue;
        for (size_t i = sizeof length; i + 1 < data.size(); i += 2) std::swap(data[i], data[i + 1]);
        WriteBankPresetDataToOrvenaDatabase(bank, data.data(), sizeof length + length);
    }
}
