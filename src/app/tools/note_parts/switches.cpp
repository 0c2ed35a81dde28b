#include "app/tools/note_parts/switches.h"

#include <utility>

#include "engine/score/frames/layers.h"

namespace {

bool gDoSelectNotes, gDoSelectAccidentals, gDoSelectStems, gDoSelectBeamedStems, gDoSelectCustomStems,
    gDoSelectPrimaryBeams, gDoSelectSecondaryBeams, gDoSelectBeamExtensions, gDoSelectAugmentDots,
    gDoSelectTies, gDoSelectMeasures;
DO_SEL_LYRICS gDoSelectLyrics = kSelectNoLyrics;
int16_t gDoSelectNoteInstFilter = kNotesOfAllStaves;
int16_t gCurrentSpecialToolsLayer = kNoSpecialToolsLayer;

bool switch_in_layer(bool& value, bool on) {
    if (on) SetCurrentSpecialToolsLayer(GetCurrentLayer());
    return std::exchange(value, on);
}

}  // namespace

int16_t GetCurrentSpecialToolsLayer() { return gCurrentSpecialToolsLayer; }
int16_t SetCurrentSpecialToolsLayer(int16_t layer) {
    if (layer < kNoSpecialToolsLayer || layer >= kLayers) return gCurrentSpecialToolsLayer;
    return std::exchange(gCurrentSpecialToolsLayer, layer);
}

bool GetDoSelectNotes() { return gDoSelectNotes; }
bool SetDoSelectNotes(bool on) { return switch_in_layer(gDoSelectNotes, on); }
bool GetDoSelectAccidentals() { return gDoSelectAccidentals; }
bool SetDoSelectAccidentals(bool on) { return switch_in_layer(gDoSelectAccidentals, on); }
bool GetDoSelectStems() { return gDoSelectStems; }
bool SetDoSelectStems(bool on) { return switch_in_layer(gDoSelectStems, on); }
bool GetDoSelectBeamedStems() { return gDoSelectBeamedStems; }
bool SetDoSelectBeamedStems(bool on) { return switch_in_layer(gDoSelectBeamedStems, on); }
bool GetDoSelectCustomStems() { return gDoSelectCustomStems; }
bool SetDoSelectCustomStems(bool on) { return switch_in_layer(gDoSelectCustomStems, on); }
bool GetDoSelectPrimaryBeams() { return gDoSelectPrimaryBeams; }
bool SetDoSelectPrimaryBeams(bool on) { return switch_in_layer(gDoSelectPrimaryBeams, on); }
bool GetDoSelectSecondaryBeams() { return gDoSelectSecondaryBeams; }
bool SetDoSelectSecondaryBeams(bool on) { return switch_in_layer(gDoSelectSecondaryBeams, on); }
bool GetDoSelectBeamExtensions() { return gDoSelectBeamExtensions; }
bool SetDoSelectBeamExtensions(bool on) { return switch_in_layer(gDoSelectBeamExtensions, on); }
bool GetDoSelectAugmentDots() { return gDoSelectAugmentDots; }
bool SetDoSelectAugmentDots(bool on) { return switch_in_layer(gDoSelectAugmentDots, on); }
bool GetDoSelectTies() { return gDoSelectTies; }
bool SetDoSelectTies(bool on) { return switch_in_layer(gDoSelectTies, on); }

bool GetDoSelectMeasures() { return gDoSelectMeasures; }
bool SetDoSelectMeasures(bool on) { return std::exchange(gDoSelectMeasures, on); }
DO_SEL_LYRICS GetDoSelectLyrics() { return gDoSelectLyrics; }
DO_SEL_LYRICS SetDoSelectLyrics(DO_SEL_LYRICS mode) { return std::exchange(gDoSelectLyrics, mode); }

int16_t GetDoSelectNoteInstFilter() { return gDoSelectNoteInstFilter; }
int16_t SetDoSelectNoteInstFilter(int16_t staff) { return std::exchange(gDoSelectNoteInstFilter, staff); }
