#pragma once

#include <array>
#include <cstdint>

#include "engine/records/units.h"
#include "engine/score/time/time_range.h"
#include "engine/store/tables/keys.h"

// The sounds that hang on the score's audio track. What a clip's record holds is for nobody here to read: it
// is only carried along.
struct AudioClip {
    std::array<DETAILBLOCK, 4> records;

    bool LoadAudioClip(uint32_t id);
    void SaveAudioClip(uint32_t id) const;
    static void DeleteAudioClip(uint32_t id);
};

// Where a clip begins.
class AudioClipOduAttacher {
public:
    struct Key {
        int16_t staff = 0, measure = 0, inci = -1;
        bool operator==(const Key&) const = default;
    };

    uint32_t clip() const { return stored_.clip; }
    void set_clip(uint32_t id) { stored_.clip = id; }
    void SetAttachmentMeasPoint(MEASPOINT point) { key_.measure = point.measure, stored_.odu = point.odu; }
    MEASPOINT GetAttachmentMeasPoint() const { return {key_.measure, stored_.odu}; }

    bool LoadAudioClipOduAttacher(Key key);
    // Leaves the measure that it was loaded from. A new place in a measure for a negative inci, which it
    // answers.
    int16_t SaveAudioClipOduAttacher(Key key);

    // The next one of a staff, or of all for staff 0; begin with a Key of the staff.
    static bool Sweep(Key& key, int16_t staff = 0);

private:
#pragma pack(push, 2)
    struct Stored {
        ODU odu;
        int16_t spare = 0;
        uint32_t clip = 0;
    };
#pragma pack(pop)
    static_assert(sizeof(Stored) == kDetailSize);

    Stored stored_;
    Key loaded_, key_;
};

// Of one staff or of all (0); up to a limit, unless that is 0. `listed` counts those alone that the studio
// view's audio track shows.
int CountAudioClipAttachers(int16_t staff, int limit, bool listed);
// With their clips: the next audio track gets the same number.
void DeleteAudioTrackAssociations(int16_t staff);
