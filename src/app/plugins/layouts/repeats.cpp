// Backward repeats, endings, and texts such as "D.C.".
#include "app/plugins/records/general_kinds.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int kMostPasses = 256;
using Passes = std::vector<int16_t>;

int16_t measure_of(const RecordCall& call) { return int16_t(call.id.other.number); }

// The other way round than repeat_flags_from_old.
uint16_t old_repeat_flags(uint16_t flags, RepeatKind kind) {
    const RepeatAction action = repeat_action(flags);
    uint16_t old = flags & (PX_OLD_REPEAT_PLACED | PX_OLD_REPEAT_ALWAYS);
    static_assert(kRepeatPlacedPerStaff == PX_OLD_REPEAT_PLACED && kRepeatAlways == PX_OLD_REPEAT_ALWAYS &&
                  kRepeatOnPasses == PX_OLD_REPEAT_ON_PASSES);
    if (kind == RepeatKind::kText) old |= flags & kRepeatOnPasses;
    if (kind == RepeatKind::kText && action == kRepeatToText) old |= PX_OLD_REPEAT_TO_TEXT;
    if (kind != RepeatKind::kEnding && flags & kRepeatResets) old |= PX_OLD_REPEAT_RESETS;
    if (action == kRepeatByMeasures || (kind == RepeatKind::kBackward && action == kRepeatToMeasure))
        old |= PX_OLD_REPEAT_BY_MEASURES;
    if (action == kRepeatStops)
        old |= PX_OLD_REPEAT_STOPS;
    else if (repeat_trigger(flags) == kRepeatOnPass)
        old |= PX_OLD_REPEAT_ON_PASS;
    else if (repeat_trigger(flags) == kRepeatUntilPass && kind != RepeatKind::kEnding)
        old |= PX_OLD_REPEAT_UNTIL_PASS;
    return old;
}

bool has_target(uint16_t flags) {
    const RepeatAction action = repeat_action(flags);
    return action != kRepeatAutomatic && action != kRepeatDoesNothing;
}

// They tell less than those of today: who leaves them alone changes nothing. But a repeat without a target
// can get one.
uint16_t take_old_flags(uint16_t stored, uint16_t old, RepeatKind kind, bool is_new_target) {
    const bool stays = old == old_repeat_flags(stored, kind) && (has_target(stored) || !is_new_target);
    return stays ? stored : repeat_flags_from_old(old, kind);
}

void tell_measure(int16_t number, MeasureFlag2 flag) {
    MSPEC measure;
    if (!measure.LoadMSPEC(number)) return;
    set_bits(measure.flags2, flag, true);
    measure.SaveMSPEC();
}

// One for a measure at most.
class RepeatRecords : public RecordKind {
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        return call.id.other.place <= 0 && call.id.other.number && Save(call, given);
    }
};

class BackwardRepeatRecords : public RepeatRecords {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        RepeatBack r;
        const bool found = r.LoadRepeatBack(measure_of(call));
        if (!call.is_before(PX_VERSION_10)) {
            reply.put(PXBackwardRepeat{r.passNum, r.target, r.hookHorz, r.hookVert, r.repFlags, r.staffList,
                                       r.openHorz, r.openVert});
            return found;
        }
        const int16_t target = r.GetRepeatAction() == kRepeatAutomatic ? int16_t(0) : r.target;
        const PXBackwardRepeatBefore10 old{0,          r.passNum,
                                           target,     r.hookHorz,
                                           r.hookVert, old_repeat_flags(r.repFlags, RepeatKind::kBackward),
                                           {},         r.openHorz,
                                           r.openVert, 0};
        reply.put(&old, offsetof(PXBackwardRepeatBefore10, kept));
        reply.skip(sizeof old.kept);
        reply.put(&old.open_x, sizeof old.open_x + sizeof old.open_y);
        reply.skip(sizeof old.kept2);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        RepeatBack repeat(measure_of(call));
        if (call.is_before(PX_VERSION_10)) {
            PXBackwardRepeatBefore10 to;
            if (!given.take(to)) return false;
            if (given.is_given()) {
                const bool is_new_target = to.target && to.target != repeat.target;
                take(repeat, to);
                repeat.repFlags =
                    take_old_flags(repeat.repFlags, to.flags, RepeatKind::kBackward, is_new_target);
                if (repeat.GetRepeatAction() == kRepeatStops) repeat.target = -1;
            }
        } else {
            PXBackwardRepeat to;
            if (!given.take(to)) return false;
            if (given.is_given()) {
                take(repeat, to);
                repeat.repFlags = to.flags, repeat.staffList = to.staff_list;
            }
        }
        repeat.SaveRepeatBack(measure_of(call));
        return RepeatBack::Exist(measure_of(call));
    }
    bool Delete(const RecordCall& call) const override { return RepeatBack::Delete(measure_of(call)); }
    bool Step(const RecordCall& call, bool forward) const override {
        return step_number<int16_t>(call, forward, RepeatBack::Sweep);
    }

    template <class Record>
    static void take(RepeatBack& repeat, const Record& to) {
        repeat.passNum = to.pass, repeat.target = to.target;
        repeat.hookHorz = to.hook_x, repeat.hookVert = to.hook_y;
        repeat.openHorz = to.open_x, repeat.openVert = to.open_y;
    }
};

// The passes follow the record, with their count. Without any there is one 0.
void put_passes(const Passes& passes, RecordReply& reply) {
    reply.put(int16_t(passes.size()));
    reply.put(passes.data(), passes.size() * sizeof passes[0]);
    if (passes.empty()) reply.put(int16_t(0));
}
bool take_passes(const GivenRecord& given, size_t at, Passes& passes) {
    int16_t count = 0;
    if (!given.take(count, at) || count < 0 || count > kMostPasses) return false;
    passes.resize(size_t(count));
    at += sizeof count;
    if (!given.fills(at + passes.size() * sizeof passes[0])) return false;
    for (int16_t& pass : passes) given.take(pass, at), at += sizeof pass;
    return true;
}

class EndingRecords : public RepeatRecords {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        RepeatEndingStart e;
        const bool found = e.LoadRepeatEndingStart(measure_of(call));
        if (!call.is_before(PX_VERSION_10)) {
            const PXEnding ending{e.nextEnd,   e.textHorz, e.startHorz, e.startVert, e.repFlags, e.reserved,
                                  e.closeVert, e.textVert, e.openHorz,  e.openVert,  0,          {}};
            reply.put(&ending, offsetof(PXEnding, pass_count));
        } else {
            const PXEndingBefore10 old{0,           has_target(e.repFlags) ? e.nextEnd : int16_t(0),
                                       e.textHorz,  e.startHorz,
                                       e.startVert, old_repeat_flags(e.repFlags, RepeatKind::kEnding),
                                       0,           e.closeVert,
                                       e.textVert,  e.openHorz,
                                       e.openVert,  0,
                                       0,           {}};
            reply.put(&old, offsetof(PXEndingBefore10, pass_count));
        }
        put_passes(RepeatEndingStart::LoadPasses(measure_of(call)), reply);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        RepeatEndingStart ending;
        ending.LoadRepeatEndingStart(measure_of(call));
        Passes passes = RepeatEndingStart::LoadPasses(measure_of(call));
        if (given.is_given()) {
            const bool taken = call.is_before(PX_VERSION_10) ? take<PXEndingBefore10>(ending, passes, given)
                                                             : take<PXEnding>(ending, passes, given);
            if (!taken) return false;
        }
        ending.SaveRepeatEndingStart(measure_of(call));
        RepeatEndingStart::SavePasses(measure_of(call), passes);
        tell_measure(measure_of(call), kHasEnding);
        return RepeatEndingStart::Exist(measure_of(call));
    }
    bool Delete(const RecordCall& call) const override { return RepeatEndingStart::Delete(measure_of(call)); }
    bool Step(const RecordCall& call, bool forward) const override {
        return step_number<int16_t>(call, forward, RepeatEndingStart::Sweep);
    }

    template <class Record>
    static bool take(RepeatEndingStart& ending, Passes& passes, const GivenRecord& given) {
        constexpr size_t kFixed = offsetof(Record, pass_count);
        Record to = {};
        if (!given.fills(kFixed) || !take_passes(given, kFixed, passes)) return false;
        given.bytes().copy(reinterpret_cast<char*>(&to), kFixed);
        const bool is_new_target = to.target && to.target != ending.nextEnd;
        ending.nextEnd = to.target, ending.textHorz = to.text_x, ending.textVert = to.text_y;
        ending.startHorz = to.start_x, ending.startVert = to.start_y;
        ending.closeVert = to.close_y, ending.openHorz = to.open_x, ending.openVert = to.open_y;
        if constexpr (std::is_same_v<Record, PXEnding>) {
            ending.repFlags = to.flags;
        } else {
            ending.repFlags = take_old_flags(ending.repFlags, to.flags, RepeatKind::kEnding, is_new_target);
            if (ending.GetRepeatAction() == kRepeatStops) ending.nextEnd = -1;
        }
        return true;
    }
};

class TextRepeatRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(offsetof(TextRepeatAssign, reserved) == sizeof(PXTextRepeat));
        TextRepeatAssign r;
        const bool found = r.LoadTextRepeatAssign(measure_of(call), call.id.other.place);
        if (!call.is_before(PX_VERSION_10)) {
            reply.put(&r, sizeof(PXTextRepeat));
            return found;
        }
        const PXTextRepeatBefore10 old{0,        r.passNum, r.target,
                                       r.defNum, 0,         old_repeat_flags(r.repFlags, RepeatKind::kText)};
        reply.put(&old, offsetof(PXTextRepeatBefore10, kept));
        reply.skip(sizeof old.kept);
        reply.put(old.flags);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        TextRepeatAssign repeat(measure_of(call), call.id.other.place);
        if (call.is_before(PX_VERSION_10)) {
            PXTextRepeatBefore10 to;
            if (!given.take(to)) return false;
            if (given.is_given()) {
                const bool is_new_target = to.target && to.target != repeat.target;
                if (to.x) repeat.horzOffset = to.x;
                repeat.passNum = to.pass, repeat.target = to.target, repeat.defNum = to.definition;
                repeat.repFlags = take_old_flags(repeat.repFlags, to.flags, RepeatKind::kText, is_new_target);
            }
        } else {
            PXTextRepeat to = {};
            if (!given.take(to)) return false;
            if (given.is_given()) std::memcpy(static_cast<void*>(&repeat), &to, sizeof to);
        }
        if (repeat.SaveTextRepeatAssign(measure_of(call), call.id.other.place) < 0) return false;
        tell_measure(measure_of(call), kHasTextRepeats);
        return true;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        auto& key = call.id.other;
        if (measure_of(call) < 1) return false;
        if (key.place < 0) key.place = TextRepeatAssign::CountLogIncis(measure_of(call));
        return Save(call, given);
    }
    bool Delete(const RecordCall& call) const override {
        return TextRepeatAssign::Delete(measure_of(call), call.id.other.place);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        int16_t measure = measure_of(call), index = call.id.other.place;
        if (!TextRepeatAssign::Sweep(measure, index, forward)) return false;
        call.id.other.number = uint16_t(measure), call.id.other.place = index;
        return true;
    }
};

// What text repeats look like, and the passes on which they act.
class TextRepeatStyleRecords : public NumberedRecords {
    static constexpr size_t kFixed = offsetof(PXTextRepeatStyle, pass_count);

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(TextRepeatDef) == kFixed);
        TextRepeatDef definition;
        if (!definition.LoadTextRepeatDef(measure_of(call))) return false;
        reply.put(definition);
        put_passes(TextRepeatDef::LoadPasses(measure_of(call)), reply);
        return true;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        TextRepeatDef definition;
        Passes passes;
        if (measure_of(call) < 1 || !given.take(definition) || !take_passes(given, kFixed, passes))
            return false;
        definition.SaveTextRepeatDef(measure_of(call));
        TextRepeatDef::SavePasses(measure_of(call), passes);
        return true;
    }
    bool Delete(const RecordCall& call) const override {
        return DeleteOthersMultiple(kTextRepeatDefinitionTag, call.id.other.number);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return plugins::step_to_next_number(call, forward);
    }
    int NewNumber() const override { return TextRepeatDef::GetNewCmper(); }
    bool is_read_by_steps() const override { return false; }
    bool always_tells_size() const override { return false; }
};

const RecordsOf<BackwardRepeatRecords> kBackwardRepeatRecords{PX_BACKWARD_REPEAT};
const RecordsOf<EndingRecords> kEndingRecords{PX_ENDING};
const RecordsOf<TextRepeatRecords> kTextRepeatRecords{PX_TEXT_REPEAT, PX_TAG('o', 't', 'R', 'U')};
const RecordsOf<TextRepeatStyleRecords> kTextRepeatStyleRecords{PX_TEXT_REPEAT_STYLE};

}  // namespace
