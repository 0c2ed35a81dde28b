#include <algorithm>

#include "app/editing/clips/failure.h"
#include "app/editing/clips/paste.h"
#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/clef_changes.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/utility/message_box.h"
#include "texts/29410-pasting.h"

namespace clips {
namespace {

// The items of one measure of the clip.
class ItemPaster {
public:
    ItemPaster(Paste& paste, const ClipMeasure& from)
        : paste_(paste), file_(paste.clip.file), from_(from), measure_(int16_t(from.packet->cmper)) {}

    bool has_lost_picture = false;

    void paste() {
        const StaffMeasureItems& items = paste_.switches.staffItems;
        const MeasureItems& of_measures = paste_.switches.measureItems;
        if (of_measures.has(kTempoItem)) each(&ItemPaster::tempo);
        if (items.has(kMeasureTextItem)) each(&ItemPaster::PasteMeasureText);
        if (items.has(kGraphicItem)) each(&ItemPaster::PasteMeasureGraphics);
        if (items.has(kOssiaItem)) each(&ItemPaster::PasteMeasureOssias);
        if (items.has(kMidiDataItem)) each(&ItemPaster::PasteMidiExprs);
        if (of_measures.has(kNumberItem)) each(&ItemPaster::PasteMeasNumPos);
    }

private:
    template <class Packet>
    void each(void (ItemPaster::*paste_one)(const Packet&)) {
        ForEachItem<Packet>(paste_.clip, from_, [&](const Packet& packet) {
            (this->*paste_one)(packet);
            if (file_.error)
                throw PasteFailure{file_.error == kReadingStopped ? PasteFailure::kCancelled : file_.error};
        });
    }

    // Nothing for what lies outside of the copied time.
    std::optional<MEASPOINT> place(const TimeMapping& time, ODU position) const {
        if (!time.from.holds({measure_, position})) return {};
        const MEASPOINT point = time({measure_, position});
        NeedMeasure(point.measure);
        return point;
    }

    // A distance stays what it is where the measures do.
    std::optional<DistancePlace> place_by_distance(const PastedStaff& staff, int16_t distance) const {
        const Timeline::Span& span = staff.time.from.span(measure_);
        const int16_t first = staff.time({measure_, span.from}).measure;
        const ODU position(
            scaled(distance, from_.length.value, std::max<int>(from_.packet->record.width, 1)));
        const std::optional<MEASPOINT> point = place(staff.time, position);
        if (!point) return {};
        return staff.time.keeps_measures() ? DistancePlace{first, distance}
                                           : PlaceAtTime(staff.staff, *point);
    }

    void tempo(const TempoDefLib& packet) {
        TempoDef change = packet.record;
        if (const auto point = place(paste_.time, change.position)) {
            change.position = point->odu;
            change.InsertTempoDef(point->measure);
        }
    }

    void PasteMeasureText(const MEASTEXTASSIGNLIB& packet) {
        const PastedStaff* staff = paste_.find(packet.cmper);
        const auto point = staff ? place(staff->time, ODU(packet.record.horz)) : std::nullopt;
        NEWTEXTBLOCK block;
        std::string text;
        if (!point || !file_.next() || !ReadTextBlock(file_, block, text)) return;
        MeasTextAssign pasted = packet.record, there;
        pasted.horz = saturated<int16_t>(point->odu.value);
        for (int16_t inci = 0; there.LoadMeasTextAssign(staff->staff, point->measure, inci); ++inci) {
            const NEWTEXTBLOCK other(there.textBlock);
            if (std::abs(there.horz - pasted.horz) <= 1 && std::abs(there.vert - pasted.vert) <= 1 &&
                get_text(other.GetTextTag(), other.rawText) == text)
                return;
        }
        pasted.textBlock = StoreTextBlock(file_, block, text);
        pasted.SaveMeasTextAssign(staff->staff, point->measure, -1);
        SetMeasureFlag2(point->measure, kHasMeasureText);
    }

    void PasteMeasureGraphics(const MEASGRAPHICASSIGNLIB& packet) {
        const PastedStaff* staff = paste_.find(packet.cmper);
        const auto there = staff ? place_by_distance(*staff, packet.record.x) : std::nullopt;
        if (!there) return;
        std::optional<TGRAPHIC> picture = ReadPicture(file_);
        has_lost_picture |= !picture;
        if (!picture) return;
        picture->x = there->distance;
        SaveMeasGraphic(*picture, staff->staff, there->measure, -1);
    }

    void PasteMeasureOssias(const MEASOSSIALIB& packet) {
        const PastedStaff* staff = paste_.find(packet.cmper);
        const auto there = staff ? place_by_distance(*staff, packet.record.horz) : std::nullopt;
        if (!there) return;
        // It shows the copy of its music, where there is one.
        OssiaMusic music = packet.music;
        if (const PastedStaff* shown = paste_.find(music.staff);
            shown && shown->time.from.holds({music.measure, 0}))
            music.measure = shown->time({music.measure, 0}).measure, music.staff = shown->staff;
        if (!STAFFSPEC_BASE::Exists(music.staff) || !MSPEC::Exist(music.measure)) return;

        OssiaHeader header = packet.header;
        file_.next();
        header.brackets = ReadBracketList(file_, header.brackets);
        header.key = paste_.definitions.key(header.key);
        header.SetTimeSig(paste_.definitions.metre(header.GetTimeSig()));
        MeasOssiaAssign assignment = packet.record;
        assignment.horz = there->distance;
        assignment.ossia = file_.claim(GetNewOthersCmper(kOssiaMusicTag, 1, UINT16_MAX, true));
        SaveAllOthers(kOssiaMusicTag, assignment.ossia, &music, 1);
        SaveAllOthers(kOssiaHeaderTag, assignment.ossia, &header, 1);
        SaveAllOthers(kOssiaBoundsTag, assignment.ossia, &packet.bounds, 1);
        assignment.SaveMeasOssiaAssign(staff->staff, there->measure, -1);
        SetMeasureFlag2(there->measure, kHasOssias);
    }

    void PasteMidiExprs(const MidiExprsLib& packet) {
        const PastedStaff* staff = paste_.find(packet.cmper2);
        MidiExprs data = packet.record;
        if (const auto point = staff ? place(staff->time, ODU(data.time)) : std::nullopt) {
            data.time = point->odu.value;
            data.InsertMidiExprs(staff->staff, point->measure);
        }
    }

    void PasteMeasNumPos(const MeasNumbIndivPosLib& packet) {
        const PastedStaff* staff = paste_.find(packet.cmper);
        if (!staff || !paste_.time.keeps_measures() || !paste_.time.from.span(measure_).is_whole()) return;
        MSPEC record(paste_.time({measure_, 0}).measure);
        // The region of its number, or else the first one that numbers the measure.
        MeasNumbRegionList regions;
        MeasNumbRegion region;
        for (int16_t i = regions.LoadMeasNumbRegionList(record.measure, false); i-- > 0;)
            if (regions.GetMeasNumbRegion(i, region) && region.regionID == packet.record.regionID) break;
        if (!regions.GetCount()) return;
        MeasNumbIndivPos own_place = packet.record;
        own_place.SaveMeasNumbIndivPosForRegion(staff->staff, record.measure,
                                                own_place.regionID = region.regionID);
        record.flags1 |= kHasNumberPositions;
        record.SaveMSPEC();
    }

    Paste& paste_;
    LIBFILE& file_;
    const ClipMeasure& from_;
    const int16_t measure_;
};

struct TimedClef {
    ODU time;  // in the paste
    CLEFENUM clef;
};

std::vector<TimedClef> clef_changes(const PastedStaff& staff, PastedClefs which) {
    const FIRSTCLEFCLIP* first = staff.from.first_clef;
    if (!first) return {};
    std::vector<TimedClef> changes;
    CLEFENUM start{.clef = first->clef, .percent = first->percent};
    start.SetClefMode(CLEFMODE(first->mode));
    set_bits(start.flags, kClefChangeHidden, first->hidden);
    if (which == kPasteAllClefs || (first->clefBefore >= 0 && first->clefBefore != first->clef))
        changes.push_back({0, start});

    int16_t in_force = first->clef;
    ODU latest;
    for (const auto& [measure, cell] : staff.from.cells)
        for (const CLEFENUM& clef : cell.clefs) {
            const MEASPOINT point(measure, ODU(clef.position));
            const ODU time = staff.time.from.time_of(point);
            if (!staff.time.from.holds(point) || time <= latest ||
                (clef.clef == in_force && clef.GetClefMode() == kClefWhenChanged))
                continue;
            changes.push_back({staff.time.lead + time, clef});
            in_force = clef.clef, latest = time;
        }
    return changes;
}

}  // namespace

void PasteStaffItems(Paste& paste) {
    bool has_lost_picture = false;
    for (const ClipMeasure& measure : paste.clip.measures) {
        ItemPaster items(paste, measure);
        items.paste();
        has_lost_picture |= items.has_lost_picture;
    }
    if (has_lost_picture) TmxMessageBox(nullptr, kCautionSign, kPictureLeftOut);
}

// Each clef holds up to the next one; behind the pasted music that of the document goes on.
void PasteClefs(Paste& paste) {
    const PastedClefs which = paste.switches.entryAction.clefs;
    if (which == kPasteNoClefs) return;
    for (const PastedStaff& staff : paste.staves) {
        const std::vector<TimedClef> changes = clef_changes(staff, which);
        for (size_t i = 0; i < changes.size(); ++i) {
            const ODU end = i + 1 < changes.size() ? changes[i + 1].time : staff.time.length();
            if (end > changes[i].time)
                CreateClefChange(RegionOfStaff(staff.staff, staff.time.to.range(changes[i].time, end)),
                                 kClefInRegion, changes[i].clef);
        }
    }
}

void PasteStaffStyles(Paste& paste) {
    if (!paste.switches.clearStaffStyles) return;
    const TimeMapping& time = paste.time;
    for (const PastedStaff& staff : paste.staves) {
        if (!paste.is_insert) ClearStaffStylesFromRegion(RegionOfStaff(staff.staff, time.covered()));
        STAFFSTYLE_ASSIGN_LIST styles;
        for (const SSASSIGNLIB* packet : staff.from.styles) {
            const ODU start = time.lead + time.from.time_of(MEASRANGE(packet->record.range).start);
            const ODU end = std::min(start + packet->duration, time.length());
            if (const int16_t style =
                    end > start ? paste.definitions.staff_style(packet->record.style) : int16_t(0))
                styles.AddItem({{style, time.to.range(start, end)}});
        }
        bool changed = false;
        if (styles.count() && !styles.MergeStaffStyleAssignmentList(staff.staff, changed))
            throw PasteFailure{PasteFailure::kCancelled};
    }
}

ODU TimeAtDistance(int16_t staff, int16_t measure, int16_t distance) {
    return OvpuToOdu(OVPU(MSPEC(measure).width), OVPU(distance), staff, measure, kAlsoBeforeMeasure);
}

DistancePlace PlaceAtTime(int16_t staff, MEASPOINT point) {
    const MSPEC record(point.measure);
    const ODU length = TIMESIG(staff, point.measure, &record).CalcTotalDuration();
    return {point.measure, saturated<int16_t>(OduToOvpuExt(point.measure, point.odu, record.positioning(),
                                                           OVPU(record.width), length, 0, kAlsoBeforeMeasure)
                                                  .value)};
}

void SetMeasureFlag2(int16_t measure, uint16_t flag) {
    MSPEC record(measure);
    record.flags2 |= flag;
    record.SaveMSPEC();
}

}  // namespace clips
