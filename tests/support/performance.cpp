#include "support/performance.h"

#include <algorithm>
#include <cstdio>

#include "engine/playback/midi/queues.h"
#include "engine/playback/run/playback.h"
#include "engine/score/marks/expression_assignments.h"

namespace support {
namespace {

std::string key_text(int key) {
    static const char* const kNames[] = {"c", "c#", "d", "d#", "e", "f", "f#", "g", "g#", "a", "a#", "b"};
    return kNames[key % 12] + std::to_string(key / 12 - 1);
}

std::string message_text(const MIDIPACKET& packet) {
    if (packet.starts_note()) return "on " + key_text(packet.data1) + ' ' + std::to_string(packet.data2);
    if (packet.ends_note()) return "off " + key_text(packet.data1);
    char status[3];
    std::snprintf(status, sizeof status, "%02x", packet.status);
    std::string text = status;
    for (int i = 0; i < packet.length; ++i) text += ' ' + std::to_string(packet.data(i));
    return text;
}

}  // namespace

std::vector<MIDIPACKET> performed(const PlayRequest& request, bool* ran_to_end) {
    std::deque<MIDIPACKET> packets;
    const StMidiCapture capture(packets);
    const bool ran = playback(request);
    if (ran_to_end) *ran_to_end = ran;
    return {packets.begin(), packets.end()};
}

std::string performance_text(const PlayRequest& request) {
    std::string text;
    for (const MIDIPACKET& packet : performed(request))
        if (packet.time != kMidiNow && !packet.is_marker() && packet.status != kMidiMeta)
            text += std::to_string(packet.time) + ' ' + std::to_string(packet.virtChan) + ' ' +
                    message_text(packet) + '\n';
    return text;
}

std::string notes_text(const PlayRequest& request) { return notes_text(performed(request)); }

std::string notes_text(const std::vector<MIDIPACKET>& packets) {
    std::string text;
    for (auto on = packets.begin(); on != packets.end(); ++on) {
        if (!on->starts_note()) continue;
        const auto off = std::find_if(on, packets.end(), [&](const MIDIPACKET& packet) {
            return packet.ends_note() && packet.data1 == on->data1 && packet.virtChan == on->virtChan;
        });
        text += (text.empty() ? "" : ", ") + key_text(on->data1) + ' ' + std::to_string(on->time) + '-';
        if (off != packets.end()) text += std::to_string(off->time);
        if (on->data2 != 64) text += " v" + std::to_string(on->data2);
        if (on->virtChan) text += " /" + std::to_string(on->virtChan);
    }
    return text;
}

int16_t add_playing_expression(const ExprPlay& play, int16_t measure, int16_t position, int16_t staff) {
    MeasExprAssign assignment;
    assignment.exprID = TextExprDef::GetNewTextExpressionCmper();
    TextExprDef definition;
    definition.SetExprPlaySettings(play);
    definition.SaveTextExpression(assignment.exprID);
    assignment.horzOffset = position;
    assignment.staffOrList = staff;
    assignment.assignFlags = uint16_t(kExpressionPlaceIsHeard | (staff ? kExpressionOnOneStaff : 0));
    assignment.CreateExprAssignAndUpdateMeasFlag(measure);
    return assignment.exprID;
}

}  // namespace support
