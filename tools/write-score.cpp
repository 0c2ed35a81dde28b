// write-score DESCRIPTION PAPER FILE
//
// Writes a document that begins as an empty one, on Letter or A4, and is changed by each line "name: number"
// of the description; lines "articulation: ..." and "staff style: ..." say more. The build makes the default
// file with it.
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <iostream>
#include <map>
#include <sstream>

#include "app/documents/new_document.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "engine/files/document_saving.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_annotation.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/layout/passes/measure_signs.h"
#include "engine/layout/update.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/metatools.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/text/page_texts.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "platform/application.h"
#include "texts/10245-fretted-instruments.h"

namespace {

int16_t inches(double length) { return int16_t(std::lround(length * kOvpuPerInch.value)); }
OFIX spaces(double length) { return to_ofix(float(length * kStaffSpace.value)); }

void add_measures(double count) {
    MSPEC measure(1);
    while (CountMeasures() < count && measure.CreateMSPEC()) {
    }
    CreateDefaultTapTempoStaffNotes(1, CountMeasures(), false);
}

void set_measure_widths(double width) {
    for (int16_t number = 1; number <= CountMeasures(); ++number) {
        MSPEC measure(number);
        measure.width = inches(width);
        measure.SaveMSPEC();
    }
}

void set_margins(double width) {
    const int16_t in = inches(width), out = inches(-width);
    uPageFormat.leftPage = uPageFormat.rightPage = {out, in, in, out};
    uPageFormat.firstPageTop = out;
}

// In the middle of each page's foot.
void add_page_numbers(double size) {
    ORVENAFONT font = OrvenaFonts[kFontTextBlocks];
    font.size = int16_t(size);
    PageTextAssign number;
    number.textBlock = CreateTextBlock("^page(0)", font);
    number.firstPage = 1;
    number.y = inches(-0.25);
    number.SetAlignHorzLeft(kAlignCentre);
    number.SetAlignHorzRight(kAlignCentre);
    number.SetAlignVert(kAlignBottom);
    number.SavePageTextAssign(0, -1);
}

// In italics, above the clef of each line but the first.
void set_measure_numbers(double size) {
    ORVENAFONT& font = OrvenaFonts[kFontMeasureNumbers];
    font.size = int16_t(size);
    font.effects = kFontItalic;
    MeasNumbRegion region(0);
    region.fontSize = font.size;
    region.fontEffects = font.effects;
    region.yOffset = int16_t(2 * kStaffSpace.value);
    region.SaveMeasNumbRegion(0);
}

// They stand as high as its capitals.
void set_chord_accidentals(double size) {
    OrvenaFonts[kFontChordAlterations].size = int16_t(size);
    CSHARPLIFT = CNATURALLIFT = OVPU(size * 1.25);
    CFLATLIFT = OVPU(size * 0.7);
}

void set_tuplet_brackets(double on_beams) {
    DefaultTuplet.SetAutoBracketStyle(on_beams != 0 ? kTupletBracketAlways : kTupletBracketUnlessBeamed);
}

void set_brace_width(double width) {
    PianoBrace& brace = DefaultPianoBrace;
    brace.width = brace.innerReach = brace.outerReach = float(width * kStaffSpace.value);
    brace.thickness = 1;
    brace.middleThickness = brace.width * 0.42f;
}

// Those of metres, whose middle lies on their baseline.
void set_rest_counts(double height) {
    OrvenaFonts[kFontRestCounts] = OrvenaFonts[kFontTimeSignatures];
    DefaultMultiMeasRest.numberOffset = int16_t(height * kStaffSpace.value);
}

// Stems begin at the tips of crosses and diamonds.
void set_stem_connections(double on) {
    const auto tip = int16_t(spaces(0.3).value);
    doSTEMCONNECT = on != 0;
    StemConnections[0].upStemVert = tip;
    StemConnections[0].downStemVert = int16_t(-tip);
    HALFSLASHSTEMLIFT = to_ovpu(DefStemLift);
}

// Beside the guitar that every document has. The highest string comes first.
void add_fretted_instrument(int32_t name, std::initializer_list<int16_t> strings) {
    KCFretInst instrument;
    instrument.SetName(HardGetString(name).c_str());
    instrument.SetNumStrings(int16_t(strings.size()));
    for (int16_t string = 0; const int16_t key : strings) instrument.SetStringPitch(++string, key);
    instrument.SaveFretInst(KCFretInst::GetNextCmper(), true);
}

// With the second clef of tablature made for their four lines.
void add_bass_and_ukulele(double on) {
    if (on == 0) return;
    add_fretted_instrument(kBassGuitarName, {43, 38, 33, 28});
    add_fretted_instrument(kUkuleleName, {69, 64, 60, 67});
    CLEFDEF& clef = ClefChart[kLowTabClef] = ClefChart[kTabClef];
    clef.flags = kClefHasOwnFont;
    clef.font = OrvenaFonts[kFontClefs].id, clef.fontSize = 15;
    clef.staffPosition = -2, clef.baselineOffset = int16_t(spaces(-0.25).value);
}

// ---- articulations

void place_mark(ARTICULATION& mark, ArticulationPlace place, int offset) {
    mark.articFlags |= uint16_t(int(place) | kArticulationAutoHeight | kArticulationCentred);
    mark.defVert = int16_t(offset);
}

// Its symbols stand on or hang from their baselines; the middle of the space is to be their middle.
void centre_in_space(ARTICULATION& mark, int) {
    const ORVENAFONT font = mark.GetOrvenaFontMain();
    const auto lift = [&](uint8_t character) {
        const EFRECT box = GetCharBox(MetricsOf(font), character, float(font.size * kOvpuPerPoint));
        return int16_t(-std::lround((box.top + box.bottom) / 2));
    };
    mark.shapeFlags |= kArticulationInSpace;
    mark.mainVert = lift(mark.main_character()), mark.altVert = lift(mark.alt_character());
}

// Stems stand at the right of their heads when they rise, and else at the left.
void put_on_stem(ARTICULATION& mark, int offset) {
    constexpr int16_t kHalfHead = 13;
    place_mark(mark, kArticulationStemSide, offset);
    mark.articFlags |= kAltSymbolBelow;
    mark.mainHorz = kHalfHead, mark.altHorz = -kHalfHead;
}

// Wherever the note was clicked. It reaches half a space over the top note and under the bottom one.
void put_before_chord(ARTICULATION& mark, int gap) {
    constexpr int16_t kHalfHead = 14;
    place_mark(mark, kArticulationAbove, kStaffSpace.value / 2);
    const ORVENAFONT font = mark.GetOrvenaFontMain();
    const float size = float(font.size * kOvpuPerPoint);
    const double middle = MetricsOf(font).GetCharWidth(mark.main_character(), size) / 2;
    const EFRECT box = GetCharBox(MetricsOf(font), mark.main_character(), size);
    mark.mainHorz = int16_t(std::lround(middle - box.right) - kHalfHead - gap);
    set_field<5, 2>(mark.articFlags, kColumnOfSymbols);
}

const std::map<std::string, std::function<void(ARTICULATION&, int)>> kMarkWords = {
    {"by layer", [](ARTICULATION& mark, int offset) { place_mark(mark, kArticulationByLayer, offset); }},
    {"above", [](ARTICULATION& mark, int offset) { place_mark(mark, kArticulationAbove, offset); }},
    {"below", [](ARTICULATION& mark, int offset) { place_mark(mark, kArticulationBelow, offset); }},
    {"on the stem", put_on_stem},
    // Of letters on one baseline the tallest is so high: all of it stays off the staff.
    {"hanging", [](ARTICULATION& mark, int height) { mark.mainVert = int16_t(-height); }},
    {"in a space", centre_in_space},
    {"outside", [](ARTICULATION& mark, int) { mark.articFlags |= kArticulationOutsideStaff; }},
    {"before the chord", put_before_chord},
    {"row", [](ARTICULATION& mark, int) { set_field<5, 2>(mark.articFlags, kRowOfSymbols); }},
    {"length",
     [](ARTICULATION& mark, int percent) {
         mark.shapeFlags |= kArticulationPlays | kDurationIsPercent;
         mark.durTop = mark.durBottom = int16_t(percent);
     }},
    {"force",
     [](ARTICULATION& mark, int percent) {
         mark.shapeFlags |= kArticulationPlays | kVelocityIsPercent;
         mark.velTop = mark.velBottom = int16_t(percent);
     }},
};

// "111/153, by layer 16, in a space": its characters over and under the notes, then words of kMarkWords.
bool add_articulation(std::istream& words) {
    int above = 0, below = 0;
    if (!(words >> above)) return false;
    if (words.peek() == '/' && !(words.ignore() >> below)) return false;
    ARTICULATION mark;
    mark.SetOrvenaFontMain(OrvenaFonts[kFontMusic]), mark.SetOrvenaFontAlt(OrvenaFonts[kFontMusic]);
    mark.set_main_character(uint8_t(above)), mark.set_alt_character(uint8_t(below ? below : above));
    if (below) mark.articFlags = kAltSymbolBelow;

    for (std::string phrase; std::getline(words >> std::ws, phrase, ',');) {
        const std::string name = phrase.substr(0, phrase.find_last_not_of(" -0123456789") + 1);
        if (name.empty()) continue;
        if (!kMarkWords.contains(name)) return false;
        kMarkWords.at(name)(mark, std::atoi(phrase.c_str() + name.size()));
    }
    mark.SaveArticulation(ARTICULATION::GetNewArticCmper());
    return true;
}

// ---- staff styles

// Slashes and rhythms keep what is attached to their notes: chord symbols, dynamics.
void show_in_place_of_notes(STAFFSTYLE& style, AlternateNotation notation) {
    const bool has_notes = notation == kSlashNotation || notation == kRhythmicNotation;
    style.SetAlternateNotationStuff(
        true,
        {.style = notation, .showsOwnItems = has_notes, .showsOtherLayers = false, .showsOtherItems = false});
}

const std::map<std::string, std::function<void(STAFFSTYLE&)>> kStyleWords = {
    {"slashes", [](STAFFSTYLE& style) { show_in_place_of_notes(style, kSlashNotation); }},
    {"rhythm", [](STAFFSTYLE& style) { show_in_place_of_notes(style, kRhythmicNotation); }},
    {"one-bar repeats", [](STAFFSTYLE& style) { show_in_place_of_notes(style, kOneBarRepeat); }},
    {"two-bar repeats", [](STAFFSTYLE& style) { show_in_place_of_notes(style, kTwoBarRepeat); }},
    {"blank", [](STAFFSTYLE& style) { show_in_place_of_notes(style, kBlankNotation); }},
    {"one line",
     [](STAFFSTYLE& style) {
         style.styleItems |= kStyleSetsLines;
         style.FactoryStaffSetup(kOneLine);
     }},
    {"no stems",
     [](STAFFSTYLE& style) {
         style.stemSettingsMask |= kStaffShowsStems;
         set_bits(style.stemSettings, kStaffShowsStems, false);
     }},
    {"hidden",
     [](STAFFSTYLE& style) {
         style.staffOptionsMask |= kStaffIsHidden;
         set_bits(style.staffOptions, kStaffIsHidden, true);
     }},
};

// "Slash Notation, slashes": its name, then a word of kStyleWords.
bool add_staff_style(std::istream& words) {
    std::string name, what;
    std::getline(words >> std::ws, name, ',');
    std::getline(words >> std::ws, what);
    what.erase(what.find_last_not_of(' ') + 1);
    if (!kStyleWords.contains(what)) return false;
    STAFFSTYLE style;
    style.SetStyleName(name.c_str());
    kStyleWords.at(what)(style);
    return style.SaveStaffStyle(STAFFSTYLE::GetNewStaffStyleCmper());
}

const std::map<std::string, std::function<void(double)>> kLines = {
    {"measures", add_measures},
    {"measure width in inches", set_measure_widths},
    {"level hairpins", [](double on) { DefCrescHorizontal = on != 0; }},
    {"metres as signs", [](double on) { gTimeSigDoAbrvCommon = gTimeSigDoAbrvCut = on != 0; }},
    {"page margin in inches", set_margins},
    {"page percent", [](double percent) { uPageFormat.pagePercent = int16_t(percent); }},
    {"first system's top in inches", [](double top) { uPageFormat.firstSystemTop = inches(-top); }},
    {"first system's indent in inches", [](double left) { uPageFormat.firstSystemLeft = inches(left); }},
    {"system distance in inches", [](double distance) { uPageFormat.systemDistance = inches(-distance); }},
    {"staff distance in spaces", [](double distance) { gDefaultStaffSepar = to_ovpu(spaces(-distance)); }},
    {"room above a part's lines in spaces",
     [](double room) { ExtractPartsInfo.staffSpacing = int16_t(to_ovpu(spaces(-room)).value); }},
    {"quarter note in spaces",
     [](double room) { DefaultLayoutOptions.referenceWidth = to_ovpu(spaces(room)).value; }},
    {"least gap in spaces",
     [](double gap) { DefaultLayoutOptions.minDistance = to_ovpu(spaces(gap)).value; }},
    {"least gap between tied notes in spaces",
     [](double gap) { DefaultLayoutOptions.minTieDistance = to_ovpu(spaces(gap)).value; }},
    {"narrowest measure in spaces",
     [](double width) { DefaultLayoutOptions.minMeasureWidth = to_ovpu(spaces(width)).value; }},
    {"bass guitar and ukulele", add_bass_and_ukulele},
    {"page number size", add_page_numbers},
    {"measure number size", set_measure_numbers},
    {"chord accidental size", set_chord_accidentals},
    {"grace note percent", [](double percent) { GRACEPERC = int16_t(percent); }},
    {"tuplet brackets on beams", set_tuplet_brackets},
    {"tuplet bracket in spaces", [](double width) { DefTuplineWidth = spaces(width); }},
    {"staff line in spaces", [](double width) { DefStafflineWidth = spaces(width); }},
    {"ledger line in spaces", [](double width) { DefLegerlineWidth = spaces(width); }},
    {"barline in spaces", [](double width) { DefBarlineWidth = spaces(width); }},
    {"stems meet their heads", set_stem_connections},
    {"beam stub in spaces", [](double length) { uBeamStubLength = to_ovpu(spaces(length)); }},
    {"brace width in spaces", set_brace_width},
    {"rest count over the staff in spaces", set_rest_counts},
    {"slur tip in spaces", [](double width) { SmartSlurTipWidth = float(width * kStaffSpace.value); }},
    {"ending inset in spaces",
     [](double inset) { uRepeatBracketStartInset = uRepeatBracketEndInset = to_ovpu(spaces(inset)); }},
    {"eighths beamed over rests",
     [](double on) { set_bits(gBeamSettings, kFourEighthsInnerRests, on != 0); }},
    {"steepest beam in spaces", [](double rise) { uMAXSLOPE = to_ovpu(spaces(rise)); }},
    {"slur stretch in spaces",
     [](double most) { MaxSlurStretch = spaces(most), SlurStretchByPercent = false; }},
    {"slur lift in spaces", [](double most) { MaxSlurLift = spaces(most); }},
    {"stem in spaces", [](double width) { DefStemWidth = spaces(width); }},
};

bool follow(std::istream& description) {
    for (std::string line; std::getline(description, line);) {
        if (line.empty() || line.starts_with('#')) continue;
        std::istringstream words(line.substr(0, line.find('#')));
        std::string name;
        double number = 0;
        std::getline(words, name, ':');
        if (name == "articulation" && add_articulation(words)) continue;
        if (name == "staff style" && add_staff_style(words)) continue;
        if (!(words >> number) || !kLines.contains(name)) {
            std::cerr << "write-score: what does this mean? " << line << '\n';
            return false;
        }
        kLines.at(name)(number);
    }
    return description.eof();
}

void lay_out() {
    ExtractPartsInfo.pageFormat = uPageFormat;
    PAGESPEC page;
    page.InitToDefault(1, 1, uPageFormat);
    page.SavePageSpec(1);
    Force_UpdateLayout(true, -1, -1, true);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 4) {
        std::cerr << "write-score DESCRIPTION PAPER FILE\n";
        return EXIT_FAILURE;
    }
    std::ifstream description(argv[1]);
    PaperIsA4 = argv[2] == std::string_view("A4");
    ORVENAFILE file(std::filesystem::absolute(argv[3]));
    file.kind = kDocumentFile;
    const platform::Application application(argc, argv);  // fonts need one

    const StUndoOff no_undo;
    NewOrvenaDocument();
    InitNewTamsorDocument();
    SweepDeleteOthers(kClefKeyTag);  // no key calls a preset
    if (!follow(description)) return EXIT_FAILURE;
    lay_out();
    if (SaveMusicFile(file) == 0) return EXIT_SUCCESS;
    std::cerr << "write-score: can't write " << file.GetFullPath() << '\n';
    return EXIT_FAILURE;
}
