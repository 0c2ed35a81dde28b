#include "app/shell/palettes/palette_windows.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/program_options.h"
#include "app/shell/life/start_up.h"
#include "app/shell/palettes/palette_view.h"
#include "engine/utility/files/file_types.h"
#include "platform/windows/windows.h"

namespace {

constexpr int kUsualColumns = 3, kMostColumns = 20;
constexpr int16_t kNotRecorded = -1;

struct PaletteWindow {
    const PaletteID id;
    const int16_t kind;
    const TMXTOOLID parent;
    const Command toggle;
    const uint16_t shown_place;  // in the general settings
    const int16_t block;         // of its rows and columns

    int16_t stored_shown = kNotRecorded;
    int stored_columns = kUsualColumns;
    std::vector<TMXTOOLID> stored_order = {};  // the main palette has its tool sets instead
    bool closed_with_tool = false;
    std::optional<platform::Window> window = {};

    PaletteView& view() const { return static_cast<PaletteView&>(window->content()); }
    bool offered() const { return window && view().count() > 0; }
    bool visible() const { return window && window->visible(); }
    bool closes_with_tool() const {
        if (parent == TTID_SimpleEntry) return g_bAutoCloseSimpleEntryPalette;
        return parent != TTID_None && AutoClosePalettes;
    }
    void show() {
        if (offered() && !visible()) window->show();
    }
};

// From top to bottom.
PaletteWindow palettes[] = {
    {kMainPalette, 10, TTID_None, command("PaMn"), 344, 262},
    {kSimpleEntryPalette, 13, TTID_SimpleEntry, command("PaSi"), 346, 263},
    {kRestsPalette, 14, TTID_SimpleEntry, command("PaSR"), 554, 283},
    {kSmartShapePalette, 15, TTID_SmartShapes, command("PaSS"), 348, 264},
    {kSpecialToolsPalette, 17, TTID_SpecialTools, command("PaST"), 350, 267},
};

// ---- what is stored

// Orders of the main palette. No block has the number of the first set: it is an entry of its own type.
constexpr int kToolSets = 4;
std::vector<TMXTOOLID> gToolSets[kToolSets];
uint8_t gCurrentToolSetID = 0;

constexpr size_t kOrderEntry = 6;  // the tool, and two numbers that only its palette needs

std::optional<std::string> BlockOfOrder(const std::vector<TMXTOOLID>& order) {
    if (order.empty()) return {};
    std::string block(order.size() * kOrderEntry, '\0');
    for (size_t i = 0; i < order.size(); ++i) PutNumberInBlock(block, i * kOrderEntry, order[i]);
    return block;
}

std::vector<TMXTOOLID> OrderInBlock(std::string_view block) {
    std::vector<TMXTOOLID> order;
    for (size_t at = 0; at + kOrderEntry <= block.size(); at += kOrderEntry)
        order.push_back(TMXTOOLID(NumberInBlock(block, at)));
    return order;
}

PreferenceBlock ToolSetBlock(int set) {
    constexpr int16_t kBlockBeforeSets = 256;
    const auto get = [set] {
        if (const PaletteView* main = GetToolPalette(kMainPalette))
            gToolSets[gCurrentToolSetID] = main->palette().Order();
        return BlockOfOrder(gToolSets[set]);
    };
    const auto put = [set](std::string_view block) { gToolSets[set] = OrderInBlock(block); };
    const uint32_t type = set ? kPreferenceType : file_type("TSet");
    return {.number = int16_t(kBlockBeforeSets + set), .get = get, .set = put, .type = type};
}

PreferenceBlock OrderBlock(PaletteWindow& palette) {
    const auto get = [&palette] {
        return BlockOfOrder(palette.window ? palette.view().palette().Order() : palette.stored_order);
    };
    const auto put = [&palette](std::string_view block) { palette.stored_order = OrderInBlock(block); };
    return {.number = palette.block, .get = get, .set = put, .type = file_type("TSet")};
}

// A point, then all cells and those in sight as two rectangles. The window's place is kept with the main
// one's.
PreferenceBlock LayoutBlock(PaletteWindow& palette) {
    constexpr size_t kSize = 20, kRows = 8, kColumns = 10, kToThoseInSight = 8;
    const auto get = [&palette]() -> std::optional<std::string> {
        if (!palette.offered()) return {};
        std::string block(kSize, '\0');
        for (const size_t rectangle : {size_t(0), kToThoseInSight}) {
            PutNumberInBlock(block, rectangle + kRows, palette.view().rows());
            PutNumberInBlock(block, rectangle + kColumns, palette.view().columns());
        }
        return block;
    };
    const auto put = [&palette](std::string_view block) {
        const int columns = NumberInBlock(block, kColumns);
        palette.stored_columns = columns >= 1 && columns <= kMostColumns ? columns : kUsualColumns;
    };
    return {.number = palette.block, .headed = true, .size = kSize, .get = get, .set = put};
}

Preference ShownState(PaletteWindow& palette) {
    const auto get = [&palette]() -> int16_t {
        if (!palette.offered()) return palette.stored_shown;
        return palette.visible() && !palette.closes_with_tool();
    };
    return {palette.shown_place, kNotRecorded, get,
            [&palette](int16_t shown) { palette.stored_shown = shown; }};
}

const Preferences kStored{
    ShownState(palettes[0]),
    ShownState(palettes[1]),
    ShownState(palettes[2]),
    ShownState(palettes[3]),
    ShownState(palettes[4]),
    Preference(316, gCurrentToolSetID).narrow().within(0, kToolSets - 1),
    Preference(714, gToolBarStyle).within(0, 10),
};

const PreferenceBlocks kBlocks{LayoutBlock(palettes[0]), LayoutBlock(palettes[1]), LayoutBlock(palettes[2]),
                               LayoutBlock(palettes[3]), LayoutBlock(palettes[4]), ToolSetBlock(0),
                               ToolSetBlock(1),          ToolSetBlock(2),          ToolSetBlock(3),
                               OrderBlock(palettes[1]),  OrderBlock(palettes[2]),  OrderBlock(palettes[3]),
                               OrderBlock(palettes[4])};

// ---- commands

std::optional<Commands> commands;

CommandRule ToolCommand(const ToolButton& button) {
    const TMXTOOLID tool = button.tool;
    return {.code = button.command,
            .run = [tool] { SetCurrentTool(tool); },
            .enabled = [tool] { return DocumentInFront() && IsToolAllowedForCurrentVoicing(tool); },
            .checked = [tool] { return IsToolShownAsOn(tool); },
            .offered = [tool] { return IsToolOffered(tool); }};
}

CommandRule ToggleCommand(PaletteWindow& palette) {
    return {.code = palette.toggle,
            .run = [&palette] { palette.visible() ? palette.window->hide() : palette.show(); },
            .enabled = DocumentInFront,
            .checked = [&palette] { return palette.visible(); },
            .offered = [&palette] { return palette.offered(); }};
}

std::vector<CommandRule> PaletteCommands() {
    std::vector<CommandRule> rules;
    for (PaletteWindow& palette : palettes) {
        rules.push_back(ToggleCommand(palette));
        for (const ToolButton& button : palette.view().palette().buttons)
            if (button.command) rules.push_back(ToolCommand(button));
    }
    return rules;
}

// ---- start and end

void MakeWindow(PaletteWindow& palette) {
    Palette buttons = Palette::Load(palette.id);
    buttons.Arrange(palette.id == kMainPalette ? gToolSets[gCurrentToolSetID] : palette.stored_order);
    const std::string title(buttons.title);
    platform::Window& window = palette.window.emplace(
        palette.kind, std::make_unique<PaletteView>(std::move(buttons), palette.stored_columns));
    window.set_title(title);
    // Below the others it would make the main window higher than a small screen.
    if (palette.id == kSmartShapePalette || palette.id == kSpecialToolsPalette)
        window.set_home(platform::Edge::right);
    palette.view().on_height = [&window](double height) { window.set_content_height(height); };
    palette.view().Refresh();
    palette.closed_with_tool = false;
    const bool with_first_tool = palette.parent == TTID_None || palette.parent == gDefaultMainTool;
    // One that closes with its tool is always stored as hidden.
    const bool is_recorded = palette.stored_shown != kNotRecorded && !palette.closes_with_tool();
    if (is_recorded ? palette.stored_shown : with_first_tool) palette.show();
}

void MakePalettes() {
    if (!IsToolOffered(gDefaultMainTool) || PaletteOf(gDefaultMainTool) != kMainPalette) {
        const std::vector<TMXTOOLID> tools = Palette::Load(kMainPalette).Order();
        const auto first = std::ranges::find_if(tools, IsToolOffered);
        gDefaultMainTool = first == tools.end() ? TTID_SimpleEntry : *first;
    }
    std::ranges::for_each(palettes, MakeWindow);
    commands.emplace(PaletteCommands());
}

void DestroyPalettes() {
    commands.reset();
    for (PaletteWindow& palette : palettes) palette.window.reset();
}

const StartUpStep kPalettes(Stage::kPalettes, MakePalettes, DestroyPalettes);

}  // namespace

PaletteView* GetToolPalette(int16_t id) {
    const PaletteWindow* palette = std::ranges::find(palettes, id, &PaletteWindow::id);
    return palette != std::end(palettes) && palette->window ? &palette->view() : nullptr;
}

void RefreshPalettes() {
    for (PaletteWindow& palette : palettes)
        if (palette.window) palette.view().Refresh();
}

void ShowHideSubWindows(TMXTOOLID tool, bool show) {
    for (PaletteWindow& palette : palettes) {
        const bool goes_along = palette.id != kRestsPalette || g_bShowSimpleEntryRests;
        if (tool == TTID_None || palette.parent != tool || !goes_along || !palette.window) continue;
        if (show) {
            if (std::exchange(palette.closed_with_tool, false) || autoOpenPalettes) palette.show();
        } else if (palette.closes_with_tool()) {
            palette.closed_with_tool = palette.visible();
            palette.window->hide();
        }
    }
}
