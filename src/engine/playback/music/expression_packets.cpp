// What an expression sends.
#include <algorithm>
#include <charconv>

#include "engine/engraving/expressions/shape_expression.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/playback/music/measure_player.h"
#include "engine/playback/run/performance.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/store/tables/others.h"
#include "engine/text/stored_texts.h"

namespace {

// "F0 7E 7F 09 01 F7"; nothing unless that is one whole message.
std::vector<uint8_t> exclusive_bytes(std::string text) {
    std::erase_if(text, [](char c) { return uint8_t(c) <= ' ' || c == ','; });
    std::vector<uint8_t> bytes(text.size() / 2);
    for (size_t i = 0; i < bytes.size(); ++i) {
        const char* digits = text.data() + 2 * i;
        if (std::from_chars(digits, digits + 2, bytes[i], 16).ptr != digits + 2) return {};
    }
    const bool is_whole =
        text.size() % 2 == 0 && bytes.size() >= 2 && bytes.front() == kMidiSystemExclusive &&
        bytes.back() == kMidiEndOfExclusive &&
        std::all_of(bytes.begin() + 1, bytes.end() - 1, [](uint8_t b) { return b <= kHighestMidiValue; });
    return is_whole ? bytes : std::vector<uint8_t>();
}

std::string text_of(const PlayedExpression& expression) {
    if (expression.is_shape) return ShapeExpression(expression.number).description();
    const NEWTEXTBLOCK block(expression.definition.content);
    return GetAsciiText(block.GetTextTag(), block.rawText);
}

// Its first word says which data word takes the expression's value; the others are the data words.
std::optional<PLAYDUMP> dump_of(const PlayedExpression& expression) {
    const ExprPlay& play = expression.play;
    if (play.type != kPlayMidiData) return play.hasSecond ? PLAYDUMP{{1, play.second}} : PLAYDUMP();
    PLAYDUMP dump;
    const int16_t tag = expression.is_shape ? kShapeExpressionPlaybackTag : kTextExpressionPlaybackTag;
    return LoadOther(tag, uint16_t(expression.number), 0, &dump) ? std::optional(dump) : std::nullopt;
}

// With `is_change` the value is a step of an executable shape.
PLAYPACKET MakePlayPacket(const PlayedExpression& expression, PLAYDUMP dump, int16_t value, bool is_change) {
    const ExprPlay& play = expression.play;
    const int16_t slot = dump.count();
    PLAYPACKET packet{.time = 0,
                      .type = play.type,
                      .count = int8_t(slot + 1),
                      .flags = is_change ? PLAYPACKET::kRelative : PLAYPACKET::kAbsolute};
    if (play.type == kPlayTempo) {
        const bool has_beat = play.hasSecond && play.second > 128 && kWholeNote >= play.second;
        packet.set_wide(0, CalcRTUtoODU(value, has_beat ? ODU(play.second) : kQuarterNote));
    } else if (play.type == kPlayRelativeTempo) {
        packet.flags = PLAYPACKET::kRelative;
        packet.set_wide(0, is_change ? 1000 + value : value);
    } else if (play.type == kPlayFromList) {
        packet.data[0] = expression.number;
    } else if (play.type == kPlayPatch) {
        packet.data[0] = is_change ? int16_t(uint8_t(value)) : play.value;
        packet.data[1] = play.second;
    } else {
        if (slot < PLAYPACKET::kDataWords) dump.words[1 + slot] = value;
        std::copy_n(dump.words + 1, PLAYPACKET::kDataWords - 1, packet.data);
    }
    if (is_change && packet.type == kRestrikePacket) packet.flags |= PLAYPACKET::kNoteClass;
    return packet;
}

PLAYPACKET_LIST MakePlayPacketList(const PlayedExpression& expression, const PLAYDUMP& dump) {
    PLAYPACKET_LIST packets;
    if (uint8_t(expression.play.type) != kExclusivePacket)
        packets.push_back(MakePlayPacket(expression, dump, expression.play.value, false));
    else if (const std::vector<uint8_t> bytes = exclusive_bytes(text_of(expression)); !bytes.empty())
        packets.CreateFromData(bytes);
    return packets;
}

// Reads an executable shape from left to right. A unit of it, 36 OVPU, is an eighth note wide and one step of
// the value high, before its scales.
class ShapeSampler {
public:
    ShapeSampler(const EXECSHAPE& shape, int16_t number) : shape_(shape) {
        if (shape.has(kHasSampleList)) steps_ = strip_sample(number);
        stops_after_steps_ = !steps_.empty() && shape.has(kStopsAfterSamples);
        if (steps_.empty()) steps_ = {shape.step};
        path_.LoadShape(shape.shape);
        EOBJDATA apart;  // from what may be being drawn
        apart.StartOrvenaObject(kObjectShape);
        path_.ProcessPath(0, 0, false);
        apart.EndOrvenaObject(false);
    }

    // Calls `change(time, by)` for each sample that sends something.
    template <class Change>
    void sample(Change change) const {
        ODU start;
        OVPU x, y;
        int16_t last = 0, repeats = shape_.repeats;
        path_.GetPlayPathIntersection(x, y);
        for (size_t taken = 0; taken < kMostSamples; ++taken) {
            const auto value = saturated<int16_t>(by_scale(y / kUnit, shape_.valueScale));
            if (value != last || shape_.has(kSendsEveryStep))
                change(start + time_at(x), saturated<int16_t>(value - last));
            last = value;
            if (stops_after_steps_ && taken + 1 == steps_.size()) return;
            x += kUnit * std::max<int>(steps_[taken % steps_.size()], 1);
            if (path_.GetPlayPathIntersection(x, y)) continue;
            if (repeats <= 0) return;
            --repeats;
            start += time_at(to_ovpu(path_.bounds.right));
            path_.GetPlayPathIntersection(x = 0, y);
        }
    }

private:
    static constexpr OVPU kUnit = 36;
    static constexpr int64_t kTimeOfUnit = 512;  // ODU
    static constexpr size_t kMostSamples = 1 << 15;

    static int64_t by_scale(int64_t value, uint16_t scale) {
        return value * std::max(scale >> 8, 1) / std::max(scale & 0xFF, 1);
    }
    ODU time_at(OVPU x) const { return ODU(by_scale(x / kUnit * kTimeOfUnit, shape_.timeScale)); }

    EXECSHAPE shape_;
    std::vector<int16_t> steps_;
    bool stops_after_steps_;
    EGraphicsPath path_;
};

}  // namespace

void MeasurePlayer::dynamproc(const PlayedExpression& expression, std::span<const KC_DynamicPlayData> targets,
                              ODU position) {
    const ExprPlay& play = expression.play;
    const std::optional<PLAYDUMP> dump = dump_of(expression);
    if (!dump || targets.empty()) return;
    // There is one tempo: it needs no instrument, and a change counts once on however many staves it stands.
    const bool is_tempo = changes_time(play.type);
    if (is_tempo) targets = targets.first(1);
    if (play.type == kPlaySwing && position < window.to)
        for (const KC_DynamicPlayData& target : targets)
            swings.push_back({target.route, position, play.value});

    const auto log = [&](ODU at, std::span<const PLAYPACKET> packets) {
        if (!window.holds(at)) return;
        for (const KC_DynamicPlayData& target : targets)
            for (PLAYPACKET packet : packets) {
                packet.time = window.event_time(at);
                packet.set_owner(target);
                if (is_tempo || target.route >= 0) performance.loginplay(packet);
            }
    };
    if (!play.hasExecShape) return log(position, MakePlayPacketList(expression, *dump));
    if (EXECSHAPE shape; shape.LoadExecShape(play.value) && !performance.overflowed)
        ShapeSampler(shape, play.value).sample([&](ODU time, int16_t by) {
            const PLAYPACKET packet = MakePlayPacket(expression, *dump, by, true);
            log(position + time, {&packet, 1});
        });
}
