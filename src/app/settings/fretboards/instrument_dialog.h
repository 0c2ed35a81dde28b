#pragma once

#include <string>

#include "app/settings/fretboards/definition_dialog.h"
#include "app/settings/fretboards/deleting.h"
#include "engine/playback/midi/audition.h"
#include "engine/score/pitch/fretted_instruments.h"

// Edits the fretted instruments of the document.
class KCFretInstDlg : public DefinitionDialog {
public:
    explicit KCFretInstDlg(uint16_t instrument = 0);

private:
    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;

    bool exists(uint16_t of) const override { return KCFretInst::Exist(of); }
    bool next(uint16_t& of) const override { return KCFretInst::Sweep(of); }
    uint16_t free_number() const override { return KCFretInst::GetNextCmper(); }
    std::string name_of(uint16_t of) const override;
    std::string name() const override;
    void set_name(const std::string& name) override { instrument_.SetName(name.c_str()); }
    void load(uint16_t of) override;
    void read_fields() override;
    void store(uint16_t as) override;
    void remove(uint16_t of) override { AskToDeleteInstrument(of); }

    void ChangeNumStrings(int count);
    void SetStringFocus(int string);
    void OnStringEdit(int string);
    void OnChangeNumStrings();
    void OnChangeNumFrets();
    void OnListen();
    // False when cancelled.
    bool define_frets();
    void OnCheckDiatonic();
    void play(int first_string, int last_string);

    KCFretInst instrument_;
    int focused_string_ = 0;
    UOrvenaMidiPlayer player_;
};

// Edits the distances between the frets of a diatonic instrument, in semitones: "2,2,1,2,2,2,1".
class KCDiatonicInstDlg : public KCTamsorDialog {
public:
    explicit KCDiatonicInstDlg(std::string definition);
    std::string definition;

private:
    bool OnInitDialog() override;
    void OnOK() override;
};
