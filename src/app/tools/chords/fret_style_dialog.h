#pragma once

#include "app/dialogs/items/popup_classes.h"
#include "app/settings/fretboards/definition_dialog.h"
#include "app/tools/chords/diagram_pane.h"
#include "engine/score/chords/fret_style.h"

// Edits how the fretboards of the document look.
class KCFretStyleDlg : public DefinitionDialog {
public:
    explicit KCFretStyleDlg(uint16_t style = 0);

private:
    // A diagram with everything that a style has a say in, and the handle that it would have in the score.
    class Sample : public DiagramPane {
    public:
        explicit Sample(const KCFretStyle& style) : style_(style) {}

    private:
        void draw() override;
        const KCFretStyle& style_;
    };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void OnCancel() override;

    bool exists(uint16_t of) const override { return KCFretStyle::Exist(of); }
    bool next(uint16_t& of) const override { return KCFretStyle::Sweep(of); }
    uint16_t free_number() const override { return KCFretStyle::GetNextCmper(); }
    std::string name_of(uint16_t of) const override { return KCFretStyle(of).GetName(); }
    std::string name() const override { return style_.GetName(); }
    void set_name(const std::string& name) override { style_.SetName(name); }
    void load(uint16_t of) override;
    void store(uint16_t as) override { style_.SaveFretStyle(as, true); }
    void remove(uint16_t of) override;

    void LoadMeasurementControls();
    bool OnChangeField(int item);
    void OnFretItems();

    KCFretStyle style_;
    Sample sample_{style_};
    UPopupMenu units_;
    EUNIT unit_{};
};

// Edits the fonts and the signs of a style.
class KCFretItemsDialog : public KCTamsorDialog {
public:
    explicit KCFretItemsDialog(const KCFretStyle& style);
    KCFretStyle style;

private:
    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void choose_font(int16_t item, ORVENAFONT& font, const std::string& sample);
};
