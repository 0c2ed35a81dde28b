#include "app/midi/window/graph.h"

#include <algorithm>
#include <optional>
#include <sstream>
#include <string>

#include "app/midi/edits/measure_edits.h"
#include "app/midi/tool/tool_state.h"
#include "app/midi/window/music_strip.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/musical_position.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"

namespace {

constexpr platform::Color kData{70, 90, 120}, kChosen{210, 40, 40}, kWritten{200, 200, 200},
    kBars{150, 175, 210}, kText{0, 0, 0};

class GraphPainter {
public:
    GraphPainter(platform::Canvas& canvas, const MidiGraph& graph, const MusicStrip& strip, double bottom)
        : canvas_(canvas), graph_(graph), strip_(strip), bottom_(bottom) {}

    void velocities() {
        constexpr double kBesideNext = 2;
        for_notes([&](const MusicStrip::Note& note, const PERFDATA& data, platform::Color color) {
            const int velocity = std::clamp(primeAMP + data.velocityOffset, 0, 127);
            upright(strip_.XOf(note.measure, note.start) + kBesideNext * note.in_chord, 0, velocity, color);
        });
    }

    void durations() {
        for_notes([&](const MusicStrip::Note& note, const PERFDATA&, platform::Color) {
            for (const ODU written : {note.start, note.start + note.length})
                upright(strip_.XOf(note.measure, written), 0, MidiGraph::kRows, kWritten);
        });
        for_notes([&](const MusicStrip::Note& note, const PERFDATA& data, platform::Color color) {
            const double from = strip_.XOf(note.measure, note.start + ODU(data.startOffset)),
                         to = strip_.XOf(note.measure, note.start + note.length + ODU(data.durationOffset));
            const double y = bottom_ - MidiGraph::kRows + 2 * (gMidiTool.key_top - note.key) - 2;
            canvas_.fill_rectangle({from, y, std::max(to, from + 1), y + 2}, color);
        });
    }

    // A value holds until the next event, also in later measures.
    void events() {
        std::optional<int> value;
        const MIDIACTION action = gMidiTool.action(MidiEditKind::kSetTo);
        for (const MusicStrip::Measure& measure : strip_.measures()) {
            double from = measure.left;
            MidiExprs event;
            for (int16_t inci = 0; event.LoadMidiExprs(strip_.staff(), measure.cell.measure, inci); ++inci) {
                if (!IsEventOfAction(event, action)) continue;
                const double x = strip_.XOf(measure, ODU(std::max<int32_t>(event.time, 0)));
                bar(value, from, x);
                value = shown_value(event), from = x + 1;
                bar(value, x, from, kData);
                if (event.status == MidiExprs::kProgram && event.GetTmxPatch().GetPatchType() != kProgramOnly)
                    canvas_.text(font_, u"B", {from + 1, bottom_ - *value + font_.ascent()}, kText);
            }
            bar(value, from, measure.right);
            if (gMidiTool.lists_events) list_events(measure);
        }
    }

    void tempos() {
        std::optional<int> level;
        double from = 0;
        for (const MusicStrip::Measure& measure : strip_.measures()) {
            const TIMESIG metre(0, measure.cell.measure);
            TempoDef tempo;
            for (int16_t inci = 0; tempo.LoadTempoDef(measure.cell.measure, inci); ++inci) {
                const double x = strip_.XOf(measure, tempo.position);
                const int next = tempo.is_relative()
                                     ? scaled(level.value_or(0), tempo.ratio, 1000)
                                     : scaled(metre.RTURatioToBPMValue(tempo.GetRatio(uSECS)), 1, 100);
                if (level) step(*level, next, from, x);
                level = next, from = x;
            }
        }
        if (level && !strip_.measures().empty()) step(*level, *level, from, strip_.measures().back().right);
    }

private:
    template <class Draw>
    void for_notes(const Draw& draw) {
        for (const MusicStrip::Note& note : strip_.notes()) {
            const bool chosen = graph_.chosen.contains({note.entry, note.id});
            if (chosen || !gMidiTool.only_chosen_notes)
                draw(note, PERFDATA(note.entry, note.id), chosen ? kChosen : kData);
        }
    }

    // Every event of the measure, also of other kinds.
    void list_events(const MusicStrip::Measure& measure) {
        constexpr double kLine = 14;
        double y = bottom_ - MidiGraph::kRows + kLine;
        MidiExprs event;
        for (int16_t inci = 0; event.LoadMidiExprs(strip_.staff(), measure.cell.measure, inci); ++inci) {
            const std::string line =
                MeasureAndOduToString(measure.cell.measure) + ' ' + description_of(event);
            canvas_.text(font_, to_utf16(line), {measure.left, y}, kText);
            y += kLine;
        }
    }
    static std::string description_of(const MidiExprs& event) {
        std::ostringstream text;
        const TMX_PATCH patch = event.GetTmxPatch();
        if (event.status == MidiExprs::kProgram)
            text << "PC (PT" << int(patch.GetPatchType()) << ":MSB" << int(patch.GetPatchMSB()) << ":LSB"
                 << int(patch.GetPatchLSB()) << ":PC" << int(patch.GetPatchPC()) << ')';
        else if (event.status == MidiExprs::kPitchWheel)
            text << "PW (LSB" << event.data1 << ":MSB" << event.data2
                 << ":=" << event.data2 * 128 + event.data1 - 8192 << ')';
        else
            text << (event.status == MidiExprs::kController ? "CNTL"
                     : event.status == MidiExprs::kPressure ? "PRES"
                                                            : "???")
                 << " (" << event.status << ':' << event.data1 << ':' << event.data2 << ')';
        return text.str();
    }

    void upright(double x, double from, double to, platform::Color color) {
        if (to > from) canvas_.fill_rectangle({x, bottom_ - to, x + 1, bottom_ - from}, color);
    }

    static int shown_value(const MidiExprs& event) {
        if (event.status == MidiExprs::kProgram) return event.GetTmxPatch().GetPatchPC();
        return event.status == MidiExprs::kPressure ? event.data1 : event.data2;
    }

    // Wheels hang on their middle.
    void bar(std::optional<int> value, double from, double to, platform::Color color = kBars) {
        if (!value) return;
        const int middle = gMidiTool.status == MidiExprs::kPitchWheel ? 64 : 0;
        const auto [low, high] = std::minmax(middle, *value);
        canvas_.fill_rectangle({from, bottom_ - std::max(high, low + 1), to, bottom_ - low}, color);
    }

    void step(int level, int next, double from, double to) {
        const auto height = [&](int tempo) { return bottom_ - (tempo + 126 - gMidiTool.tempo_top); };
        canvas_.line({from, height(level)}, {to, height(level)}, {.color = kData});
        canvas_.line({to, height(level)}, {to, height(next)}, {.color = kData});
    }

    platform::Canvas& canvas_;
    const MidiGraph& graph_;
    const MusicStrip& strip_;
    double bottom_;
    const platform::Font font_ = platform::window_font();
};

}  // namespace

void MidiGraph::Paint(platform::Canvas& canvas, const MusicStrip& strip, double bottom) const {
    GraphPainter painter(canvas, *this, strip, bottom);
    switch (gMidiTool.view) {
        case kKeyVelocityView:
            return painter.velocities();
        case kNoteDurationsView:
            return painter.durations();
        case kContinuousDataView:
            return painter.events();
        case kTempoView:
            return painter.tempos();
    }
}
