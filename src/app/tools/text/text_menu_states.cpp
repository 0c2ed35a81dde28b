// Which items of the Text menus can be chosen, and which are checked.
#include <algorithm>
#include <optional>
#include <set>
#include <span>

#include "app/shell/commands/menu_bar.h"
#include "app/shell/current_view.h"
#include "app/tools/text/edit_session.h"
#include "app/tools/text/text_commands.h"
#include "app/tools/text/text_handles.h"
#include "app/tools/text/text_menu.h"
#include "engine/layout/passes/attached_texts.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/font_menu.h"
#include "platform/event.h"

namespace {

using platform::command;
using platform::Command;

// Sets items by the codes of the tool's menu, whichever of its codes an item has.
class TextMenuStates {
public:
    explicit TextMenuStates(platform::Menu& menu) { collect(menu); }

    void enable(Command code, bool on) { each(code, &platform::MenuItem::enabled, on); }
    void check(Command code, bool on) { each(code, &platform::MenuItem::checked, on); }
    void enable_all(std::span<const Command> codes, bool on) {
        for (const Command code : codes) enable(code, on);
    }
    // Without a value none is checked.
    template <class Value, size_t kCount>
    void choose(const TextChoice<Value> (&choices)[kCount], bool enabled,
                std::type_identity_t<std::optional<Value>> value) {
        for (const auto& choice : choices)
            enable(choice.code, enabled), check(choice.code, choice.value == value);
    }

    void inserts(bool on) {
        choose(kInsertChoices, on, {});
        enable_all(kIdleInserts, on);
    }

    void style(const TargetStyle& target) {
        const auto& [style, same] = target;
        const int16_t size = style.font.size;
        const uint16_t effects = style.font.effects;
        choose(kSizeChoices, true, same[kStyleSize] ? std::optional(size) : std::nullopt);
        check(command("TSOt"),
              same[kStyleSize] && !std::ranges::count(kSizeChoices, size, &TextChoice<int16_t>::value));
        check(command("TSFx"), same[kStyleAbsolute] && effects & kFontAbsolute);
        const bool one_face = same.AreAllEFXFaceBitsOn();
        check(command("TStP"), one_face && !(effects & ~kFontAbsolute));
        for (const auto& [code, bit] : kEffectChoices)
            check(code, one_face && same[bit] && effects & effect_of(bit));
        if (fonts_) fill_fonts(same[kStyleFont] ? GetOrvenaFontName(style.font.id) : std::string());
    }

    // Without a block no mark is set.
    void layout(const std::optional<NEWTEXTBLOCK>& block) {
        const JUSTIFY justify =
            block && block->GetJustify() <= kJustifyFullAlways ? block->GetJustify() : kJustifyLeft;
        choose(kJustifyChoices, true, block ? std::optional(justify) : std::nullopt);
        enable(command("TxWr"), true);
        check(command("TxWr"), block && block->GetWordWrap());
        enable(command("TJEx"), justify == kJustifyFull || justify == kJustifyFullAlways);
        check(command("TJEx"), block && block->GetExpandSingleWord());
    }

private:
    void collect(platform::Menu& menu) {
        if (menu.id == DOC_FONT_MENU::kMenu) return void(fonts_ = &menu);
        for (platform::MenuItem& item : menu.items) {
            items_.push_back(&item);
            if (item.submenu) collect(*item.submenu);
        }
    }

    void each(Command code, bool platform::MenuItem::*state, bool on) {
        for (platform::MenuItem* item : items_)
            if (as_text_menu_code(item->code) == code) item->*state = on;
    }

    // A family has a font for each character set that is written in it, and stands there once.
    void fill_fonts(const std::string& checked) {
        DOC_FONT_MENU().fill(*fonts_, -1, platform::held_modifiers() & platform::kShift);
        std::set<std::string> listed;
        for (platform::MenuItem& item : fonts_->items) {
            item.hidden = !listed.insert(item.text).second;
            item.checked = item.text == checked;
        }
    }

    std::vector<platform::MenuItem*> items_;
    platform::Menu* fonts_ = nullptr;
};

void show_alignment(TextMenuStates& items, const std::vector<TextAssignment>& texts) {
    const bool on = GetTmxView() == kPageView && std::ranges::all_of(texts, &TextAssignment::is_on_page);
    std::optional<HRZALIGN> across;
    std::optional<VRTALIGN> down;
    std::optional<bool> to_edges;
    if (texts.empty()) {
        across = DefTextHorzAlign, down = DefTextVertAlign, to_edges = DefTextIsEdgeAligned;
    } else if (texts.size() == 1 && texts[0].is_on_page()) {
        const PageTextAssign& text = texts[0].on_page;
        across = GetPageTextAlignment(text, IsRightPageShown());
        down = text.GetAlignVert(), to_edges = text.IsHorzEdgeAligned();
    } else if (texts.size() == 1) {
        across = texts[0].in_measure.GetAlignHorz(), down = texts[0].in_measure.GetAlignVert(),
        to_edges = false;
    }
    items.choose(kAcrossChoices, on, across);
    items.choose(kDownChoices, on, down);
    items.choose(kEdgeChoices, on, to_edges);
}

void show_frame_and_attachment(TextMenuStates& items, const std::vector<TextAssignment>& texts) {
    const bool one = texts.size() == 1, custom = one && NEWTEXTBLOCK(texts[0].block()).IsCustomFrame();
    items.enable_all({{command("TxFA"), command("TxSF"), command("TxCF")}}, one);
    items.check(command("TxSF"), one && !custom);
    items.check(command("TxCF"), custom);
    items.enable(command("TxEd"), !texts.empty() || next_text(kBlockText, 0, true) > 0);
    const bool on_pages = GetTmxView() == kPageView;
    items.enable_all({{command("TxMs"), command("TxPg")}}, on_pages && texts.empty());
    if (!on_pages) return;
    items.check(command("TxMs"), GetAssignNewTextBlockToMeasure());
    items.check(command("TxPg"), !GetAssignNewTextBlockToMeasure());
}

}  // namespace

void AdjustTextMenu(const EDIT_TEXT_BLOCK_SESSION* editor, platform::Menu& menu) {
    if (menu.id != kEditMenu && menu.id != kTextMenu) return;
    TextMenuStates items(menu);
    if (menu.id == kEditMenu) {
        if (!editor) return;
        items.enable_all({{command("cut "), command("copy")}}, !editor->selection().empty());
        return items.enable(command("past"), editor->CouldPaste());
    }
    const std::vector<TextAssignment> texts = SelectedTexts();
    items.style(GetTargetStyle(editor));
    items.layout(editor          ? editor->m_TextBlock
                 : texts.empty() ? NEWTEXTBLOCK()
                                 : std::optional<NEWTEXTBLOCK>());
    if (!editor) items.enable(command("TJEx"), true);
    items.inserts(editor);
    items.enable(command("TISy"), editor);
    items.enable_all(kValueInserts, false);
    items.enable(command("TxPO"), !editor || editor->GetEmbedPageOffsets() >= 0);
    show_alignment(items, texts);
    show_frame_and_attachment(items, texts);
}

void AdjustContextMenuTextMenu(const EDIT_TEXT_BLOCK_SESSION& editor, platform::Menu& menu) {
    TextMenuStates items(menu);
    items.style(GetTargetStyle(&editor));
    items.layout(editor.m_TextBlock);
    items.inserts(true);
    items.enable(command("TISy"), true);
    items.enable_all(kValueInserts, true);
    items.enable(command("TxPO"), editor.GetEmbedPageOffsets() >= 0);
}

void AdjustScrollerTextMenu(const EDIT_TEXT_BLOCK_SESSION& editor, uint32_t features, platform::Menu& menu) {
    TextMenuStates items(menu);
    items.style(GetTargetStyle(&editor));
    items.choose(kJustifyChoices, false, {});
    items.enable(command("TJEx"), false);
    items.enable(command("TxBl"), features & kAllowBaselineShift);
    items.enable(command("TxTr"), features & kAllowTracking);
    items.enable_all({{command("TxSS"), command("TxCh")}}, features & kAllowSuperscript);
    items.enable(command("TxLS"), features & kAllowLineSpacing);
    items.enable(command("TxWr"), features & kAllowWordWrap);
    items.check(command("TxWr"), features & kAllowWordWrap && editor.m_TextBlock.GetWordWrap());
    items.enable(command("TxPO"), features & kAllowPageOffset && editor.GetEmbedPageOffsets() >= 0);
    items.inserts(features & kAllowInserts);
    items.enable(command("TIPg"), features & kAllowInserts && !(features & kAllowValueInserts));
    items.enable_all(kValueInserts, features & kAllowValueInserts);
    items.enable(command("TISy"), true);
}
