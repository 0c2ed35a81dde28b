#include "engine/store/undo/undo_change_log.h"

#include "engine/records/playback_tags.h"
#include "engine/records/text_kinds.h"
#include "engine/store/tables/keys.h"
#include "engine/store/tags.h"
#include "engine/store/undo/undo_history.h"

void UndoRedoChangeLog::note(const RecordAddress& record, RecordImage before, RecordImage after) {
    const bool option = record.number == kOptionsCmper;
    switch (record.tag) {
        case kStaffTag:
            // A staff that only changed is none that came or went.
            if (before.data() && after.data()) break;
            instruments_ = audio_ = true;
            break;
        case kChannelPlaybackTag:
        case kStaffPlaybackTag:
        case kAudioPlaybackTag:
        case kOutputChannelTag:
        case kOutputChannelNameTag:
        case kStaffSlotTag:
        case kBlockText:
            instruments_ = true;
            break;
        case kAudioClipTag:
        case kAudioClipPlaceTag:
            audio_ = true;
            break;
        case MakeGlobalNumericTag(20):  // repeats
            route_ |= option;
            break;
        case kMeasureTag:
        case kBackwardRepeatTag:
        case kEndingTag:
        case kTextRepeatTag:
        case kTextRepeatDefinitionTag:
            route_ = true;
            break;
        case MakeGlobalNumericTag(13):  // playback
        case MakeGlobalNumericTag(39):
            time_ |= option;
            break;
        case kMeasureExpressionTag:
        case kShapeExpressionTag:
        case kTextExpressionTag:
        case kNoteExpressionTag:
        case kTempoTag:
        case kExecShapeTag:
        case kTupletTag:
            time_ = true;
            break;
        default:
            break;
    }
}

void UndoRedoChangeLog::note(uint8_t specials) {
    time_ |= (specials & kSpecialTime) != 0;
    route_ |= (specials & kSpecialTimeRoute) != 0;
    audio_ |= (specials & kSpecialAudioTracks) != 0;
}
