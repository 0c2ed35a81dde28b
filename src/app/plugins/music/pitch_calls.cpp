// Plug-ins ask for staves, keys, metres and the names of notes.
#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/text_buffer.h"
#include "engine/score/frames/layers.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_signature.h"
#include "engine/utility/scoped_value.h"
#include "engine/utility/texts/key_names.h"

int32_t PX_SlotToInst(int16_t slot, uint16_t list) {
    return ServePlugIn(PlugInNeeds::kDocument,
                       [&] { return int32_t(GetInstFromIUSlot(list, slot, kStaffTrack)); });
}
int32_t PX_InstToSlot(int16_t staff, uint16_t list) {
    return ServePlugIn(PlugInNeeds::kDocument,
                       [&] { return int32_t(GetIUSlotFromInst(list, staff, kStaffTrack)); });
}

int32_t PX_NoteToMidi(const EXNOTE* given, uint16_t key) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        if (!given) return 0;
        const ENOTE note{pitch_code(given->step, given->alteration), given->flags};
        return int32_t(EKeySig(key).ConvertNoteToMIDIKeyNumber(note, {}));
    });
}

int32_t PX_MidiNoteToString(int16_t key, char* text, int16_t size, int16_t offset) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        const StValue octaves(PitchRepresentationValue, offset);
        put_text(text, size, MidiNoteNumToMidiNoteStr(key, true));
        return int32_t(text && size > 0);
    });
}
int32_t PX_StringToMidiNote(const char* text) {
    return ServePlugIn(PlugInNeeds::kNothing,
                       [&] { return text ? int32_t(MidiNoteStrToMidiNoteNum(text)) : 0; });
}

int32_t PX_GetKeySig(int16_t measure, int16_t staff, int32_t transposed, int16_t* interval) {
    return ServePlugIn(PlugInNeeds::kDocument,
                       [&] { return int32_t(GetKeySig(staff, measure, transposed != 0, interval)); });
}
int32_t PX_GetMeasureDuration(uint16_t beats, uint16_t beat) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        TIMESIG metre;
        metre.beats = beats;
        metre.beatDur = beat;
        return metre.CalcTotalDuration().value;
    });
}
int32_t PX_GetShowLayer(int16_t layer) {
    return ServePlugIn(PlugInNeeds::kDocument,
                       [&] { return int32_t(layer >= 0 && layer < kLayers && GetShowLayer(layer)); });
}

const HostCalls kPitchCalls([](TamsorFuncs& table) {
    table.PX_SlotToInst = PX_SlotToInst;
    table.PX_InstToSlot = PX_InstToSlot;
    table.PX_NoteToMidi = PX_NoteToMidi;
    table.PX_MidiNoteToString = PX_MidiNoteToString;
    table.PX_StringToMidiNote = PX_StringToMidiNote;
    table.PX_GetKeySig = PX_GetKeySig;
    table.PX_GetMeasureDuration = PX_GetMeasureDuration;
    table.PX_GetShowLayer = PX_GetShowLayer;
});
