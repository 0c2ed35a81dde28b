#include "engine/store/undo_change_log.h"

#include "engine/store/keys.h"
#include "engine/store/undo_history.h"

void UndoRedoChangeLog::note(const RecordAddress& record, RecordImage before, RecordImage after) {
    const bool option = record.number == kOptionsCmper;
    switch (record.tag) {
        case 38:  // the standard fonts
            fonts_ |= option && record.inci == 0;
            break;
        case 144:  // document fonts
            fonts_ = true;
            break;
        case 231:  // staves; only their coming and going counts
            if (before.data() && after.data()) break;
            instruments_ = audio_ = true;
            break;
        case 124:   // playback of channels
        case 230:   // playback of staves
        case 159:   // staff lists
        case 185:   // output channels
        case 186:   // their names
        case 2004:  // text blocks
            instruments_ = true;
            break;
        case 1100:  // audio clips
        case 1101:  // where they sound
            audio_ = true;
            break;
        case 34:  // option: repeats
            route_ |= option;
            break;
        case 176:  // measures
        case 203:  // backward repeats
        case 204:  // endings
        case 243:  // text repeats
        case 244:  // their definitions
            route_ = true;
            break;
        case 27:  // options: playback
        case 53:
            time_ |= option;
            break;
        case 177:   // expressions of measures
        case 235:   // shape expressions
        case 240:   // tempo changes
        case 241:   // text expressions
        case 1059:  // expressions of notes
        case 1072:  // tuplets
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
