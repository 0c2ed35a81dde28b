#include "app/tools/lyrics/lyric_baselines.h"

#include "app/dialogs/messages.h"
#include "app/tools/baselines/baseline_dialog.h"
#include "engine/layout/asks.h"
#include "engine/records/lyric_data.h"
#include "engine/score/marks/baselines.h"
#include "engine/store/undo/edits.h"
#include "texts/2900-lyric-edits.h"

namespace {

class LyricBaselineDlgData : public BaselineDlgData {
public:
    LyricBaselineDlgData(LyricName lyric, int16_t staff, int16_t measure)
        : BaselineDlgData(29352, staff, measure), lyric_(lyric) {}

private:
    enum : int16_t { kReset = 3, kVerses = 6, kChoruses = 7, kSections = 8, kNumber = 10 };

    std::optional<OVPU> LoadOffset(int16_t system, int16_t staff) const override {
        BASELINES line;
        if (line.LoadLyricBaselinesRecord(lyric_.tag, system, staff, lyric_.number) < 0) return {};
        return OVPU(line.displacement);
    }

    void SaveOffset(int16_t system, int16_t staff, OVPU offset) const override {
        if (offset == 0)
            return void(BASELINES::DeleteLyricBaselinesRecord(lyric_.tag, system, staff, lyric_.number));
        BASELINES{offset.value}.SaveLyricBaselinesRecord(lyric_.tag, system, staff, lyric_.number);
    }

    void LogonBaselines() override {
        CheckRadioButton(kVerses, kSections,
                         lyric_.tag == kSectionTag  ? kSections
                         : lyric_.tag == kChorusTag ? kChoruses
                                                    : kVerses);
        if (GetDlgItemSignedShort(kNumber) != lyric_.number) SetDlgItemSignedShort(kNumber, lyric_.number);
        BaselineDlgData::LogonBaselines();
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t wParam, intptr_t lParam) override {
        if (notify != kItemHit) return false;
        if (item == kReset) {
            UpdateBaselines([tag = lyric_.tag] {
                reset_lyrlines(tag, BaselineOfPiece({tag, 1}).value, LyricLineStep(tag).value);
            });
        } else if (kVerses <= item && item <= kSections) {
            UpdateBaselines([&] {
                lyric_.tag = item == kSections ? kSectionTag : item == kChoruses ? kChorusTag : kVerseTag;
            });
        } else if (item == kNumber) {
            const int16_t number = GetDlgItemSignedShort(kNumber);
            if (1 <= number && number <= LyricData::kMostLyrics)
                UpdateBaselines([&] { lyric_.number = number; });
        } else {
            return BaselineDlgData::OnWM_COMMAND(item, notify, wParam, lParam);
        }
        return true;
    }

    LyricName lyric_;
};

}  // namespace

bool LyricBaselineDialog(LyricName lyric, int16_t staff, int16_t measure) {
    Edit edit(kUndoAdjustBaselines);
    const bool stored = LyricBaselineDlgData(lyric, staff, measure).DoModal();
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
    return stored;
}
