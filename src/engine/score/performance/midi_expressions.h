#pragma once

#include <cstdint>
#include <functional>

#include "engine/records/midi_patch.h"
#include "engine/records/units.h"

template <class T>
class TMXLIST;

// A controller, patch, pressure or pitch wheel message that a staff sends in a measure. Those of one kind
// stand in the order of their times.
#pragma pack(push, 2)
struct MidiExprs {
    enum Status : int16_t { kController = 0xB0, kProgram = 0xC0, kPressure = 0xD0, kPitchWheel = 0xE0 };
    enum Controller : int16_t { kBankMSB = 0, kBankLSB = 32 };

    int32_t time = 0;  // ODU; below 0: where the measure's music starts
    int16_t status = 0;
    int16_t data1 = 0, data2 = 0;

    MidiExprs() = default;
    MidiExprs(ODU time, uint8_t status, uint8_t data1, uint8_t data2)
        : time(time.value), status(status), data1(data1), data2(data2) {}
    bool operator==(const MidiExprs&) const = default;

    // Of a program change.
    TMX_PATCH GetTmxPatch() const;
    void SetTmxPatch(const TMX_PATCH& patch);
    // Whether it can be one of the messages that choose a sound.
    bool IsBankSelect() const;

    bool LoadMidiExprs(int16_t staff, int16_t measure, int16_t inci);
    static bool LoadAll(int16_t staff, int16_t measure, TMXLIST<MidiExprs>& all);
    // A negative inci appends. These answer the inci written, or -1.
    int16_t SaveMidiExprs(int16_t staff, int16_t measure, int16_t inci) const;
    // In order; it replaces one of its kind at the same time.
    int16_t InsertMidiExprs(int16_t staff, int16_t measure) const;

    static bool Exist(int16_t staff, int16_t measure, int16_t inci = 0);
    static int16_t CountIncis(int16_t staff, int16_t measure);
    // Whether there was any.
    static bool Delete(int16_t staff, int16_t measure, int16_t inci);
    static bool Delete(int16_t staff, int16_t measure, ODU from, ODU to);  // both included
    static bool CopyReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure);
    static bool MoveReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure);
    static bool SweepAll(int16_t& staff, int16_t& measure, int16_t& inci, bool forward = true);

    void ReverseBytes();
};
#pragma pack(pop)
static_assert(sizeof(MidiExprs) == 10);

// Finds the two or three messages that choose a sound from a bank in a stream of them.
class UMidiLogger {
public:
    virtual ~UMidiLogger() = default;

    void Reset() { savedCount = 0; }
    // Whether the event completed such a choice.
    bool LogMidiExprs(const MidiExprs& event);
    bool LogMidiExprs2(const MidiExprs& bank_select);
    // Of the events that are held.
    bool IsFullBankSelectMessage(TMX_PATCH& patch) const;
    TMX_PATCH GetLastTmxPatchProcessed() const { return lastPatch; }

    // The held events, if there are any, belong to no such choice.
    virtual void ProcessSavedMidiExprs() {}
    virtual void ProcessFullBankSelectData(const TMX_PATCH& patch) { lastPatch = patch; }

protected:
    static constexpr int16_t kMostSaved = 3;

    MidiExprs saved[kMostSaved];
    int16_t savedCount = 0;
    TMX_PATCH lastPatch;
    int32_t maxGap = 0;  // from the first message of a choice to its last

private:
    void flush();
};

// Hands on a stream of events; those that choose a sound from a bank become one program change.
class SoundChoiceJoiner : UMidiLogger {
public:
    // Choices are joined when their messages lie no further apart than this.
    explicit SoundChoiceJoiner(std::function<void(const MidiExprs&)> take, ODU gap = 0);

    void add(const MidiExprs& event) { LogMidiExprs(event); }
    // Behind the last event of a stream.
    void finish() { ProcessSavedMidiExprs(), Reset(); }

private:
    void ProcessSavedMidiExprs() override;
    void ProcessFullBankSelectData(const TMX_PATCH& patch) override;

    std::function<void(const MidiExprs&)> take_;
};
