#pragma once

#include <cstdint>

// What records are filed under; each has its row in engine/store/record_kinds.cpp. The comments name the
// cmpers: lists, definitions and the like count from 1.

// Other records: 12 bytes an inci, one cmper. 1 to 14 are working records, 15 to 113 the numbered options.
enum OtherTag : int16_t {
    // Keys (key number)
    kKeyFlatAmountsTag = 114,
    kKeySharpAmountsTag = 115,
    kKeyFlatOrderTag = 116,
    kKeySharpOrderTag = 117,
    kKeyFlatTonicsTag = 154,
    kKeySharpTonicsTag = 155,
    kKeyFormatTag = 160,
    kKeyMapTag = 161,
    kKeyAttributesTag = 162,

    // Ossias (ossia; page)
    kOssiaBoundsTag = 118,
    kOssiaHeaderTag = 119,
    kOssiaMusicTag = 120,
    kPageOssiaTag = 189,

    // Notes and entries (definition)
    kArticulationTag = 121,
    kChordSuffixTag = 125,
    kSuffixPlaybackTag = 126,
    kFretSuffixTag = 140,
    kFretGroupTag = 148,
    kFrettedInstrumentTag = 149,
    kFretStyleTag = 151,

    // On measures (measure)
    kBeatChartTag = 122,
    kFrozenMeasuresTag = 147,
    kMeasureRestTag = 175,
    kMeasureTag = 176,
    kMeasureExpressionTag = 177,
    kBackwardRepeatTag = 203,
    kEndingTag = 204,
    kEndingTextTag = 205,
    kEndingPassesTag = 206,
    kExpressionPlacesTag = 207,
    kRehearsalMarkPlacesTag = 208,
    kBackwardRepeatPlacesTag = 209,
    kEndingLinePlacesTag = 210,
    kEndingTextPlacesTag = 211,
    kTextRepeatPlacesTag = 212,
    kSmartShapeMeasureMarkTag = 218,
    kSplitPointsTag = 221,
    kTempoTag = 240,
    kTextRepeatTag = 243,

    // Repeats and marks with a text (definition)
    kRehearsalMarkTag = 195,
    kRehearsalMarkTextTag = 197,
    kTextRepeatDefinitionTag = 244,
    kTextRepeatEnclosureTag = 245,
    kTextRepeatTextTag = 246,

    // Expressions (definition)
    kShapeExpressionPlaybackTag = 191,
    kTextExpressionPlaybackTag = 192,
    kShapeExpressionTag = 235,
    kTextExpressionTag = 241,
    kTextExpressionEnclosureTag = 242,
    kExecShapeListTag = 135,
    kExecShapeTag = 136,

    // Frames, clefs, metres (frame; list; list; list)
    kFrameAttributesTag = 145,
    kFrameTag = 146,
    kClefListTag = 127,
    kCompositeDurationsTag = 237,
    kCompositeBeatsTag = 238,

    // Staves (staff, style, staff list)
    kPercussionMapTag = 131,  // map
    kStaffPercussionTag = 132,
    kStylePercussionTag = 133,
    kStaffSlotTag = 159,        // list of staves
    kLayerAttributesTag = 163,  // layer
    kShortNamePositionTag = 179,
    kStyleShortNamePositionTag = 180,
    kFullNamePositionTag = 181,
    kStyleFullNamePositionTag = 182,
    kStaffListNameTag = 225,
    kPartsStaffListTag = 226,
    kForcedPartsStaffListTag = 227,
    kScoreStaffListTag = 228,
    kForcedScoreStaffListTag = 229,
    kStaffTag = 231,
    kStaffStyleTag = 232,
    kStaffStyleAssignmentTag = 233,
    kStaffStyleKeyTag = 172,  // key of the keyboard that applies a style

    // Pages and systems (page; system)
    kFrozenSplitTag = 152,
    kPageTag = 187,
    kPageTextTag = 194,
    kSystemTag = 223,
    kMeasureNumberRegionTag = 164,

    // Texts, fonts, shapes, lines
    kTextBlockTag = 183,
    kFontTag = 144,
    kShapeDataTag = 213,
    kShapeTag = 214,
    kShapeInstructionsTag = 215,
    kSmartShapeTag = 217,
    kLineStyleTag = 222,
    kPageGraphicTag = 188,
    kShapeGraphicTag = 216,

    // The document
    kBookmarkTag = 123,
    kAllotmentsTag = 134,
    kOptionGroupsTag = 141,
    kGuideLinesTag = 156,
    kFileHeaderTag = 157,
    kPartDefinitionTag = 282,
    kPageSetupTag = 283,
    kPartGlobalsTag = 288,
    kPartVoicingTag = 289,
};

// Detail records: 10 bytes an inci, two cmpers.
enum DetailTag : int16_t {
    // Of entries, and of their notes
    kAccidentalAlterationTag = 1007,
    kEntrySizeTag = 1008,
    kArticulationAssignmentTag = 1009,
    kDownBeamExtensionTag = 1021,
    kUpBeamExtensionTag = 1022,
    kBeamedStemTag = 1023,
    kBeamStubTag = 1024,
    kDownBeamTag = 1025,
    kUpBeamTag = 1026,
    kDownSecondaryBeamTag = 1027,
    kUpSecondaryBeamTag = 1028,
    kChordTag = 1031,
    kCrossStaffTag = 1036,
    kDotOffsetTag = 1037,
    kFretboardOffsetTag = 1042,
    kChorusTag = 1048,
    kSectionTag = 1049,
    kVerseTag = 1050,
    kLyricEntryTag = 1051,
    kNoteAlterationTag = 1058,
    kNoteExpressionTag = 1059,
    kPerformanceTag = 1060,
    kBeamBreakTag = 1061,
    kSmartShapeEntryMarkTag = 1064,
    kSmartShapeLyricMarkTag = 1065,
    kStemTag = 1066,
    kCustomDownStemTag = 1067,
    kCustomUpStemTag = 1068,
    kTablatureStringTag = 1069,
    kTieEndTag = 1070,
    kTieStartTag = 1071,
    kTupletTag = 1072,

    // Of a staff in a measure
    kHocketTag = 1020,
    kOwnKeyAndMetreTag = 1041,
    kCellTag = 1044,
    kOssiaAssignmentTag = 1052,
    kMeasureGraphicTag = 1053,
    kMidiDataTag = 1054,
    kMeasureNumberPositionTag = 1055,
    kMeasureTextTag = 1056,

    // Baselines (system or 0, staff or 0); those of one system lie under a tag of their own
    kChordBaselineTag = 1010,
    kExpressionAboveBaselineTag = 1011,
    kExpressionBelowBaselineTag = 1012,
    kFretboardBaselineTag = 1013,
    kChorusBaselineTag = 1014,
    kSectionBaselineTag = 1015,
    kVerseBaselineTag = 1016,
    kTextAboveBaselineTag = 1017,
    kTextBelowBaselineTag = 1018,
    kFirstSystemBaselineTag = 1091,  // of the chords; the others follow in the same order

    // Others
    kBracketListTag = 1029,         // list, 0
    kSmartShapeCentreTag = 1030,    // shape, centre
    kKeyFlatOctavesTag = 1032,      // key, clef
    kKeySharpOctavesTag = 1033,     // key, clef
    kFretboardChoicesTag = 1034,    // root, bass
    kExactFretboardTag = 1035,      // root, intervals
    kPercussionNoteTag = 1038,      // map, key
    kPercussionNoteNameTag = 1039,  // map, key
    kStaffSizeTag = 1040,           // system, staff
    kFretboardTag = 1043,           // group, board
    kMirrorNotesTag = 1045,         // frame, list
    kAccidentalSymbolTag = 1046,    // list, 0
    kLearnedChordTag = 1047,        // two chord keys
    kStaffGroupTag = 1057,          // list of staves, group
    kStaffNoteShapesTag = 1062,     // staff
    kStyleNoteShapesTag = 1063,     // staff style
};
