#include "app/setup/worksheets/conflicts.h"

#include "app/dialogs/dialog_class.h"
#include "engine/records/entry_flags.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/utility/texts/texts.h"
#include "texts/310-worksheets.h"

namespace {

constexpr int16_t kText = 4, kContinue = 3;

bool has_other_tuplet(int32_t entry) {
    TUPLETDEF tuplet;
    for (int16_t i = 0; tuplet.LoadTupletDef(entry, i); ++i)
        if (tuplet.symbolicNum != 3) return true;
    return false;
}

void check_cell(int16_t staff, int16_t measure, WorksheetsErrorReport& report) {
    constexpr int16_t kFirstLayer = 0, kFourthLayer = 3;
    TGRAF frame;
    frame.fetch_GHFRAME(staff, measure, kFirstLayer);
    for (const TENTRY& entry : frame.entries)
        if (entry.flags & kIgnoredEntry) report.ignoredEntries = true;
    frame.fetch_GHFRAME(staff, measure, kFourthLayer);
    for (const TENTRY& entry : frame.entries) {
        if (entry.flags & kVoice2) report.controlledEntries = true;
        if (entry.flags2 & kInTuplet && has_other_tuplet(entry.entnum)) report.otherTuplets = true;
    }
}

class WorksheetsFixConflictsDlg : public KCTamsorDialog {
public:
    WorksheetsFixConflictsDlg(std::string text, bool hides_continue)
        : KCTamsorDialog(11053), text_(std::move(text)), hides_continue_(hides_continue) {}

private:
    bool OnInitDialog() override {
        SetDlgItemText(kText, text_);
        if (hides_continue_) HideDlgControl(kContinue);
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        return item == kContinue ? OnOK(), 1 : 0;
    }

    const std::string text_;
    const bool hides_continue_;
};

class WorksheetsAvoidConflictsDlg : public KCTamsorDialog {
public:
    explicit WorksheetsAvoidConflictsDlg(std::string conflict)
        : KCTamsorDialog(29803), conflict_(std::move(conflict)) {}

private:
    bool OnInitDialog() override {
        SetDlgItemText(kText, platform::fill_text(GetDlgItemText(kText), {conflict_, conflict_}));
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        return item == kContinue ? OnOK(), 1 : 0;
    }

    const std::string conflict_;
};

}  // namespace

bool WorksheetsFileHasErrors(WorksheetsErrorReport& report) {
    const IULIST staves(kScoreStaves);
    const int16_t measures = CountMeasures();
    for (const INSTUSED& slot : staves) {
        if (slot.GetIUTrackType() != kStaffTrack || slot.staff == kTapTempoStaff) continue;
        for (int16_t measure = 1; measure <= measures; ++measure) check_cell(slot.staff, measure, report);
    }
    return report.ignoredEntries || report.controlledEntries || report.otherTuplets;
}

void ShowWorksheetsConflicts(const WorksheetsErrorReport& report, bool designated, bool hides_continue) {
    std::string text = designated ? std::string() : HardGetString(kNotAWorksheet) + '\n';
    const auto add = [&](bool found, int32_t what) {
        if (found) text += HardGetString(kBulletSign) + ' ' + HardGetString(what) + '\n';
    };
    add(report.ignoredEntries, kHiddenNotesInLayer1);
    add(report.controlledEntries, kSecondVoiceInLayer4);
    add(report.otherTuplets, kTupletsInLayer4);
    WorksheetsFixConflictsDlg(std::move(text), hides_continue).DoModal();
}

bool ShowWorksheetsConflictToAvoid(WorksheetsConflict conflict) {
    const int32_t text = conflict == kIgnoredEntries      ? kHiddenNotesInLayer1
                         : conflict == kControlledEntries ? kSecondVoiceInLayer4
                                                          : kTupletsInLayer4;
    return WorksheetsAvoidConflictsDlg(HardGetString(text)).DoModal() != 0;
}
