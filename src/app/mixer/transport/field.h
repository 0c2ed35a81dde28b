#pragma once

#include <functional>
#include <string>

#include "app/dialogs/items/text_edit.h"
#include "engine/score/time/time_range.h"

namespace transport {

// A number field of the playback controls. What a person has typed counts when they leave it.
class Field : public RealTextEdit {
public:
    enum Kind { kWholeNumber, kFraction, kPosition };  // a position is typed as measure|beat|ODU
    // `label` names the number in the alert that refuses it.
    Field(EDLG dialog, int16_t item, Kind kind, int32_t least, int32_t most, int32_t label);

    std::function<void()> on_enter;
    std::function<void()> on_change;  // by typing

    int16_t whole() const;  // within the bounds
    MEASPOINT GetMeasPoint() const;
    // These take the place of what was being typed.
    void show(double number);
    void SetMeasPoint(MEASPOINT point);
    void show_nothing() { show_text(""); }
    void TakeBack() override { SetCText(shown_); }

    bool has_keys() { return TargetHandler::GetCurrentTarget() == &target(); }
    // False when what was typed is refused.
    bool commit();

private:
    void BecomeCurrentTarget(bool on) override;
    bool DoKeyEvent(const platform::Event& key) override;
    bool FilterCharacter(char32_t character) const override;
    bool RangeCheck() const override;
    void InvalidAlert() override;
    void show_text(const std::string& text);

    const EDLG dialog_;
    const Kind kind_;
    const int32_t least_, most_, label_;
    std::string shown_;  // by the program, or accepted
};

// Ends the typing in the controls, and gives the keys back to the score. False when a field refuses its text.
bool leave_fields();

}  // namespace transport
