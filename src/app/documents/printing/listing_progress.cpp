#include "app/documents/printing/listing_progress.h"

#include <utility>

#include "app/dialogs/dialog.h"
#include "engine/files/asks.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/windows/windows.h"
#include "texts/10215-postscript-listing.h"

namespace {

enum ProgressItem : int16_t {
    kWorkItem = 2,
    kPageItem = 7,
    kSystemItem = 8,
    kMeasureItem = 9,
    kStageItem = 11,
    kFileItem = 13,
    kSizeItem = 15,
    kStaffItem = 19,
};

}  // namespace

ListingProgress::ListingProgress(const std::string& file)
    : KCTamsorDialog(12606), before_(std::exchange(OrvenaCallBacks, {})) {
    the_ = this;
    OrvenaCallBacks.progress = PSProgressReport;
    if (DoModeless()) {
        SetDlgItemText(kWorkItem, kWritingListing);
        SetDlgItemText(kFileItem, file);
        dialog().window()->on_close = [this] { return cancelled_ = true, false; };
        dialog().window()->set_modal(true);
    }
    DisablePaint();
}

ListingProgress::~ListingProgress() {
    if (dialog()) EndModeless();
    EnablePaint();
    OrvenaCallBacks = before_;
    the_ = nullptr;
}

bool ListingProgress::start_page(int16_t page, int64_t bytes_written) {
    constexpr int64_t kKilobyte = 1000;
    SetDlgItemSignedShort(kPageItem, page);
    SetDlgItemText(kSizeItem, std::to_string(bytes_written / kKilobyte) + " kB");
    for (const int16_t item : {kSystemItem, kStaffItem, kMeasureItem, kStageItem}) SetDlgItemBlank(item);
    platform::run_waiting([this](const platform::Event& event) {
        const bool stops = event.kind == platform::EventKind::key_down &&
                           (event.key == platform::kEscapeKey || (event.command() && event.character == '.'));
        cancelled_ |= stops;
        return stops;
    });
    return !cancelled_ && !platform::quitting();
}

void ListingProgress::PSProgressReport(int16_t stage, int16_t, int16_t system, int16_t staff,
                                       int16_t measure) {
    constexpr std::chrono::milliseconds kBetweenLooks{100};
    ListingProgress& window = *the_;
    if (!window.dialog() || Clock::now() < window.next_look_) return;
    window.next_look_ = Clock::now() + kBetweenLooks;
    window.SetDlgItemSignedShort(kSystemItem, system);
    window.SetDlgItemSignedShort(kStaffItem, staff);
    window.SetDlgItemSignedShort(kMeasureItem, measure);
    window.SetDlgItemText(kStageItem, text_id(10215, stage));
    window.dialog().form()->paint_now();
}
