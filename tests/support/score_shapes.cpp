#include "support/score_shapes.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>

#include "engine/score/frames/frame.h"
#include "engine/score/marks/default_line_styles.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"

namespace support {
namespace {

constexpr int16_t kOnEntries = 0, kAbove = 60, kBelow = -156;  // over the top line

struct Kind {
    std::string_view name;
    PRESET_SMART_SHAPE preset;
    int16_t height;
};
constexpr Kind kKinds[] = {
    {"slur", kSlurShape, kOnEntries},
    {"slur-above", kSlurUpShape, kOnEntries},
    {"slur-below", kSlurDownShape, kOnEntries},
    {"dashed-slur", kDashedSlurShape, kOnEntries},
    {"glissando", kGlissandoShape, kOnEntries},
    {"slide", kTabSlideShape, kOnEntries},
    {"bend", kBendHatShape, kOnEntries},
    {"bend-curve", kBendCurveShape, kOnEntries},
    {"crescendo", kCrescendoShape, kBelow},
    {"decrescendo", kDecrescendoShape, kBelow},
    {"trill", kTrillShape, kAbove},
    {"waves", kTrillLineShape, kAbove},
    {"8va", kOctaveSignUpShape, kAbove},
    {"8vb", kOctaveSignDownShape, kBelow},
    {"15ma", kTwoOctavesSignUpShape, kAbove},
    {"15mb", kTwoOctavesSignDownShape, kBelow},
    {"line", kSolidLineShape, kAbove},
    {"dashed-line", kDashedLineShape, kAbove},
    {"hook-above", kSolidBracketUpShape, kAbove},
    {"hook-below", kSolidBracketDownShape, kBelow},
    {"dashed-hook-above", kDashedBracketUpShape, kAbove},
    {"dashed-hook-below", kDashedBracketDownShape, kBelow},
    {"bracket-above", kSolidDoubleBracketUpShape, kAbove},
    {"bracket-below", kSolidDoubleBracketDownShape, kBelow},
    {"dashed-bracket-above", kDashedDoubleBracketUpShape, kAbove},
    {"dashed-bracket-below", kDashedDoubleBracketDownShape, kBelow},
    {"custom", kCustomLineShape, kAbove},
};

[[noreturn]] void fail(const std::string& text) { throw std::invalid_argument("not a shape: " + text); }

TGRAF frame_of(int16_t staff, int16_t measure, int16_t layer) {
    TGRAF frame;
    frame.fetch_GHFRAME(staff, measure, layer, true);
    return frame;
}

// "2.3"
SSENDPT read_end(std::istream& in, bool on_entry, int16_t staff, int16_t layer) {
    int16_t measure = 0, number = 0;
    char dot = 0;
    if (!(in >> measure >> dot >> number) || dot != '.' || !MSPEC::Exist(measure)) fail("an end");
    const TGRAF frame = frame_of(staff, measure, layer);
    const TENTRY* entry = frame.entry(int16_t(number - 1));
    if (on_entry && !entry) fail("no such entry");
    if (on_entry) return {staff, measure, entry->entnum};
    return {staff, measure,
            entry        ? entry->elldur.value
            : number > 1 ? MSPEC(measure).GetMeasureDuration().value
                         : 0};
}

std::string end_text(const SSENDPT& end, bool on_entry, int16_t layer) {
    const TGRAF frame = frame_of(end.staff, end.measure, layer);
    int16_t index = on_entry ? frame.SearchTGF(end.position) : int16_t(0);
    while (!on_entry && frame.entry(index) && frame.entry(index)->elldur < end.position) ++index;
    if (!on_entry && !index && end.position) index = 1;
    return std::to_string(end.measure) + '.' + std::to_string(index + 1);
}

uint16_t default_style(PRESET_SMART_SHAPE kind) {
    MakeDefaultSSLineStyles();
    MakeDefaultBendCurveLineStyle();
    return kind == kGlissandoShape  ? gSSLineStyleCmp_Glissando
           : kind == kTabSlideShape ? gSSLineStyleCmp_TabSlide
                                    : gSSLineStyleCmp_TabBendCurve;
}

int16_t highest_note(const SSENDPT& end) {
    const HENTRY entry(end.position);
    return entry.numNotes ? int16_t(entry.notes[entry.numNotes - 1].id()) : int16_t(0);
}

void add_shape(int16_t staff, int16_t layer, const std::string& text) {
    std::istringstream in(text);
    const auto take = [&](char wanted) { return in.good() && in.peek() == wanted && in.get(); };
    std::string name;
    in >> name;
    const Kind* kind = std::ranges::find(kKinds, name, &Kind::name);
    if (kind == std::end(kKinds)) fail(text);
    uint16_t style = 0;
    if (kind->preset == kCustomLineShape) in >> style;
    const bool on_notes = GetShapeKind(kind->preset).has(kKindHangsOnNotes);
    if (on_notes) style = default_style(kind->preset);

    SMARTSHAPE shape(kind->preset, style);
    const bool on_entries = kind->height == kOnEntries;
    if (on_entries) shape.flags |= kShapeOnEntries;
    shape.start.point = read_end(in, on_entries, staff, layer);
    if (!take('-')) fail(text);
    shape.end.point = read_end(in, on_entries, staff, layer);
    if (on_notes)
        shape.startNote = highest_note(shape.start.point), shape.endNote = highest_note(shape.end.point);
    shape.start.adjustment.y = kind->height;
    if (take('@')) in >> shape.start.adjustment.y;
    shape.SyncVertical();
    if (take('/')) in >> shape.end.adjustment.y;
    CreateSmartShape(shape);
}

std::string shape_text(const SMARTSHAPE& shape, const Kind& kind, int16_t layer) {
    std::string text(kind.name);
    if (kind.preset == kCustomLineShape) text += ' ' + std::to_string(shape.lineStyle);
    text += ' ' + end_text(shape.start.point, shape.is_on_entries(), layer) + '-' +
            end_text(shape.end.point, shape.is_on_entries(), layer);
    const int16_t start = shape.start.adjustment.y, end = shape.end.adjustment.y;
    if (start != kind.height || end != start) text += '@' + std::to_string(start);
    return end != start ? text + '/' + std::to_string(end) : text;
}

}  // namespace

void add_shapes(int16_t staff, int16_t layer, const std::string& shapes) {
    std::istringstream in(shapes);
    for (std::string shape; std::getline(in, shape, ',');) add_shape(staff, layer, shape);
}

std::string shapes_text(int16_t staff, int16_t layer) {
    std::string text;
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);) {
        const SMARTSHAPE shape(number);
        const Kind* kind = std::ranges::find(kKinds, shape.preset(), &Kind::preset);
        int16_t its_layer = 0, voice;
        if (shape.is_on_entries()) GetEndPointLayer(shape.GetEntryStartPt(), its_layer, voice);
        if (kind != std::end(kKinds) && shape.start.point.staff == staff && its_layer == layer)
            text += (text.empty() ? "" : ", ") + shape_text(shape, *kind, layer);
    }
    return text;
}

}  // namespace support
