#include <string>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/old_instruments.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/records/playback_tags.h"
#include "engine/store/tables/arrays.h"
#include "engine/utility/texts/texts.h"
#include "texts/304-messages.h"

// Instruments, and what staves play on.

void MakeNewInstName(int32_t number) {
    constexpr size_t kLongest = 25;
    if (number < 1 || number > UINT16_MAX || ExistOther(kOutputChannelNameTag, uint16_t(number))) return;
    const std::string name =
        HardGetString(kNewInstrumentName).substr(0, kLongest) + ' ' + std::to_string(number);
    SaveStringToOthers(kOutputChannelNameTag, uint16_t(number), 0, name);
}

// Six channels shared a record.
void ConvertOutputChannels_Tmx30a1(Conversion&) {
    constexpr uint16_t kChannel = 0x3FFF;
    constexpr int32_t kMostChannels = INT16_MAX;
    int32_t number = 0;
    for (const OTHERBLOCK& old : conversion::records_of(kOutputChannelTag, 0))
        for (const uint16_t word : old.words) {
            if (++number > kMostChannels) break;
            const OTHERBLOCK channel{{uint16_t(word & kChannel)}};
            SaveAllOthers(kOutputChannelTag, uint16_t(number), &channel, 1);
        }
    DeleteOthersMultiple(kOutputChannelTag, 0);
}

// A staff played its notes, its expressions and its chords. Each layer got an instrument of its own.
void ConvertStaffSlots_Tmx30a1(Conversion&) {
    struct OldSlot {
        int16_t first_layer, second_layer, chords, expressions, reserved[2];
    };
    constexpr int16_t kNewForm = 0x5055;
    for (eOtherKey key; key.SweepOthers(kStaffPlaybackTag); key.inci = kAfterLastInci) {
        OldSlot old;
        LoadOther(key, &old);
        const int16_t instruments[] = {old.first_layer, old.second_layer, old.first_layer, old.first_layer,
                                       old.chords,      old.expressions,  kNewForm};
        SaveArrayToOthers(kStaffPlaybackTag, key.cmper, 0, instruments, sizeof instruments);
        for (int i = 0; i < 6; ++i) MakeNewInstName(instruments[i] + 1);
    }
}

void DeletePlayDefs_Tmx30a1(Conversion&) {
    for (eOtherKey key; key.SweepOthers(kPlayDefaultsTag); key.inci = kAfterLastInci)
        if (key.cmper != 0) DeleteOthersMultiple(kPlayDefaultsTag, key.cmper);
}
