#include "engine/score/performance/audio_clips.h"

#include "engine/records/playback_tags.h"
#include "engine/records/staff_lists.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/tables/details.h"
#include "engine/store/undo/undo_steps.h"

namespace {

eDetailKey key_of_clip(uint32_t id) {
    eDetailKey key{.tag = kAudioClipTag};
    key.SetEntryNumber(int32_t(id));
    return key;
}

}  // namespace

bool AudioClip::LoadAudioClip(uint32_t id) {
    const eDetailKey key = key_of_clip(id);
    records = {};
    return LoadDetailsBlock(key.tag, key.cmper1, key.cmper2, 0, int16_t(records.size()), records.data()) ==
           int16_t(records.size());
}

void AudioClip::SaveAudioClip(uint32_t id) const {
    const eDetailKey key = key_of_clip(id);
    SaveAllDetails(key.tag, key.cmper1, key.cmper2, records.data(), int(records.size()));
}

void AudioClip::DeleteAudioClip(uint32_t id) {
    const eDetailKey key = key_of_clip(id);
    DeleteDetailsMultiple(key.tag, key.cmper1, key.cmper2);
}

bool AudioClipOduAttacher::LoadAudioClipOduAttacher(Key key) {
    loaded_ = key_ = key;
    return LoadDetail(kAudioClipPlaceTag, uint16_t(key.staff), uint16_t(key.measure), key.inci, &stored_);
}

int16_t AudioClipOduAttacher::SaveAudioClipOduAttacher(Key key) {
    const bool moves = loaded_.inci >= 0 && (loaded_.staff != key.staff || loaded_.measure != key.measure);
    if (moves)
        DeleteDetail(kAudioClipPlaceTag, uint16_t(loaded_.staff), uint16_t(loaded_.measure), loaded_.inci);
    if (key.inci < 0)
        key.inci = CreateDetail(kAudioClipPlaceTag, uint16_t(key.staff), uint16_t(key.measure), &stored_);
    else
        SaveDetail(kAudioClipPlaceTag, uint16_t(key.staff), uint16_t(key.measure), key.inci, &stored_);
    loaded_ = key_ = key;
    return key.inci;
}

bool AudioClipOduAttacher::Sweep(Key& key, int16_t staff) {
    eDetailKey at{kAudioClipPlaceTag, uint16_t(key.staff), uint16_t(key.measure), key.inci};
    if (!at.SweepDetails(kAudioClipPlaceTag, uint16_t(staff))) return false;
    key = {int16_t(at.cmper1), int16_t(at.cmper2), at.inci};
    return true;
}

int CountAudioClipAttachers(int16_t staff, int limit, bool listed) {
    int count = 0;
    for (AudioClipOduAttacher::Key key{staff};
         (!limit || count < limit) && AudioClipOduAttacher::Sweep(key, staff);)
        count += !listed || GetIUSlotFromInst(kStudioStaves, key.staff, kAudioTrack) > 0;
    return count;
}

void DeleteAudioTrackAssociations(int16_t staff) {
    bool any = false;
    for (AudioClipOduAttacher::Key key{staff}; AudioClipOduAttacher::Sweep(key, staff); any = true) {
        AudioClipOduAttacher place;
        place.LoadAudioClipOduAttacher(key);
        AudioClip::DeleteAudioClip(place.clip());
    }
    if (!any) return;
    SweepDeleteDetails(kAudioClipPlaceTag, uint16_t(staff));
    LogEditSpecial(kSpecialAudioTracks);
}
