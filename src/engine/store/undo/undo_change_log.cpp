#include "engine/store/undo/undo_change_log.h"

#include <algorithm>

#include "engine/records/text_kinds.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/keys.h"
#include "engine/store/tags.h"
#include "engine/store/undo/undo_history.h"

namespace {

constexpr int16_t kRepeatOptionsTag = MakeGlobalNumericTag(20);
constexpr int16_t kPlaybackOptionsTags[] = {MakeGlobalNumericTag(13), MakeGlobalNumericTag(39)};

}  // namespace

void UndoRedoChangeLog::note(const RecordAddress& record, RecordImage before, RecordImage after) {
    switch (KindOf(record.tag).heard) {
        case Heard::kNever:
            break;
        case Heard::kTime:
            time_ = true;
            break;
        case Heard::kRoute:
            route_ = true;
            break;
        case Heard::kInstruments:
            instruments_ = true;
            break;
        case Heard::kAudioTracks:
            audio_ = true;
            break;
        case Heard::kStaves:
            if (!before.data() || !after.data()) instruments_ = audio_ = true;
            break;
    }
    if (record.tag == kBlockText) instruments_ = true;  // it may be a staff's name
    if (record.number != kOptionsCmper) return;
    route_ |= record.tag == kRepeatOptionsTag;
    time_ |= std::ranges::count(kPlaybackOptionsTags, record.tag) > 0;
}

void UndoRedoChangeLog::note(uint8_t specials) {
    time_ |= (specials & kSpecialTime) != 0;
    route_ |= (specials & kSpecialTimeRoute) != 0;
    audio_ |= (specials & kSpecialAudioTracks) != 0;
}
