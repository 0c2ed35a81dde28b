#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/playback/settings/channel_play_spec.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/staff_play_spec.h"

// What was last sent on a virtual channel.
struct MIDICHANNELSTATE {
    static constexpr int kControllers = 128;
    static constexpr uint8_t kUnset = 0xFF;

    std::array<uint8_t, kControllers> controllers;
    std::array<uint16_t, 128> holders = {};  // how many notes hold each key
    TMX_PATCH patch;
    uint8_t pressure = 0;
    uint16_t pitchWheel = 0;
    KC_ChannelPlaySpec spec;

    MIDICHANNELSTATE() { controllers.fill(kUnset); }

    void SetControllerValue(uint8_t controller, uint8_t value);
    bool IsControllerSet(uint8_t controller) const;
    uint8_t GetControllerValue(uint8_t controller) const;  // 0 when it isn't set
};

struct HeldNote {
    int16_t key = 0;  // as it was logged
    int16_t slot = 0;
    int16_t channel = 0;
    uint8_t sentKey = 0;
    uint8_t velocity = 0;  // 0: this place is free
};

// The notes that sound.
struct HeldNotes : std::array<HeldNote, 16> {
    // Null when there is none.
    HeldNote* free_place();
    HeldNote* find(int16_t key, int16_t slot);
};

struct OUTPUTROUTESTATE {
    int16_t channel = -1;                 // virtual; below 0: none
    int16_t extraChannels[2] = {-1, -1};  // they get copies of its messages
    HeldNotes heldNotes = {};
    uint8_t velocity = 0;
    int8_t transposition = 0;
    int16_t swing = 0;  // as far as the music is logged; main thread only
};

// A staff or an audio track.
struct STAFFSTATE {
    PlaybackSlot slot;
    KC_StaffPlaySpec staffSpec;
    KC_AudioPlaySpec audioSpec;
    HeldNotes heldNotes = {};
    uint16_t eventCount = 0;  // of notes that began or ended

    // What the meter showed last, and when.
    uint16_t meterCount = 0;
    int meterLevel = 0;
    int64_t meterTicks = 0;

    bool has_solo() const { return slot.track == kAudioTrack ? audioSpec.solo : staffSpec.GetAnySolo(); }
};

// Where a performance stands. It holds copies of the document's settings, since the clock thread reads no
// records: while that runs, hold a MidiLock. The members take one themselves.
class PlaybackState {
public:
    std::array<OUTPUTROUTESTATE, kRoutes> routes;
    std::array<MIDICHANNELSTATE, kVirtualChannels> channels;
    std::vector<STAFFSTATE> staves;  // by playback slot
    KC_GlobalPlaySpec master;
    int32_t soloCount = 0;  // of slots
    bool sounds = false;    // changes of settings are to be heard at once

    // Null for a number that there isn't.
    OUTPUTROUTESTATE* route(int number);
    MIDICHANNELSTATE* channel(int number);
    STAFFSTATE* staff(int slot);
    const STAFFSTATE* staff(int slot) const;

    void Clear();
    // As before the first note; tables that aren't given are the document's.
    void ResetPlaybackState(const OutputRouteTable* route_table = nullptr,
                            const ChannelPatchTable* patches = nullptr);

    bool GetPlay(int16_t slot, int16_t layer) const;
    bool GetSolo(int16_t slot, int16_t layer) const;
    // Neither muted nor silenced by a solo.
    bool is_heard(int16_t slot, int16_t layer) const;

    // For this run alone; the document keeps its mutes and solos.
    void Silence(int16_t slot, int16_t entry);

    // ---- Before the music

    void SendMidiPatches(bool send) const;  // the internal sound gets them in any case
    void SendInitialChannelPackets();

    // ---- A setting of the document has changed. Nothing happens unless the music sounds.

    void UpdateStaffPlaySpec(int16_t slot);
    void UpdateChannelPlaySpec(int16_t channel, uint8_t controller);
    void UpdateMasterPlaySpec(uint8_t controller);
    void UpdateChannelPatch(int16_t channel, const TMX_PATCH& patch);
    // After undo: all of these but the patches, which the music may have changed meanwhile.
    void UpdateAllPlaySpecs();

    // How loud a slot is just now through an instrument, 0 to 127. It fades between notes.
    int GetPlaybackVolumeLevel(int16_t slot, int instrument);

    // ---- In working records of the document, with the tempo's RTUtoODU

    void SavePlaybackState(int32_t tempo) const;
    std::optional<int32_t> RestorePlaybackState();
    static bool HaveSavedPlaybackState();

private:
    void load_settings(STAFFSTATE& staff);
    std::vector<MIDICHANNELSTATE*> channels_of_staves();
};

// That of the run which is set up.
extern PlaybackState PlayState;
