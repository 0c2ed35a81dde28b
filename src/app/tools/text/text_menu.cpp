#include "app/tools/text/text_menu.h"

#include <algorithm>
#include <optional>
#include <set>

#include "app/dialogs/dialog_class.h"
#include "app/settings/choosers/font_dialog.h"
#include "app/shell/current_view.h"
#include "app/shell/life/preferences.h"
#include "app/tools/text/edit_session.h"
#include "app/tools/text/open_text.h"
#include "app/tools/text/text_commands.h"
#include "app/tools/text/text_handles.h"
#include "engine/graphics/fonts/characters.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/text/font_menu.h"
#include "texts/3700-text-edits.h"

namespace {

using platform::command;
using platform::Command;

bool AssignNewTextBlockToMeasure = false;
const Preferences kTextPreferences{Preference(602, AssignNewTextBlockToMeasure)};

template <class Value, size_t kCount>
std::optional<Value> chosen_among(const TextChoice<Value> (&choices)[kCount], Command code) {
    const auto found = std::ranges::find(choices, code, &TextChoice<Value>::code);
    return found == std::end(choices) ? std::nullopt : std::optional(found->value);
}

// Each once, in the order of their handles.
std::vector<uint16_t> selected_blocks() {
    std::vector<uint16_t> blocks;
    for (const TextAssignment& text : SelectedTexts())
        if (!std::ranges::count(blocks, text.block()) && ExistTextBlock(text.block()))
            blocks.push_back(text.block());
    return blocks;
}

TEXTSTYLE default_text_style(EFONTIDX slot) {
    return {.font = OrvenaFonts[slot],
            .tracking = DefTextTracking,
            .baselineShift = DefTextBaselineShift,
            .superscript = DefTextSuperscript};
}

void change_text_default(int32_t undo_name, const std::function<void()>& change) {
    PackGlobals();
    Edit edit(undo_name);
    change();
    PackGlobals();
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
}

class FontSizeDialog : public KCTamsorDialog {
public:
    explicit FontSizeDialog(const TargetStyle& target)
        : KCTamsorDialog(2220), style(target.style), same_(target.same) {}

    TEXTSTYLE style;
    TEXT_STYLE_MASK given;

private:
    static constexpr int16_t kSize = 3, kAbsolute = 4;

    bool OnInitDialog() override {
        if (same_[kStyleSize]) SetDlgItemSignedShort(kSize, style.font.size);
        SetCheckBoxIs3State(dialog(), kAbsolute, !same_[kStyleAbsolute]);
        SetDlgButton3State(kAbsolute, !same_[kStyleAbsolute]
                                          ? kStateMixed
                                          : TRISTATE(bool(style.font.effects & kFontAbsolute)));
        SelectDlgText(dialog(), kSize, 0, INT16_MAX);
        return false;
    }

    void OnOK() override {
        given[kStyleSize] = !IsDlgItemBlank(kSize);
        const int16_t size = GetDlgItemSignedShort(kSize);
        if (given[kStyleSize] && !ValidField(dialog(), kSize, size >= 1)) return;
        style.font.size = std::clamp<int16_t>(size, 1, kLargestFontSize);
        given[kStyleAbsolute] = GetDlgButton3State(kAbsolute) != kStateMixed;
        set_bits(style.font.effects, kFontAbsolute, GetDlgButton3State(kAbsolute) == kStateOn);
        KCTamsorDialog::OnOK();
    }

    const TEXT_STYLE_MASK same_;
};

// One command, on whatever it acts on.
class TextCommand {
public:
    TextCommand(WindowRef parent, Command code, EDIT_TEXT_BLOCK_SESSION* editor, EFONTIDX slot)
        : parent_(parent), code_(as_text_menu_code(code)), editor_(editor), slot_(slot) {}

    bool run() {
        return set_font() || set_size() || set_effect() || set_layout() || align() || insert() || attach();
    }

private:
    static TEXT_STYLE_MASK only(TextStyleBit bit) {
        TEXT_STYLE_MASK mask;
        mask.set(bit);
        return mask;
    }

    // `style` is asked within the step, so that a font that it adds belongs to it.
    bool apply(int32_t undo_name, const std::function<TEXTSTYLE()>& style, const TEXT_STYLE_MASK& mask,
               APPLY_STYLE_MODE mode = kApplyStyle) {
        if (mask.none()) return true;
        if (editor_)
            return editor_->Change(undo_name,
                                   [&] { return editor_->SetTextStyle(style(), mask, mode), true; });
        if (!SelectedTexts().empty()) {
            ChangeTextBlocks(undo_name, [&] {
                for (const uint16_t block : selected_blocks()) {
                    FORMATTED_TEXT_BLOCK text;
                    text.LoadFormattedTextBlock(block, slot_, ECOLOR_BLACK);
                    text.ApplyStyleToRange(0, text.length(), style(), mask, mode);
                    text.SaveTextBlock();
                }
            });
            return true;
        }
        change_text_default(undo_name, [&] {
            TEXTSTYLE usual = default_text_style(slot_);
            mask.ApplyStyle(usual, style(), mode);
            OrvenaFonts[slot_] = usual.font;
        });
        return true;
    }

    bool apply_font(int32_t undo_name, ORVENAFONT font, const TEXT_STYLE_MASK& mask,
                    APPLY_STYLE_MODE mode = kApplyStyle) {
        return apply(
            undo_name, [font] { return TEXTSTYLE{.font = font}; }, mask, mode);
    }

    bool set_font() {
        const platform::MenuPlace place = code_ < 0 ? platform::place_of(code_) : platform::MenuPlace();
        if (place.menu != DOC_FONT_MENU::kMenu) return false;
        DOC_FONT_MENU fonts;
        if (place.item < 1 || place.item > std::ssize(fonts.items())) return true;
        return apply(
            kUndoTextFont, [&] { return TEXTSTYLE{.font = {fonts.AddFontToDoc(place.item)}}; },
            only(kStyleFont));
    }

    bool set_size() {
        if (const auto size = chosen_among(kSizeChoices, code_))
            return apply_font(kUndoTextSize, {.size = *size}, only(kStyleSize));
        if (code_ == command("TSIn") || code_ == command("TSDe"))
            return apply_font(kUndoTextSize, {.size = int16_t(code_ == command("TSIn") ? 1 : -1)},
                              only(kStyleSize), kAddToSize);
        if (code_ != command("TSOt")) return false;
        FontSizeDialog dialog(GetTargetStyle(editor_, slot_));
        return !dialog.DoModal(parent_) || apply_font(kUndoTextSize, dialog.style.font, dialog.given);
    }

    bool set_effect() {
        if (code_ == command("TStP")) {
            TEXT_STYLE_MASK mask = only(kStyleHidden);
            mask.SetAllEFXFaceBits(true);
            return apply_font(kUndoTextStyle, {}, mask);
        }
        const auto bit = chosen_among(kEffectChoices, code_);
        if (!bit) return false;
        const auto [style, same] = GetTargetStyle(editor_, slot_);
        const bool is_on = same[*bit] && style.font.effects & effect_of(*bit);
        return apply_font(kUndoTextStyle, {.effects = is_on ? uint16_t(0) : effect_of(*bit)}, only(*bit));
    }

    bool set_layout() {
        const auto justify = chosen_among(kJustifyChoices, code_);
        if (!justify && code_ != command("TxWr")) return false;
        const int32_t undo_name = justify ? kUndoJustification : kUndoWordWrap;
        const std::vector<uint16_t> blocks = selected_blocks();
        if (editor_) {
            editor_->Change(undo_name, [&] {
                if (justify == editor_->m_TextBlock.GetJustify()) return false;
                justify ? editor_->SetJustify(*justify)
                        : editor_->SetWordWrap(!editor_->m_TextBlock.GetWordWrap());
                return editor_->Show(), true;
            });
        } else if (!blocks.empty()) {
            const bool wrap = !NEWTEXTBLOCK(blocks.front()).GetWordWrap();
            ChangeTextBlocks(undo_name, [&] {
                for (const uint16_t id : blocks) {
                    NEWTEXTBLOCK block(id);
                    justify ? block.SetJustify(*justify) : block.SetWordWrap(wrap);
                    block.SaveNEWTEXTBLOCK(id);
                }
            });
        } else {
            change_text_default(undo_name, [&] {
                justify ? void(DefTextJustify = *justify) : void(DefTextWordWrap = !DefTextWordWrap);
            });
        }
        return true;
    }

    bool align() {
        const auto across = chosen_among(kAcrossChoices, code_);
        const auto down = chosen_among(kDownChoices, code_);
        const auto to_edges = chosen_among(kEdgeChoices, code_);
        if (!across && !down && !to_edges) return false;
        std::vector<TextAssignment> texts = SelectedTexts();
        if (texts.empty() || !std::ranges::all_of(texts, &TextAssignment::is_on_page)) {
            change_text_default(kUndoTextAlignment, [&] {
                DefTextHorzAlign = across.value_or(DefTextHorzAlign);
                DefTextVertAlign = down.value_or(DefTextVertAlign);
                DefTextIsEdgeAligned = to_edges.value_or(DefTextIsEdgeAligned);
            });
            return true;
        }
        ChangeTextBlocks(kUndoTextAlignment, [&] {
            for (TextAssignment& text : texts) {
                PageTextAssign& record = text.on_page;
                const bool both = !record.IndRightPagePos();
                if (across && (both || !IsRightPageShown())) record.x = 0, record.SetAlignHorzLeft(*across);
                if (across && (both || IsRightPageShown()))
                    record.rightX = 0, record.SetAlignHorzRight(*across);
                // Its distance from the top would take it off the page from the bottom.
                if (down) record.y = record.rightY = 0, record.SetAlignVert(*down);
                if (to_edges) record.SetHorzEdgeAligned(*to_edges), record.SetVertEdgeAligned(*to_edges);
                text.Save();
            }
        });
        return true;
    }

    bool insert() {
        if (code_ == command("TISy")) return insert_symbol(), true;
        const auto tag = chosen_among(kInsertChoices, code_);
        if (!tag) return std::ranges::count(kIdleInserts, code_) || std::ranges::count(kValueInserts, code_);
        const EMBEDINFO insert{
            .tag = *tag, .dateFormat = uDATEFORM, .withSeconds = NEEDSECS, .pageOffset = DefTextPageOffset};
        if (editor_) editor_->Change(kUndoTextInsert, [&] { return editor_->EmbedObject(insert), true; });
        return true;
    }

    void insert_symbol() {
        uint8_t character = 0;
        if (editor_ && SYMBOL_dialog(parent_, &character, editor_->selection().style.font))
            editor_->DoPasteSpecial(HardWideCharToStr(character), false);
    }

    bool attach() const {
        if (code_ != command("TxMs") && code_ != command("TxPg")) return false;
        AssignNewTextBlockToMeasure = code_ == command("TxMs");
        return true;
    }

    const WindowRef parent_;
    const Command code_;
    EDIT_TEXT_BLOCK_SESSION* const editor_;
    const EFONTIDX slot_;
};

}  // namespace

bool DoTextMenuCommand(WindowRef parent, Command code, EDIT_TEXT_BLOCK_SESSION* editor, EFONTIDX slot) {
    return TextCommand(parent, code, editor, slot).run();
}

TargetStyle GetTargetStyle(const EDIT_TEXT_BLOCK_SESSION* editor, EFONTIDX slot) {
    TargetStyle target{default_text_style(slot), TEXT_STYLE_MASK(true)};
    if (editor) return editor->GetTextStyle(target.style, target.same), target;
    STYLED_TEXT_STREAM all;
    for (const uint16_t block : selected_blocks()) {
        STYLED_TEXT_STREAM text;
        text.m_DefaultStyle.font = OrvenaFonts[slot];
        text.m_bCalcPerfTime = false;
        if (text.LoadTextBlock(block)) all.ReplaceTextStream(all.length(), all.length(), text);
    }
    if (all.length()) all.GatherStyles(0, all.length(), target.style, target.same);
    return target;
}

bool GetAssignNewTextBlockToMeasure() { return AssignNewTextBlockToMeasure; }
void SetAssignNewTextBlockToMeasure(bool on) { AssignNewTextBlockToMeasure = on; }
