#include <functional>
#include <string>

#include "app/midi/tool/tool_state.h"
#include "app/midi/window/graph.h"
#include "app/midi/window/music_strip.h"
#include "engine/score/time/time_signature.h"
#include "engine/utility/texts/key_names.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/look.h"

namespace {

platform::Font small_font() {
    const platform::Font font = platform::window_font();
    return font.with_size(font.size() * 0.8);
}

class ScalePainter {
public:
    ScalePainter(platform::Canvas& canvas, const platform::Rect& pane) : canvas_(canvas), pane_(pane) {}

    // A tick and a label at every so many values, the lowest one at the pane's lower edge.
    void numbers(int lowest, int each, const std::function<std::string(int)>& label) {
        for (int value = lowest; value < lowest + MidiGraph::kRows; ++value)
            if (value % each == 0) mark(pane_.bottom - (value - lowest), label(value));
    }

    void keyboard(int top) {
        constexpr int kOctave = 12;
        constexpr double kKey = 2, kBlackKey = 10;
        for (int key = top - 1; key >= 0 && key >= top - MidiGraph::kRows / kKey; --key) {
            const double y = pane_.bottom - MidiGraph::kRows + kKey * (top - key) - kKey;
            const int tone = key % kOctave;
            if (tone == 1 || tone == 3 || tone == 6 || tone == 8 || tone == 10)
                canvas_.fill_rectangle({pane_.right - kBlackKey, y, pane_.right, y + kKey}, look_.text);
            if (tone == 0) mark(y + kKey / 2, MidiNoteNumToMidiNoteStr(int16_t(key), true));
        }
    }

private:
    void mark(double y, const std::string& label) {
        constexpr double kTick = 5, kGap = 4;
        canvas_.line({pane_.right - kTick, y}, {pane_.right, y}, {.color = look_.faint});
        if (y < font_.ascent() / 2 || y > pane_.bottom - font_.ascent() / 2) return;
        const std::u16string text = to_utf16(label);
        const double x = pane_.right - 2 * kTick - kGap - font_.width(text);
        canvas_.text(font_, text, {x, y + font_.ascent() / 2 - 1}, look_.text);
    }

    platform::Canvas& canvas_;
    const platform::Rect pane_;
    const platform::Font font_ = small_font();
    const platform::Look look_ = platform::look();
};

}  // namespace

void MidiGraph::PaintScale(platform::Canvas& canvas, const platform::Rect& pane) const {
    constexpr int kEach = 20, kEachOfWheel = 32, kWheelMiddle = 64;
    const auto plain = [](int value) { return std::to_string(value); };
    ScalePainter painter(canvas, pane);
    if (gMidiTool.view == kNoteDurationsView) return painter.keyboard(gMidiTool.key_top);
    if (gMidiTool.view == kTempoView) return painter.numbers(gMidiTool.tempo_top - 126, kEach, plain);
    if (gMidiTool.action(MidiEditKind::kSetTo).edits_wheel())
        return painter.numbers(0, kEachOfWheel,
                               [](int value) { return std::to_string((value - kWheelMiddle) * 128); });
    painter.numbers(0, kEach, plain);
}

void PaintTimeAxis(platform::Canvas& canvas, const MusicStrip& strip) {
    constexpr double kLine = 7, kBeat = 4;
    const platform::Font font = small_font();
    const platform::Pen pen{.color = platform::look().text};
    for (const MusicStrip::Measure& measure : strip.measures()) {
        canvas.line({measure.left, kLine}, {measure.right, kLine}, pen);
        for (const double end : {measure.left, measure.right}) canvas.line({end, 1}, {end, kLine}, pen);
        const TIMESIG metre(strip.staff(), measure.cell.measure);
        for (int16_t beat = 1; beat < metre.CountBeats(); ++beat) {
            const double x = strip.XOf(measure, metre.GetBeatStart(beat));
            canvas.line({x, kLine - kBeat}, {x, kLine}, pen);
        }
        const std::u16string number = to_utf16(std::to_string(measure.cell.measure));
        canvas.text(font, number,
                    {(measure.left + measure.right - font.width(number)) / 2, kLine + font.ascent() + 2},
                    pen.color);
    }
}
