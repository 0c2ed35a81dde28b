#pragma once

#include "engine/engraving/beams/beam_alterations.h"
#include "engine/libraries/packets/packet.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/marks/smart_shape_fields.h"
#include "engine/score/performance/performance_data.h"

// The details of entries that have packets of their own; all others travel as DTLIB. The two numbers are the
// halves of the entry's.

using AcciAlterLib = RecordPacket<kAccidentalAlterationTag, ACCIALTER, words_from_to(0, 8)>;
using ArticAssignLib = RecordPacket<kArticulationAssignmentTag, ArticAssign, words_from_to(0, 5)>;
using BeamAltLib = RecordPacket<kDownBeamTag, BEAMALT, words_from_to(0, 6)>;  // and the next three tags
using ChordAssignLib = RecordPacket<kChordTag, ChordAssign>;
using LyricEntryInfoLib = RecordPacket<kLyricEntryTag, LyricEntryInfo, words_from_to(4, 4)>;
using NoteAlterLib = RecordPacket<kNoteAlterationTag, NOTEALTER, words_from_to(0, 8)>;
using NoteExprAssignLib = RecordPacket<kNoteExpressionTag, NoteExprAssign>;
using PerfDataLib = RecordPacket<kPerformanceTag, PERFDATA>;
using SMARTSHAPEENTMARKLIB = RecordPacket<kSmartShapeEntryMarkTag, SMARTSHAPEENTMARK>;
using TupletDefLib = RecordPacket<kTupletTag, TUPLETDEF>;
