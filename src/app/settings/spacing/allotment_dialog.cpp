#include "app/settings/spacing/allotment_dialog.h"

#include <map>

#include "app/dialogs/dialog_class.h"
#include "app/settings/duration_palette.h"

namespace {

class KCDurationAllotmentDlg : public KCTamsorDialog {
public:
    // Of two widths for one duration the first counts.
    explicit KCDurationAllotmentDlg(std::span<Allotment, kMostAllotments> table)
        : KCTamsorDialog(4801), table_(table) {
        for (const Allotment& entry : table)
            if (entry.duration > 0) widths_.emplace(entry.duration, entry.width);
        current_ = widths_.begin();
    }

private:
    enum Item : int16_t {
        kPrevious = 3,
        kNext,
        kInsert,
        kDelete,
        kChoose,
        kDuration,
        kWidth = 10,
        kNumber = 12
    };

    bool has_next() const { return !widths_.empty() && std::next(current_) != widths_.end(); }

    bool OnInitDialog() override { return ShowAllotments(), true; }

    void ShowAllotments() {
        SetDlgItemText(kNumber, std::to_string(std::distance(widths_.begin(), current_) + 1));
        if (widths_.empty())
            SetDlgItemBlank(kDuration), SetDlgItemBlank(kWidth);
        else
            SetDlgItemSignedShort(kDuration, current_->first), SetDlgItemUserShort(kWidth, current_->second);
        EnableDlgItem(kPrevious, current_ != widths_.begin());
        EnableDlgItem(kNext, has_next());
    }

    // What is typed takes the place of the current entry, or becomes one beside it.
    void GetAllotments(bool beside = false) {
        const int16_t duration = GetDlgItemSignedShort(kDuration), width = GetDlgItemUserShort(kWidth);
        if (duration < 1 || width == 0) return;
        if (!beside && !widths_.empty()) widths_.erase(current_);
        if (widths_.contains(duration) || widths_.size() < kMostAllotments)
            current_ = widths_.insert_or_assign(duration, width).first;
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        switch (item) {
            case kPrevious:
                GetAllotments();
                if (current_ != widths_.begin()) --current_;
                break;
            case kNext:
                GetAllotments();
                if (has_next()) ++current_;
                break;
            case kInsert:
                GetAllotments(true);
                break;
            case kDelete:
                if (!widths_.empty()) current_ = widths_.erase(current_);
                if (!widths_.empty() && current_ == widths_.end()) --current_;
                break;
            case kChoose:
                if (const ODU chosen =
                        SetDurationDialog(dialog().window(), ODU(GetDlgItemSignedShort(kDuration)));
                    chosen != 0)
                    SetDlgItemSignedLong(kDuration, chosen.value);
                return 1;
            default:
                return 0;
        }
        return ShowAllotments(), 1;
    }

    void OnOK() override {
        GetAllotments();
        std::ranges::fill(table_, Allotment());
        std::ranges::transform(widths_, table_.begin(), [](const auto& entry) {
            return Allotment{entry.first, entry.second};
        });
        KCTamsorDialog::OnOK();
    }

    const std::span<Allotment, kMostAllotments> table_;
    std::map<int16_t, int16_t> widths_;             // by duration
    std::map<int16_t, int16_t>::iterator current_;  // the end only while there is none
};

}  // namespace

bool DurationAllotmentDialog(WindowRef parent, std::span<Allotment, kMostAllotments> table) {
    return KCDurationAllotmentDlg(table).DoModal(parent);
}
