#include "engine/engraving/ties.h"

#include "engine/reports/asks.h"
#include "engine/reports/drawing_state.h"

void LogTieEntryReport(int16_t staff, int16_t measure, int16_t layer, const ENTREPORT& report) {
    if (gTieList && gTieList->GetLogEntryReports())
        gTieList->LogTieEntryReport(staff, measure, layer, report);
}

void TIELIST::LogTie(const TIEINFO& tie) {
    if (tie.reach == kTieToNextMeasure) {
        if (tie.measure != pending_measure_) pending_ = 0, pending_measure_ = tie.measure;
        ++pending_;
    }
    ties_.AddItem(tie);
}

void TIELIST::LogTieEntryReport(int16_t staff, int16_t measure, int16_t layer, const ENTREPORT& report) {
    if (is_alone_) entries_.AddItem({staff, measure, layer, report});
}

bool TIELIST::DrawStaffSystem_DoMeasContents(const ORVENASTATE& state) const {
    return pending_ > 0 && state.measure == pending_measure_ + 1;
}

// Curves aren't laid out yet.
void TIELIST::Draw() {}
