#include "app/editing/clips/clip.h"

#include <algorithm>
#include <bit>

#include "app/editing/notes/rests.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/detail_packets.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/records/clef_chart.h"
#include "engine/records/entry_flags.h"
#include "engine/records/far_limits.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/frames/cells.h"
#include "engine/store/tags.h"

namespace clips {
namespace {

constexpr size_t kMostEntriesOfAFrame = 4096;
constexpr ODU kLongestClip = 1 << 30;

bool hangs_on_entries(int16_t tag) {
    return tag != kSmartShapeEntryMarkTag && std::ranges::any_of(eEtags, [=](const EMASKTAGS& kind) {
               return std::ranges::count(kind.tags, tag) > 0;
           });
}

bool is_clef(int16_t clef) { return clef >= 0 && clef < kClefs; }

bool makes_sense(const TUPLETDEF& tuplet) {
    return tuplet.total() > 0 && tuplet.reference() > 0 &&
           std::max(tuplet.total(), tuplet.reference()) <= kLongestMeasure;
}

}  // namespace

// Sorts the packets by where they belong. Those of definitions stay where they are, until one is asked for.
class ClipParser {
public:
    explicit ClipParser(Clip& clip) : clip_(clip), file_(clip.file) {}

    ORVENA_ERROR parse() {
        const CCPIHEADER* header = dynamic_cast<const CCPIHEADER*>(file_.reader.current().get());
        if (!header) return kUnknownPacket;
        clip_.was_cut = header->id == kCutHeaderPacket;
        clip_.range = MEASRANGE(header->region);
        while (file_.next() && file_.current_id() != kNullPacket)
            if (!take(*file_.reader.current())) return kFileDamaged;
        return is_whole(header->duration) ? 0 : kFileDamaged;
    }

private:
    // The id tells the class. False for damage.
    bool take(const LIBPACKET& packet) {
        switch (packet.id) {
            case kStaffSlotTag:
                return staff(static_cast<const INSTUSEDLIB&>(packet));
            case kStyleAssignmentPacket:
                if (clip_.staves.empty()) return false;
                clip_.staves.back().styles.push_back(&static_cast<const SSASSIGNLIB&>(packet));
                return true;
            case kFirstClefPacket:
                if (clip_.staves.empty()) return false;
                return is_clef(
                    (clip_.staves.back().first_clef = &static_cast<const FIRSTCLEFCLIP&>(packet))->clef);
            case kMeasureTag:
                return measure(static_cast<const MSPECLIB&>(packet));
            case kDurationPacket:
                return duration(static_cast<const FRAMEDURA&>(packet));
            case kCellPacket:
                return cell(static_cast<const GFHOLDCLIP&>(packet));
            case kClefListTag:
                if (!cell_) return false;
                return is_clef(
                    cell_->clefs
                        .emplace_back(std::bit_cast<CLEFENUM>(static_cast<const OTLIB&>(packet).record))
                        .clef);
            case kLayerPacket:
                entry_ = nullptr;
                layer_ = static_cast<const LAYERCLIP&>(packet).layer;
                return layer_ > 0 && layer_ < kLayers;
            case kEntryPacket:
            case kOldEntryPacket:
                return entry(static_cast<const ENTRYDATA&>(packet));
            case kChorusSyllablePacket:
            case kSectionSyllablePacket:
            case kVerseSyllablePacket:
                if (!entry_ || entry_->details.empty()) return false;
                entry_->details.back().syllable = &static_cast<const LYRCLIP&>(packet);
                return true;
            case kSmartShapeTag:
                clip_.shapes.push_back({static_cast<const SMARTSHAPELIB&>(packet).record});
                return true;
            case kSmartShapeMeasureMarkTag:
                marked_measure_ = int16_t(packet.cmper);
                return true;
            case kSmartShapeCentreTag:
                if (clip_.shapes.empty()) return false;
                if (packet.cmper2)
                    clip_.shapes.back().centres[marked_measure_] =
                        static_cast<const CENTERSHAPELIB&>(packet).record;
                return true;
            case kMeasureGraphicTag:
                return !packet.cmper || item();  // else it is that of a shape
            case kMeasureExpressionTag:
            case kBackwardRepeatTag:
            case kEndingTag:
            case kTextRepeatTag:
            case kTempoTag:
            case kMeasureTextTag:
            case kOssiaAssignmentTag:
            case kMidiDataTag:
            case kOwnKeyAndMetreTag:
            case kMeasureNumberPositionTag:
                return item();
            default:
                return packet.id < kFirstDetailTag || !hangs_on_entries(packet.id) || detail(packet);
        }
    }

    bool staff(const INSTUSEDLIB& slot) {
        if (!clip_.measures.empty() ||
            !clip_.staff_indexes_.try_emplace(slot.record.staff, clip_.staves.size()).second)
            return false;
        ClipStaff& added = clip_.staves.emplace_back(ClipStaff{.number = slot.record.staff});
        if (slot.tablature) added.instrument = file_.next() ? file_.peek<FRETINSTLIB>() : nullptr;
        return added.number > 0 && (added.instrument || !slot.tablature);
    }

    bool measure(const MSPECLIB& packet) {
        cell_ = nullptr, entry_ = nullptr;
        has_duration_ = false;
        clip_.measures.push_back({&packet, 0, running_duration_});
        return packet.cmper >= 1 && packet.cmper <= kMostMeasures &&
               packet.cmper == clip_.range.start.measure + std::ssize(clip_.measures) - 1;
    }

    bool duration(const FRAMEDURA& packet) {
        if (clip_.measures.empty() || packet.duration <= 0) return false;
        ClipMeasure& measure = clip_.measures.back();
        running_duration_ = packet.duration;
        if (packet.staff) {
            const std::optional<size_t> index = clip_.find_staff(packet.staff);
            if (index) measure.staff_lengths[*index] = packet.duration;
            return index.has_value();
        }
        if (!std::exchange(has_duration_, true)) {
            measure.length = packet.duration;
            return true;
        }
        measure.start = measure.length - packet.duration;
        return measure.start > 0 && measure.packet->cmper == 1;
    }

    bool cell(const GFHOLDCLIP& packet) {
        const std::optional<size_t> index = clip_.find_staff(packet.staff);
        if (!index || clip_.measures.empty() || packet.measure != clip_.measures.back().packet->cmper)
            return false;
        cell_ = &clip_.staves[*index].cells[packet.measure];
        entry_ = nullptr, layer_ = 0;
        cell_->ignores_keys = packet.flags & GFHOLDCLIP::kIgnoresKeys;
        if (packet.flags & kCellHasClefList) return true;
        GFHOLD look;
        look.flags = packet.flags;
        CLEFENUM& only = cell_->clefs.emplace_back(CLEFENUM{.clef = packet.clef, .percent = packet.percent});
        only.SetClefMode(look.GetClefMode());
        set_bits(only.flags, kClefChangeHidden, packet.flags & kCellClefHidden);
        return is_clef(packet.clef);
    }

    bool entry(const ENTRYDATA& packet) {
        if (!cell_) return false;
        ClipFrame& frame = cell_->layers[layer_];
        entry_ = &frame.emplace_back(ClipEntry{&packet});
        clip_.has_margins |= (packet.flags2 & kPasteRest) != 0;
        // The notes of an entry end before the first one that isn't in use.
        const bool has_note = packet.numNotes && packet.notes[0].has(kNoteInUse);
        return frame.size() <= kMostEntriesOfAFrame && packet.duration > 0 && packet.flags & kValidEntry &&
               (has_note || !(packet.flags & kNoteEntry));
    }

    bool detail(const LIBPACKET& packet) {
        if (!entry_ || packet.GetEntryNumber() != entry_->data->entnum) return false;
        // One that no frame could use would only keep others from being read.
        if (packet.id != kTupletTag || makes_sense(static_cast<const TupletDefLib&>(packet).record))
            entry_->details.push_back({&packet});
        return true;
    }

    bool item() {
        if (!clip_.measures.empty()) clip_.measures.back().items.push_back(file_.reader);
        return !clip_.measures.empty();
    }

    bool is_whole(ODU duration) const {
        const MEASRANGE& range = clip_.range;
        if (clip_.staves.empty() || clip_.measures.empty() || range.start.odu < 0 || range.end.odu < 0 ||
            clip_.measures.back().packet->cmper != range.end.measure || clip_.measures[0].length <= 0)
            return false;
        return duration > 0 && duration <= kLongestClip && clip_.timeline().length() == duration;
    }

    Clip& clip_;
    LIBFILE& file_;
    ClipCell* cell_ = nullptr;
    ClipEntry* entry_ = nullptr;
    int16_t layer_ = 0, marked_measure_ = 0;
    ODU running_duration_;
    bool has_duration_ = false;
};

ORVENA_ERROR Clip::read(const LIBFILE& from) {
    file = from;
    if (const ORVENA_ERROR error = OpenTamsorLibrary(file, kClipFile)) return error;
    uint32_t length = 0;
    ORVENA_ERROR error = file.IsEndOfFile() ? kLibraryEnded
                         : file.version != kCurrentFileVersion
                             ? kClipOfOtherVersion
                             : FindOrvenaFileSegment(file, kClipSegment, length);
    if (!error) error = file.reader.LoadList(file);
    file.CloseOrvenaFile();
    file.reusesEqual = true;
    return error ? error : ClipParser(*this).parse();
}

std::optional<size_t> Clip::find_staff(int number) const {
    const auto found = staff_indexes_.find(int16_t(number));
    return found == staff_indexes_.end() ? std::nullopt : std::optional(found->second);
}

Timeline Clip::timeline(std::optional<size_t> staff) const {
    Timeline line(range.start.measure);
    for (const ClipMeasure& measure : measures) {
        ODU length = measure.length;
        if (staff)
            if (const auto behind = measure.staff_lengths.upper_bound(*staff);
                behind != measure.staff_lengths.begin())
                length = std::prev(behind)->second;
        const ODU from =
            &measure == &measures.front() ? std::max(range.start.odu, measure.start) : measure.start;
        const ODU end = &measure == &measures.back() ? std::min(range.end.odu + 1, length) : length;
        line.add(std::min(from, end), end, from == measure.start, end == length);
    }
    return line;
}

}  // namespace clips
