#pragma once

#include <cstdint>
#include <span>

#include "app/dialogs/handle.h"
#include "engine/playback/midi/packet.h"
#include "engine/records/bits.h"
#include "engine/score/performance/midi_expressions.h"

// Which messages of a player are recorded beside the notes. Kinds are named by their status bytes.
class KCFlowCDRecordState {
public:
    static constexpr int kSlots = 4;
    static constexpr uint8_t kNoController = 255;

    bool GetRecord() const { return flags & kRecords; }
    void SetRecord(bool on) { set_bits(flags, kRecords, on); }
    bool GetRecordType(uint8_t kind) const { return flags & bit_of(kind); }
    void SetRecordType(uint8_t kind, bool on) { set_bits(flags, bit_of(kind), on); }
    // Else only those in the slots.
    bool GetRecordAllControllers() const { return flags & kAllControllers; }
    void SetRecordAllControllers(bool on) { set_bits(flags, kAllControllers, on); }

    uint8_t GetController(int slot) const;
    void SetController(int slot, int controller);  // above 127: none
    bool ControllerMatch(uint8_t controller) const;
    void RemoveDupControllers();

    // A bank select belongs to the patches, unless it is in a slot.
    bool ContinuousDataMatch(uint8_t kind, uint8_t data1) const;
    // Taps aren't recorded.
    bool ContinuousDataMatch(const MIDIPACKET& packet) const;

    // Takes note of a message that is to be recorded. Without a free slot all controllers are.
    void Learn(const MIDIPACKET& packet);

    bool operator==(const KCFlowCDRecordState&) const = default;

    uint16_t flags = 0;  // as they are stored

private:
    static constexpr uint16_t kRecords = 1, kAllControllers = 32;
    static uint16_t bit_of(uint8_t kind);

    uint8_t controllers_[kSlots] = {kNoController, kNoController, kNoController, kNoController};
};
inline KCFlowCDRecordState gFlowCDRecordState;

// In the place of those messages of the recorded kinds that the staff has in the measure.
void RecordContinuousData(int16_t staff, int16_t measure, std::span<const MidiExprs> played);

// No command opens it.
bool ContinuousDataDialog(WindowRef parent);
