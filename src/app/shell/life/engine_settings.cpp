// The engine's own settings, which it can't store by itself: their places in the file, and the commands that
// change them.
#include <array>
#include <bit>
#include <cmath>

#include "app/dialogs/items/user_units.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/fonts/font_annotation.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/pitch/spelling.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/transcription/chopping.h"
#include "engine/utility/asks.h"
#include "engine/utility/files/byte_order.h"
#include "engine/utility/texts/key_names.h"
#include "engine/utility/texts/texts.h"
#include "texts/2900-lyric-edits.h"

namespace {

const Preferences kStoredEngineSettings{
    Preference(236, UnitsOfMeasurement).within(kUnitOVPUs, kUnitSpaces),
    Preference(246, softEBEATS),
    Preference(370, DottedRestsAreLegalInSimpleMeter),
    Preference(946, DottedRestsAreLegalInCompoundMeter),
    Preference(
        388, 0, [] { return int16_t(GetMIDIPitchRepType()); }, SetMIDIPitchRepType),
    Preference(390, 0, GetMIDIPitchRepValue, SetMIDIPitchRepValue),
    Preference(386, true, GetTranslateMeasureNumbers, SetTranslateMeasureNumbers),
    Preference(440, RecalcGlobals.reflow).within(0, 1),
    Preference(442, RecalcGlobals.repage).within(0, 1),
    Preference(444, RecalcGlobals.respace).within(0, 1),
    Preference(446, RecalcGlobals.resetSystems).within(0, 1),
    Preference(448, RecalcGlobals.autoUpdate).within(0, 1),
    Preference(500, true, GetUndoPastSave, SetUndoPastSave),
    Preference(504, AutoMusicSpacing),
    Preference(780, 75, HiddenTextShade::GetShade, HiddenTextShade::SetShade).within(0, 100),
    Preference(872, false, GetAntiAliasBarlines, SetAntiAliasBarlines),
    Preference(874, false, GetAntiAliasStafflines, SetAntiAliasStafflines),
};

// ---- the spacing of documents that have none of their own

// The one number of the file that has its low byte first.
int32_t get_spacing_ratio() { return reversed_bytes(std::bit_cast<int32_t>(OldLayoutOptions.ratio)); }

void set_spacing_ratio(int32_t stored) {
    const float ratio = std::bit_cast<float>(reversed_bytes(stored));
    OldLayoutOptions.ratio = std::isnormal(ratio) && ratio > 0 ? ratio : LAYOUT_OPTIONS().ratio;
}

const Preferences kSpacing{
    Preference(178, OldLayoutOptions.layoutType).within(kNoSpacing, kClampWidths),
    Preference(180, OldLayoutOptions.switches),
    Preference(182, OldLayoutOptions.minMeasureWidth).within(0, INT16_MAX),
    Preference(184, OldLayoutOptions.maxMeasureWidth).within(1, INT16_MAX),
    Preference(330, OldLayoutOptions.minDistance),
    Preference(470, OldLayoutOptions.minTieDistance),
    Preference(556, OldLayoutOptions.useAllotments),
    Preference(558, OldLayoutOptions.referenceDuration).wide().within(1, INT16_MAX),
    Preference(562, OldLayoutOptions.referenceWidth).wide().within(1, INT16_MAX),
    Preference(566, get_spacing_ratio(), get_spacing_ratio, set_spacing_ratio).wide(),
};

// ---- colours: a version of 32 bits, then 16-bit words

// From the order of the file to that of memory, or back.
void reverse_color_block(std::string& block) {
    std::reverse(block.begin(), block.begin() + sizeof(uint32_t));
    for (size_t i = sizeof(uint32_t); i + 1 < block.size(); i += 2) std::swap(block[i], block[i + 1]);
}

std::string get_colors() {
    const COLOR_PREFS colors = GetColorPrefs();
    std::string block(reinterpret_cast<const char*>(&colors), sizeof colors);
    reverse_color_block(block);
    return block;
}

void set_colors(std::string_view stored) {
    static const COLOR_PREFS kFactory = GetColorPrefs();
    UseColorPrefs(std::as_bytes(std::span(&kFactory, 1)));
    if (stored.size() < sizeof(uint32_t)) return;
    std::string block(stored);
    reverse_color_block(block);
    UseColorPrefs(std::as_bytes(std::span(block)));
}

// ---- spelling

constexpr int32_t kSpellingVersion = 0x01000000;
constexpr size_t kModePlace = 4, kCountPlace = 6, kSwitchesPlace = 8;
constexpr size_t kSpellingSize = kSwitchesPlace + 2 * kSpellingTableBytes;
using SpellingTables = std::array<uint8_t, kSpellingTableBytes>;

std::string get_spelling() {
    SpellingTables tables;
    std::string block;
    PutNumberInBlock(block, 0, kSpellingVersion, 4);
    PutNumberInBlock(block, kModePlace, GetChromaticSpellingMode());
    PutNumberInBlock(block, kCountPlace, GetSpellingTables(tables.data()));
    for (const uint8_t flat : tables) PutNumberInBlock(block, block.size(), flat);
    return block;
}

void set_spelling(std::string_view block) {
    static const std::string kFactory = get_spelling();
    if (NumberInBlock(block, 0, 4) != kSpellingVersion ||
        uint32_t(NumberInBlock(block, kModePlace)) > SP_CHROMATIC_TABLE)
        block = kFactory;
    SpellingTables tables;
    for (size_t i = 0; i < tables.size(); ++i) tables[i] = NumberInBlock(block, kSwitchesPlace + 2 * i) != 0;
    SetChromaticSpellingMode(SP_CHROMATIC_MODE(NumberInBlock(block, kModePlace)));
    SetSpellingTables(tables.data(), kSpellingTableBytes);
}

const PreferenceBlocks kBlocks{
    {.number = 271, .get = get_colors, .set = set_colors},
    {.number = 276, .size = kSpellingSize, .get = get_spelling, .set = set_spelling},
};

// ---- commands

void toggle_automatic_layout() {
    const StSuspendTool suspended;
    RecalcGlobals.autoUpdate = !RecalcGlobals.autoUpdate;
    if (RecalcGlobals.autoUpdate) DoUpdateLayout(false, false, true);
}

void update_lyric_lines() {
    Edit edit(kUndoLyricLines);
    UpdateHyphensAndWordExtensions(true, true, 0, true);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

const Commands kCommands{
    {.code = command("SaPR"), .run = SaveProgramOptions},
    {.code = command("AMuS"),
     .run = [] { AutoMusicSpacing = !AutoMusicSpacing; },
     .checked = [] { return AutoMusicSpacing; }},
    {.code = command("AULa"),
     .run = toggle_automatic_layout,
     .enabled = DocumentInFront,
     .checked = [] { return RecalcGlobals.autoUpdate != 0; }},
    {.code = command("UpLa"),
     .run = [] { DoUpdateLayout(OptionHeld(), false, true); },
     .enabled = DocumentInFront},
    {.code = command("ULRG"),
     .run = [] { DoUpdateLayout(OptionHeld(), true, true); },
     .enabled = DocumentInFront},
    {.code = command("UpLy"), .run = update_lyric_lines, .enabled = DocumentInFront},
};

void load_font_annotations() {
    if (FolderSpec folder; GetInitialFolder(folder, kFontAnnotationFolder, true))
        font_annotations().LoadFiles(folder);
}

const StartUpStep kFontAnnotations(Stage::kEngine, load_font_annotations);

}  // namespace
