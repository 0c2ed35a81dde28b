#include "app/tools/special/drag_step.h"

#include <algorithm>
#include <optional>

#include "app/dialogs/items/user_units.h"
#include "app/shell/message_bar.h"
#include "app/tools/note_parts/part_records.h"
#include "app/tools/selection_table.h"
#include "app/tools/special/special_tools.h"
#include "engine/engraving/beams/beam_alterations.h"
#include "engine/engraving/notes/dots.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/tags.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/entries/note_details.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "texts/10224-special-tools.h"

namespace special {
namespace {

constexpr uint16_t kAccidentalHasHeight = 0x0002;  // ACCIALTER::flags

// What the message bar says of one handle.
struct Offsets {
    int16_t horz = 0, vert = 0;
    bool operator==(const Offsets&) const = default;
};
using Told = std::optional<Offsets>;

// Null without its entry in the frame, or without such a struct.
template <class Stuff>
const Stuff* stuff_of(const SELECTIONS& handle) {
    return sel_tgfent(handle.GetEntryNumber()) ? std::any_cast<Stuff>(&handle.aux) : nullptr;
}

// ---- entries, noteheads and accidentals

void adjust_entry(Step& step, SELECTIONS& handle) {
    TENTRY* entry = sel_tgfent(handle.GetEntryNumber());
    if (!entry) return;
    entry->posOffset = OVPU(saturated<int16_t>((entry->posOffset + step.by.x).value));
    handle.MoveSelectHandle(step.dots.h, 0);
}
Told entry_offsets(const SELECTIONS& handle) {
    const TENTRY* entry = sel_tgfent(handle.GetEntryNumber());
    return entry ? Told(Offsets{saturated<int16_t>(entry->posOffset.value)}) : Told();
}

void adjust_notehead(Step& step, SELECTIONS& handle) {
    const auto* stuff = stuff_of<NoteSelectStuff>(handle);
    if (!stuff) return;
    NOTEALTER head(handle.GetEntryNumber(), int16_t(stuff->note.id()));
    const bool rises = head.flags & kNoteheadHasHeight;
    shift(head.horzOffset, step.by.x);
    if (rises) shift(head.vertOffset, step.by.y);
    head.SaveNoteAlter(handle.GetEntryNumber());
    sel_tgfent(handle.GetEntryNumber())->flags |= kHasNoteAlterations;
    handle.MoveSelectHandle(step.dots.h, rises ? step.dots.v : DUNIT());
}
Told notehead_offsets(const SELECTIONS& handle) {
    const auto* stuff = stuff_of<NoteSelectStuff>(handle);
    return Offsets{stuff ? NOTEALTER(handle.GetEntryNumber(), int16_t(stuff->note.id())).horzOffset
                         : int16_t(0)};
}

void adjust_accidental(Step& step, SELECTIONS& handle) {
    const auto* drawn = stuff_of<AcciSelectStuff>(handle);
    if (!drawn) return;
    ACCIALTER sign;
    if (sign.LoadAcciAlter(handle.GetEntryNumber(), drawn->noteID) < 0) {
        if (!UseNewAcciPositioning) shift(sign.horzOffset, drawn->horz);
        shift(sign.vertOffset, drawn->vert);
    }
    const bool rises = sign.flags & kAccidentalHasHeight;
    shift(sign.horzOffset, step.by.x);
    if (rises) shift(sign.vertOffset, step.by.y);
    sign.SaveAcciAlter(handle.GetEntryNumber(), drawn->noteID);
    sel_tgfent(handle.GetEntryNumber())->flags |= kHasNoteAlterations;
    handle.MoveSelectHandle(step.dots.h, rises ? step.dots.v : DUNIT());
}
Told accidental_offsets(const SELECTIONS& handle) {
    const auto* drawn = stuff_of<AcciSelectStuff>(handle);
    const ACCIALTER sign = drawn ? ACCIALTER(handle.GetEntryNumber(), drawn->noteID) : ACCIALTER();
    return Offsets{sign.horzOffset, sign.vertOffset};
}

// ---- stems; these, and beams, are only moved once they have a record

int16_t stem_tag() { return CurSpTool == kStemAdjustTool ? kStemTag : kBeamedStemTag; }

void adjust_stem(Step& step, SELECTIONS& handle) {
    StemAdjustment stem;
    if (!LoadEntryDetail(stem_tag(), handle.GetEntryNumber(), 0, &stem)) return;
    const bool up = handle.data[kUpperStemEndWord];
    const auto moved = [&](int horz, bool is_dragged) {
        return saturated<int8_t>(int64_t(horz) + (is_dragged ? step.by.x.value : 0));
    };
    shift(up ? stem.upEnd : stem.downEnd, step.by.y);
    stem.set_horz(moved(stem.up_horz(), up), moved(stem.down_horz(), !up));
    SaveEntryDetail(stem_tag(), handle.GetEntryNumber(), 0, &stem);
    handle.MoveSelectHandle(step.dots.h, step.dots.v);
}
Told stem_offsets(const SELECTIONS& handle) {
    StemAdjustment stem;
    if (!LoadEntryDetail(stem_tag(), handle.GetEntryNumber(), 0, &stem)) return Offsets{};
    return handle.data[kUpperStemEndWord] ? Offsets{int16_t(stem.up_horz()), stem.upEnd}
                                          : Offsets{int16_t(stem.down_horz()), stem.downEnd};
}

bool load_custom_stem(const SELECTIONS& handle, CustomStem& stem) {
    return (handle.tag == kCustomUpStemTag || handle.tag == kCustomDownStemTag) &&
           LoadEntryDetail(handle.tag, handle.GetEntryNumber(), handle.inci, &stem);
}
void adjust_custom_stem(Step& step, SELECTIONS& handle) {
    CustomStem stem;
    if (!load_custom_stem(handle, stem)) return;
    shift(stem.horzOffset, step.by.x), shift(stem.vertOffset, step.by.y);
    SaveEntryDetail(handle.tag, handle.GetEntryNumber(), handle.inci, &stem);
    handle.MoveSelectHandle(step.dots.h, step.dots.v);
}
Told custom_stem_offsets(const SELECTIONS& handle) {
    CustomStem stem;
    return load_custom_stem(handle, stem) ? Offsets{stem.horzOffset, stem.vertOffset} : Offsets{};
}

// ---- beams

bool is_beam_end(const SELECTIONS& handle) { return handle.tag == kBeamEndTag; }
bool may_edit(const Step& step, const SELECTIONS& handle) {
    return !is_beam_end(handle) || step.drag.editEndHandles;
}

// The tag of beams above follows that of those below.
int16_t beam_tag(int16_t below, const SELECTIONS& handle) {
    return int16_t(below + (handle.data[kBeamUpWord] != 0));
}
int16_t beam_alteration_tag(const SELECTIONS& handle) {
    return beam_tag(CurSpTool == kSecondaryBeamAdjustTool ? kDownSecondaryBeamTag : kDownBeamTag, handle);
}
bool load_beam(const SELECTIONS& handle, BEAMALT& beam) {
    return LoadBeamAlt(beam, beam_alteration_tag(handle), handle.GetEntryNumber(), handle.inci);
}

// One that was made in another beaming style starts anew.
bool change_beam(const SELECTIONS& handle, auto change) {
    BEAMALT beam;
    if (!load_beam(handle, beam)) return false;
    if (beam.style != gBeamingStyle) beam = {.level = beam.level, .style = gBeamingStyle};
    change(beam);
    return SaveBeamAlt(beam, beam_alteration_tag(handle), handle.GetEntryNumber(), handle.inci) >= 0;
}

void adjust_beam(Step& step, SELECTIONS& handle) {
    const bool changed = change_beam(handle, [&](BEAMALT& beam) {
        if (may_edit(step, handle)) shift(is_beam_end(handle) ? beam.rise : beam.leftVert, step.by.y);
    });
    const bool goes_sideways =
        CurSpTool == kSecondaryBeamAdjustTool && !(is_beam_end(handle) && step.drag.editEndHandles);
    if (changed) handle.MoveSelectHandle(goes_sideways ? step.dots.h : DUNIT(), step.dots.v);
}
Told beam_offsets(const SELECTIONS& handle) {
    BEAMALT beam;
    load_beam(handle, beam);
    Offsets offsets =
        is_beam_end(handle) ? Offsets{beam.run, beam.rise} : Offsets{beam.leftHorz, beam.leftVert};
    if (CurSpTool == kBeamAdjustTool) offsets.horz = 0;
    return offsets;
}

// In OFIX.
int32_t width_of(const BEAMALT& beam) {
    const GState& state = GState::CurGState;
    const int32_t drawing = rounded(100 * state.document_scaling);
    if (beam.thickness >= 0) return beam.thickness;
    return drawing ? scaled(DefBeamWidth.value, rounded(100 * state.font_scaling), drawing)
                   : DefBeamWidth.value;
}
void adjust_beam_width(Step& step, SELECTIONS& handle) {
    if (step.fine.y == 0) return;
    change_beam(handle, [&](BEAMALT& beam) {
        if (may_edit(step, handle))
            beam.thickness =
                saturated<int16_t>(std::max<int64_t>(int64_t(width_of(beam)) - step.fine.y.value, 0));
    });
}
Told beam_width(const SELECTIONS& handle) {
    BEAMALT beam;
    return Offsets{load_beam(handle, beam) ? saturated<int16_t>(width_of(beam)) : int16_t(0)};
}

void adjust_extension(Step& step, SELECTIONS& handle) {
    const int16_t tag = beam_tag(kDownBeamExtensionTag, handle);
    BeamExtension extension;
    if (!LoadEntryDetail(tag, handle.GetEntryNumber(), 0, &extension)) return;
    shift(is_beam_end(handle) ? extension.right : extension.left, step.by.x);
    SaveEntryDetail(tag, handle.GetEntryNumber(), 0, &extension);
    handle.MoveSelectHandle(step.dots.h, 0);
}
Told extension_offsets(const SELECTIONS& handle) {
    BeamExtension extension;
    if (!LoadEntryDetail(beam_tag(kDownBeamExtensionTag, handle), handle.GetEntryNumber(), 0, &extension))
        return Offsets{};
    return Offsets{is_beam_end(handle) ? extension.right : extension.left};
}

// ---- dots

bool IsFirstDot(const SELECTIONS& handle) {
    const auto* stuff = std::any_cast<DotSelectStuff>(&handle.aux);
    return !stuff || stuff->firstDot;
}

DOTOFFSET LoadDotAlteration(const SELECTIONS& handle) {
    const auto* stuff = stuff_of<DotSelectStuff>(handle);
    if (!stuff) return {};
    const auto note = int16_t(stuff->note.id());
    const bool is_altered = sel_tgfent(handle.GetEntryNumber())->flags & kHasDotOrTieAlterations;
    if (DOTOFFSET dots; is_altered && dots.LoadDotOffset(handle.GetEntryNumber(), note) >= 0) return dots;
    return {.noteID = note, .spacing = saturated<int16_t>(uDOTOFFSET.value)};
}

// The first one moves all; the last one spreads them, by at least one OVPU.
void adjust_dots(Step& step, SELECTIONS& handle) {
    TENTRY* entry = stuff_of<DotSelectStuff>(handle) ? sel_tgfent(handle.GetEntryNumber()) : nullptr;
    const int count = entry ? CountDots(entry->duration) : 0;
    if (!count) return;
    DOTOFFSET dots = LoadDotAlteration(handle);
    if (IsFirstDot(handle)) {
        shift(dots.horzOffset, step.by.x), shift(dots.vertOffset, step.by.y);
        handle.MoveSelectHandle(step.dots.h, step.dots.v);
    } else {
        const bool too_small = step.by.x != 0 && std::abs(step.by.x.value) < count;
        const OVPU right = too_small ? OVPU(step.by.x < 0 ? -count : count) : step.by.x;
        shift(dots.spacing, OVPU(right.value / count));
        handle.MoveSelectHandle(too_small ? GState::CurGState.OVPUtoHUNIT_X(right) : step.dots.h, 0);
    }
    entry->flags |= kHasDotOrTieAlterations;
    SaveNoteDetail(kDotOffsetTag, entry->entnum, dots.noteID, &dots);
}
Told dot_offsets(const SELECTIONS& handle) {
    const DOTOFFSET dots = LoadDotAlteration(handle);
    return IsFirstDot(handle) ? Offsets{dots.horzOffset, dots.vertOffset} : Offsets{dots.spacing};
}

// ---- the tools; a drag means nothing to those that aren't here

struct Rule {
    SpecialTool tool;
    void (*adjust)(Step&, SELECTIONS&);
    Told (*told)(const SELECTIONS&);
    int32_t message;
};
constexpr Rule kRules[] = {
    {kEntryPositionTool, adjust_entry, entry_offsets, kNoteMoved},
    {kNoteHeadPositionTool, adjust_notehead, notehead_offsets, kNoteheadMoved},
    {kAccidentalPositionTool, adjust_accidental, accidental_offsets, kAccidentalMoved},
    {kStemAdjustTool, adjust_stem, stem_offsets, kStemEndMoved},
    {kCustomStemTool, adjust_custom_stem, custom_stem_offsets, kStemShapeMoved},
    {kBeamAdjustTool, adjust_beam, beam_offsets, kBeamMoved},
    {kBeamExtendTool, adjust_extension, extension_offsets, kBeamExtended},
    {kSecondaryBeamAdjustTool, adjust_beam, beam_offsets, kSecondaryBeamMoved},
    {kDotAdjustTool, adjust_dots, dot_offsets, kDotsMoved},
    {kBeamWidthTool, adjust_beam_width, beam_width, kBeamThickness},
    {kBeamStemAdjustTool, adjust_stem, stem_offsets, kBeamedStemMoved},
    {kTieShapeTool, adjust_tie, nullptr, 0},
};

bool show_message(const Rule& rule) {
    if (rule.tool == kTieShapeTool) return show_tie_message();
    Told shared;
    int32_t message = rule.message;
    for (const SELECTIONS& handle : SelectTable().selected()) {
        const Told told = rule.told(handle);
        if (told && shared && told != shared) return false;
        if (told) shared = told;
        message = IsFirstDot(handle) ? rule.message : kDotSpacingMessage;
    }
    if (shared && rule.tool == kBeamWidthTool)
        HardMessage(message, {length_text(shared->horz / 64.0)});
    else if (shared)
        DisplayOffsetMessage(message, shared->horz, shared->vert);
    return shared.has_value();
}

}  // namespace

std::string length_text(double ovpus) {
    std::string text = OVPUsToUserUnits(ovpus);
    return DecimalToLocal(text);
}

void DisplayOffsetMessage(int32_t text, int16_t horz, int16_t vert) {
    HardMessage(text, {length_text(horz), length_text(vert)});
}

}  // namespace special

void ST_DRAG_STUFF::DoDragAdjust(EHPOINT dots, OFIXPOINT distance) {
    const special::Rule* rule = std::ranges::find(special::kRules, CurSpTool, &special::Rule::tool);
    if (rule == std::end(special::kRules)) return HardResetMessage();
    const ESCALING scaling(float(dragScale) / 100);
    special::Step step{*this, dots, distance, {to_ovpu(distance.x), to_ovpu(distance.y)}};
    for (SELECTIONS* handle = dragHandle; handle; handle = SelectTable().NextSelect(handle, true))
        rule->adjust(step, *handle);
    if (!special::show_message(*rule)) HardResetMessage();
}
