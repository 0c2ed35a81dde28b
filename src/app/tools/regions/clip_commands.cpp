#include "app/tools/regions/clip_commands.h"

#include "app/editing/clips/asks.h"
#include "app/editing/clips/clip_files.h"
#include "app/editing/clips/copying.h"
#include "app/editing/clips/pasting.h"
#include "app/editing/current_region.h"
#include "app/editing/item_switches.h"
#include "app/editing/region_highlight.h"
#include "app/settings/paste_dialogs.h"
#include "app/shell/commands/commands.h"
#include "app/shell/commands/key_state.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/regions/region_drop.h"
#include "app/tools/selection_table.h"
#include "app/tools/simple_entry/caret.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_range.h"
#include "engine/store/current_document.h"

namespace {

void copy_selection() { CopyCutMusic(GetCurrentRegion(false), false); }

void cut_selection() {
    const TMXREGION region = GetCurrentRegion(false);
    const int16_t before = CountMeasures();
    if (!CopyCutMusic(region, true)) return;
    if (CountMeasures() == before)
        gSimpleEntryCursor.AdjustCaretMeasure(region.start.measure, int16_t(RegionMeasures(region).size()));
    SelectTable().deselect();
    SelectRegion({});
}

void paste_at_selection() { InsertMergeMusic(GetCurrentRegion(false), true); }
void insert_at_selection() { InsertMergeMusic(GetCurrentRegion(false), false); }
void paste_multiple() { PasteMultiple(false); }
bool can_paste() { return IsRegionSelected() && !IsClipFileEmpty(); }

std::vector<CommandRule> clip_rules() {
    const struct {
        std::initializer_list<Command> codes;
        void (*run)();
        bool (*enabled)();
    } kinds[] = {
        {{command("copy"), command("Copz"), command("Cut!"), command("xCpy"), command("xCpz"),
          command("xCuu")},
         copy_selection,
         IsRegionSelected},
        {{command("cut "), command("xCut")}, cut_selection, IsRegionSelected},
        {{command("past"), command("xPst")}, paste_at_selection, can_paste},
        {{command("Inse"), command("Insf"), command("Insg"), command("Insh"), command("xIns"),
          command("xInt"), command("xInu"), command("xInv"), command("pst2"), command("pst3"),
          command("pst4"), command("xPs2"), command("xPs3"), command("xPs4")},
         insert_at_selection,
         can_paste},
        {{command("PstX"), command("xPsX")}, paste_multiple, can_paste},
    };
    std::vector<CommandRule> rules;
    for (const auto& kind : kinds)
        for (const Command code : kind.codes)
            rules.push_back({.code = code, .run = kind.run, .enabled = kind.enabled});
    return rules;
}

const Commands kClipCommands(clip_rules());

// The dragged music, after its copy was inserted in front of it.
TMXREGION pushed_on(TMXREGION source, const TMXREGION& inserted, int16_t new_measures) {
    if (new_measures > 0 && IsStackSelection(inserted)) {
        source.start.measure += new_measures, source.end.measure += new_measures;
        return source;
    }
    MEASPOINT start(source.start);
    start.AddDuration(CalcRegionDuration(inserted), true);
    const int16_t last_slot = source.end.slot;
    CalcMusicRegion(source, {source.start.list, source.start.slot, start.measure, start.odu},
                    CalcRegionDuration(source));
    source.end.slot = last_slot;
    return source;
}

}  // namespace

std::optional<int16_t> AskLowestFretForPaste() { return QueryLowestFretDialog(nullptr, true); }

bool PasteMultiple(bool drag) {
    const std::optional<PASTE_MULTIPLE_DATA> data = PasteMultipleDialog(nullptr);
    TMXREGION region = GetCurrentRegion(false);
    return data && DoPasteMultiple(*data, region, GetMMMem(), drag);
}

void DropCurrentRegion(const RegionDrop& drop, bool multiple) {
    TMXREGION source = GetCurrentRegion(false), target{drop.point, drop.point};
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    const bool inserts = !multiple && GetTamsorKeyState(TMXMODKEY_COMMAND);
    if (!drop.window || !CopyCutMusic(source, false, true)) return;
    {
        const StWindowFocus focus(*drop.window);
        const int16_t before = CountMeasures();
        if (multiple) {
            CalcMusicRegion(target, drop.point, CalcRegionDuration(source));
            SelectRegion(target);
            if (PasteMultiple(true)) return;
        } else if (DoInsertMergeMusic(target, !inserts, GetMMMem(), TamsorDragClipFile) && inserts &&
                   document == CurrOrvenaDocClass::CurrentOrvenaDocument &&
                   target.start.slot == source.start.slot &&
                   MEASPOINT(target.start) < MEASPOINT(source.start)) {
            source = pushed_on(source, target, int16_t(CountMeasures() - before));
        }
    }
    SelectRegion(source);
}
