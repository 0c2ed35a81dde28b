#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/playback/settings/play_spec_handler.h"
#include "platform/windows/menus.h"

// What the instrument list shows. It reads the document's records each time.

enum ListColumn : int16_t {
    kNameColumn,
    kMuteColumn,
    kSoloColumn,
    kInstrumentColumn,
    kChannelColumn,
    kBankColumn,
    kProgramColumn,
    kRecordChannelColumn,  // the channel that is recorded into the staff
    kRecordColumn,
    kSoundColumn,
    kVolumeColumn,
    kPanColumn,
    kReverbColumn,
    kVolumeFaderColumn,  // these three hold views
    kPanDialColumn,
    kReverbDialColumn,
};

// A staff or one of its entries, or an instrument with something that plays through it.
struct ListRow {
    int16_t slot = -1;  // below 0: an instrument that no staff plays
    int16_t entry = KC_PlaySpecHandler::kWholeStaff;
    // kNoPlayValue: none; kMixedPlayValue: the entries of the staff have several.
    int16_t instrument = kNoPlayValue;
    bool of_instrument = false;   // so it names the entry together with its staff
    bool is_further_use = false;  // of an instrument, whose first row has the rest

    static ListRow of_staff(int16_t slot, int16_t entry = KC_PlaySpecHandler::kWholeStaff);
    bool is_audio_track() const;
    bool can_record() const;      // a staff or a layer
    bool has_instrument() const;  // one that exists
};

struct ListCell {
    std::string text = {};
    std::string_view icon = {};  // in the place of the text, which tells what it means
    bool opens_menu = false;
};

ListCell CellOfList(const ListRow& row, ListColumn column);
ListCell CellOfButton(ListColumn column, PlayButtonState state);  // mute, solo or record
std::vector<std::string> NamesOfSlots();                          // they tell when staves come and go

// The sounds that a virtual channel has in General MIDI: their commands are the programs, from 1.
platform::Menu MenuOfSounds(int chosen, int16_t channel);
