#include "engine/score/measures/measure.h"

#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/old_measures.h"
#include "engine/files/conversion/options/option_words.h"
#include "engine/files/conversion/staves/measure_steps.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"

// The metre that a measure shows in place of its own lay beside it.
void ConvertMSPEC_TmxR5d5(Conversion&) {
    constexpr uint16_t kCompositeDurationsThen = 0x0040, kCompositeBeatsThen = 0x0080;
    constexpr uint16_t kStays = 0x0001 | kShownMetreAbbreviated;
    OLDMSPEC old;
    for (int16_t number = 1; LoadOLDMSPEC(number, old); ++number) {
        MeasSpecData measure{old.width, old.key, old.beats, old.beatDur, old.flags1, old.flags2};
        struct {
            int16_t reserved[2];
            uint16_t beats, beatDur, flags;
            int16_t reserved_too;
        } shown;
        if (LoadOther(kShownMetreTag, uint16_t(number), 0, &shown)) {
            measure.dispBeats = shown.beats;
            measure.dispBeatDur = shown.beatDur;
            measure.flags3 |= uint16_t((shown.flags & kStays) | kShowsOtherMetre);
            set_bits(measure.flags3, kShownCompositeBeats, (shown.flags & kCompositeBeatsThen) != 0);
            set_bits(measure.flags3, kShownCompositeDurations, (shown.flags & kCompositeDurationsThen) != 0);
        }
        MSPEC(number, measure).SaveMSPEC();
    }
    SweepDeleteOthers(kShownMetreTag);
}

// Where word extensions end.
void ConvertMeasureAttributes_TmxR9v13(Conversion&) {
    MSPEC measure;
    for (int16_t number = 1; measure.LoadMSPEC(number); ++number) {
        const int barline = get_field<4, 4>(measure.flags2);
        if (barline != kDoubleBarline && barline != kThickBarline && barline != kFinalBarline &&
            !measure.HasBackwardRepeatBar())
            continue;
        measure.flags1 |= kClosingBarline;
        measure.SaveMSPEC();
    }
}

void ConvertMultiMeasRest_TmxR6(Conversion&) {
    MULTIMEASREST rest;
    for (int16_t measure = 0; MULTIMEASREST::Sweep(measure);)
        if (rest.LoadPreTmxR6(measure)) rest.Save(measure);
}

void ConvertMMRefresh_TmxR12b65(Conversion&) { option_places::word(97, 4).save(false); }

void ConvertTimeSigGlobals_TmxR12b46(Conversion&) {
    const StUnpackedOptions options;
    uTimeUpperLiftParts = uTimeUpperLift;
    uTimeLowerLiftParts = uTimeLowerLift;
    uTimeAbrvLiftParts = uTimeAbrvLift;
    DefMusSepar.beforeMetreInParts = DefMusSepar.beforeMetre;
    DefMusSepar.afterMetreInParts = DefMusSepar.afterMetre;
    OrvenaFonts[kFontTimeSignaturesInParts] = OrvenaFonts[kFontTimeSignatures];
    gTimeSigAbrvCommonCharParts = gTimeSigAbrvCommonChar;
    gTimeSigAbrvCutCharParts = gTimeSigAbrvCutChar;
}

// ---- keys

void ConvertSimplifyKeyHoldOctave_TmxR7b16(Conversion&) {
    constexpr int16_t kKeyOptionsTag = 55, kInci = 2;
    const MusicSeparations standard;  // they lie in the same record
    const OTHERBLOCK keys{{1, 0, uint16_t(standard.frontAccidental), uint16_t(standard.frontTie)}};
    if (!ExistOther(kKeyOptionsTag, kOptionsCmper, kInci))
        SaveOther(kKeyOptionsTag, kOptionsCmper, kInci, &keys);
}

void Convert_KEYSATTRIB_R11v11(Conversion&) {
    conversion::change_others<KEYSATTRIB>(
        kKeyAttributesTag, [](KEYSATTRIB& key) { set_bits(key.flags, kKeyHasSignOctaves, false); });
    for (const int16_t tag : {kKeyFlatOctavesTag, kKeySharpOctavesTag})
        for (eDetailKey key; key.SweepDetails(tag); key.cmper2 = UINT16_MAX, key.inci = kAfterLastInci) {
            KEYSATTRIB attributes;
            attributes.Load(key.cmper1);
            attributes.flags |= kKeyHasSignOctaves;
            attributes.Save(key.cmper1);
        }
}

void ConvertNonStandardKeySigs_TmxR12b46(Conversion&) { EKeySig::ConvertNonStandardKeySigs_TmxR12b46(); }
