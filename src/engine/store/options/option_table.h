// Every option of a document: its variable, what a new document has, and where documents keep it. This file
// is included with these macros defined, and undefines them:
//
//     OPTION(type, name, factory value, place)    a variable
//     TABLE(name, factory table, place)           a table, as std::array
//     STORED(place in memory, place)              a piece of one of them that has a place of its own
//
// Places are the 16-bit words of a tag's records, counted through all incis:
//
//     word(tag, n)        the low 16 bits
//     wide(tag, n)        two words, the high one first; fractions times 10,000
//     nonzero(place)      a stored 0 leaves the value of a new document
//     one_if_off(tag, n)  a switch that was added later: 1 is off, 2 on, and 0 the value of a new document
//     one_more(tag, n)    a number that was added later, plus 1
//     written(tag, n)     written, but never read
//     record(tag)         records that hold the bytes as they lie in memory
//     nowhere
//
// Documents go by these places: one that was ever given stays as it is.
// clang-format off

// ---- Pages and staves

OPTION(PAGEFORMAT, uPageFormat, {}, nowhere)
STORED(uPageFormat.pageHeight, wide(28, 0))
STORED(uPageFormat.pageWidth, wide(29, 2))
STORED(uPageFormat.pagePercent, nonzero(word(53, 2)))
STORED(uPageFormat.leftPage.top, word(30, 0))
STORED(uPageFormat.leftPage.left, word(30, 1))
STORED(uPageFormat.leftPage.bottom, word(30, 2))
STORED(uPageFormat.leftPage.right, word(30, 3))
STORED(uPageFormat.rightPage.top, word(16, 0))
STORED(uPageFormat.rightPage.left, word(16, 1))
STORED(uPageFormat.rightPage.bottom, word(16, 2))
STORED(uPageFormat.rightPage.right, word(16, 3))
STORED(uPageFormat.systemTop, word(31, 0))
STORED(uPageFormat.systemLeft, word(31, 1))
STORED(uPageFormat.systemBottom, word(31, 3))
STORED(uPageFormat.systemRight, word(31, 2))
STORED(uPageFormat.systemDistance, word(15, 4))
STORED(uPageFormat.facingPages, word(16, 4))
STORED(uPageFormat.useFirstSystem, word(27, 5))
STORED(uPageFormat.useFirstPageTop, word(27, 4))
STORED(uPageFormat.useFirstPageTop, word(30, 4))
STORED(uPageFormat.firstPageTop, word(16, 5))
STORED(uPageFormat.firstSystemTop, word(17, 0))
STORED(uPageFormat.firstSystemLeft, word(17, 1))
STORED(uPageFormat.firstSystemDistance, word(15, 5))
STORED(uPageFormat.systemPercent, nonzero(word(90, 3)))
STORED(uPageFormat.staffHeight, nonzero(word(107, 2)))
OPTION(uint16_t, gPageLayoutOptions, 0x8000, word(141, 2, 10))  // what changes of margins apply to

OPTION(EXTRACTPARTSINFO, ExtractPartsInfo, {}, nowhere)  // the pages of linked parts; see special_options.cpp
STORED(ExtractPartsInfo.pageFormat.systemPercent, nonzero(word(90, 4)))
STORED(ExtractPartsInfo.pageFormat.staffHeight, nonzero(word(107, 4)))
OPTION(bool, gExtractPartsAskForFilename, false, word(107, 3))
OPTION(bool, gExtractPartsOpenPart, true, word(107, 5))
OPTION(bool, ShowExpressionsAndRepeatsForParts, false, word(30, 5))  // in the score as in parts

OPTION(OVPU, gDefaultStaffSepar, -320, word(111, 12))     // from one staff of a new system to the next
OPTION(OVPU, gDefaultStaffSeparIncr, 50, word(111, 13))
OPTION(bool, gAutoAdjustStaffSepar, true, word(111, 14))
OPTION(OFIX, DefStafflineWidth, 224, word(72, 5))
OPTION(PianoBrace, DefaultPianoBrace, {}, nowhere)
STORED(DefaultPianoBrace.width, wide(78, 2))
STORED(DefaultPianoBrace.tipHorz, wide(75, 0))
STORED(DefaultPianoBrace.tipVert, wide(75, 2))
STORED(DefaultPianoBrace.endHorz, wide(75, 4))
STORED(DefaultPianoBrace.endVert, wide(74, 0))
STORED(DefaultPianoBrace.innerReach, wide(79, 2))
STORED(DefaultPianoBrace.innerVert, wide(74, 2))
STORED(DefaultPianoBrace.outerReach, wide(79, 4))
STORED(DefaultPianoBrace.outerVert, wide(74, 4))
STORED(DefaultPianoBrace.thickness, nonzero(wide(59, 2)))
STORED(DefaultPianoBrace.middleThickness, wide(59, 4))
OPTION(OVPU, DefBracketPos, -12, word(28, 3))  // of new groups, from the left end of the system
OPTION(NamePosData, uNAMEPOS, kStdStaffNamePosition, record(18))
OPTION(NamePosData, uNAMEPOSAbrv, kStdStaffNamePosition, record(80))
OPTION(DEFGROUPPOS, uDefGroupNameFullPos, kStdGroupNamePosition, record(93))
OPTION(DEFGROUPPOS, uDefGroupNameAbrvPos, kStdGroupNamePosition, record(94))

// ---- Spacing

OPTION(LAYOUT_OPTIONS, DefaultLayoutOptions, {}, nowhere)  // see special_options.cpp
OPTION(bool, ScaleManualPositioning, false, word(55, 5))  // offsets by hand stretch with the measure
OPTION(MusicSeparations, DefMusSepar, {}, nowhere)
STORED(DefMusSepar.beforeClef, word(33, 0))
STORED(DefMusSepar.afterClef, word(33, 1))
STORED(DefMusSepar.beforeKey, word(32, 0))
STORED(DefMusSepar.afterKey, word(32, 1))
STORED(DefMusSepar.afterKeyCancel, word(32, 2))
STORED(DefMusSepar.beforeMetre, word(32, 3))
STORED(DefMusSepar.afterMetre, word(32, 4))
STORED(DefMusSepar.beforeMetreInParts, word(32, 9))
STORED(DefMusSepar.afterMetreInParts, word(32, 10))
STORED(DefMusSepar.reserved[0], word(52, 5))
STORED(DefMusSepar.reserved[1], word(53, 4))
STORED(DefMusSepar.reserved[2], word(53, 5))
STORED(DefMusSepar.frontMusic, word(53, 0))
STORED(DefMusSepar.backMusic, word(53, 1))
STORED(DefMusSepar.frontAccidental, word(55, 14))
STORED(DefMusSepar.frontTie, word(55, 15))
OPTION(MeasureRestData, DefaultMultiMeasRest, {}, record(39))
OPTION(bool, DefAutoUpdateMMRests, true, word(97, 4))
OPTION(ODU, gFirstBarPickup, 0, word(31, 5))  // length of a first measure that isn't full; 0 = it is

// ---- Music characters and fonts

TABLE(OrvenaFonts, StdOrvenaFonts, record(38))
TABLE(MusicSymbols, StdMusicSymbols, nowhere)  // characters of the music font, by MusicSymbol
STORED(symbols(0, 5), word(20, 1))
STORED(symbols(5, 4), word(21, 0))
STORED(symbols(9, 5), word(52, 0))
STORED(symbols(14, 5), word(22, 1))
STORED(symbols(19, 4), word(23, 0))
STORED(symbols(23, 1), word(21, 4))
STORED(symbols(24, 1), nonzero(word(24, 3)))
STORED(symbols(25, 5), word(25, 0))
STORED(symbols(30, 1), word(56, 0))
STORED(symbols(31, 2), word(57, 0))
STORED(symbols(33, 4), word(56, 1))
STORED(symbols(37, 1), word(25, 5))
STORED(symbols(38, 1), nonzero(word(56, 5)))
STORED(symbols(39, 2), word(37, 2))
STORED(symbols(41, 1), word(26, 5))
STORED(symbols(42, 3), word(60, 0))
STORED(symbols(45, 1), word(60, 4))
STORED(symbols(46, 1), word(60, 3))
STORED(symbols(47, 4), nonzero(word(83, 2)))
STORED(symbols(51, 1), nonzero(word(23, 4)))
STORED(symbols(52, 1), word(32, 11))

// ---- Clefs, keys and metres

OPTION(int16_t, uDEFCLEF, 0, word(15, 0))  // of new staves
TABLE(ClefChart, StdClefChart, record(109))
OPTION(int16_t, uEMCPERCENT, 75, word(27, 2))  // size of clef changes
OPTION(OVPU, uEMCPOSADD, -8, word(27, 3))      // their distance from what follows, negative
OPTION(bool, ShowClefFirstSystemOnly, false, word(41, 1))
OPTION(bool, ShowKeyFirstSystemOnly, false, word(41, 2))
OPTION(uint16_t, gCautionaryChanges, kCautionaryAll, word(58, 3))  // CautionaryChange
OPTION(bool, uDOkeyCANCEL, true, word(26, 1))   // naturals for what a new key no longer alters
OPTION(bool, uDOcSTART, false, word(26, 2))     // kept
OPTION(bool, uDOBANKDIFF, true, word(26, 3))    // kept
OPTION(bool, gSimplifyKeyHoldOctave, true, word(55, 13))
OPTION(OVPU, uACCIADD, 0, word(35, 4))   // left of an accidental of the key
OPTION(OVPU, uBACCIADD, 4, word(35, 5))  // on both sides of one in parentheses
OPTION(bool, gTimeSigDoAbrvCommon, true, word(33, 2))  // 4/4 as a C
OPTION(bool, gTimeSigDoAbrvCut, true, word(33, 3))     // 2/2 as a cut C
OPTION(uint16_t, gTimeSigAbrvCommonChar, 99, word(33, 4))
OPTION(uint16_t, gTimeSigAbrvCutChar, 67, word(33, 5))
OPTION(uint16_t, gTimeSigAbrvCommonCharParts, 99, word(32, 12))
OPTION(uint16_t, gTimeSigAbrvCutCharParts, 67, word(32, 13))
OPTION(OVPU, uTimeUpperLift, 0, word(32, 5))
OPTION(OVPU, uTimeLowerLift, 0, word(81, 0))
OPTION(OVPU, uTimeAbrvLift, 0, word(81, 1))
OPTION(OVPU, uTimeUpperLiftParts, 0, word(32, 6))
OPTION(OVPU, uTimeLowerLiftParts, 0, word(32, 7))
OPTION(OVPU, uTimeAbrvLiftParts, 0, word(32, 8))

// ---- Barlines and repeats

OPTION(bool, doBARLINES, true, word(50, 4))          // ordinary ones
OPTION(bool, doCloseSystem, false, word(17, 4))      // without those: still one at the end of each system
OPTION(bool, doCloseFinal, false, word(17, 5))       // and one at the end of the piece
OPTION(bool, doFinalOnLastMeas, true, word(23, 5))
OPTION(bool, doLEFTLINEsingle, false, word(50, 2))   // at the start of a system with one staff
OPTION(bool, doLEFTLINEmult, true, word(50, 3))      // with several
OPTION(bool, doLEFTLINEprevstyle, false, word(50, 1))  // of the same kind as the barline before it
OPTION(OFIX, DefBarlineWidth, 224, word(72, 4))
OPTION(OFIX, DefThickBarlineWidth, 768, word(81, 2))
OPTION(OFIX, DefDoubleBarlineSpace, 768, word(81, 3))
OPTION(OFIX, DefFinalBarlineSpace, 768, word(81, 4))
OPTION(OVPU, DefBarlineDashOn, 18, wide(82, 2))
OPTION(OVPU, DefBarlineDashOff, 18, wide(82, 4))

OPTION(OFIX, uRepeatThickLineWidth, 768, word(84, 0))
OPTION(OFIX, uRepeatThinLineWidth, 224, word(84, 1))
OPTION(OFIX, uRepeatLineSpace, 768, word(84, 2))
OPTION(int16_t, uRepeatBackToBackStyle, 0, word(84, 3))
OPTION(OVPU, uRepeatForwardDotHPos, 12, word(84, 4))
OPTION(OVPU, uRepeatBackwardDotHPos, 12, word(84, 5))
OPTION(OVPU, uRepeatUpperDotVPos, 0, word(85, 0))
OPTION(OVPU, uRepeatLowerDotVPos, 0, word(85, 1))
OPTION(int16_t, uRepeatWingStyle, 0, word(85, 2))
OPTION(int16_t, uRepeatAfterClefSpace, 64, word(85, 3))  // in 1/64 of a line space, as the next two
OPTION(int16_t, uRepeatAfterKeySpace, 48, word(85, 4))
OPTION(int16_t, uRepeatAfterTimeSpace, 48, word(85, 5))
OPTION(OVPU, uRepeatBracketHeight, 96, word(19, 3))
OPTION(OVPU, uRepeatBracketHookLen, 72, word(86, 0))
OPTION(OVPU, uRepeatBracketEndHookLen, 0, word(90, 2))
OPTION(OFIX, uRepeatBracketLineWidth, 224, word(86, 1))
OPTION(OVPU, uRepeatBracketStartInset, 0, word(86, 2))
OPTION(OVPU, uRepeatBracketEndInset, 0, word(86, 3))
OPTION(OVPU, uRepeatBracketTextHPos, 36, word(86, 4))
OPTION(OVPU, uRepeatBracketTextVPos, 24, word(86, 5))
OPTION(bool, uRepeatAddPeriod, true, word(83, 1))  // after the numbers of endings
OPTION(int16_t, uRepeatMaxPasses, 20, word(34, 3))
OPTION(bool, uRepeatTopStaffOnly, false, nowhere)  // of new ones; no dialog sets these two
OPTION(int16_t, uRepeatStaffListNum, 0, nowhere)
OPTION(OVPU, TWOMEASNUMLIFT, 24, word(60, 5))  // of the number over a two-bar repeat sign

// ---- Stems and flags

OPTION(OVPU, uSTEMLENGTH, 84, word(34, 4))
OPTION(OVPU, uSTEM2, 60, word(34, 5))          // of notes far from the staff's middle
OPTION(OVPU, uHalfStemLength, 18, word(17, 2))  // of a beamed rest
OPTION(OFIX, uREVSTEMADJ, 432, word(35, 2))     // added to a reversed stem
OPTION(OFIX, DefStemWidth, 224, word(78, 5))
OPTION(OFIX, DefStemLift, 256, wide(79, 0))
OPTION(bool, doSTEMCONNECT, false, word(45, 5))  // stems meet noteheads as StemConnections says
TABLE(StemConnections, StdStemConnections, record(54))

OPTION(bool, StraightFlags, false, word(19, 2))
OPTION(uint16_t, FLGUP, 106, word(21, 5))
OPTION(uint16_t, FLGDN, 74, word(22, 0))
OPTION(uint16_t, FLG2UP, 75, word(24, 1))    // each flag added to the first
OPTION(uint16_t, FLG2DN, 239, word(24, 2))
OPTION(uint16_t, FLG16UP, 114, word(19, 0))  // two flags in one character; 0 = none
OPTION(uint16_t, FLG16DN, 82, word(19, 1))
OPTION(uint16_t, FLGSTUP, 252, word(89, 0))
OPTION(uint16_t, FLGSTDN, 240, word(89, 1))
OPTION(OFIX, FLGUP_HADJ, 0, word(87, 0))
OPTION(OFIX, FLGDN_HADJ, 0, word(87, 1))
OPTION(OFIX, FLG2UP_HADJ, 0, word(87, 2))
OPTION(OFIX, FLG2DN_HADJ, 0, word(87, 3))
OPTION(OFIX, FLG16UP_HADJ, 0, word(87, 4))
OPTION(OFIX, FLG16DN_HADJ, 0, word(87, 5))
OPTION(OFIX, FLGSTUP_HADJ, 0, word(89, 2))
OPTION(OFIX, FLGSTDN_HADJ, 0, word(89, 3))
OPTION(OFIX, FLGUP_VADJ, 1536, word(88, 0))
OPTION(OFIX, FLGDN_VADJ, -1536, word(88, 1))
OPTION(OFIX, FLG2UP_VADJ, 1920, word(88, 2))
OPTION(OFIX, FLG2DN_VADJ, -2176, word(88, 3))
OPTION(OFIX, FLG16UP_VADJ, 1216, word(88, 4))
OPTION(OFIX, FLG16DN_VADJ, -1280, word(88, 5))
OPTION(OFIX, FLGSTUP_VADJ, 0, word(89, 4))
OPTION(OFIX, FLGSTDN_VADJ, 0, word(89, 5))
OPTION(OVPU, uFLAGSEPAR, 20, word(90, 0))
OPTION(OVPU, uFLAGEXTRA, 6, word(90, 1))  // before the first flag that is added to a double one

// ---- Beams and tuplets

OPTION(OVPU, uMAXSLOPE, 12, word(34, 0))
OPTION(OVPU, uBEAMSEPAR, 18, word(34, 1))  // from one beam to the next; of straight flags too
OPTION(OVPU, uHMBEAMTIP, 0, word(34, 2))   // how far its end may stay away from the middle line
OPTION(OVPU, uBeamStubLength, 18, word(17, 3))
OPTION(OFIX, DefBeamWidth, 768, wide(76, 4))
OPTION(int16_t, gBeamingStyle, 2, word(55, 0))  // how the slope follows the notes
OPTION(uint16_t, gBeamSettings, kStdBeamSettings, word(55, 1))  // BeamSetting
OPTION(bool, LOOK_FOR_BEAM_ANGLE_CHARTS, false, word(46, 5))
OPTION(int16_t, LINES_AND_SPACES, 128, word(47, 5))
OPTION(bool, doCROSSOVER, true, word(26, 4))  // notes can stand on another staff

OPTION(TupletData, DefaultTuplet, {}, record(70))
OPTION(int16_t, TupMaxSlope, 100, word(37, 5))  // in tenths of a degree
OPTION(OVPU, TUPNUpstemOffset, 12, word(28, 4))
OPTION(OVPU, TUPNDownstemOffset, 0, word(28, 5))
OPTION(OFIX, DefTuplineWidth, 224, word(83, 0))

// ---- Notes, rests, dots and accidentals

OPTION(bool, DoShapeNotes, false, word(15, 1))
OPTION(KCNoteColors, gNoteColors, {}, record(113))
OPTION(OFIX, DefLegerlineWidth, 224, word(73, 0))
OPTION(OVPU, DefLegerFrontLength, 6, word(73, 1))
OPTION(OVPU, DefLegerBackLength, 6, word(73, 2))
OPTION(OVPU, DblWholeVertAdjust, 0, word(24, 5))
OPTION(OVPU, HALFSLASHLIFT, -24, word(36, 1))  // of the noteheads of rhythmic notation
OPTION(OVPU, WHOLESLASHLIFT, -24, word(36, 2))
OPTION(OVPU, DWHOLESLASHLIFT, -24, word(36, 3))
OPTION(OVPU, QUARTSLASHLIFT, 0, word(57, 5))
OPTION(OVPU, HALFSLASHSTEMLIFT, 0, word(57, 3))
OPTION(OVPU, QUARTSLASHSTEMLIFT, -12, word(57, 4))

OPTION(OVPU, DROP8thREST, 0, word(58, 0))
OPTION(OVPU, DROP16thREST, 0, word(58, 1))
OPTION(OVPU, DROP32ndREST, 0, word(58, 2))
OPTION(OVPU, DROP64thREST, -24, word(55, 3))
OPTION(OVPU, DROP128thREST, -48, word(55, 4))
OPTION(OVPU, RestWidthAdjust, 0, word(24, 4))
OPTION(OVPU, DefRestLegerFrontLength, 6, word(15, 2))
OPTION(OVPU, DefRestLegerBackLength, 6, word(15, 3))

OPTION(OVPU, uDotFirstOffset, 8, word(82, 0))   // from the notehead
OPTION(OVPU, uDOTOFFSET, 8, word(35, 1))        // from dot to dot
OPTION(OVPU, uDotUpFlagOffset, 0, word(35, 0))  // more behind a flag
OPTION(OVPU, uDotLift, -2, word(82, 1))
OPTION(bool, doDotDownAdjust, true, word(41, 0))  // dots of the lower voice go down

OPTION(bool, UseNewAcciPositioning, true, word(36, 0))
OPTION(int16_t, uOVERLAP, 6, word(35, 3))  // room between accidentals in a column, in half line spaces
OPTION(OVPU, DefAcciNoteSpace, 8, nonzero(word(73, 3)))
OPTION(OVPU, DefAcciAcciSpace, 8, nonzero(word(73, 4)))

OPTION(int16_t, GRACEPERC, 50, word(37, 0))
OPTION(int16_t, TABGRACEPERC, 85, word(28, 2))  // on tablature staves
OPTION(bool, SlashFlaggedGraceNotes, true, word(58, 4))
OPTION(OFIX, DefLineWidth, 224, word(78, 1))  // of that slash
OPTION(OVPU, GRACEbackup, 24, word(41, 5))    // from the last grace note to the note
OPTION(ODU, GRACEoffDUR, 128, word(41, 4))    // how long each sounds
OPTION(OFIX, DefEnclosureWidth, 224, word(41, 3))

// ---- Chords and fretboards

OPTION(int16_t, ChordStyle, 0, word(59, 0))
OPTION(bool, UseSimpleChordSpelling, true, word(59, 1))
OPTION(int16_t, DefChordAlignment, 2, word(58, 5))  // 0 = left, others = centred
OPTION(OVPU, CSHARPLIFT, 12, word(51, 3))
OPTION(OVPU, CFLATLIFT, 12, word(51, 4))
OPTION(OVPU, CNATURALLIFT, 12, word(51, 5))
OPTION(bool, gItalicizeCapoChords, true, word(55, 12))
OPTION(uint16_t, gFretboardOptions, 0, word(55, 2))  // 0 shows none
OPTION(uint16_t, gDefFretStyleID, 1, word(55, 6))
OPTION(uint16_t, gDefFretInstID, 1, word(55, 7))
OPTION(bool, gDefUseFretFont, false, word(55, 8))
OPTION(float, gGlobalFretPercent, 100, wide(55, 9))
OPTION(bool, gMultFretItemsPerStr, false, word(55, 11))
OPTION(bool, TABwhiteOut, false, word(20, 0))  // kept

// ---- Lyrics

TABLE(LyricSyllPosStyles, StdLyricSyllPosStyles, record(101))
OPTION(bool, UseSmartHyphens, true, word(49, 5))         // as shapes; else they are drawn with the text
OPTION(bool, UseSmartWordExtensions, true, word(48, 5))
OPTION(int16_t, SmartHyphenStart, 1, word(71, 0))  // at a system's start: 0 always, 1 unless a syllable follows
OPTION(OVPU, MaxHyphenSeparation, 144, wide(29, 0))
OPTION(bool, WordExtNeedUnderscore, false, word(71, 1))
OPTION(OVPU, WordExtMinLength, 38, word(71, 2))
OPTION(bool, WordExtOffsetToNotehead, true, word(71, 3))  // they end at the note, not with its duration
OPTION(OVPU, WordExtVertOffset, 1, word(43, 5))
OPTION(OVPU, WordExtHorzOffset, 4, word(44, 5))
OPTION(OFIX, DefWordExtLineWidth, 224, word(81, 5))
TABLE(WordExtConnectStyles, StdWordExtConnectStyles, record(69))

// ---- Smart shapes

OPTION(SMARTDIR, gSmartShapeDirection, kShapeAutomatic, word(24, 0))  // of new ones
OPTION(OFIX, DefSmartLineWidth, 224, word(141, 4, 11))
OPTION(OVPU, DefSmartDashOn, 18, wide(141, 0, 12))
OPTION(OVPU, DefSmartDashOff, 18, wide(141, 2, 12))
OPTION(OVPU, DefHookLength, 12, nonzero(word(141, 2, 11)))
OPTION(OVPU, DefCrescHeight, 36, word(141, 0, 11))
OPTION(OFIX, DefCrescLineWidth, 224, word(141, 1, 11))
OPTION(bool, DefCrescHorizontal, false, word(141, 4, 12))
OPTION(bool, DefShowOctavaAsText, false, word(141, 5, 11))
OPTION(uint16_t, gSSLineStyleCmp_Custom, 0, word(106, 0))  // line styles of new shapes
OPTION(uint16_t, gSSLineStyleCmp_Glissando, 0, word(106, 1))
OPTION(uint16_t, gSSLineStyleCmp_TabSlide, 0, word(106, 2))
OPTION(uint16_t, gSSLineStyleCmp_TabBendCurve, 0, word(106, 3))
TABLE(GlissandoConnectStyles, StdGlissandoConnectStyles, record(105))
TABLE(TabSlideConnectStyles, StdTabSlideConnectStyles, record(104))
TABLE(BendCurveConnectStyles, StdBendCurveConnectStyles, record(112))
OPTION(bool, GuitarBendUseParens, true, word(111, 6))
OPTION(bool, GuitarBendHideBendTo, true, word(111, 7))
OPTION(bool, GuitarBendGenText, true, word(111, 8))
OPTION(bool, GuitarBendUseFull, true, word(111, 9))
OPTION(OVPU, SD_DefDashOn, 18, wide(72, 0))  // of shapes drawn by hand
OPTION(OVPU, SD_DefDashOff, 18, wide(72, 2))

// ---- Slurs and ties

TABLE(SlurConnectStyles, StdSlurConnectStyles, record(40))
TABLE(SlurControlStyles, StdSlurControlStyles, record(66))
OPTION(ETOFFSET, SlurThicknessCP1, (ETOFFSET{0, 6}), nowhere)  // at both control points
OPTION(ETOFFSET, SlurThicknessCP2, (ETOFFSET{0, 6}), nowhere)
STORED(SlurThicknessCP1.x, word(64, 0))
STORED(SlurThicknessCP1.y, word(64, 1))
STORED(SlurThicknessCP2.x, word(64, 2))
STORED(SlurThicknessCP2.y, word(64, 3))
OPTION(float, SmartSlurTipWidth, 0, wide(107, 0))
OPTION(float, PathSlurTipWidth, 1, wide(111, 0))  // of slurs in shapes
OPTION(bool, UseEngraverSlurs, true, word(65, 5))  // their form gives way to notes
OPTION(OFIX, MaxSlurStretch, 1536, wide(65, 0))
OPTION(OFIX, MaxSlurLift, 1536, wide(65, 2))
OPTION(int16_t, SlurSymmetry, 8500, word(65, 4))  // in 1/100 percent
OPTION(bool, SlurDoStretchFirst, true, word(67, 7))
OPTION(bool, SlurStretchByPercent, true, word(67, 8))
OPTION(int16_t, MaxSlurStretchPercent, 1500, word(67, 9))  // in 1/100 percent of the slur's length
OPTION(int16_t, MaxSlurAngle, 4500, word(67, 5))           // in 1/100 degree
OPTION(OVPU, SlurPadding, 18, word(67, 4))
OPTION(OVPU, SlurAcciPadding, 3, word(67, 6))
OPTION(bool, SlurAvoidAccidentals, true, one_if_off(64, 4))
OPTION(bool, SlurAvoidStaffLines, true, word(67, 3))
OPTION(OVPU, SlurAvoidStaffLinesAmt, 8, one_more(64, 5))
OPTION(OVPU, SlurLeftBreakHorzAdj, 0, word(67, 0))
OPTION(OVPU, SlurRightBreakHorzAdj, 0, word(67, 1))
OPTION(OVPU, SlurBreakVertAdj, 8, word(67, 2))
OPTION(TIE_GLOBALS, gTieOptions, {}, nowhere)
STORED(first_bytes<kTieOptionBytes>(gTieOptions), record(98))
STORED(gTieOptions.connectStyles, record(99))
STORED(gTieOptions.controlStyles, record(100))
OPTION(float, TieTipWidth, 1, wide(111, 2))

// ---- Texts

OPTION(int32_t, DefTextTracking, 0, wide(95, 0))  // in 1/1000 of the point size
OPTION(OVPU, DefTextBaselineShift, 0, wide(95, 2))
OPTION(OVPU, DefTextSuperscript, 0, wide(95, 4))
OPTION(int16_t, DefTextLineSpacing, 100, word(96, 0))  // percent, or OVPU
OPTION(bool, DefTextLineSpacingIsPercent, true, word(96, 1))
OPTION(bool, DefTextWordWrap, true, word(96, 2))
STORED(DefTextWordWrap, written(97, 2))
OPTION(int16_t, DefTextPageOffset, 0, word(96, 3))  // added to inserted page numbers
OPTION(JUSTIFY, DefTextJustify, kJustifyLeft, word(96, 4))
OPTION(bool, DefTextExpandSingleWord, true, word(96, 5))
OPTION(HRZALIGN, DefTextHorzAlign, kAlignLeft, word(97, 0))
OPTION(VRTALIGN, DefTextVertAlign, kAlignTop, word(97, 1))
OPTION(bool, DefTextIsEdgeAligned, false, word(97, 3))  // to the page's edges, not to its margins
OPTION(int16_t, TABSPACES, 4, word(27, 0))  // that a tab counts as
OPTION(int16_t, uDATEFORM, 0, word(19, 5))
OPTION(bool, NEEDSECS, false, word(19, 4))  // in inserted times
TABLE(gInsertSymInfo, StdInsertSymInfo, record(92))
OPTION(float, psULDEPTH, -1.5f, wide(76, 0))  // of underlines, in points at the size of the verse font
OPTION(float, psULWIDTH, 0.5f, wide(76, 2))

// ---- Playback

OPTION(DefaultTempo, uDefTempo, {}, nowhere)
STORED(uDefTempo.beatsPerMinute, nonzero(word(53, 3)))
STORED(uDefTempo.beat, nonzero(word(27, 1)))
OPTION(int16_t, primeAMP, 64, word(141, 0, 10))  // velocity of keys without one of their own
OPTION(int16_t, SwingValue, 0, word(50, 0))      // 1024 = 100%
OPTION(bool, DoPlaybackRepeats, true, word(141, 3, 11))
OPTION(bool, DoChordPlayback, true, one_if_off(90, 5))
OPTION(KCPlaybackSettings, gPlaybackSettings, {}, nowhere)
STORED(gPlaybackSettings.m_stMeasPoint.measure, nonzero(word(51, 0)))
STORED(gPlaybackSettings.m_stMeasPoint.odu, wide(61, 0))
STORED(gPlaybackSettings.m_enMeasPoint.measure, word(51, 2))
STORED(gPlaybackSettings.m_enMeasPoint.odu, wide(61, 2))
STORED(gPlaybackSettings.m_stPass, word(61, 4))
STORED(gPlaybackSettings.m_enPass, word(61, 5))
STORED(gPlaybackSettings.m_nVelocity, nonzero(word(50, 5)))
STORED(gPlaybackSettings.m_nPlaybackMode, word(51, 1))

TABLE(FlowClicksMidiNote, StdFlowClicks, nowhere)  // by FLOWCLICK_TYPE; of these only key, velocity, length, channel
STORED(FlowClicksMidiNote[kOtherBeatClick].on[1], word(62, 24))
STORED(FlowClicksMidiNote[kOtherBeatClick].on[2], word(62, 25))
STORED(FlowClicksMidiNote[kOtherBeatClick].duration, word(62, 27))
STORED(FlowClicksMidiNote[kOtherBeatClick].channel, word(62, 28))
STORED(FlowClicksMidiNote[kFirstBeatClick].on[1], word(62, 30))
STORED(FlowClicksMidiNote[kFirstBeatClick].on[2], word(62, 31))
STORED(FlowClicksMidiNote[kFirstBeatClick].duration, word(62, 33))
STORED(FlowClicksMidiNote[kFirstBeatClick].channel, word(62, 34))
TABLE(FlowClicksMidiData, StdFlowClicks, nowhere)
STORED(std::span(FlowClicksMidiData[kOtherBeatClick].on), word(62, 0))
STORED(std::span(FlowClicksMidiData[kOtherBeatClick].off), word(62, 3))
STORED(FlowClicksMidiData[kOtherBeatClick].channel, word(62, 6))
STORED(FlowClicksMidiData[kOtherBeatClick].duration, word(62, 7))
STORED(std::span(FlowClicksMidiData[kFirstBeatClick].on), word(62, 12))
STORED(std::span(FlowClicksMidiData[kFirstBeatClick].off), word(62, 15))
STORED(FlowClicksMidiData[kFirstBeatClick].channel, word(62, 18))
STORED(FlowClicksMidiData[kFirstBeatClick].duration, word(62, 19))
OPTION(bool, needPLAYoff, true, word(62, 8))  // clicks that are MIDI data have an end
OPTION(FLOWCLICK_DATA_TYPE, FlowClickDataType, kClickIsNote, word(62, 20))
OPTION(int16_t, CountoffBars, 2, word(62, 36))
OPTION(bool, CountoffWhenRecording, true, word(62, 37))
OPTION(bool, CountoffWhenPlaying, false, word(62, 38))
OPTION(bool, ClickWhenRecording, true, word(62, 39))
OPTION(bool, ClickWhenPlaying, false, word(62, 40))
OPTION(CLICK_SOURCE_TYPE, ClickSourceType, kClickOnChannel, word(62, 41))

// ---- Drawing and editing

OPTION(int16_t, BEZIERSTEP, 32, word(29, 4))  // straight pieces that a curve is made of
OPTION(bool, SHOWMASTERLAYER, false, word(141, 4, 10))  // only the current layer is shown
OPTION(GridOptions, gGridInfo, {}, record(102))
TABLE(metaTOOLS, kNoMetaTools, record(141, 9))  // tools that keys of the keyboard call
OPTION(bool, gIsWorksheetsFile, false, word(111, 10))

// ---- Read by older versions of the program

OPTION(bool, uDOTRANSPOSEOld, true, word(26, 0))
OPTION(int16_t, curIUpageOld, 0, word(37, 4))
OPTION(int16_t, uDEFFLOAT, 6, word(37, 1))
STORED(6, written(29, 5))
STORED(6, written(31, 4))
STORED(0, written(42, 5))

#undef OPTION
#undef TABLE
#undef STORED
