// The engine's own settings, which it can't store by itself: their places in the file, and the commands that
// change them.
#include <array>

#include "app/dialogs/user_units.h"
#include "app/shell/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/preferences.h"
#include "app/shell/start_up.h"
#include "engine/graphics/colors.h"
#include "engine/graphics/font_annotation.h"
#include "engine/graphics/paint.h"
#include "engine/layout/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/measure_numbers.h"
#include "engine/score/spelling.h"
#include "engine/store/undo_steps.h"
#include "engine/utility/asks.h"

namespace {

const Preferences kStored{
    Preference(236, UnitsOfMeasurement).within(kUnitOVPUs, kUnitSpaces),
    Preference(386, true, GetTranslateMeasureNumbers, SetTranslateMeasureNumbers),
    Preference(440, RecalcGlobals.reflow).within(0, 1),
    Preference(442, RecalcGlobals.repage).within(0, 1),
    Preference(444, RecalcGlobals.respace).within(0, 1),
    Preference(446, RecalcGlobals.resetSystems).within(0, 1),
    Preference(448, RecalcGlobals.autoUpdate).within(0, 1),
    Preference(500, true, GetUndoPastSave, SetUndoPastSave),
    Preference(502, 100, GetMaxUndoLevels, SetMaxUndoLevels).within(1, INT16_MAX),
    Preference(504, AutoMusicSpacing),
    Preference(780, 75, HiddenTextShade::GetShade, HiddenTextShade::SetShade).within(0, 100),
    Preference(872, false, GetAntiAliasBarlines, SetAntiAliasBarlines),
    Preference(874, false, GetAntiAliasStafflines, SetAntiAliasStafflines),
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
};

void load_font_annotations() {
    if (FolderSpec folder; GetInitialFolder(folder, kFontAnnotationFolder, true))
        font_annotations().LoadFiles(folder);
}

const StartUpStep kFontAnnotations(Stage::kEngine, load_font_annotations);

}  // namespace
