#include "support/score_frame.h"

#include <functional>
#include <map>
#include <sstream>
#include <stdexcept>

#include "engine/engraving/expressions/tempo_marks.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/composite_metre.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/page_texts.h"
#include "support/score_extras.h"
#include "support/score_marks.h"

namespace support {
namespace {

using In = std::istream;

int16_t read_number(In& in) {
    int16_t number = 0;
    in >> number;
    return number;
}
std::pair<int16_t, int16_t> read_range(In& in) {
    const int16_t first = read_number(in);
    return {first, in.peek() == '-' && in.get() ? read_number(in) : first};
}
// Empty when a text or the end comes first.
std::string read_word(In& in) {
    std::string word;
    if ((in >> std::ws).peek() != '"') in >> word;
    return word;
}
template <class Value>
Value read_choice(In& in, const std::map<std::string, Value>& choices) {
    return choices.at(read_word(in));
}

// 0 when no text follows.
int16_t read_block(In& in, int16_t size, uint16_t effects = 0) {
    if ((in >> std::ws).peek() != '"') return 0;
    const int16_t font = OrvenaFonts[kFontTextBlocks].id;
    NEWTEXTBLOCK block;
    block.rawText =
        CreateRawTextBlock(CreateFontFormatString(font) + CreateSizeFormatString(size) +
                               CreateEfxFormatString(effects) + ToDocumentText(read_quoted(in), font),
                           kBlockText);
    return int16_t(block.SaveNEWTEXTBLOCK(0));
}

void read_name(In& in) {
    const int16_t number = read_number(in);
    STAFFSPEC staff(number);
    staff.fullNameBlock = read_block(in, 14);
    staff.abbrevNameBlock = read_block(in, 14);
    staff.SaveStaffSpec(number);
}

void read_group(In& in, BracketType kind, int16_t place) {
    NEWGROUP group;
    std::tie(group.firstStaff, group.lastStaff) = read_range(in);
    group.bracketKind = kind, group.bracketHorz = place;
    group.SetBarlineStyle(read_choice<NEWGROUP_BARSTYLE>(
        in, {{"", kBarlinesThroughGaps}, {"apart", kBarlinesOnStaves}, {"between", kBarlinesOnlyInGaps}}));
    group.fullNameBlock = read_block(in, 14);
    group.abbrevNameBlock = read_block(in, 14);
    group.SetShowName(true);
    group.SaveNewGroup(kScoreStaves, NEWGROUP::GetNewGroupID(kScoreStaves));
}

void read_distances(In& in) {
    IULIST staves(kScoreStaves);
    for (int32_t i = 1; i < staves.count(); ++i)
        staves[i].separation = staves[i - 1].separation - OVPU(read_number(in));
    staves.Save(kScoreStaves, false);
}

void read_page_text(In& in, int16_t size, HRZALIGN across, VRTALIGN down, int16_t y) {
    PageTextAssign text;
    const bool everywhere = down == kAlignBottom;
    text.textBlock = uint16_t(read_block(in, size));
    text.y = y;
    text.firstPage = 1, text.lastPage = everywhere ? 0 : 1;
    text.SetAlignHorzLeft(across);
    text.SetAlignVert(down);
    text.SavePageTextAssign(everywhere ? 0 : 1, -1);
}

void read_numbers(In& in) {
    MeasNumbRegion region = MeasNumbRegion::new_region();
    region.interval = read_number(in);
    region.fontEffects = kFontItalic;
    region.yOffset = 42;
    if (GetPickupValue(1) > 0) region.startMeas = 2;
    in.clear();
    if (read_word(in) == "boxed") {
        region.view |= kNumberEnclosed;
        region.enclosure.ResetEnclosure();
        region.enclosure.horzMargin = region.enclosure.vertMargin = 9;
    }
    region.SaveMeasNumbRegion(0);
}

template <class Change>
void change_measure(int16_t measure, Change change) {
    MSPEC record(measure);
    change(record);
    record.SaveMSPEC();
}

void read_barline(In& in) {
    change_measure(read_number(in), [&](MSPEC& record) {
        record.SetBarline(false, read_choice<Barline>(in, {{"none", kNoBarline},
                                                           {"double", kDoubleBarline},
                                                           {"dashed", kDashedBarline},
                                                           {"thick", kThickBarline},
                                                           {"final", kFinalBarline}}));
    });
}

void read_break(In& in) {
    change_measure(read_number(in), [](MSPEC& record) { record.flags2 |= kSystemBreak; });
}

void read_metre(In& in) {
    const int16_t measure = read_number(in);
    COMPTIMESIG lists;
    int16_t group = 0, element = 0;
    do {
        lists.AddUpper(group, element++, {uint16_t(read_number(in))});
        if (in.peek() != '/') continue;
        in.get();
        lists.AddLower(group++, 0, {uint16_t(kWholeNote.value / read_number(in))});
        element = 0;
    } while (in.get() == '+');
    TIMESIG metre;
    metre.SetTimeSig(int16_t(TIMEUPPER::GetNewCmper()), int16_t(TIMELOWER::GetNewCmper()), true, true);
    lists.SaveUpper(metre.beats);
    lists.SaveLower(metre.beatDur);
    change_measure(measure, [&](MSPEC& record) { record.SetTimeSig(metre); });
}

void read_sign(In& in) {
    const int16_t measure = read_number(in);
    TextRepeatDef definition;
    definition.SetOrvenaFont({OrvenaFonts[kFontTextBlocks].id, 12, kFontBold | kFontItalic});
    definition.SetJustification(read_choice<TextRepeatJustification>(
        in, {{"left", kTextRepeatLeft}, {"right", kTextRepeatRight}, {"centre", kTextRepeatCentre}}));
    TextRepeatAssign assignment;
    assignment.defNum = TextRepeatDef::GetNewCmper();
    assignment.vertOffset = 48;
    assignment.SetTopStaffOnly(true);
    definition.SaveTextRepeatDef(assignment.defNum);
    TextRepeatDef::SaveText(assignment.defNum, read_quoted(in >> std::ws));
    assignment.SaveTextRepeatAssign(measure, -1);
    change_measure(measure, [](MSPEC& record) { record.flags2 |= kHasTextRepeats; });
}

void read_rest(In& in) {
    const auto [first, last] = read_range(in);
    MULTIMEASREST rest(DefaultMultiMeasRest);
    rest.endMeasure = int16_t(last + 1);
    if (read_word(in) == "symbols") rest.restFlags |= kRestUsesSymbols;
    rest.Save(first);
}

// To measures of a staff, which both come next.
template <class Read>
void apply_style(In& in, Read read) {
    const int16_t staff = read_number(in);
    const auto [first, last] = read_range(in);
    STAFFSTYLE style;
    read(style);
    const int16_t number = STAFFSTYLE::GetNewStaffStyleCmper();
    style.SaveStaffStyle(number);
    bool warn = false;
    STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(number, staff, {first, 0, last, kMeasureEnd}, warn, false);
}

void read_notation(In& in) {
    apply_style(in, [&](STAFFSTYLE& style) {
        style.SetAlternateNotationStuff(
            true, {.style = read_choice<AlternateNotation>(in, {{"slashes", kSlashNotation},
                                                                {"rhythm", kRhythmicNotation},
                                                                {"bar", kOneBarRepeat},
                                                                {"two-bars", kTwoBarRepeat},
                                                                {"blank", kBlankNotation},
                                                                {"rests", kRestsOnly}})});
    });
}

void read_hidden(In& in) {
    apply_style(in, [](STAFFSTYLE& style) { style.staffOptions = style.staffOptionsMask = kStaffIsHidden; });
}

void read_tempo(In& in) {
    const int16_t measure = read_number(in), beat = read_number(in);
    if (!ExistOrvenaFont(OrvenaFonts[kFontExpressions].id)) SetupTamsorFonts();  // its text names the font
    SetTempoMark(measure, 0, "", ODU(beat), read_number(in));
}

template <class Change>
void change_staff(In& in, Change change) {
    const int16_t number = read_number(in);
    STAFFSPEC staff(number);
    change(staff);
    staff.SaveStaffSpec(number);
}

void read_tablature(In& in) {
    change_staff(in, [&](STAFFSPEC& staff) {
        staff.staffFlags |= kStaffIsTablature;
        staff.fretInstrument = int16_t(KCFretInst::GetNextCmper());
        KCFretInst().SaveFretInst(uint16_t(staff.fretInstrument), true);
        staff.SetStaffSpecToTabDefaults(false);
        set_bits(staff.stemSettings, kStaffShowsStems, read_word(in) == "stems");
        staff.SetStaffSpecToTabDefaults(true);
        staff.stemSettings |= kTabErasesLines;
    });
}

void read_drums(In& in) {
    change_staff(in, [](STAFFSPEC& staff) {
        staff.staffFlags |= kStaffIsPercussion;
        staff.staffOptions |= kStaffHidesKeys;
    });
}

void read_lines(In& in) {
    change_staff(in,
                 [&](STAFFSPEC& staff) { staff.FactoryStaffSetup(read_number(in) ? kOneLine : kNoLines); });
}

void read_crossing(In& in) {
    const int16_t staff = read_number(in), measure = read_number(in), other = read_number(in);
    TGRAF frame;
    frame.fetch_GHFRAME(staff, measure, 0);
    while (const int16_t place = read_number(in)) {
        TENTRY& entry = *frame.entry(int16_t(place - 1));
        entry.flags |= kHasCrossStaffNotes;
        for (int i = 0; i < entry.numNotes; ++i) {
            entry.notes[i].set(kCrossStaffNote, true);
            CROSSSTAF::SaveCross(entry.entnum, int16_t(entry.notes[i].id()), other);
        }
    }
    frame.SaveTGRAF(staff, measure, 0, nullptr, kLeaveTies, false, false, false);
}

}  // namespace

bool read_frame_line(const std::string& line) {
    static const std::map<std::string, std::function<void(In&)>> readers = {
        {"name", read_name},
        {"brace", [](In& in) { read_group(in, kPianoBrace, -12); }},
        {"bracket", [](In& in) { read_group(in, kGroupBracket, -12); }},
        {"subbracket", [](In& in) { read_group(in, kThinBracket, -24); }},
        {"square", [](In& in) { read_group(in, kStraightBracket, -12); }},
        {"line", [](In& in) { read_group(in, kThickLine, -12); }},
        {"distances", read_distances},
        {"title", [](In& in) { read_page_text(in, 24, kAlignCentre, kAlignTop, 0); }},
        {"subtitle", [](In& in) { read_page_text(in, 12, kAlignCentre, kAlignTop, -115); }},
        {"composer", [](In& in) { read_page_text(in, 11, kAlignRight, kAlignTop, -170); }},
        {"footer", [](In& in) { read_page_text(in, 8, kAlignCentre, kAlignBottom, -60); }},
        {"numbers", read_numbers},
        {"barline", read_barline},
        {"break", read_break},
        {"metre", read_metre},
        {"sign", read_sign},
        {"rest", read_rest},
        {"notation", read_notation},
        {"hidden", read_hidden},
        {"tablature", read_tablature},
        {"tempo", read_tempo},
        {"top", [](In& in) { uPageFormat.firstSystemTop = int16_t(-read_number(in)); }},
        {"apart", [](In& in) { uPageFormat.systemDistance = int16_t(-read_number(in)); }},
        {"drums", read_drums},
        {"lines", read_lines},
        {"cross", read_crossing},
        {"fretboards", read_fretboards},
        {"capo", read_capo},
        {"ossia", read_measure_ossia},
        {"page-ossia", read_page_ossia},
    };
    std::istringstream in(line);
    const auto reader = readers.find(read_word(in));
    if (reader != readers.end()) reader->second(in);
    return reader != readers.end();
}

}  // namespace support
