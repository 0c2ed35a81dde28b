#pragma once

#include "app/pictures/foreign/scanned_score.h"

// What hangs on the notes of a scanned score. Each mark is posted before its note, and goes to the first one
// placed from then on.
class SSPostItem : public ImportDocumentLibrary::PostItem {
public:
    bool Execute(ImportDocumentLibrary::ImportDocument& document, bool last_time) final;

private:
    virtual bool apply(SmartScoreDocument& score) = 0;  // whether it is done with
    virtual void finish(SmartScoreDocument&) {}         // there were no more notes
};

struct SSPostItemAccidental : SSPostItem {
    enum Sign : int16_t { kDoubleFlat = 1, kFlat = 2, kNatural = 3, kSharp = 4, kDoubleSharp = 5 };
    explicit SSPostItemAccidental(Sign sign, bool in_parentheses = false)
        : sign(sign), in_parentheses(in_parentheses) {}
    const Sign sign;
    const bool in_parentheses;

private:
    bool apply(SmartScoreDocument& score) override;
};

struct SSPostItemArtic : SSPostItem {
    explicit SSPostItemArtic(int16_t definition, OVPU x = 0, OVPU y = 0)
        : definition(definition), x(x), y(y) {}
    const int16_t definition;
    const OVPU x, y;

private:
    bool apply(SmartScoreDocument& score) override;
};

// Joins the note's beam to the one before.
struct SSPostItemBeam : SSPostItem {
private:
    bool apply(SmartScoreDocument& score) override;
};

// To the next note.
struct SSPostItemTie : SSPostItem {
private:
    bool apply(SmartScoreDocument& score) override;
};

struct SSPostItemChord : SSPostItem {
    explicit SSPostItemChord(std::string_view text);

private:
    bool apply(SmartScoreDocument& score) override;
    std::string text_;
};

// A syllable for this note, and with hyphens one for each of the next ones.
struct SSPostItemLyric : SSPostItem {
    // Verses count from 0.
    SSPostItemLyric(std::string_view text, int16_t font, int16_t verse);

private:
    bool apply(SmartScoreDocument& score) override;
    std::string text_;
    const int16_t font_, verse_;
    int32_t last_entry_ = 0;  // that has got one; more notes of its chord don't
};

// Begins with the next note. Its reader keeps it and says when its last note follows.
struct SSPostItemTuplet : SSPostItem {
    SSPostItemTuplet(int16_t notes, int16_t in_time_of) : notes(notes), in_time_of(in_time_of) {}
    const int16_t notes, in_time_of;
    bool is_open = true;

private:
    bool apply(SmartScoreDocument& score) override;
    int32_t first_entry_ = 0;
    ODU start_;
};

// A slur begins on the next note, and ends on the first one after its reader has set where it ends. What
// finds no notes hangs on the measures.
struct SSPostItemSmartShape : SSPostItem {
    struct End {
        int16_t measure = 0;  // 0: not yet known
        ODU time{};
        int32_t x = 0, y = 0;  // in the file's units, downwards
    };
    SSPostItemSmartShape(int16_t staff, PRESET_SMART_SHAPE kind, const End& start)
        : staff(staff), kind(kind), start(start) {}
    const int16_t staff;
    const PRESET_SMART_SHAPE kind;
    const End start;
    End end{};

private:
    bool apply(SmartScoreDocument& score) override;
    void finish(SmartScoreDocument& score) override;
    bool is_slur() const;
    int32_t first_entry_ = 0, last_entry_ = 0;
};

// Doesn't wait: a text or a metronome mark over or under a staff.
struct SSPostItemDynamicTempoMarking : SSPostItem {
    struct Marking {
        int16_t text = -1;   // where it stands among the texts; below 0 for a metronome mark
        uint32_t beat = 0;   // a fraction of a whole note
        int16_t tempo = 0;   // beats a minute
        int16_t height = 0;  // in the file's units, downwards
    };
    SSPostItemDynamicTempoMarking(int16_t staff, int16_t measure, int16_t time, const Marking& marking)
        : staff(staff), measure(measure), time(time), marking(marking) {}
    const int16_t staff, measure;
    const int16_t time;  // which one of the staff's times
    const Marking marking;

private:
    bool apply(SmartScoreDocument& score) override;
};
