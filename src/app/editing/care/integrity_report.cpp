#include <algorithm>
#include <utility>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/editing/care/integrity.h"
#include "engine/text/staff_names.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "texts/10220-integrity-check.h"
#include "texts/304-messages.h"

namespace {

std::string report_line(int32_t text, const auto&... values) {
    return platform::fill_text(HardGetString(text), {values...}) + '\n';
}

std::string report_text(const CLEANUP_STATS& stats) {
    std::string text = HardGetString(kCheckReportTitle) + '\n';
    text += report_line(kEntriesDeleted, stats.entries_deleted);
    text += report_line(kDetailsDeleted, stats.details_deleted);
    text += report_line(kLinksMended, stats.links_repaired);
    text += report_line(kLayersMended, stats.frames_repaired);
    text += report_line(kCellsMended, stats.cells_repaired);
    text += report_line(kMeasuresMended, stats.measures_repaired);
    text += report_line(kStaffListsRemoved, stats.staff_lists_removed);
    text += report_line(kExpressionsDeleted, stats.expressions_deleted);
    text += report_line(kClefChangesMended, stats.clef_lists_repaired);
    std::vector<FixedFrameInfo> frames = stats.touched_frames;
    std::sort(frames.begin(), frames.end());
    if (!frames.empty()) text += '\n' + HardGetString(kMusicMayHaveChanged) + '\n';
    for (const FixedFrameInfo& frame : frames) {
        text += report_line(kMeasureOfReport, frame.measure);
        text += report_line(kStaffOfReport, GetStaffName(frame.staff, 0, kStaffTrack));
        text += report_line(kLayerOfReport, frame.layer + 1);
    }
    return text;
}

class IntegrityReport : public KCTamsorDialog {
public:
    explicit IntegrityReport(const CLEANUP_STATS& stats) : KCTamsorDialog(213), stats_(stats) {}

    bool OnInitDialog() override {
        SetDlgItemText(kFileName, stats_.title);
        SetDlgItemText(kVerdict, !stats_.ProblemsFound()      ? kNoProblemsFound
                                 : stats_.MinorProblemsOnly() ? kSmallProblemsMended
                                                              : kProblemsMended);
        SetDlgItemText(kDetails, report_text(stats_));
        SetR6WndSize(false);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item != kSizeButton || notify != kItemHit) return 0;
        SetR6WndSize(!large_);
        return 1;
    }

private:
    enum Item : int16_t { kFileName = 4, kVerdict = 5, kSizeButton = 6, kDetails = 7 };

    void SetR6WndSize(bool large) {
        const bool shrinks = std::exchange(large_, large) && !large;
        ShowHideDlgControl(kDetails, large);
        SetDlgItemText(kSizeButton, large ? kHideDetails : kShowDetails);
        if (!shrinks) return;
        // A window grows with its items, but doesn't shrink with them; and only after they were laid out.
        DrawDialog(dialog());
        dialog().form()->fit_window();
    }

    const CLEANUP_STATS& stats_;
    bool large_ = false;
};

}  // namespace

void ShowIntegrityReport(const CLEANUP_STATS& stats) { IntegrityReport(stats).DoModal(); }
