#include "app/editing/clips/clip_writer.h"

#include <algorithm>
#include <bit>

#include "app/editing/clips/timeline.h"
#include "app/editing/mass_edit.h"
#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/record_trees.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/detail_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace clips {
namespace {

// What a paste works out anew from the items that it brings.
constexpr uint16_t kFlags1LeftOut = 0x5030, kFlags2LeftOut = 0x0C00;

class ClipWriter {
public:
    ClipWriter(LIBFILE& file, const Selection& selection)
        : file_(file),
          staves_(selection.staves),
          mode_(selection.mode),
          selected_(selection.region),
          entries_(file) {
        TMXMUSICPOINT &start = selected_.start, &end = selected_.end;
        if (!MSPEC::Exist(end.measure)) end.measure = CountMeasures(), end.odu = kMeasureEnd;
        start.odu = std::max(start.odu, GetMeasureStart(start.measure));
        copied_ = selected_;
        copied_.end.slot = int16_t(start.slot + std::ssize(staves_) - 1);
        copied_.start.odu = WritableEdge(staves_, start.measure, start.odu, Outward::kBack);
        if (end.odu != kMeasureEnd)
            copied_.end.odu = WritableEdge(staves_, end.measure, end.odu + 1, Outward::kOn) - 1;
        if (copied_.end.odu >= MSPEC(end.measure).GetMeasureDuration() - 1) copied_.end.odu = kMeasureEnd;
    }

    void write() {
        CCPIHEADER header;
        header.id = mode_ == kCopyMusic ? kClipHeaderPacket : kCutHeaderPacket;
        header.region = copied_;
        header.duration = CalcRegionDuration(copied_);
        file_.write(header);
        for (const int16_t staff : staves_) staff_section(staff);
        for (const int16_t measure : RegionMeasures(copied_)) measure_section(MSPEC(measure));
        file_.write(NULLPACKET());
    }

private:
    bool is_new(int16_t tag, int number) {
        return number && !file_.used.LibraryHasBeenWritten(tag, uint16_t(number));
    }

    void staff_section(int16_t staff) {
        const STAFFSPEC definition(staff, copied_.start.measure, copied_.start.odu);
        INSTUSEDLIB slot;
        slot.cmper = copied_.start.list;
        GetIUSlotFromInst(kScoreStaves, staff, kStaffTrack, &slot.record);
        slot.record.staff = staff;
        slot.tablature = definition.is_tablature();
        file_.write(slot);
        if (slot.tablature) file_.write(FRETINSTLIB(uint16_t(definition.fretInstrument)));

        for (const auto& style :
             STAFFSTYLE_ASSIGN_LIST(staff, MEASRANGE(copied_), true, mode_ != kCutMeasures)) {
            file_.write(SSASSIGNLIB(staff, style.assignment));
            if (is_new(kStaffStyleTag, style.assignment.style))
                WriteStaffStyleLibraryBranch(file_, style.assignment.style);
        }
        first_clef(staff);
    }

    void first_clef(int16_t staff) {
        const auto [measure, position] = MEASPOINT(copied_.start);
        FIRSTCLEFCLIP packet;
        ClefLook look;
        packet.staff = staff;
        packet.clef = GetCurrentClef(staff, measure, position, nullptr, -1, nullptr, &look);
        packet.mode = int16_t(look.mode), packet.percent = look.percent, packet.hidden = look.hidden;
        packet.clefBefore = position > GetMeasureStart(measure) ? GetCurrentClef(staff, measure, position - 1)
                            : measure > 1 ? GetCurrentClef(staff, int16_t(measure - 1), kMeasureEnd)
                                          : int16_t(-1);
        file_.write(packet);
    }

    void measure_section(const MSPEC& record) {
        const int16_t measure = record.measure;
        MSPECLIB packet(measure);
        packet.record = record;
        set_bits(packet.record.flags1, kFlags1LeftOut, false);
        set_bits(packet.record.flags2, kFlags2LeftOut, false);
        file_.write(packet);
        key_and_metres(record);

        WriteLibOthersBasic(file_, kSplitPointsTag, uint16_t(measure));
        shapes_on_measures(measure);
        expressions(measure);
        repeats(measure);
        TempoDef tempo;
        for (int16_t inci = 0; tempo.LoadTempoDef(measure, inci); ++inci)
            file_.write(TempoDefLib(tempo, measure));
        WriteLibOthersBasic(file_, kBeatChartTag, uint16_t(measure));
        for (const int16_t staff : staves_) staff_items(staff, measure);
        for (const bool left : {false, true}) {
            const uint16_t shape = left ? record.leftBarShape : record.barShape;
            if (record.GetBarline(left) == kCustomBarline && is_new(kShapeTag, shape))
                WriteShapeDefLibraryBranch(file_, shape);
        }

        // A pickup is told by a second duration behind that of its metre.
        const bool is_pickup = GetMeasureStart(measure) > 0;
        duration(measure, 0, record.GetMeasureDuration());
        if (is_pickup) duration(measure, 0, GetPickupValue(measure));
        for (const int16_t staff : staves_) cell(staff, record, is_pickup);
    }

    void duration(int16_t measure, int16_t staff, ODU length) {
        if (std::exchange(duration_, length) != length) file_.write(FRAMEDURA(measure, staff, length));
    }

    void key(uint16_t key) {
        const int format = is_linear_key(key) ? key_mode(key) : key;
        if (!IsPredefinedKey(key) && is_new(kKeyFormatTag, format))
            WriteKeySigLibraryBranch(file_, uint16_t(format));
    }

    void metres(std::initializer_list<TIMESIG> both) {
        for (const TIMESIG& metre : both)
            if (metre.flags & kMetreCompositeBeats && is_new(kCompositeBeatsTag, metre.beats))
                WriteLibOthersBasic(file_, kCompositeBeatsTag, metre.beats);
        for (const TIMESIG& metre : both)
            if (metre.flags & kMetreCompositeDurations && is_new(kCompositeDurationsTag, metre.beatDur))
                WriteLibOthersBasic(file_, kCompositeDurationsTag, metre.beatDur);
    }

    template <class Record>
    void key_and_metres(const Record& record) {
        TIMESIG real, shown;
        record.GetTimeSig(real), record.GetDispTimeSig(shown);
        key(record.key);
        metres({real, shown});
    }

    void shapes_on_measures(int16_t measure) {
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(measure)) {
            const SMARTSHAPE shape(mark.shape);
            if (shape.is_on_measures() && shape.start.point.measure == measure &&
                std::ranges::count(staves_, shape.start.point.staff))
                ClipSmartShape(file_, shape);
        }
    }

    void WriteStaffList(int16_t number) {
        if (number <= 0 || !ShowStaffList::ExistShowStaffList(number) || !is_new(kStaffListNameTag, number))
            return;
        std::string name = ShowStaffList(number, true).name;
        if (name.empty()) name = GetDefaultStaffListName(number);
        for (size_t at = 0; at < name.size(); at += kOtherSize) {
            OTLIB piece(kStaffListNameTag, number);
            name.copy(reinterpret_cast<char*>(&piece.record), kOtherSize, at);
            file_.write(piece);
        }
        for (const int16_t tag :
             {kScoreStaffListTag, kForcedScoreStaffListTag, kPartsStaffListTag, kForcedPartsStaffListTag})
            WriteLibOthersBasic(file_, tag, uint16_t(number));
    }

    // "The top staff" means something else in a clip that lacks it.
    bool shows_on_copied_staff(const MeasExprAssign& expression) const {
        if (!expression.staffOrList) return true;
        if (expression.has(kExpressionOnOneStaff))
            return std::ranges::count(staves_, expression.staffOrList) > 0;
        const ShowStaffList list(expression.staffOrList, false);
        return std::ranges::any_of(staves_, [&](int16_t staff) {
            ShowStaffList here = list;
            here.PruneList(RegionOfStaff(staff, MEASRANGE(copied_)), true);
            return !here.IsListEmpty();
        });
    }

    void expressions(int16_t measure) {
        MeasExprAssign expression;
        for (int16_t inci = 0; expression.LoadExprAssign(measure, inci); ++inci) {
            if (!shows_on_copied_staff(expression)) continue;
            set_bits(expression.assignFlags, kExpressionPlacedPerStaff, false);
            file_.write(MEASEXPRASSIGNLIB(expression, measure));
            const int16_t tag = expression.has(kExpressionIsShape) ? kShapeExpressionTag : kTextExpressionTag;
            if (is_new(tag, expression.exprID)) WriteExpressionLibraryBranch(file_, tag, expression.exprID);
            if (!expression.has(kExpressionOnOneStaff)) WriteStaffList(expression.staffOrList);
        }
    }

    void text_repeat(int16_t number) {
        if (is_new(kTextRepeatDefinitionTag, number)) WriteLibTextRepeatDef(file_, number);
    }

    template <class Packet, class Repeat>
    void repeat(const Repeat& record, int16_t measure, int16_t target) {
        file_.write(Packet(record, measure));
        if (record.GetRepeatAction() == kRepeatToText) text_repeat(target);
        WriteStaffList(record.staffList);
    }

    void repeats(int16_t measure) {
        if (RepeatBack back; back.LoadRepeatBack(measure)) repeat<RepeatBackLib>(back, measure, back.target);
        if (RepeatEndingStart ending; ending.LoadRepeatEndingStart(measure)) {
            repeat<RepeatEndingStartLib>(ending, measure, ending.nextEnd);
            WriteLibOthersBasic(file_, kEndingTextTag, uint16_t(measure));
            WriteLibOthersBasic(file_, kEndingPassesTag, uint16_t(measure));
        }
        TextRepeatAssign text;
        for (int16_t index = 0; text.LoadTextRepeatAssign(measure, index); ++index) {
            repeat<TEXTREPASSIGNLIB>(text, measure, text.target);
            text_repeat(text.defNum);
        }
    }

    void ossias(int16_t staff, int16_t measure) {
        MEASOSSIALIB packet(staff, measure);
        for (int16_t inci = 0; packet.record.LoadMeasOssiaAssign(staff, measure, inci); ++inci) {
            const uint16_t ossia = packet.record.ossia;
            if (!LoadOther(kOssiaMusicTag, ossia, 0, &packet.music)) continue;
            LoadOther(kOssiaHeaderTag, ossia, 0, &packet.header);
            LoadOther(kOssiaBoundsTag, ossia, 0, &packet.bounds);
            file_.write(packet);
            WriteBracketList(file_, packet.header.brackets);
            key(packet.header.key);
            metres({packet.header.GetTimeSig()});
        }
    }

    void staff_items(int16_t staff, int16_t measure) {
        MeasTextAssign text;
        for (int16_t inci = 0; text.LoadMeasTextAssign(staff, measure, inci); ++inci) {
            file_.write(MEASTEXTASSIGNLIB(text, staff, measure));
            WriteTextBlock(file_, text.textBlock);
        }
        TGRAPHIC picture;
        for (int16_t index = 0; LoadMeasGraphic(picture, staff, measure, index); ++index)
            WritePicture(file_, picture, staff, measure);
        ossias(staff, measure);
        MidiExprs data;
        for (int16_t inci = 0; data.LoadMidiExprs(staff, measure, inci); ++inci)
            file_.write(MidiExprsLib(data, measure, staff));
        if (FLOATS own; own.Load(staff, measure)) {
            file_.write(FLOATSLib(own, measure, staff));
            key_and_metres(own);
        }
        constexpr int16_t kIncisOfAPlace = (sizeof(MeasNumbIndivPos) + kDetailSize - 1) / kDetailSize;
        for (int16_t index = -1; MeasNumbIndivPos::SweepInstMeasure(staff, measure, index);) {
            DETAILBLOCK first;
            MeasNumbIndivPos place;
            LoadDetail(kMeasureNumberPositionTag, uint16_t(staff), uint16_t(measure),
                       int16_t(index * kIncisOfAPlace), &first);
            if (place.LoadMeasNumbIndivPosForRegion(staff, measure, first.words[0]) >= 0)
                file_.write(MeasNumbIndivPosLib(place, staff, measure));
        }
    }

    // A cut takes every layer that it will delete.
    bool takes_layer(int16_t layer) const {
        if (mode_ == kCopyMusic) return GetShowLayer(layer);
        return mode_ == kCutMeasures || std::ranges::count(LayersWithin(Reach::kSelection), layer);
    }

    void cell(int16_t staff, const MSPEC& record, bool is_pickup) {
        const int16_t measure = record.measure;
        GFHOLD cell;
        const bool exists = cell.LoadGFHOLD(staff, measure);
        if (exists) {
            GFHOLDCLIP packet;
            packet.staff = staff, packet.measure = measure;
            packet.clef = cell.clef, packet.percent = cell.percent;
            packet.flags = cell.flags & ~kMirrorCell, packet.frame = cell.frames[0];
            set_bits(packet.flags, GFHOLDCLIP::kIgnoresKeys, STAFFSPEC(staff, measure, 0).ignores_keys());
            file_.write(packet);
            if (cell.flags & kCellHasClefList) WriteLibOthersBasic(file_, kClefListTag, uint16_t(cell.clef));
        }
        if (!is_pickup) duration(measure, staff, TIMESIG(staff, measure, &record).CalcTotalDuration());
        for (int16_t layer = 0; exists && layer < kLayers; ++layer) {
            if (layer) file_.write(LAYERCLIP(staff, measure, layer, cell.frames[layer]));
            if (cell.frames[layer] && takes_layer(layer))
                entries_.ClipEntries(staff, measure, cell.frames[layer], RegionSpan(copied_, measure),
                                     RegionSpan(selected_, measure));
        }
    }

    LIBFILE& file_;
    const std::vector<int16_t>& staves_;
    const CopyMode mode_;
    TMXREGION selected_, copied_;  // the second is wider where the first begins or ends inside of a tuplet
    EntryWriter entries_;
    ODU duration_;  // that was written last
};

}  // namespace

void WriteClip(LIBFILE& file, const Selection& selection) { ClipWriter(file, selection).write(); }

void ClipSmartShape(LIBFILE& file, const SMARTSHAPE& shape) {
    for (const SSTERMSEG* end : {&shape.start, &shape.end}) {
        SMARTSHAPEENTMARKLIB mark({shape.number}, 0);
        mark.SetEntryNumber(end->point.position);
        if (shape.is_on_entries()) file.write(mark);
    }
    // On measures the first mark leads, on entries the shape.
    if (shape.is_on_entries()) file.write(SMARTSHAPELIB(shape));
    const int16_t first = shape.start.point.measure,
                  last = std::clamp(shape.end.point.measure, first, std::max(first, CountMeasures()));
    for (int16_t measure = first; measure <= last; ++measure) {
        SMARTSHAPEMEASMARKLIB mark(measure);
        CENTERSHAPELIB centre(shape.number);
        mark.record.LoadSmartShapeMeasMark(shape.number, measure);
        if (mark.record.centre && centre.record.LoadCenterSmartShape(shape.number, mark.record.centre))
            centre.cmper2 = mark.record.centre;
        file.write(mark);
        if (!shape.is_on_entries() && measure == first) file.write(SMARTSHAPELIB(shape));
        file.write(centre);
    }
    if (shape.lineStyle && !file.used.LibraryHasBeenWritten(kLineStyleTag, shape.lineStyle))
        WriteLineStyleLibraryBranch(file, shape.lineStyle);
}

}  // namespace clips
