#include "app/mixer/transport/lively.h"

#include <algorithm>

#include "app/mixer/transport/stored_option.h"
#include "app/settings/option_page.h"
#include "app/shell/current_view.h"
#include "app/shell/message_bar.h"
#include "app/shell/view_options.h"
#include "engine/files/asks.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/utility/scoped_value.h"
#include "platform/event_loop.h"
#include "texts/131-playback-controls.h"
#include "texts/4600-edits.h"

namespace {

constexpr int16_t kLivelyOptionsTag = 158;

struct StyleRow {
    int16_t style;
    std::optional<int16_t> swing = {};  // where it leaves the swing to the person: what they start from
};
// In the order of the popup.
constexpr StyleRow kStyleRows[] = {
    {kNoStyle, 0}, {kUsualStyle},      {4},  {2},  {3},       {8},    {19},      {11},          {10},
    {14},          {kJazzStyle, 1024}, {12}, {17}, {16, 768}, {6, 0}, {13, 768}, {kCustomStyle}};

// Null for an unknown style.
const StyleRow* row_of_style(int16_t style) {
    const StyleRow* row = std::ranges::find(kStyleRows, style, &StyleRow::style);
    return row == std::end(kStyleRows) ? nullptr : row;
}

}  // namespace

std::optional<LP_OPTIONS> LP_OPTIONS::stored() {
    LP_OPTIONS options;
    if (LoadArrayFromOthers(kLivelyOptionsTag, 1, 0, &options, sizeof options) < sizeof options) return {};
    return options;
}

LP_OPTIONS LP_OPTIONS::of_document() {
    const LivelyStyle wanted = SwingValue > 0 ? kJazzStyle : kUsualStyle;
    // Despite its name that switch gives documents without a style a lively one.
    return stored().value_or(LP_OPTIONS{.style = OpenDisableLivelyPlayback ? wanted : kNoStyle});
}

void LP_OPTIONS::Save() const { SaveArrayToOthers(kLivelyOptionsTag, 1, 0, this, sizeof *this); }

void StoreLivelyPlaybackStyle() { LP_OPTIONS::of_document().Save(); }

int16_t LP_OPTIONS::popup_entry() const {
    const StyleRow* row = row_of_style(style);
    return row ? int16_t(row - kStyleRows + 1) : int16_t(0);
}

bool LP_OPTIONS::leaves_swing_to_person() const {
    const StyleRow* row = row_of_style(style);
    return !row || row->swing || (style == kCustomStyle && customSwing == -1);
}

void ChooseLivelyPlaybackStyle(int32_t entry) {
    if (!LivelyPlaybackPlugin || entry < 1 || entry > std::ssize(kStyleRows)) return;
    Edit edit(kUndoPlaybackOptions);
    LP_OPTIONS options = LP_OPTIONS::of_document();
    options.style = kStyleRows[entry - 1].style;
    options.Save();
    if (options.style == kCustomStyle) {
        LivelyPlaybackPlugin(kAskForCustomStyle);
        options = LP_OPTIONS::of_document();
    }
    const StyleRow* row = row_of_style(options.style);
    if (row && (row->swing || !options.leaves_swing_to_person()))
        transport::store_option(SwingValue, row->swing.value_or(0));
    if (LivelyPlaybackPlugin(kApplyStyle)) edit.end();
}

void ToggleLivelyPlayback() {
    if (!LivelyPlaybackPlugin) return;
    Edit edit(kUndoLivelyPlayback, kNoTool, true);
    LP_OPTIONS options = LP_OPTIONS::of_document();
    options.style = options.style == kNoStyle ? kUsualStyle : kNoStyle;
    options.Save();
    edit.end();
}

LivelyPerformance::LivelyPerformance() {
    const LP_OPTIONS options = LP_OPTIONS::of_document();
    if (!LivelyPlaybackPlugin || options.style == kNoStyle) return;
    never_ended_.emplace(kUndoLivelyPlayback, kNoTool, true);
    options.Save();
    LivelyPlaybackPlugin(kApplyStyle);
    HardMessage(kPreparingPerformance);
    const StValue no_chime(TaskDoneChime, false);
    LivelyPlaybackPlugin(kPerformDocument);
    UnpackGlobals();
}

LivelyPerformance::~LivelyPerformance() {
    if (!never_ended_) return;
    platform::guarded([this] {
        KC_PlaySpecDataSaver settings;
        settings.ReadData();
        never_ended_.reset();
        settings.RestoreData(false);
        NewUpdateMusicView(kUpdateNow);
    });
}
