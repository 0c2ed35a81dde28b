#pragma once

#include "app/dialogs/items/controller_popup.h"
#include "app/dialogs/items/patch_group.h"
#include "app/dialogs/sheet.h"
#include "engine/score/marks/expressions.h"

// What an expression does in playback: a page of both designers. A person can make a tempo of it, or nothing;
// one that does something else keeps that, and has its values edited here.
class KCExpressionPlaybackPage : public KCTmxPropertyPage {
public:
    // Both change when the page is left, and outlive it.
    KCExpressionPlaybackPage(ExpressionDefinition& definition, PLAYDUMP& data, int16_t channel);

    bool OnInitDialog() override;
    bool OnKillActive() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;

private:
    PP_TYPE shown_type() const;
    void InstallSettings();
    void show_value(const ExprPlay& play);
    int16_t value_in_field() const;
    // What the items say now.
    ExprPlay ReadSettings() const;
    void CheckDependencies();
    void DoExecShapeSelect();

    ExpressionDefinition& definition_;
    PLAYDUMP& data_;
    const int16_t channel_;
    ExprPlay installed_;  // the same when the page was shown: what differs was changed by a person
    UMidiControllerPopup controllers_;
    UMidiPatchGroup patch_;
    UPopupValueMenu list_;
};
