#pragma once

#include <span>

#include "app/dialogs/dialog_class.h"
#include "engine/records/units.h"

struct TUPLETDEF;

// Asks for the ratio of a tuplet.
class KCTupletRatioDialog : public KCTamsorDialog {
public:
    // What is shown at first; OK changes it.
    void Init(TUPLETDEF* tuplet) { tuplet_ = tuplet; }

    bool OnInitDialog() override;
    void OnOK() override;

protected:
    // Behind each of the two fields stands its popup. `offers_own`: they begin with a duration of 0.
    KCTupletRatioDialog(int16_t id, int16_t notes_item, bool offers_own)
        : KCTamsorDialog(id), notes_item_(notes_item), offers_own_(offers_own) {}

private:
    bool HoldsCount(int16_t item);
    std::span<const int16_t> Durations() const;
    void Show(int16_t item, uint16_t count, int16_t duration);
    void Read(int16_t item, uint16_t& count, int16_t& duration) const;

    const int16_t notes_item_;
    const bool offers_own_;
    TUPLETDEF* tuplet_ = nullptr;
};

// That of simple entry. A duration of 0 stands for that of the note it starts on.
class KCSimpleTupletDialog : public KCTupletRatioDialog {
public:
    KCSimpleTupletDialog() : KCTupletRatioDialog(6515, 6, true) {}

    bool SaveAsDefault() const { return save_as_default_; }
    void OnOK() override;

private:
    bool save_as_default_ = false;
};

// For a new tuplet on a note: the longest duration of the popups that isn't longer than that.
int16_t UsualTupletDuration(ODU note);
// That of the tuplet tool. False, and the tuplet stays, after Cancel.
bool TupletDialog(WindowRef parent, TUPLETDEF& tuplet);
