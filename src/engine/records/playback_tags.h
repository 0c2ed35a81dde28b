#pragma once

#include <cstdint>

// The other records of playback. The comments name the cmpers.
enum PlaybackTag : int16_t {
    // Working records
    kRecordSettingsTag = 5,  // staff; 0: which staff records alone
    kSavedChannelsTag = 6,   // virtual channel; 128: all
    kSavedRoutesTag = 7,     // 0: the routes, 1: the tempo

    kChannelPlaybackTag = 124,    // virtual channel; 65535: the master settings
    kOutputChannelTag = 185,      // instrument + 1
    kOutputChannelNameTag = 186,  // instrument + 1
    kPlayDefaultsTag = 190,       // 0
    kStaffPlaybackTag = 230,      // staff
    kAudioPlaybackTag = 299,      // staff of the audio track
};

// The detail records.
enum AudioClipTag : int16_t {
    kAudioClipTag = 1100,       // both halves of its id
    kAudioClipPlaceTag = 1101,  // staff of the audio track, measure
};
