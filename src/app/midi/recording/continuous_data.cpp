#include "app/midi/recording/continuous_data.h"

#include <algorithm>
#include <array>

#include "app/midi/recording/settings.h"
#include "app/shell/life/preferences.h"
#include "engine/score/performance/midi_expressions.h"

namespace {

constexpr size_t kKindsPlace = 0, kCountPlace = 2, kControllersPlace = 4;

std::optional<std::string> stored_state() {
    std::string block;
    PutNumberInBlock(block, kKindsPlace, gFlowCDRecordState.flags);
    PutNumberInBlock(block, kCountPlace, KCFlowCDRecordState::kSlots);
    for (int slot = 0; slot < KCFlowCDRecordState::kSlots; ++slot)
        PutNumberInBlock(block, kControllersPlace + size_t(slot), gFlowCDRecordState.GetController(slot), 1);
    return block;
}

void take_stored_state(std::string_view block) {
    gFlowCDRecordState = {};
    gFlowCDRecordState.flags = uint16_t(NumberInBlock(block, kKindsPlace));
    for (int slot = 0; slot < std::min(NumberInBlock(block, kCountPlace), KCFlowCDRecordState::kSlots);
         ++slot)
        gFlowCDRecordState.SetController(slot,
                                         NumberInBlock(block, kControllersPlace + size_t(slot), 1) & 0xFF);
}

const PreferenceBlocks kStoredContinuousData{
    {.number = 291, .headed = true, .get = stored_state, .set = take_stored_state}};

}  // namespace

uint16_t KCFlowCDRecordState::bit_of(uint8_t kind) {
    switch (kind & 0xF0) {
        case kMidiChannelPressure:
            return 2;
        case kMidiPitchWheel:
            return 4;
        case kMidiProgram:
            return 8;
        case kMidiController:
            return 16;
        default:
            return 0;
    }
}

uint8_t KCFlowCDRecordState::GetController(int slot) const {
    return slot >= 0 && slot < kSlots ? controllers_[slot] : kNoController;
}

void KCFlowCDRecordState::SetController(int slot, int controller) {
    constexpr int kHighest = 127;
    if (slot >= 0 && slot < kSlots)
        controllers_[slot] = controller >= 0 && controller <= kHighest ? uint8_t(controller) : kNoController;
}

bool KCFlowCDRecordState::ControllerMatch(uint8_t controller) const {
    return std::ranges::count(controllers_, controller) > 0;
}

void KCFlowCDRecordState::RemoveDupControllers() {
    uint8_t* end = controllers_;
    for (const uint8_t controller : std::to_array(controllers_))
        if (std::find(controllers_, end, controller) == end) *end++ = controller;
    std::fill(end, std::end(controllers_), kNoController);
}

bool KCFlowCDRecordState::ContinuousDataMatch(uint8_t kind, uint8_t data1) const {
    if (!GetRecord()) return false;
    if ((kind & 0xF0) != kMidiController) return GetRecordType(kind);
    const bool listed = GetRecordType(kind) && !GetRecordAllControllers() && ControllerMatch(data1);
    if (data1 == MidiExprs::kBankMSB || data1 == MidiExprs::kBankLSB)
        return listed || GetRecordType(kMidiProgram);
    return listed || (GetRecordType(kind) && GetRecordAllControllers());
}

bool KCFlowCDRecordState::ContinuousDataMatch(const MIDIPACKET& packet) const {
    const auto is = [&packet](const FLOWMARKS& sign) { return TestFlowTap(packet, sign, false); };
    if (IsBeatTapped() && (is(flowtap) || (UseFlowTapStates && std::ranges::any_of(FlowTapStates, is))))
        return false;
    return ContinuousDataMatch(packet.status, packet.data1);
}

void KCFlowCDRecordState::Learn(const MIDIPACKET& packet) {
    SetRecordType(packet.status, true);
    if (packet.command() != kMidiController || GetRecordAllControllers() || ControllerMatch(packet.data1))
        return;
    uint8_t* free = std::ranges::find(controllers_, kNoController);
    free == std::end(controllers_) ? SetRecordAllControllers(true) : void(*free = packet.data1);
}

void RecordContinuousData(int16_t staff, int16_t measure, std::span<const MidiExprs> played) {
    constexpr ODU kLongestChoice = 100;  // from a bank select to its program change
    for (int16_t inci = 0; MidiExprs::Exist(staff, measure, inci);) {
        MidiExprs stored;
        stored.LoadMidiExprs(staff, measure, inci);
        if (gFlowCDRecordState.ContinuousDataMatch(uint8_t(stored.status), uint8_t(stored.data1)))
            MidiExprs::Delete(staff, measure, inci);
        else
            ++inci;
    }
    SoundChoiceJoiner joiner([&](const MidiExprs& event) { event.SaveMidiExprs(staff, measure, -1); },
                             kLongestChoice);
    for (const MidiExprs& event : played) joiner.add(event);
    joiner.finish();
}
