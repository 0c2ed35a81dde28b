#include "app/shell/music_globals.h"

#include <algorithm>

#include "engine/reports/highlights.h"
#include "engine/store/options/option_variables.h"

namespace {

MusicGlobalsRec* installed_globals = nullptr;
shell::ViewState* first_state = nullptr;

PerView<OVPU> scroll_view_drop{kOvpuPerInch};
PerView<uint16_t&> scroll_list{scrollViewIUCmper}, studio_list{studioViewIUCmper};

// By its index on the view's page.
class CurrentCell : shell::ViewState {
    std::any value() const override { return GetCurrentIMT(nullptr); }
    void set_value(const std::any& value) override {
        SetCurrentIMT(value.has_value() ? std::any_cast<int16_t>(value) : int16_t(-1));
    }
} current_cell;

}  // namespace

shell::ViewState::ViewState() : next_(std::exchange(first_state, this)) {}

OVPU GetScrollViewFirstStaffDrop() { return scroll_view_drop; }
void SetScrollViewFirstStaffDrop(OVPU drop) { scroll_view_drop = std::max(drop, OVPU(0)); }

MusicGlobalsRec::~MusicGlobalsRec() {
    if (installed()) installed_globals = nullptr;
}

bool MusicGlobalsRec::installed() const { return installed_globals == this; }

void MusicGlobalsRec::MusicGlobals_Install(TMXVIEW kind) {
    if (installed()) return;
    if (installed_globals) installed_globals->MusicGlobals_Archive();
    for (shell::ViewState* state = first_state; state; state = state->next_) state->set_value(values_[state]);
    installed_globals = this;
    curIUscroll = staff_list(kind);
}

void MusicGlobalsRec::MusicGlobals_Archive() {
    if (!installed()) return;
    for (const shell::ViewState* state = first_state; state; state = state->next_)
        values_[state] = state->value();
    installed_globals = nullptr;
}

template <class T>
std::remove_reference_t<T> MusicGlobalsRec::value_of(const PerView<T>& state) const {
    if (installed()) return state;
    const auto kept = values_.find(&state);
    return kept == values_.end() ? state.first_ : *state.cast(kept->second);
}

OVPU MusicGlobalsRec::first_staff_drop() const { return value_of(scroll_view_drop); }

uint16_t MusicGlobalsRec::staff_list(TMXVIEW kind) const {
    return value_of(kind == kStudioView ? studio_list : scroll_list);
}
