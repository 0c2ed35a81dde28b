#pragma once

#include <cstdint>

#include "engine/records/bits.h"

// Which voices of a staff the current part is to show. It is stored, and bars tools; nothing draws or plays
// by it.
struct KCPartVoicing {
    enum Type { kOneLayer = 0, kChosenNotes = 1 };
    // What kChosenNotes takes where there is only one layer.
    enum SingleVoice { kAllNotes = 0, kTopNote = 1, kBottomNote = 2, kNumberedNotes = 3 };
    static constexpr int kNoteChoices = 5;  // of kNumberedNotes, from 1

    uint16_t voicingFlags = 0;
    int16_t singleLayer = 0, multiLayer = 0;  // by type, from 0
    int16_t reserved[3] = {};

    // False, and all is 0, when the staff has none.
    bool LoadPartVoicing(int16_t staff);
    void SavePartVoicing(int16_t staff) const;
    static void Delete(int16_t staff);

    bool GetVoicingEnabled() const { return voicingFlags & 0x0004; }
    void SetVoicingEnabled(bool on) { set_bits(voicingFlags, 0x0004, on); }
    Type GetVoicingType() const { return Type(get_field<0, 2>(voicingFlags) != 0); }
    void SetVoicingType(Type type) { set_field<0, 2>(voicingFlags, type); }
    int16_t GetSingleLayer() const { return layer(singleLayer); }
    int16_t GetMultiLayer() const { return layer(multiLayer); }
    SingleVoice GetSingleVoiceType() const;
    void SetSingleVoiceType(SingleVoice type);
    bool GetRawSingleLayerNoteFlag(int choice) const { return voicingFlags & note_flag(choice); }
    void SetRawSingleLayerNoteFlag(int choice, bool on) { set_bits(voicingFlags, note_flag(choice), on); }
    bool GetSelectSingleNotePassages() const { return voicingFlags & 0x1000; }
    void SetSelectSingleNotePassages(bool on) { set_bits(voicingFlags, 0x1000, on); }
    bool GetSingleLayerFromBottom() const { return voicingFlags & 0x2000; }
    void SetSingleLayerFromBottom(bool on) { set_bits(voicingFlags, 0x2000, on); }

private:
    static int16_t layer(int16_t stored);
    static uint16_t note_flag(int choice) {
        return choice >= 1 && choice <= kNoteChoices ? uint16_t(0x0020 << choice) : uint16_t(0);
    }
};
static_assert(sizeof(KCPartVoicing) == 12);
