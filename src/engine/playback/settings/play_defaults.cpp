#include "engine/playback/settings/play_defaults.h"

#include "engine/playback/asks.h"
#include "engine/playback/midi/asks.h"
#include "engine/records/bits.h"
#include "engine/records/playback_tags.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

PLAYDEFS LoadPlayDefs() {
    PLAYDEFS defaults;
    if (ExistOther(kPlayDefaultsTag, 0))
        LoadArrayFromOthers(kPlayDefaultsTag, 0, 0, &defaults, sizeof defaults);
    defaults.cleared = 0;
    defaults.flags |= kPlayDefaultsLoaded | kSendsPatchesFirst;
    SetPlaySyncMode(defaults, kSyncSendsClock);
    return defaults;
}

PlaySyncMode GetPlaySyncMode(const PLAYDEFS& defaults) {
    return PlaySyncMode(kSyncSendsClock + get_field<14, 2>(defaults.flags));
}

void SetPlaySyncMode(PLAYDEFS& defaults, PlaySyncMode mode) {
    set_field<14, 2>(defaults.flags,
                     mode >= kSyncToClock && mode <= kSyncToTaps ? mode - kSyncSendsClock : 0);
}

void TogglePlaybackOptions(PLAYDEFS& defaults) {
    set_bits(defaults.flags, kPlaybackOptionGroup,
             (defaults.flags & kPlaybackOptionGroup) != kPlaybackOptionGroup);
    Edit edit(kUndoPlaybackOptions);
    SaveArrayToOthers(kPlayDefaultsTag, 0, 0, &defaults, kOtherSize, false);
    edit.end();
}

bool GetSendPatchesBeforePlay(const PLAYDEFS* defaults, bool check_internal) {
    if (check_internal && GetInternalSpeakerPlayback() && !GetUseVirtualInstruments()) return false;
    return (defaults ? *defaults : LoadPlayDefs()).flags & kSendsPatchesFirst;
}

void SetPlayDefs_SendPatchesBeforePlay(bool on) {
    PLAYDEFS defaults = LoadPlayDefs();
    set_bits(defaults.flags, kSendsPatchesFirst, on);
    SavePlayDefs(defaults);
}
