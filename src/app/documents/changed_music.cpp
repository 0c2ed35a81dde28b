#include "app/documents/changed_music.h"

#include <algorithm>
#include <optional>

#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/text/text_assignment.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/passes/attached_texts.h"
#include "engine/records/tags.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/score/entries/layer_walk.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/store/current_document.h"
#include "engine/store/record_kinds.h"

namespace {

// Records that don't know where they show.
struct ScatteredChanges {
    std::set<int32_t> entries, frames, blocks, block_texts, page_texts;

    bool are_in(const GFHOLD& cell, int16_t staff, int16_t measure) const {
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            if (!cell.frames[layer]) continue;
            if (frames.contains(cell.frames[layer])) return true;
            for (const HENTRY& entry : EntriesOfLayer(staff, measure, layer))
                if (entries.contains(entry.entnum)) return true;
        }
        return false;
    }
    bool are_in(uint16_t text_block) const {
        return blocks.contains(text_block) || block_texts.contains(NEWTEXTBLOCK(text_block).rawText);
    }
};

// In the view; nothing when it shows another page.
std::optional<EHPOINT> place_of(MusicView& view, int16_t page, const SelectionKey& text) {
    if (view.GetTmxView() != kPageView || view.page_cache().number != page) return {};
    const auto anchor = TextAssignment(text).anchor();
    if (!anchor) return {};
    const ESCALING scaling(int16_t(view.GetViewPercent() * anchor->scale));
    return GState::CurGState.EPOINTtoEHPOINT(anchor->at);
}

}  // namespace

ChangedMusic::ChangedMusic(const ChangeReader::Changes& changes) {
    const int16_t last = CountMeasures();
    const auto add = [&](int32_t measure, int32_t staff = 0) {
        if (measure > 0) cells_.insert({int16_t(std::min<int32_t>(measure, last)), int16_t(staff)});
    };
    ScatteredChanges scattered;
    std::set<int32_t> measures;
    for (const RecordChange& change : *changes) {
        if (change.part && change.part != CurrOrvenaDocClass::CurrentOrvenaPart) continue;
        const RecordKind& kind = KindOf(change.tag);
        if (change.moves_measures()) {
            add(change.key1);
        } else if (change.kind == LayoutChange::kEntry) {
            scattered.entries.insert(change.key1);
        } else if (change.kind == LayoutChange::kText) {
            if (change.tag == kBlockText) scattered.block_texts.insert(change.key1);
        } else if (IsUnderEntry(kind.lies)) {
            scattered.entries.insert(int32_t(uint32_t(change.key1) << 16 | uint32_t(change.key2)));
        } else if (kind.lies == Lies::kUnderStaffAndMeasure) {
            add(change.key2, change.key1);
        } else if (kind.shows == Shows::kInItsFrame) {
            scattered.frames.insert(change.key1);
        } else if (kind.shows == Shows::kInItsText) {
            scattered.blocks.insert(change.key1);
        } else if (kind.shows == Shows::kInItsShape) {
            const SMARTSHAPE shape{uint16_t(change.key1)};
            for (const SSENDPT& end : {shape.start.point, shape.end.point}) add(end.measure, end.staff);
        } else if (change.tag == kPageTextTag) {
            scattered.page_texts.insert(change.key1);
        } else if (change.tag == kMeasureTag) {
            measures.insert(change.key1);
        } else if (IsUnderMeasure(kind.lies) && change.tag != kBeatChartTag) {
            add(change.key1);
        }
    }

    GFHOLD cell;
    if (!scattered.entries.empty() || !scattered.frames.empty())
        for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);)
            if (cell.LoadGFHOLD(staff, measure) && scattered.are_in(cell, staff, measure))
                add(measure, staff);
    if (!scattered.blocks.empty() || !scattered.block_texts.empty()) {
        MeasTextAssign text;
        for (int16_t staff = 0, measure = 0, i = -1; text.SweepAllMeasTextAssign(staff, measure, i);)
            if (text.LoadMeasTextAssign(staff, measure, i) && scattered.are_in(text.textBlock))
                add(measure, staff);
    }
    for (int16_t page = 1; page <= CountPages(); ++page)
        ForEachPageText(page, [&](const PageTextAssign& text, uint16_t record, int16_t index) {
            if (scattered.page_texts.contains(record) || scattered.are_in(text.textBlock))
                texts_.insert({page, record, index});
        });
    for (const int32_t record : scattered.page_texts)
        if (record > 0 && !PageTextAssign().LoadPageTextAssign(uint16_t(record), 0))
            texts_.insert({PAGESPEC::AdjustPageNumForCoverPages(int16_t(record), true, false),
                           uint16_t(record), kNoneLeft});
    // Spacing and the filling of lines touch the measures around, too.
    if (cells_.empty() && texts_.empty())
        for (const int32_t measure : measures) add(measure);
}

void ChangedMusic::bring_into_sight() const {
    MusicView* view = MusicView::with_focus();
    if (!view) return;
    view->page_cache();
    const auto index_of = [](const Cell& cell) {
        return cell.staff ? find_imt(cell.staff, cell.measure, nullptr) : FindMeasIMT(cell.measure, nullptr);
    };
    const auto place = [&](const PageText& text) {
        if (text.index == kNoneLeft) return std::optional<EHPOINT>();
        return place_of(*view, text.page, {text.record, 0, kPageTextTag, text.index});
    };
    const auto shows = [&](const PageText& text) {
        const auto at = place(text);
        return at ? view->HitTest(*at) : text.index == kNoneLeft && text.page == view->GetCurrentPage();
    };
    if (std::ranges::any_of(cells_, IsImtInSight, index_of) || std::ranges::any_of(texts_, shows)) return;
    if (!cells_.empty()) {
        MoveToMeasure(cells_.begin()->staff, cells_.begin()->measure);
        ScrollImtIntoView(index_of(*cells_.begin()));
    } else if (!texts_.empty() && view->GetTmxView() == kPageView) {
        view->SetCurrentPage(texts_.begin()->page);
        const EHRECT room = view->GetMusicRect();
        if (const auto at = place(*texts_.begin()); at && !view->HitTest(*at))
            view->PixelScroll((at->h - room.right / 2).value, (at->v - room.bottom / 2).value);
    }
}
