#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/records/units.h"
#include "engine/score/time/time_signature.h"

// What the wizard's last page asks for. Each value puts itself into the current document, inside the caller's
// Edit; what wasn't chosen leaves the document as it is.

struct WizardTimeSig {
    std::optional<StdTimeSigType> type;

    // The length of a measure; 0 while none is chosen.
    ODU GetMaxODUs() const { return type ? TIMESIG(*type).CalcTotalDuration() : ODU(0); }
    // 2/2 and 4/4 also decide whether the document shows such metres as signs.
    [[nodiscard]] bool SetupTimeSigInDoc() const;
};

struct WizardKeySig {
    std::optional<uint16_t> key;

    void SetupKeySigInDoc() const;
};

struct WizardTempo {
    static constexpr int16_t kSlowest = 20, kFastest = 1000;

    bool on = false;
    std::string text;  // UTF-8; without one the mark shows beat and number
    ODU beat = kQuarterNote;
    int16_t beats_per_minute = 120;

    bool IsInRange() const { return !on || (beats_per_minute >= kSlowest && beats_per_minute <= kFastest); }
    // Its mark takes the place of all others.
    void SetupTempoInDoc() const;
};

struct WizardPickupMeasure {
    bool on = false;
    ODU duration = kQuarterNote;

    // Music that stands in the first measure moves on to the second.
    [[nodiscard]] bool SetupPickupMeasInDoc() const;
};

struct ScoreSettings {
    static constexpr int16_t kMostWizardMeasures = 1000;

    WizardTimeSig metre;
    WizardKeySig key;
    WizardTempo tempo;
    WizardPickupMeasure pickup;
    int16_t measures = 31;
};

// All of them; it doesn't lay out. False when it was cancelled or has failed half-way.
[[nodiscard]] bool SetupScoreSettings(const ScoreSettings& settings, bool delete_other_expressions);
