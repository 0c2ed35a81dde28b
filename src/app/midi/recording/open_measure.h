#pragma once

#include <vector>

#include "app/midi/recording/inputs.h"
#include "app/midi/recording/played_notes.h"
#include "engine/graphics/display/overlay.h"

class MusicView;

// Shows above the music where a person plays: a frame around the measure's staves, and at once a notehead for
// each key.
class OpenMeasure {
public:
    explicit OpenMeasure(MusicView& view);

    // Its noteheads stay until they are written.
    void show(const PlayedMeasure& measure, const std::vector<INPUTMAP_INFO>& inputs);
    void add(const PlayedMeasure& measure, ODU time, const MIDIPACKET& key,
             const std::vector<INPUTMAP_INFO>& inputs);
    void forget_before(ODU time);

private:
    struct Key {
        PlayedMeasure measure;
        ODU time;
        int16_t staff;
        uint8_t key;
    };
    void draw(const Key& key);

    MusicView& view_;
    OverlayItems items_;
    std::vector<Key> keys_;
};
