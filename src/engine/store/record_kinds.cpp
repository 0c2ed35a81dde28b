#include "engine/store/record_kinds.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "engine/records/playback_tags.h"
#include "engine/records/spacing_tags.h"

namespace {

// A row for each name of the tags in engine/records: its code in older documents, who has it,
// its fields, where it lies, and what else there is to say. Documents go by code, parts and fields: they
// stay.
// clang-format off
constexpr RecordKind kNamedKinds[] = {
    // ---- Of a measure
    {kMeasureTag,               "MS", Parts::kMeasures, "222222", Lies::kUnderMeasure,          kNoItem, Goes::kWithItsMusic, Shows::kInItsMeasure, Spaces::kItsMeasure, Heard::kRoute},
    {kBeatChartTag,             "BC", Parts::kSeparate, "42222",  Lies::kUnderMeasure,          kBeatChartItem, Goes::kNowhere, Shows::kInItsMeasure, Spaces::kItsMeasure},
    {kStaleSpacingTag,          "",   Parts::kSeparate, "222222", Lies::kUnderMeasure,          kNoItem, Goes::kNowhere, Shows::kOutsideSystems},
    {kMeasureExpressionTag,     "DY", Parts::kLinked,   "222222", Lies::kUnderMeasure,          kExpressionItem, Goes::kWithItsMusic, Shows::kInItsMeasure, Heard::kTime},
    {kExpressionPlacesTag,      "DI", Parts::kLinked,   "222222", Lies::kUnderMeasureForStaves, kExpressionItem, Goes::kWithItsMusic, Shows::kInItsMeasure},
    {kRehearsalMarkPlacesTag,   "rI", Parts::kShared,   "222222", Lies::kUnderMeasureForStaves, kNoItem, Goes::kWithItsStart, Shows::kAnywhere},
    {kBackwardRepeatTag,        "BR", Parts::kLinked,   "222222", Lies::kUnderMeasure,          kRepeatItem, Goes::kWithItsEnd, Spaces::kItsMeasure, Heard::kRoute},
    {kBackwardRepeatPlacesTag,  "BI", Parts::kLinked,   "222222", Lies::kUnderMeasureForStaves, kRepeatItem, Goes::kWithItsEnd, Shows::kAnywhere},
    {kEndingTag,                "ES", Parts::kLinked,   "222222", Lies::kUnderMeasure,          kRepeatItem, Goes::kWithItsStart, Spaces::kItsMeasure, Heard::kRoute},
    {kEndingTextTag,            "ET", Parts::kShared,   "text",   Lies::kUnderMeasure,          kRepeatItem, Goes::kWithItsStart, Shows::kAnywhere},
    {kEndingPassesTag,          "EE", Parts::kShared,   "222222", Lies::kUnderMeasure,          kRepeatItem, Goes::kWithItsStart, Heard::kRoute},
    {kEndingLinePlacesTag,      "EI", Parts::kLinked,   "222222", Lies::kUnderMeasureForStaves, kRepeatItem, Goes::kWithItsStart, Shows::kAnywhere},
    {kEndingTextPlacesTag,      "LI", Parts::kLinked,   "222222", Lies::kUnderMeasureForStaves, kRepeatItem, Goes::kWithItsStart, Shows::kAnywhere},
    {kTextRepeatTag,            "RU", Parts::kLinked,   "222222", Lies::kUnderMeasure,          kRepeatItem, Goes::kWithItsMusic, Heard::kRoute},
    {kTextRepeatPlacesTag,      "RI", Parts::kLinked,   "222222", Lies::kUnderMeasureForStaves, kRepeatItem, Goes::kWithItsMusic, Shows::kAnywhere},
    {kTempoTag,                 "AC", Parts::kShared,   "4422",   Lies::kUnderMeasure,          kTempoItem, Goes::kWithItsMusic, Heard::kTime},
    {kSplitPointsTag,           "SM", Parts::kShared,   "222222", Lies::kUnderMeasure,          kSplitPointItem, Goes::kNowhere, Spaces::kItsMeasure},
    {kSmartShapeMeasureMarkTag, "Mx", Parts::kShared,   "222222", Lies::kUnderMeasure,          kNoItem, Goes::kWithItsMusic, Shows::kOutsideSystems},
    {kFrozenMeasuresTag,        "FM", Parts::kSeparate, "222222", Lies::kUnderFirstMeasure,     Goes::kWithItsMusic, Spaces::kLines},
    {kMeasureRestTag,           "XI", Parts::kSeparate, "222222", Lies::kUnderFirstMeasure,     Goes::kWithItsMusic, Spaces::kItsMeasure},

    // ---- Of a staff in a measure
    {kCellTag,                  "GF", Parts::kShared, "22222", Lies::kUnderStaffAndMeasure, kNoItem, Goes::kWithItsMusic, Shows::kInItsMeasure, Spaces::kItsMeasure},
    {kOwnKeyAndMetreTag,        "FL", Parts::kShared, "22222", Lies::kUnderStaffAndMeasure, kNoItem, Goes::kWithItsMusic, Spaces::kItsMeasure, Heard::kTime},
    {kHocketTag,                "BM", Parts::kShared, "2422",  Lies::kUnderStaffAndMeasure, kNoItem, Goes::kNowhere, Shows::kAnywhere},
    {kOssiaAssignmentTag,       "MM", Parts::kLinked, "22222", Lies::kUnderStaffAndMeasure, kOssiaItem, distance_in(2), Shows::kAnywhere},
    {kMeasureTextTag,           "mt", Parts::kLinked, "22222", Lies::kUnderStaffAndMeasure, kMeasureTextItem, time_in(1), Shows::kOnItsStaff},
    {kMidiDataTag,              "ME", Parts::kShared, "4222",  Lies::kUnderStaffAndMeasure, kMidiDataItem, long_time_in(0), Shows::kAnywhere},
    {kMeasureNumberPositionTag, "MI", Parts::kLinked, "22222", Lies::kUnderStaffAndMeasure, kNumberPositionItem, Goes::kNowhere, Takes::kThreeIncis, Shows::kAnywhere},
    {kMeasureGraphicTag,        "mg", Parts::kLinked, "22222", Lies::kUnderStaffAndMeasure, kGraphicItem, distance_in(1), Takes::kFourIncis, Shows::kOnItsStaff},
    {kAudioClipPlaceTag,        "",   Parts::kShared, "424",   Lies::kUnderStaffAndMeasure, kNoItem, Goes::kWithItsMusic, Heard::kAudioTracks},

    // ---- Of an entry and its notes. Commands copy them in this order
    {kChordTag,                  "Ch", Parts::kLinked, "22222",               Lies::kUnderEntry, kChordDetails},
    {kFretboardOffsetTag,        "FO", Parts::kShared, "22222",               Lies::kUnderEntry, kChordDetails},
    {kEntrySizeTag,              "AS", Parts::kShared, "22222",               Lies::kUnderEntry, kNoteAlterationDetails},
    {kNoteAlterationTag,         "cn", Parts::kLinked, "22222",               Lies::kUnderNote,  kNoteAlterationDetails, Takes::kTwoIncis},
    {kAccidentalAlterationTag,   "Ah", Parts::kShared, "22222",               Lies::kUnderNote,  kNoteAlterationDetails, Takes::kTwoIncis},
    {kTablatureStringTag,        "GN", Parts::kShared, "22222",               Lies::kUnderNote,  kNoteAlterationDetails},
    {kArticulationAssignmentTag, "IM", Parts::kLinked, "22222",               Lies::kUnderEntry, kArticulationDetails},
    {kChorusTag,                 "ch", Parts::kLinked, "22222",               Lies::kUnderEntry, kLyricDetails},
    {kSectionTag,                "se", Parts::kLinked, "22222",               Lies::kUnderEntry, kLyricDetails},
    {kVerseTag,                  "ve", Parts::kLinked, "22222",               Lies::kUnderEntry, kLyricDetails},
    {kLyricEntryTag,             "LE", Parts::kShared, "22222",               Lies::kUnderEntry, kLyricDetails},
    {kDownBeamExtensionTag,      "DE", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamExtensionDetails},
    {kUpBeamExtensionTag,        "UE", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamExtensionDetails},
    {kBeamBreakTag,              "sB", Parts::kShared, forms::bytes_or_words, Lies::kUnderEntry, kBeamBreakDetails},
    {kUpBeamTag,                 "BH", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamAlterationDetails},
    {kDownBeamTag,               "BL", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamAlterationDetails},
    {kUpSecondaryBeamTag,        "bH", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamAlterationDetails},
    {kDownSecondaryBeamTag,      "bL", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamAlterationDetails},
    {kCustomDownStemTag,         "sl", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamAlterationDetails},
    {kStemTag,                   "ST", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamAlterationDetails},
    {kCustomUpStemTag,           "SU", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamAlterationDetails},
    {kBeamStubTag,               "ub", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamAlterationDetails},
    {kBeamedStemTag,             "St", Parts::kShared, "22222",               Lies::kUnderEntry, kBeamAlterationDetails},
    {kCrossStaffTag,             "CD", Parts::kShared, "22222",               Lies::kUnderNote,  kCrossStaffDetails},
    {kPerformanceTag,            "ac", Parts::kShared, "22222",               Lies::kUnderNote,  kPerformanceDetails},
    {kDotOffsetTag,              "do", Parts::kShared, "22222",               Lies::kUnderNote,  kDotDetails},
    {kTupletTag,                 "TP", Parts::kLinked, "22222",               Lies::kUnderEntry, kTupletDetails, Heard::kTime},
    {kNoteExpressionTag,         "ED", Parts::kLinked, "22222",               Lies::kUnderEntry, kNoteExpressionDetails, Heard::kTime},
    {kSmartShapeEntryMarkTag,    "Ex", Parts::kShared, "22222",               Lies::kUnderEntry, kSmartShapeDetails},
    {kSmartShapeLyricMarkTag,    "Lx", Parts::kShared, "22222",               Lies::kUnderEntry, kSmartShapeDetails},
    {kTieStartTag,               "Ts", Parts::kShared, "22222",               Lies::kUnderNote,  kTieDetails, Takes::kThreeIncis},
    {kTieEndTag,                 "Te", Parts::kShared, "22222",               Lies::kUnderNote,  kTieDetails, Takes::kThreeIncis},

    // ---- Of a staff or a staff style
    {kStaffTag,                  "IS", Parts::kShared,   forms::staff,                  Lies::kUnderStaff,      Spaces::kAllMeasures, Heard::kStaves},
    {kStaffStyleAssignmentTag,   "Sy", Parts::kSeparate, forms::staff_style_assignment, Lies::kUnderStaff,      Spaces::kAllMeasures},
    {kFullNamePositionTag,       "NS", Parts::kLinked,   "222222",                      Lies::kUnderStaff,      Shows::kAnywhere},
    {kShortNamePositionTag,      "ns", Parts::kLinked,   "222222",                      Lies::kUnderStaff,      Shows::kAnywhere},
    {kStaffPercussionTag,        "DS", Parts::kShared,   "222222",                      Lies::kUnderStaff,      Shows::kAnywhere},
    {kStaffNoteShapesTag,        "HI", Parts::kShared,   "22222",                       Lies::kUnderStaff,      Shows::kAnywhere},
    {kStaffPlaybackTag,          "PL", Parts::kShared,   "222222",                      Lies::kUnderStaff,      Heard::kInstruments},
    {kAudioPlaybackTag,          "",   Parts::kShared,   "222222",                      Lies::kUnderStaff,      Heard::kInstruments},
    {kRecordSettingsTag,         "_v", Parts::kShared,   "222222",                      Lies::kUnderStaff,      Shows::kAnywhere},
    {kStaffStyleTag,             "SY", Parts::kShared,   forms::staff_style,            Lies::kUnderStaffStyle, Spaces::kAllMeasures},
    {kStyleFullNamePositionTag,  "Ny", Parts::kLinked,   "222222",                      Lies::kUnderStaffStyle, Shows::kAnywhere},
    {kStyleShortNamePositionTag, "NY", Parts::kLinked,   "222222",                      Lies::kUnderStaffStyle, Shows::kAnywhere},
    {kStylePercussionTag,        "FY", Parts::kShared,   "222222",                      Lies::kUnderStaffStyle, Shows::kAnywhere},
    {kStyleNoteShapesTag,        "HY", Parts::kShared,   "22222",                       Lies::kUnderStaffStyle, Shows::kAnywhere},

    // ---- Of a page or a system. Pages and systems have their own numbers in each part
    {kPageTag,                    "PS", Parts::kSeparate, forms::page,       Lies::kUnderPage,           Shows::kOnItsPage, Spaces::kLines},
    {kPageTextTag,                "pT", Parts::kLinked,   "222222",          Lies::kUnderPage,           Shows::kOutsideSystems},
    {kPageGraphicTag,             "pg", Parts::kLinked,   "222222",          Lies::kUnderPage,           Shows::kOutsideSystems},
    {kPageOssiaTag,               "PM", Parts::kLinked,   forms::page_ossia, Lies::kUnderPage,           Shows::kOutsideSystems},
    {kSystemTag,                  "SS", Parts::kSeparate, "222222",          Lies::kUnderSystem,         Shows::kInItsSystem, Spaces::kLines},
    {kFrozenSplitTag,             "Fs", Parts::kSeparate, "222222",          Lies::kUnderSystem,         Spaces::kLines},
    {kStaffSizeTag,               "LP", Parts::kSeparate, "22222",           Lies::kUnderSystemAndStaff, Spaces::kLines},
    {kChordBaselineTag,           "CL", Parts::kLinked,   "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kExpressionAboveBaselineTag, "XA", Parts::kLinked,   "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kExpressionBelowBaselineTag, "XB", Parts::kLinked,   "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFretboardBaselineTag,       "GL", Parts::kLinked,   "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kChorusBaselineTag,          "Bc", Parts::kLinked,   "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kSectionBaselineTag,         "Bs", Parts::kLinked,   "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kVerseBaselineTag,           "Bv", Parts::kLinked,   "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kTextAboveBaselineTag,       "TA", Parts::kLinked,   "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kTextBelowBaselineTag,       "TB", Parts::kLinked,   "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFirstSystemBaselineTag,     "Cl", Parts::kSeparate, "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFirstSystemBaselineTag + 1, "Xa", Parts::kSeparate, "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFirstSystemBaselineTag + 2, "Xb", Parts::kSeparate, "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFirstSystemBaselineTag + 3, "Gl", Parts::kSeparate, "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFirstSystemBaselineTag + 4, "bc", Parts::kSeparate, "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFirstSystemBaselineTag + 5, "BS", Parts::kSeparate, "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFirstSystemBaselineTag + 6, "bv", Parts::kSeparate, "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFirstSystemBaselineTag + 7, "Ta", Parts::kSeparate, "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},
    {kFirstSystemBaselineTag + 8, "Tb", Parts::kSeparate, "4222",            Lies::kUnderSystemAndStaff, Shows::kAnywhere},

    // ---- Definitions, and what lies under their numbers
    {kArticulationTag,            "IX", Parts::kShared, "222222",                  Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kTextExpressionTag,          "DT", Parts::kShared, forms::expression,         Lies::kUnderOwnNumber,  Heard::kTime},
    {kTextExpressionPlaybackTag,  "PD", Parts::kShared, "222222",                  Lies::kUnderDefinition, kTextExpressionTag, Shows::kAnywhere},
    {kTextExpressionEnclosureTag, "De", Parts::kShared, "222222",                  Lies::kUnderDefinition, kTextExpressionTag, Shows::kAnywhere},
    {kShapeExpressionTag,         "DO", Parts::kShared, forms::expression,         Lies::kUnderOwnNumber,  Heard::kTime},
    {kShapeExpressionPlaybackTag, "Pd", Parts::kShared, "222222",                  Lies::kUnderDefinition, kShapeExpressionTag, Shows::kAnywhere},
    {kExecShapeTag,               "XS", Parts::kShared, "222222",                  Lies::kUnderOwnNumber,  Heard::kTime},
    {kExecShapeListTag,           "XL", Parts::kShared, "222222",                  Lies::kUnderDefinition, kExecShapeTag, Heard::kTime},
    {kTextRepeatDefinitionTag,    "RS", Parts::kShared, "222222",                  Lies::kUnderOwnNumber,  Heard::kRoute},
    {kTextRepeatTextTag,          "RT", Parts::kShared, "text",                    Lies::kUnderDefinition, kTextRepeatDefinitionTag, Shows::kAnywhere},
    {kTextRepeatEnclosureTag,     "Rx", Parts::kShared, "222222",                  Lies::kUnderDefinition, kTextRepeatDefinitionTag, Shows::kAnywhere},
    {kRehearsalMarkTag,           "rM", Parts::kShared, "222222",                  Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kRehearsalMarkTextTag,       "rT", Parts::kShared, "text",                    Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kChordSuffixTag,             "IV", Parts::kShared, "222222",                  Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kSuffixPlaybackTag,          "IK", Parts::kShared, "222222",                  Lies::kUnderDefinition, kChordSuffixTag, Shows::kAnywhere},
    {kFretGroupTag,               "fg", Parts::kShared, forms::fret_group,         Lies::kUnderDefinition, kChordSuffixTag, Shows::kAnywhere},
    {kFretboardTag,               "fb", Parts::kShared, "22222",                   Lies::kUnderDefinition, kChordSuffixTag, Shows::kAnywhere},
    {kFretSuffixTag,              "FB", Parts::kShared, "222222",                  Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kFrettedInstrumentTag,       "fI", Parts::kShared, forms::fretted_instrument, Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kFretStyleTag,               "ft", Parts::kShared, forms::fret_style,         Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kFretboardChoicesTag,        "GT", Parts::kShared, "211111111",               Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kExactFretboardTag,          "gt", Parts::kShared, "211111111",               Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kLearnedChordTag,            "hC", Parts::kShared, "22222",                   Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kPercussionMapTag,           "DL", Parts::kShared, "text",                    Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kPercussionNoteTag,          "DF", Parts::kShared, "22222",                   Lies::kUnderDefinition, kPercussionMapTag, Shows::kAnywhere},
    {kPercussionNoteNameTag,      "DN", Parts::kShared, "text",                    Lies::kUnderDefinition, kPercussionMapTag, Shows::kAnywhere},
    {kLineStyleTag,               "ls", Parts::kShared, "222222",                  Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kFontTag,                    "FN", Parts::kShared, forms::font,               Lies::kUnderOwnNumber,  Spaces::kAllMeasures},
    {kShapeTag,                   "SD", Parts::kShared, "222222",                  Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kShapeDataTag,               "sb", Parts::kShared, "444",                     Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kShapeInstructionsTag,       "sL", Parts::kShared, "444",                     Lies::kUnderOwnNumber,  Shows::kAnywhere},
    {kShapeGraphicTag,            "sg", Parts::kShared, "222222",                  Lies::kUnderOwnNumber,  Shows::kAnywhere},

    // ---- Keys, clefs and metres
    {kKeyFormatTag,          "KF", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kKeyAttributesTag,      "KA", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kKeyMapTag,             "KM", Parts::kShared, "444",                 Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kKeyFlatAmountsTag,     "An", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kKeySharpAmountsTag,    "Ap", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kKeyFlatOrderTag,       "On", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kKeySharpOrderTag,      "Op", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kKeyFlatTonicsTag,      "Tn", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kKeySharpTonicsTag,     "Tp", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kKeyFlatOctavesTag,     "Cn", Parts::kShared, "22222",               Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kKeySharpOctavesTag,    "Cp", Parts::kShared, "22222",               Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kAccidentalSymbolTag,   "KS", Parts::kShared, forms::bytes_or_words, Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kClefListTag,           "CE", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kCompositeBeatsTag,     "TU", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures, Heard::kTime},
    {kCompositeDurationsTag, "TL", Parts::kShared, "222222",              Lies::kUnderOwnNumber, Spaces::kAllMeasures, Heard::kTime},

    // ---- Things that others name by their numbers
    {kFrameTag,                "FR", Parts::kShared,   "4422",                       Lies::kUnderOwnNumber, Shows::kInItsFrame},
    {kFrameAttributesTag,      "FA", Parts::kShared,   "22242",                      Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kMirrorNotesTag,          "HH", Parts::kShared,   "4222",                       Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kSmartShapeTag,           "Sx", Parts::kLinked,   "222222",                     Lies::kUnderOwnNumber, MeasureWords{4, 19}, Shows::kInItsShape},
    {kSmartShapeCentreTag,     "Cx", Parts::kSeparate, "22222",                      Lies::kUnderOwnNumber, Shows::kInItsShape},
    {kTextBlockTag,            "TX", Parts::kShared,   "222222",                     Lies::kUnderOwnNumber, Shows::kInItsText},
    {kOssiaBoundsTag,          "AB", Parts::kShared,   "4422",                       Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kOssiaHeaderTag,          "AH", Parts::kShared,   "222222",                     Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kOssiaMusicTag,           "AM", Parts::kShared,   "222222",                     Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kBracketListTag,          "bs", Parts::kShared,   "22222",                      Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kStaffSlotTag,            "Iu", Parts::kSeparate, forms::staff_slots,           Lies::kUnderOwnNumber, Spaces::kLines, Heard::kInstruments},
    {kStaffGroupTag,           "NG", Parts::kSeparate, "22222",                      Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kStaffListNameTag,        "Dc", Parts::kShared,   "text",                       Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kPartsStaffListTag,       "dc", Parts::kShared,   "222222",                     Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kForcedPartsStaffListTag, "io", Parts::kShared,   "222222",                     Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kScoreStaffListTag,       "DC", Parts::kShared,   "222222",                     Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kForcedScoreStaffListTag, "IO", Parts::kShared,   "222222",                     Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kMeasureNumberRegionTag,  "MN", Parts::kShared,   forms::measure_number_region, Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kAudioClipTag,            "",   Parts::kShared,   forms::audio_clip,            Lies::kUnderOwnNumber, Heard::kAudioTracks},

    // ---- Settings of the document
    {kLayerAttributesTag,   "LA", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kPartDefinitionTag,    "pD", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kPartGlobalsTag,       "PG", Parts::kSeparate, "222222",                   Lies::kUnderOwnNumber, Spaces::kAllMeasures},
    {kPartVoicingTag,       "",   Parts::kSeparate, "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kPageSetupTag,         "PR", Parts::kShared,   forms::words_then_bytes,    Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kAllotmentsTag,        "DA", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kOptionGroupsTag,      "FI", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kGuideLinesTag,        "GU", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kBookmarkTag,          "BK", Parts::kShared,   forms::bookmark,            Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kStaffStyleKeyTag,     "&s", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kFileHeaderTag,        "HE", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kChannelPlaybackTag,   "CP", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Heard::kInstruments},
    {kOutputChannelTag,     "OC", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Heard::kInstruments},
    {kOutputChannelNameTag, "oc", Parts::kShared,   forms::output_channel_name, Lies::kUnderOwnNumber, Heard::kInstruments},
    {kPlayDefaultsTag,      "pd", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kSavedChannelsTag,     "_m", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
    {kSavedRoutesTag,       "_p", Parts::kShared,   "222222",                   Lies::kUnderOwnNumber, Shows::kAnywhere},
};

// Kinds that the program only carries along, or knows from older documents: the codes of consecutive tags, and
// their form.
constexpr struct { int first; std::string_view codes; FieldForm form = "222222"; } kCarriedKinds[] = {
    {1, "_g _F _e _f"},
    {8, "_1 _2 _3 _4 _5 _d _R"},
    {15, "01 02 03 04 05 06 07 08 09 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24 25"},  // the numbered options
    {40, "26 27 28 29 30 31 32 33 34 35 36 37 38 39 40 41 42 43 44 45 46 47 48 49 50"},
    {65, "51 52 53 54 55 56 57 58 59 60 61 62 63 64 65 66 67 68 69 70 71 72 73 74 75 76"},
    {91, "77", forms::page},
    {92, "78 79 80 81 82 83 84 85 86 87 88 89 90 91 92 93 94 95 96 97 98 99"},
    {128, "CS su ms"},
    {137, "Fa", forms::words_then_bytes}, {138, "Fd", "22224"}, {139, "Fp", "text"},
    {142, "MP Fi"},
    {150, "fd"}, {153, "fS", "22242"}, {158, "lp"},
    {165, "&a &c &f &d &k &r &h"}, {173, "&t &u"}, {178, "Me"},
    {184, "IU", forms::staff_slots},
    {193, "fi"}, {196, "rA"}, {198, "ro rl rO rL rE"},
    {219, "Sp", forms::practice_export}, {220, "br"}, {224, "SP"}, {234, "sx"}, {236, "PT"}, {239, "TD"},
    {247, "VS EB"}, {249, "EN", "text"}, {250, "FS GP GS HS"}, {254, "HT", "text"}, {255, "He IA"},
    {257, "IN", "text"}, {258, "IP KL MI Mn PO PP"}, {264, "SB SL", "444"}, {266, "TM", "22242"},
    {267, "TO aX cX eX"}, {271, "in", "text"}, {272, "oX sX VI"},
    {275, "AU", forms::instrument_preset}, {276, "VP", forms::younger_instrument_preset},
    {277, "Ai Vi", forms::instrument}, {279, "bn PA KS"},
    {284, "Md", "22224"}, {285, "Mp", "text"}, {286, "Ma", forms::words_then_bytes}, {287, "_M"},
    {290, "Ms Mv Mk"},
    {293, "", "22224"}, {294, "", "text"}, {295, "", forms::words_then_bytes}, {296, ""},
    {297, "_W WS"},
    {1001, "_M _1 _2 _3 _4 _5", "22222"}, {1019, "BA", "22222"},
    {1073, "AC CN DO LL LD MT CH SL TN bX dX +F +P +S +f +p te ts", "22222"},
    {1103, "nc", "22222"},
};
// clang-format on

constexpr int kCodeLength = 3;  // with the space behind it

constexpr size_t count_kinds() {
    size_t count = std::size(kNamedKinds);
    for (const auto& carried : kCarriedKinds)
        count += std::max<size_t>(1, (carried.codes.size() + 1) / kCodeLength);
    return count;
}

// By where they lie, and else in their order above.
constexpr auto kKinds = [] {
    std::array<RecordKind, count_kinds()> kinds, sorted;
    auto next = std::ranges::copy(kNamedKinds, kinds.begin()).out;
    for (const auto& [first, codes, form] : kCarriedKinds)
        for (size_t at = 0; at == 0 || at < codes.size(); at += kCodeLength)
            *next++ = RecordKind(first + int(at) / kCodeLength, codes.substr(at, 2), form);
    next = sorted.begin();
    for (int lies = 0; next != sorted.end(); ++lies)
        next = std::ranges::copy_if(kinds, next, [=](const RecordKind& kind) {
                   return int(kind.lies) == lies;
               }).out;
    return sorted;
}();

constexpr int kTagEnd = 2000;

// Where each tag's row stands, from 1; 0: it has none.
constexpr auto kPlaces = [] {
    std::array<uint16_t, kTagEnd> places{};
    for (size_t place = 0; place < kKinds.size(); ++place) {
        const RecordKind& kind = kKinds[place];
        if (places[size_t(kind.tag)]) throw "this tag has two rows";
        places[size_t(kind.tag)] = uint16_t(place + 1);
        for (size_t other = 0; kind.code && other < place; ++other)
            if (kKinds[other].code == kind.code &&
                (kKinds[other].tag < kFirstDetailTag) == (kind.tag < kFirstDetailTag))
                throw "this code has two rows";
    }
    return places;
}();

}  // namespace

std::span<const RecordKind> RecordKinds() { return kKinds; }
std::span<const RecordKind> KindsThatLie(Lies lies) {
    return std::ranges::equal_range(kKinds, lies, {}, &RecordKind::lies);
}

const RecordKind& KindOf(int16_t tag) {
    static constexpr RecordKind kNone(0, "", "222222"), kNoDetail(kFirstDetailTag, "", "22222");
    const uint16_t place = tag >= 0 && tag < kTagEnd ? kPlaces[size_t(tag)] : uint16_t(0);
    return place ? kKinds[place - 1u] : tag < kFirstDetailTag ? kNone : kNoDetail;
}

int32_t PlaceInMeasure::of(const DETAILBLOCK& record) const {
    if (unit != kLongTime) return int16_t(record.words[word]);
    int32_t place;
    std::memcpy(&place, &record.words[word], sizeof place);
    return place;
}
