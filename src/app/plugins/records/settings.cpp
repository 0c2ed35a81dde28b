// Settings of the program and of the document that plug-ins see as records.
#include <algorithm>

#include "app/dialogs/items/user_units.h"
#include "app/editing/measures/signatures.h"
#include "app/plugins/records/record_kind.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/layout/passes/names.h"
#include "engine/layout/update.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/layers.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/transcription/chopping.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/transcription/settings.h"
#include "engine/utility/texts/key_names.h"

namespace {

// One list of fields serves both ways: with kRead a field takes the setting, else the setting takes the
// field.
enum Way : bool { kRead, kSet };

template <class Field, class Setting>
void copy(Way way, Field& field, Setting& setting) {
    if (way == kRead)
        field = Field(setting);
    else if constexpr (std::is_same_v<Setting, bool>)
        setting = field != 0;
    else
        setting = Setting(field);
}
template <class Field, class Unit>
requires requires(Unit unit) { unit.value; }
void copy(Way way, Field& field, Unit& setting) {
    if (way == kRead)
        field = Field(setting.value);
    else
        setting = Unit(field);
}

// A value outside changes nothing: these become indexes and divisors.
template <class Setting>
void copy_within(Way way, int16_t& field, Setting& setting, int least, int most) {
    if (way == kRead || (field >= least && field <= most)) copy(way, field, setting);
}

// `Record` is what the plug-in gets; `copy_all` goes through it.
template <class Record, void (*copy_all)(Way, Record&)>
class Settings : public RecordKind {
    bool Load(const RecordCall&, RecordReply& reply) const override {
        Record record = {};
        copy_all(kRead, record);
        reply.put(record);
        return true;
    }
    bool Save(const RecordCall&, const GivenRecord& given) const override {
        Record record;
        if (!given.is_given() || !given.take(record)) return false;
        copy_all(kSet, record);
        PackGlobals();
        return true;
    }
    bool always_tells_size() const override { return false; }
};

void copy_general(Way way, PXGeneralSettings& to) {
    copy_within(way, to.short_notes, GraceNoteMode, kKeepGraceNotes, kLengthenShortNotes);
    copy(way, to.single_voice, noVOICE2);
    copy(way, to.soft_syncopation, softEBEATS);
    copy(way, to.capture_tempo, CaptureTempoChanges);
    copy(way, to.capture_velocity, CaptureVelocity);
    copy(way, to.capture_durations, CaptureDurations);
    copy(way, to.capture_midi_data, CaptureMidiExprData);
    copy_within(way, to.quantise_to, StandardQuantResolution, 1, INT16_MAX);
    copy_within(way, to.quantise_mode, FQ_Mode, kFixedGrid, kGridOfOnsets);
    copy_within(way, to.quantise_tolerance, FQ_TEMPER, 2, INT16_MAX);
    copy_within(way, to.split_key, SplitKeyNumber, 0, 127);
    copy(way, to.rebar_stops, RebarStopFlags);
    copy(way, to.rebeam_on_rebar, RebeamOnRebar);
    copy_within(way, to.unit, UnitsOfMeasurement, kUnitOVPUs, kUnitSpaces);
    to.undo = UndoSettings::undoEnabled;
    copy(way, to.rebar_for_metre, RebarWhenTimeSigChanged);
    copy(way, to.pitches_as_names, MIDIPitchesAsNames);
    if (way == kRead) to.octave_of_middle_c = GetMIDIPitchRepValue();
    SetMIDIPitchRepValue(to.octave_of_middle_c);
    copy(way, to.show_default_staff_names, ShowDefaultStaffNames);
    copy(way, to.show_default_group_names, ShowDefaultGroupNames);
    copy(way, to.layout[0], RecalcGlobals.reflow);
    copy(way, to.layout[1], RecalcGlobals.repage);
    copy(way, to.layout[2], RecalcGlobals.respace);
    copy(way, to.layout[3], RecalcGlobals.resetSystems);
    copy(way, to.layout[4], RecalcGlobals.autoUpdate);
    copy(way, to.dotted_rests_in_simple_metres, DottedRestsAreLegalInSimpleMeter);
    copy(way, to.dotted_rests_in_compound_metres, DottedRestsAreLegalInCompoundMeter);
}

void copy_chords(Way way, PXChordSettings& to) {
    copy(way, to.style, ChordStyle);
    copy(way, to.simple_spelling, UseSimpleChordSpelling);
    copy(way, to.alignment, DefChordAlignment);
    copy(way, to.sharp_height, CSHARPLIFT);
    copy(way, to.flat_height, CFLATLIFT);
    copy(way, to.natural_height, CNATURALLIFT);
}

void copy_characters(Way way, PXMusicCharacters& to) {
    constexpr MusicSymbol kHeads[] = {kSymbolQuarterHead, kSymbolHalfHead, kSymbolWholeHead,
                                      kSymbolDoubleWholeHead};
    constexpr MusicSymbol kRests[] = {kSymbol128thRest, kSymbol64thRest,   kSymbol32ndRest,
                                      kSymbol16thRest,  kSymbolEighthRest, kSymbolQuarterRest,
                                      kSymbolHalfRest,  kSymbolWholeRest,  kSymbolDoubleWholeRest};
    constexpr MusicSymbol kAccidentals[] = {kSymbolNatural,
                                            kSymbolFlat,
                                            kSymbolSharp,
                                            kSymbolDoubleFlat,
                                            kSymbolDoubleSharp,
                                            kSymbolNaturalInParentheses,
                                            kSymbolFlatInParentheses,
                                            kSymbolSharpInParentheses,
                                            kSymbolDoubleFlatInParentheses,
                                            kSymbolDoubleSharpInParentheses};
    constexpr MusicSymbol kChordAccidentals[] = {kSymbolChordNatural, kSymbolChordFlat, kSymbolChordSharp,
                                                 kSymbolChordDoubleFlat, kSymbolChordDoubleSharp};
    constexpr MusicSymbol kKeyAccidentals[] = {kSymbolKeyNatural, kSymbolKeyFlat, kSymbolKeySharp,
                                               kSymbolKeyDoubleFlat, kSymbolKeyDoubleSharp};
    constexpr MusicSymbol kSlashHeads[] = {kSymbolRhythmicQuarterHead, kSymbolRhythmicHalfHead,
                                           kSymbolRhythmicWholeHead, kSymbolRhythmicDoubleWholeHead};
    const auto copy_symbols = [way]<size_t n>(uint16_t(&fields)[n], const MusicSymbol(&symbols)[n]) {
        for (size_t i = 0; i < n; ++i) copy(way, fields[i], MusicSymbols[size_t(symbols[i])]);
    };
    copy_symbols(to.heads, kHeads);
    copy_symbols(to.rests, kRests);
    copy(way, to.empty_measure_rest, MusicSymbols[kSymbolEmptyMeasureRest]);
    copy_symbols(to.accidentals, kAccidentals);
    copy_symbols(to.chord_accidentals, kChordAccidentals);
    copy_symbols(to.key_accidentals, kKeyAccidentals);
    copy(way, to.slash, MusicSymbols[kSymbolSlashHead]);
    copy_symbols(to.slash_heads, kSlashHeads);
    copy(way, to.one_bar_repeat, MusicSymbols[kSymbolOneBarRepeatSign]);
    copy(way, to.two_bar_repeat, MusicSymbols[kSymbolTwoBarRepeatSign]);
    copy(way, to.dot, MusicSymbols[kSymbolDot]);
    copy(way, to.repeat_dot, MusicSymbols[kSymbolForwardRepeatDot]);
    copy(way, to.metre_plus, MusicSymbols[kSymbolMetrePlus]);

    uint16_t* const flags[] = {&FLGUP, &FLGDN, &FLG2UP, &FLG2DN, &FLG16UP, &FLG16DN, &FLGSTUP, &FLGSTDN};
    OFIX* const flag_x[] = {&FLGUP_HADJ,   &FLGDN_HADJ,   &FLG2UP_HADJ,  &FLG2DN_HADJ,
                            &FLG16UP_HADJ, &FLG16DN_HADJ, &FLGSTUP_HADJ, &FLGSTDN_HADJ};
    OFIX* const flag_y[] = {&FLGUP_VADJ,   &FLGDN_VADJ,   &FLG2UP_VADJ,  &FLG2DN_VADJ,
                            &FLG16UP_VADJ, &FLG16DN_VADJ, &FLGSTUP_VADJ, &FLGSTDN_VADJ};
    for (size_t i = 0; i < std::size(flags); ++i) {
        copy(way, to.flags[i], *flags[i]);
        copy(way, to.flag_x[i], *flag_x[i]);
        copy(way, to.flag_y[i], *flag_y[i]);
    }
    copy(way, to.flag_distance, uFLAGSEPAR);
    copy(way, to.flag_extra, uFLAGEXTRA);
    copy(way, to.straight_flags, StraightFlags);

    OVPU* const drops[] = {&DROP8thREST, &DROP16thREST, &DROP32ndREST, &DROP64thREST, &DROP128thREST};
    for (size_t i = 0; i < std::size(drops); ++i) copy(way, to.rest_drops[i], *drops[i]);
    copy(way, to.stem_lift, DefStemLift);
    copy(way, to.slash_lift, QUARTSLASHLIFT);
    copy(way, to.slash_stem_lift, QUARTSLASHSTEMLIFT);
    copy(way, to.half_slash_stem_lift, HALFSLASHSTEMLIFT);
    copy(way, to.two_bar_number_lift, TWOMEASNUMLIFT);
}

class LayerSettings : public RecordKind {
    static int16_t layer(const RecordCall& call) {
        return call.id.other.number < kLayers ? int16_t(call.id.other.number) : int16_t(-1);
    }

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        if (layer(call) < 0) return false;
        LAYERATTS layer_record(layer(call));
        // Without frozen stems their direction says nothing.
        if (!layer_record.has(kLayerFixesStems))
            set_bits(layer_record.layerFlags, kLayerStemsUp | kLayerTiesFollowStems, false);
        reply.put(PXLayerSettings{layer_record.restOffset, layer_record.layerFlags});
        return true;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        PXLayerSettings to;
        if (layer(call) < 0 || !given.is_given() || !given.take(to)) return false;
        LAYERATTS layer_record(layer(call));
        layer_record.restOffset = to.rest_offset, layer_record.layerFlags = to.flags;
        layer_record.SaveLayerAttributes(layer(call));
        return true;
    }
    bool always_tells_size() const override { return false; }
};

class DefaultTupletSettings : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        TupletData tuplet = DefaultTuplet;
        if (call.is_before(PX_VERSION_10)) tuplet.tupFlags = 0;
        reply.put(tuplet);
        return true;
    }
    bool Save(const RecordCall&, const GivenRecord& given) const override {
        TUPLETDEF tuplet;
        if (!given.is_given() || !given.take(static_cast<TupletData&>(tuplet))) return false;
        tuplet.SetSymbolicNumber(int16_t(tuplet.symbolicNum));
        tuplet.tupFlags = DefaultTuplet.tupFlags;
        DefaultTuplet = tuplet;
        PackGlobals();
        return true;
    }
    bool always_tells_size() const override { return false; }
};

class DefaultFontSettings : public RecordKind {
    static ORVENAFONT* font(const RecordCall& call) {
        return call.id.other.number < kStandardFonts ? &OrvenaFonts[call.id.other.number] : nullptr;
    }

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(ORVENAFONT) == sizeof(PXFont));
        if (font(call)) reply.put(*font(call));
        return font(call) != nullptr;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        ORVENAFONT to;
        if (!font(call) || !given.is_given() || !given.take(to)) return false;
        *font(call) = to;
        if (font(call) == &OrvenaFonts[kFontMusic]) SetDefaultOrvenaFonts();
        PackGlobals();
        return true;
    }
    bool always_tells_size() const override { return false; }
};

using GeneralSettings = Settings<PXGeneralSettings, copy_general>;
using ChordSettings = Settings<PXChordSettings, copy_chords>;
using CharacterSettings = Settings<PXMusicCharacters, copy_characters>;

const RecordsOf<GeneralSettings> kGeneralSettings{PX_GENERAL_SETTINGS};
const RecordsOf<ChordSettings> kChordSettings{PX_CHORD_SETTINGS};
const RecordsOf<CharacterSettings> kCharacterSettings{PX_MUSIC_CHARACTERS};
const RecordsOf<LayerSettings> kLayerSettings{PX_LAYER_SETTINGS};
const RecordsOf<DefaultTupletSettings> kDefaultTupletSettings{PX_DEFAULT_TUPLET};
const RecordsOf<DefaultFontSettings> kDefaultFontSettings{PX_DEFAULT_FONT};

}  // namespace
