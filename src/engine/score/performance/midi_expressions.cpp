#include "engine/score/performance/midi_expressions.h"

#include <algorithm>

#include "engine/containers/list.h"
#include "engine/records/region.h"
#include "engine/records/tags.h"
#include "engine/score/measures/pickup.h"
#include "engine/store/tables/details.h"
#include "engine/utility/files/byte_order.h"

TMX_PATCH MidiExprs::GetTmxPatch() const { return TMX_PATCH::of_words(data1, data2); }

void MidiExprs::SetTmxPatch(const TMX_PATCH& patch) {
    data1 = int16_t(patch.typeAndProgram), data2 = int16_t(patch.bank);
}

bool MidiExprs::IsBankSelect() const {
    return status == kProgram || (status == kController && (data1 == kBankMSB || data1 == kBankLSB));
}

bool MidiExprs::LoadMidiExprs(int16_t staff, int16_t measure, int16_t inci) {
    return LoadDetail(kMidiDataTag, uint16_t(staff), uint16_t(measure), inci, this);
}

bool MidiExprs::LoadAll(int16_t staff, int16_t measure, TMXLIST<MidiExprs>& all) {
    const int16_t count = CountIncis(staff, measure);
    all.SetSize(count);
    return count &&
           LoadDetailsBlock(kMidiDataTag, uint16_t(staff), uint16_t(measure), 0, count, all.storage());
}

int16_t MidiExprs::SaveMidiExprs(int16_t staff, int16_t measure, int16_t inci) const {
    if (inci < 0) return CreateDetail(kMidiDataTag, uint16_t(staff), uint16_t(measure), this);
    return SaveDetail(kMidiDataTag, uint16_t(staff), uint16_t(measure), inci, this) ? inci : -1;
}

int16_t MidiExprs::InsertMidiExprs(int16_t staff, int16_t measure) const {
    MidiExprs there;
    for (int16_t inci = 0; there.LoadMidiExprs(staff, measure, inci); ++inci) {
        if (there.status != status || (status == kController && there.data1 != data1) || there.time < time)
            continue;
        if (there.time == time) return SaveMidiExprs(staff, measure, inci);
        return InsertDetail(kMidiDataTag, uint16_t(staff), uint16_t(measure), inci, this) ? inci : -1;
    }
    return SaveMidiExprs(staff, measure, -1);
}

bool MidiExprs::Exist(int16_t staff, int16_t measure, int16_t inci) {
    return ExistDetail(kMidiDataTag, uint16_t(staff), uint16_t(measure), inci);
}

int16_t MidiExprs::CountIncis(int16_t staff, int16_t measure) {
    return CountDetailIncis(kMidiDataTag, uint16_t(staff), uint16_t(measure));
}

bool MidiExprs::Delete(int16_t staff, int16_t measure, int16_t inci) {
    return DeleteDetail(kMidiDataTag, uint16_t(staff), uint16_t(measure), inci);
}

bool MidiExprs::Delete(int16_t staff, int16_t measure, ODU from, ODU to) {
    bool any = false;
    MidiExprs event;
    for (int16_t inci = CountIncis(staff, measure); inci-- > 0;) {
        event.LoadMidiExprs(staff, measure, inci);
        const bool inside = event.time < 0 ? from <= GetMeasureStart(measure)
                                           : from <= int(event.time) && to >= int(event.time);
        if (inside) any |= Delete(staff, measure, inci);
    }
    return any;
}

bool MidiExprs::CopyReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure) {
    return CopyDetailsReplace(kMidiDataTag, uint16_t(staff), uint16_t(measure), uint16_t(to_staff),
                              uint16_t(to_measure));
}

bool MidiExprs::MoveReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure) {
    return MoveDetailsReplace(kMidiDataTag, uint16_t(staff), uint16_t(measure), uint16_t(to_staff),
                              uint16_t(to_measure));
}

bool MidiExprs::SweepAll(int16_t& staff, int16_t& measure, int16_t& inci, bool forward) {
    eDetailKey key{kMidiDataTag, uint16_t(staff), uint16_t(measure), inci};
    if (!key.SweepDetails(kMidiDataTag, 0, 0, forward)) return false;
    staff = int16_t(key.cmper1), measure = int16_t(key.cmper2), inci = key.inci;
    return true;
}

void MidiExprs::ReverseBytes() {
    time = reversed_bytes(time);
    reverse_words(*this, sizeof time);
}

// ---- Choices of sounds

void UMidiLogger::flush() {
    ProcessSavedMidiExprs();
    Reset();
}

bool UMidiLogger::LogMidiExprs(const MidiExprs& event) {
    if (event.IsBankSelect()) return LogMidiExprs2(event);
    flush();
    saved[savedCount++] = event;
    flush();
    return false;
}

bool UMidiLogger::LogMidiExprs2(const MidiExprs& bank_select) {
    saved[savedCount++] = bank_select;
    const bool in_time = int64_t(bank_select.time) - saved[0].time <= maxGap;
    if (TMX_PATCH patch; in_time && IsFullBankSelectMessage(patch)) {
        ProcessFullBankSelectData(patch);
        Reset();
        return true;
    }
    if (!in_time || savedCount == kMostSaved) flush();
    return false;
}

bool UMidiLogger::IsFullBankSelectMessage(TMX_PATCH& patch) const {
    if (savedCount < 2 || saved[savedCount - 1].status != MidiExprs::kProgram) return false;
    const auto program = uint8_t(saved[savedCount - 1].data1);
    const auto is = [&](int index, int16_t controller) {
        return saved[index].status == MidiExprs::kController && saved[index].data1 == controller;
    };
    const auto first = uint8_t(saved[0].data2);
    if (savedCount == kMostSaved) {
        if (!is(0, MidiExprs::kBankMSB) || !is(1, MidiExprs::kBankLSB)) return false;
        patch.SetTmxPatch(kBothBankBytes, program, first, uint8_t(saved[1].data2));
    } else if (saved[0].status == MidiExprs::kProgram) {
        patch.SetTmxPatch(kTwoPrograms, program, 0, uint8_t(saved[0].data1));
    } else {
        patch.SetTmxPatch(is(0, MidiExprs::kBankMSB) ? kBankMSBOnly : kBankLSBOnly, program, first, first);
    }
    return true;
}

SoundChoiceJoiner::SoundChoiceJoiner(std::function<void(const MidiExprs&)> take, ODU gap)
    : take_(std::move(take)) {
    maxGap = gap.value;
}

void SoundChoiceJoiner::ProcessSavedMidiExprs() { std::for_each_n(saved, savedCount, std::ref(take_)); }

void SoundChoiceJoiner::ProcessFullBankSelectData(const TMX_PATCH& patch) {
    MidiExprs choice(ODU(saved[0].time), MidiExprs::kProgram, 0, 0);
    choice.SetTmxPatch(patch);
    take_(choice);
}
