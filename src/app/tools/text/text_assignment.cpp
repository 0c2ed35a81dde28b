#include "app/tools/text/text_assignment.h"

#include <algorithm>
#include <ranges>

#include "app/shell/current_view.h"
#include "app/tools/shapes/log_shape.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/passes/attached_texts.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/records/tags.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/keys.h"

namespace {

int16_t shown_page() { return GetCurrentEPagePtr()->number; }

// Calls `use` at the scaling of the cell that shows the text; of a split measure that is the piece with its
// time.
template <class Use>
void with_cell_of(const SelectionKey& key, const MeasTextAssign& text, Use use) {
    EPage& page = *GetCurrentEPagePtr();
    for (const IMTREPORT& report : page.cells) {
        if (report.cell.staff != int16_t(key.cmper1) || report.cell.measure != int16_t(key.cmper2)) continue;
        const SSYSINFO* system = page.find_sysinfo(report.cell.system);
        if (!system) continue;
        const SystemPass drawing(*system);
        const MEASUREPASS pass = PassOfCell(*system, report.cell);
        for (const ShownStaff& staff : ShownStaves(*system, pass.measure)) {
            if (staff.staff != pass.staff) continue;
            if (const CellPass cell(*system, staff, pass); cell.shows(std::max(ODU(text.horz), ODU())))
                return use(cell);
        }
    }
}

// The inverse of where it is drawn, so that no rounding adds up.
int16_t position_for(const CellPass& cell, MeasTextAssign text, OVPU x) {
    const auto positions = std::views::iota(INT16_MIN + 1, INT16_MAX);
    return int16_t(*std::ranges::partition_point(positions, [&](int position) {
        text.horz = int16_t(position);
        return GetMeasureTextPlace(cell, text).x < x;
    }));
}

bool is_below_system(EHPOINT place, int16_t system) {
    return std::ranges::none_of(DrawnCells(), [&](const IMTREPORT& drawn) {
        const IMTRACKER& cell = drawn.cell;
        return cell.system == system && !(cell.flags & kCellDrawsNothing) &&
               place.v <= cell.CellToDevice({cell.x, cell.bottomLine}).v;
    });
}

void announce_texts_of(int16_t measure) {
    MSPEC record;
    if (!record.LoadMSPEC(measure)) return;
    const bool any = eDetailKey().SweepDetails(kMeasureTextTag, 0, uint16_t(measure));
    if (any == bool(record.flags2 & kHasMeasureText)) return;
    set_bits(record.flags2, kHasMeasureText, any);
    record.SaveMSPEC();
}

}  // namespace

bool IsRightPageShown() { return shown_page() % 2 != 0; }

SelectionKey KeyOfText(const HitList_Item& item) {
    if (const auto* text = dynamic_cast<const Page_Att_Text_Object*>(item.report()))
        return {uint16_t(text->record), 0, kPageTextTag, text->item};
    if (const auto* text = dynamic_cast<const Meas_Att_Text_Object*>(item.report()); text && item.cell())
        return {uint16_t(item.cell()->staff), uint16_t(item.cell()->measure), kMeasureTextTag, text->item};
    return {};
}

TextAssignment::TextAssignment(const SelectionKey& key) : key_(key) {
    if (key.inci < 0) return;
    if (is_on_page())
        on_page.LoadPageTextAssign(key.cmper1, key.inci);
    else
        in_measure.LoadMeasTextAssign(int16_t(key.cmper1), int16_t(key.cmper2), key.inci);
}

TextAssignment::TextAssignment(const SELECTIONS& handle)
    : TextAssignment(SelectionKey{handle.cmper1, handle.cmper2, handle.tag, handle.inci}) {}

TextAssignment TextAssignment::OnPage(EHPOINT place) {
    const int16_t page = PAGESPEC::AdjustPageNumForCoverPages(shown_page(), false, false);
    TextAssignment made(SelectionKey{uint16_t(page), 0, kPageTextTag, -1});
    PageTextAssign& text = made.on_page;
    text.firstPage = text.lastPage = page;
    text.SetAlignHorzLeft(DefTextHorzAlign), text.SetAlignHorzRight(DefTextHorzAlign);
    text.SetAlignVert(DefTextVertAlign);
    text.SetHorzEdgeAligned(DefTextIsEdgeAligned), text.SetVertEdgeAligned(DefTextIsEdgeAligned);
    made.put_at(place);
    return made;
}

std::optional<TextAssignment> TextAssignment::InMeasure(EHPOINT near, EHPOINT place) {
    IMTRACKER cell, upper, lower;
    if (GetClosestIMT(near, &cell) < 0) return {};
    // Words between two systems rather stand over the lower one: three eighths of the room belong to the
    // upper.
    const int upper_system = cell.system - !is_below_system(near, cell.system);
    const auto nearest_in = [near](int system, IMTRACKER& found) {
        if (GetClosestIMT(near, &found, {0, int16_t(system), true}) >= 0)
            found = CellOfNearerMusic(near, found, false);
        return GetIMTReport(FindSysIMT(found.system, found.staff, found.measure, nullptr));
    };
    if (const IMTREPORT* above = nearest_in(upper_system, upper),
        *below = nearest_in(upper_system + 1, lower);
        above && below)
        cell = 3 * DistanceToMusic(*below, near, false) < 5 * DistanceToMusic(*above, near, false) ? lower
                                                                                                   : upper;
    cell = CellOfNearerMusic(near, cell, false);
    TextAssignment made(SelectionKey{uint16_t(cell.staff), uint16_t(cell.measure), kMeasureTextTag, -1});
    made.in_measure.horz = saturated<int16_t>(cell.IMTStartODU().value);
    made.put_at(place);
    return made;
}

void TextAssignment::put_at(EHPOINT place) {
    const std::optional<Anchor> now = anchor();
    if (!now) return;
    const ESCALING scaling(GetViewPercent() * now->scale);
    const EPOINT to = GState::CurGState.EHPOINTtoEPOINT(place);
    Move({to.x - now->at.x, to.y - now->at.y});
}

bool TextAssignment::is_on_page() const { return key_.tag == kPageTextTag; }

ECOLOR TextAssignment::color() const {
    return is_on_page() ? GetOrvenaItemColor(ECI_PAGE_TEXT, on_page.IsPostIt())
                        : GetOrvenaItemColor(ECI_MEASURE_TEXT, in_measure.IsPostIt());
}

uint32_t TextAssignment::object() const {
    EPage& page = *GetCurrentEPagePtr();
    if (is_on_page()) {
        Page_Att_Text_Object probe{int16_t(key_.cmper1)};
        probe.item = key_.inci;
        const Report_Object* report = page.items.FindItem(probe);
        return report ? report->objectID : 0;
    }
    Meas_Att_Text_Object probe;
    probe.item = key_.inci;
    for (IMTREPORT& cell : page.cells)
        if (cell.cell.staff == int16_t(key_.cmper1) && cell.cell.measure == int16_t(key_.cmper2))
            if (const Report_Object* report = cell.attached.FindItem(probe)) return report->objectID;
    return 0;
}

std::optional<TextAssignment::Anchor> TextAssignment::anchor() const {
    const EPage& page = *GetCurrentEPagePtr();
    if (is_on_page()) {
        if (page.number < 1) return {};
        return Anchor{GetPageTextPlace(on_page, page), float(page.percent() * 100 / page.viewScale),
                      GetPageTextAlignment(on_page, IsRightPageShown()), on_page.GetAlignVert()};
    }
    std::optional<Anchor> found;
    with_cell_of(key_, in_measure, [&](const CellPass& cell) {
        found = {GetMeasureTextPlace(cell, in_measure),
                 GState::CurGState.document_scaling * 100 / float(page.viewScale), in_measure.GetAlignHorz(),
                 in_measure.GetAlignVert()};
    });
    return found;
}

void TextAssignment::Move(EPOINT by, bool both_sides) {
    const auto shift = [](int16_t& value, OVPU distance) {
        value = saturated<int16_t>(value + distance.value);
    };
    if (is_on_page()) {
        const bool own = on_page.IndRightPagePos(), right = own && IsRightPageShown();
        if (!right || both_sides) shift(on_page.x, by.x), shift(on_page.y, by.y);
        if (right || (own && both_sides)) shift(on_page.rightX, by.x), shift(on_page.rightY, by.y);
        return;
    }
    with_cell_of(key_, in_measure, [&](const CellPass& cell) {
        if (by.x != 0)
            in_measure.horz = position_for(cell, in_measure, GetMeasureTextPlace(cell, in_measure).x + by.x);
        shift(in_measure.vert, by.y);
    });
}

bool TextAssignment::ChangeMeasure() {
    IMTRACKER from, to;
    const std::optional<Anchor> now = anchor();
    // In a linked part only its place there changes.
    if (is_on_page() || !now || CurrOrvenaDocClass::CurrentOrvenaPart) return false;
    if (find_imt(int16_t(key_.cmper1), int16_t(key_.cmper2), &from) < 0) return false;
    const EHPOINT place = [&] {
        const ESCALING scaling(GetViewPercent() * now->scale);
        return GState::CurGState.EPOINTtoEHPOINT(now->at);
    }();
    if (GetClosestIMT(place, &to) < 0) return false;
    // What stands over a system is its own, also where it is nearer to the one before.
    if (to.system == from.system - 1 && is_below_system(place, to.system))
        GetClosestIMT(place, &to, {0, from.system});
    if (to.measure == from.measure) return false;
    if (to.system == from.system) find_imt(from.staff, to.measure, &to);

    TextAssignment moved(SelectionKey{uint16_t(to.staff), uint16_t(to.measure), kMeasureTextTag, -1});
    moved.in_measure = in_measure;
    moved.in_measure.horz = saturated<int16_t>(to.IMTStartODU().value);
    moved.put_at(place);
    Delete();
    moved.Create(block());
    *this = moved;
    return true;
}

void TextAssignment::Create(uint16_t block) {
    on_page.textBlock = in_measure.textBlock = block;
    if (is_on_page()) {
        key_.inci = on_page.SavePageTextAssign(key_.cmper1, -1);
    } else {
        key_.inci = in_measure.SaveMeasTextAssign(int16_t(key_.cmper1), int16_t(key_.cmper2), -1);
        announce_texts_of(int16_t(key_.cmper2));
    }
}

void TextAssignment::Save(LINK_ITEMS_TYPE items) const {
    if (is_on_page())
        on_page.SavePageTextAssign(key_.cmper1, key_.inci, false, items);
    else
        in_measure.SaveMeasTextAssign(int16_t(key_.cmper1), int16_t(key_.cmper2), key_.inci, false, items);
}

void TextAssignment::Delete() const {
    if (is_on_page()) return PageTextAssign::Delete(key_.cmper1, key_.inci);
    MeasTextAssign::Delete(int16_t(key_.cmper1), int16_t(key_.cmper2), key_.inci);
    announce_texts_of(int16_t(key_.cmper2));
}
