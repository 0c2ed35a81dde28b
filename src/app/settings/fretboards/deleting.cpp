#include "app/settings/fretboards/deleting.h"

#include "engine/score/chords/fret_style.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/utility/message_box.h"
#include "texts/10245-fretted-instruments.h"

namespace {

bool may_delete(bool is_used, int32_t question) {
    return !is_used || TmxMessageBox(nullptr, kYesNoBox | kExclamationSign, question) == kYesAnswer;
}

}  // namespace

bool AskToDeleteInstrument(uint16_t number) {
    return may_delete(KCFretInst::IsUsed(number), kDeleteUsedInstrument) && KCFretInst::Delete(number);
}
bool AskToDeleteFretStyle(uint16_t number, uint16_t replacement) {
    return may_delete(KCFretStyle::IsUsed(number), kDeleteUsedFretStyle) &&
           KCFretStyle::Delete(number, replacement);
}
