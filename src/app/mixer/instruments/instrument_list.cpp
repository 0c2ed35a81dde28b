#include "app/mixer/instruments/instrument_list.h"

#include <strings.h>

#include <algorithm>

#include "engine/playback/settings/play_spec_handler.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/alerts.h"
#include "texts/4600-edits.h"

INSTRUMENTLIST::INSTRUMENTLIST() {
    for (int16_t number = -1; (number = InstrumentRecords::FindNextInst(number)) >= 0;)
        instruments_.push_back({number, InstrumentRecords::LoadName(number)});
    std::ranges::stable_sort(instruments_, [](const Instrument& a, const Instrument& b) {
        return strcasecmp(a.name.c_str(), b.name.c_str()) < 0;
    });
}

int INSTRUMENTLIST::InstNumToIndex(int16_t instrument) const {
    const auto found = std::ranges::find(instruments_, instrument, &Instrument::number);
    return found == instruments_.end() ? -1 : int(found - instruments_.begin());
}

int16_t AddInstrument(std::string_view name, int16_t channel, const TMX_PATCH& patch) {
    const int16_t number = OutputChannel::GetNextAvailOutputChannel();
    if (number < 1 || number > kRoutes) return platform::show_alert(platform::alert(1105)), int16_t(-1);
    Edit edit(kUndoNewInstrument);
    InstrumentRecords::CreateInst(int16_t(number - 1), channel, patch, name);
    edit.end();
    return int16_t(number - 1);
}

void DeleteInstrument(int16_t instrument) {
    Edit edit(kUndoDeleteInstrument);
    for (const InstrumentUse& use : UsesOfInstrument(instrument))
        gPlaySpecHandler.SetStaffInstNum(use.slot, kNoPlayValue, use.entry);
    InstrumentRecords::DeleteInst(instrument);
    edit.end();
    gPlaySpecHandler.Init();
}

std::vector<InstrumentUse> UsesOfInstrument(int16_t instrument) {
    std::vector<InstrumentUse> uses;
    for (int16_t slot = 0; slot < gPlaySpecHandler.CountSlots(); ++slot) {
        if (gPlaySpecHandler.GetStaffInstNum(slot) == instrument) {
            uses.push_back({slot, KC_PlaySpecHandler::kWholeStaff});
            continue;
        }
        for (int16_t entry = 0; entry < kPlayEntries; ++entry)
            if (gPlaySpecHandler.GetStaffInstNum(slot, entry) == instrument) uses.push_back({slot, entry});
    }
    return uses;
}
