#include "engine/playback/packets/patches.h"

#include <algorithm>

#include "engine/score/performance/midi_expressions.h"

std::string GetTmxPatchText(const TMX_PATCH& patch) {
    if (patch.GetPatchType() > kTwoPrograms) return "???";
    std::string text;
    if (patch.sends_msb()) text += "C0 " + std::to_string(patch.GetPatchMSB()) + ", ";
    if (patch.sends_lsb()) text += "C32 " + std::to_string(patch.GetPatchLSB()) + ", ";
    if (patch.GetPatchType() == kTwoPrograms) text += "PC " + std::to_string(patch.GetPatchLSB()) + ", ";
    return text + "PC " + std::to_string(patch.GetPatchPC() + 1);
}

std::vector<MIDIPACKET> PatchMessages(const TMX_PATCH& patch, const MIDIPACKET& model) {
    std::vector<MIDIPACKET> messages;
    // A file can hold any byte, and one above 127 would be a status.
    const auto add = [&](MidiStatus status, uint8_t first, uint8_t second) {
        MIDIPACKET& message = messages.emplace_back(
            MIDIPACKET::Message(model.virtChan, status, first & 0x7F, second & 0x7F, model.time));
        message.flags = model.flags, message.position = model.position;
    };
    if (patch.sends_msb()) add(kMidiController, MidiExprs::kBankMSB, patch.GetPatchMSB());
    if (patch.sends_lsb()) add(kMidiController, MidiExprs::kBankLSB, patch.GetPatchLSB());
    if (patch.GetPatchType() == kTwoPrograms) add(kMidiProgram, patch.GetPatchLSB(), 0);
    add(kMidiProgram, patch.GetPatchPC(), 0);
    return messages;
}

bool Xmit(MidiQueue queue, const TMX_PATCH& patch, const MIDIPACKET& model) {
    return std::ranges::all_of(PatchMessages(patch, model),
                               [=](const MIDIPACKET& message) { return Xmit(queue, message); });
}
