#include "engine/score/performance/performance_data.h"

#include "engine/records/tags.h"
#include "engine/store/tables/entry_details.h"
#include "engine/utility/files/byte_order.h"

int16_t PERFDATA::LoadPerfData(int32_t entry, int16_t note) {
    const int16_t inci = LoadNoteDetail(kPerformanceTag, entry, note, this);
    if (inci < 0) *this = {};
    return inci;
}

bool PERFDATA::LoadPerfDataIncident(int32_t entry, int16_t inci) {
    return LoadEntryDetail(kPerformanceTag, entry, inci, this);
}

int16_t PERFDATA::SavePerfData(int32_t entry, int16_t inci) const {
    if (inci < 0) return CreateEntryDetail(kPerformanceTag, entry, this);
    return SaveEntryDetail(kPerformanceTag, entry, inci, this) ? inci : -1;
}

bool PERFDATA::DeletePerfData(int32_t entry) { return DeleteEntryDetailsMultiple(kPerformanceTag, entry); }

bool PERFDATA::DeletePerfData(int32_t entry, int16_t inci) {
    return DeleteEntryDetail(kPerformanceTag, entry, inci);
}

bool PERFDATA::ExistPerfDataIncident(int32_t entry, int16_t inci) {
    return ExistEntryDetail(kPerformanceTag, entry, inci);
}

bool PERFDATA::Sweep(int32_t entry, int16_t& inci) {
    inci = inci + 1 < CountEntryDetailIncis(kPerformanceTag, entry) ? int16_t(inci + 1) : kBeforeFirstInci;
    return inci >= 0;
}

bool PERFDATA::SweepAll(int32_t& entry, int16_t& inci) {
    eDetailKey key = eDetailKey::of_entry(kPerformanceTag, entry, inci);
    if (!key.SweepEntryDetails(kPerformanceTag)) return false;
    entry = key.GetEntryNumber(), inci = key.inci;
    return true;
}

void PERFDATA::ReverseBytes() { reverse_words(*this); }
