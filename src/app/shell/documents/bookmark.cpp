#include "app/shell/documents/bookmark.h"

#include "app/shell/documents/music_window_content.h"
#include "app/shell/music_view.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/records/tags.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "platform/texts.h"
#include "texts/4600-edits.h"

bool BOOKMARK::Load(uint16_t number) {
    const bool found = LoadArrayFromOthers(kBookmarkTag, number, 0, this, sizeof *this) > 0;
    name[sizeof name - 1] = 0;
    return found;
}

void BOOKMARK::Save(uint16_t number) const { SaveArrayToOthers(kBookmarkTag, number, 0, this, sizeof *this); }

void BOOKMARK::SaveBookmark(uint16_t number) const {
    Edit edit(kUndoEditBookmark);
    Save(number);
    edit.end();
}

uint16_t BOOKMARK::CreateBookmark() const {
    const uint16_t number = GetNewOthersCmper(kBookmarkTag, kFirstBookmark, UINT16_MAX, true);
    if (!number) return 0;
    Edit edit(kUndoAddBookmark);
    Save(number);
    edit.end();
    return number;
}

void BOOKMARK::ChangeMeasures(const std::function<void(int16_t& measure)>& change) {
    for (eOtherKey key; key.SweepOthers(kBookmarkTag); key.inci = kAfterLastInci) {
        BOOKMARK bookmark(key.cmper);
        if (bookmark.viewKind != kScrollingView) continue;
        change(bookmark.where);
        bookmark.Save(key.cmper);
    }
}

void BOOKMARK::SetFromCurrentView() {
    *this = {};
    MusicView* view = MusicView::with_focus();
    if (!view) return;
    view->SyncMusicOrigin();
    const GState& state = GState::CurGState;
    viewPercent = view->GetViewPercent();
    if (view->GetTmxView() == kPageView) {
        const auto stored = [&](int32_t offset) {
            return saturated<int16_t>(state.HUNITtoOVPU_X(HUNIT(offset - MusicView::kPageMargin)).value);
        };
        where = view->GetCurrentPage();
        horizontal = stored(view->GetHorizontalPageOffset());
        vertical = stored(view->GetVerticalOffset());
    } else {
        constexpr OVPU kBelowTop = 96;
        viewKind = kScrollingView;
        where = view->GetCurrentMeasure();
        vertical = int16_t(scrollViewIUCmper);
        horizontal = ssys_spot(scrollViewIUCmper, state.DUNITtoOVPU_Y(0) - kBelowTop);
    }
}

void BOOKMARK::DoBookmark() const {
    if (MusicWindowContent* top = MusicWindowContent::in_front()) top->GetMusicView().DoBookmark(*this);
}
