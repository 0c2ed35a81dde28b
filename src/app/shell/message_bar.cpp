#include "app/shell/message_bar.h"

#include <utility>

#include "app/shell/current_tool.h"
#include "app/shell/palettes/palette.h"
#include "app/shell/view/message_strip.h"
#include "app/shell/view_options.h"
#include "engine/records/region.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "texts/10234-progress.h"

using shell::MessageStrip;

namespace {

MSGBARSTATE shown;
int open_reports = 0;

// Lets something happen five times a second.
class TickLimiter {
public:
    bool allows() {
        constexpr uint32_t kInterval = 12;
        const uint32_t now = TickCount();
        if (now - last_ < kInterval) return false;
        last_ = now;
        return true;
    }

private:
    uint32_t last_ = 0;
};

std::string filled(int32_t id, std::initializer_list<platform::TextArgument> arguments) {
    return platform::fill_text(HardGetString(id), arguments);
}

std::string progress_text(int16_t staff, int16_t measure, int16_t layer) {
    std::string text;
    if (measure) text += filled(kProgressMeasure, {MeasureNumberToMeasureStr(measure)});
    if (staff) text += filled(kProgressStaff, {staff});
    if (layer >= 0) text += filled(kProgressLayer, {layer + 1});
    return text;
}

}  // namespace

// ---- the message

void HardMessage(const std::string& text) {
    constexpr size_t kLongest = 299;  // bytes
    shown.behind.clear();
    if (text == shown.text) return;
    shown.text = platform::cut_text(text, kLongest);
    MessageStrip::MessageChanged();
}

void HardMessage(int32_t id, std::initializer_list<platform::TextArgument> arguments) {
    HardMessage(filled(id, arguments));
}

void HardResetMessage() { HardMessage(std::string(GetToolName(GetChosenTool()))); }
void ShowInMessageBar(const std::string& text) { HardMessage(text); }
const std::string& GetMessage() { return shown.text; }

void EndPassingMessage() {
    if (!shown.behind.empty()) HardMessage(std::string(shown.behind));
}

// ---- the meter

int32_t GetMsgBarMeterLimit() { return shown.meterLimit; }
int32_t GetMsgBarMeterValue() { return shown.meterValue; }

int32_t SetMsgBarMeterLimit(int32_t limit) {
    if (!limit != !shown.meterLimit) shown.meterValue = 0;
    MessageStrip::MessageChanged();
    return std::exchange(shown.meterLimit, limit);
}

int32_t SetMsgBarMeterValue(int32_t value) {
    static TickLimiter limiter;
    if (!shown.meterLimit || value == shown.meterValue) return shown.meterValue;
    const int32_t before = std::exchange(shown.meterValue, value);
    MessageStrip::MessageChanged(limiter.allows());
    return before;
}

void MSGBARSTATE::GetMsgBarState() { *this = shown; }

void MSGBARSTATE::SetMsgBarState() const {
    shown = *this;
    MessageStrip::MessageChanged();
}

std::shared_ptr<void> KeepMessageBar() {
    EndPassingMessage();
    const MSGBARSTATE before = shown;
    SetMsgBarMeterLimit(1);
    return {nullptr, [before](void*) {
                MSGBARSTATE{before.meterLimit, before.meterValue, shown.text, before.text}.SetMsgBarState();
            }};
}

// ---- long work

PROGRESSDATA::~PROGRESSDATA() { end(); }

void PROGRESSDATA::StartMassEdit(const TMXREGION* region, int32_t count) {
    end();
    started_ = true;
    start_ticks_ = TickCount();
    done_ = 0;
    limit_ = count;
    if (region && !count) {
        const int64_t measures = region->end.measure - region->start.measure + 1;
        limit_ = saturated<int32_t>(measures * (region->end.slot - region->start.slot + 1) * kLayers);
    }
    shown_ = ++open_reports == 1 && limit_ > 1;
    if (!shown_) return;
    saved_.GetMsgBarState();
    MSGBARSTATE{limit_, 0, {}}.SetMsgBarState();
}

bool PROGRESSDATA::EditProgress(uint16_t abort_flags, int32_t work, int16_t staff, int16_t measure,
                                int16_t layer, bool force) {
    static TickLimiter limiter;
    done_ += work;
    if (!limiter.allows() && !force) return true;
    if (abortEDIT(abort_flags)) return false;
    if (!shown_) return true;
    if (measure || staff) HardMessage(progress_text(staff, measure, layer));
    if (work) SetMsgBarMeterValue(done_);
    return true;
}

void PROGRESSDATA::EndMassEdit(bool chime_only_if_long) {
    constexpr uint32_t kLong = 300;  // ticks
    const bool was_long = started_ && TickCount() - start_ticks_ > kLong;
    end();
    platform::mouse_again();
    if (!TaskDoneChime) return;
    if (was_long || !chime_only_if_long) platform::beep();
    if (!chime_only_if_long) platform::beep();
}

void PROGRESSDATA::end() {
    if (!std::exchange(started_, false)) return;
    --open_reports;
    if (std::exchange(shown_, false)) saved_.SetMsgBarState();
}
