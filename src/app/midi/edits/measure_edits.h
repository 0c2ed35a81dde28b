#pragma once

#include <cstdint>

struct EditedMeasure;
struct MIDIACTION;
struct MidiExprs;
struct PERFDATA;
struct TENTRY;

// The edits of one measure, for each kind of data.

bool IsEventOfAction(const MidiExprs& event, const MIDIACTION& action);
void EditMeasureEvents(const EditedMeasure& where, const MIDIACTION& action);
void DeleteMeasureEvents(const EditedMeasure& where, const MIDIACTION& action);

void EditMeasureTempo(const EditedMeasure& where, const MIDIACTION& action);
void DeleteMeasureTempo(const EditedMeasure& where);

void EditMeasureNotes(const EditedMeasure& where, const MIDIACTION& action);
// Keeps a note's data where there is any; `inci` is what it had, or -1. The entry is saved by the caller.
void StorePerformance(TENTRY& entry, int16_t inci, const PERFDATA& data);
