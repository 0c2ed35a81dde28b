#include "engine/records/tags.h"
#include "engine/score/library_asks.h"
#include "engine/score/marks/definition_numbers.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/store/options/option_variables.h"

bool KCFretInst::IsUsed(uint16_t number) {
    if (!Exist(number)) return false;
    int uses = 0;
    RenumberUses(kFrettedInstrumentTag, [&](uint16_t named) {
        uses += named == number;
        return named;
    });
    return uses > (gDefFretInstID == number);
}

bool KCFretInst::Delete(uint16_t number) {
    if (!Exist(number)) return false;
    // In place of the standard one comes the one that is first afterwards.
    const uint16_t standard = gDefFretInstID != number ? gDefFretInstID : number == 1 && Exist(2) ? 2 : 1;
    RenumberUses(kFrettedInstrumentTag, [=](uint16_t named) { return named == number ? standard : named; });
    DeleteDefinitionRecords(kFrettedInstrumentTag, number);
    CloseDefinitionGap(kFrettedInstrumentTag, number);
    return true;
}
