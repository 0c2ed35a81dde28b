// Plug-ins ask with the program's own dialogs.
#include <cstring>
#include <string>

#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/plug_in.h"
#include "app/settings/choosers/asks.h"
#include "app/settings/choosers/font_dialog.h"
#include "app/settings/choosers/selection_dialog.h"
#include "app/tools/shapes/shape_choice.h"
#include "engine/records/tags.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10007-expressions.h"
#include "texts/10200-selections.h"

namespace {

constexpr uint32_t kAnswersOneOrTwo = 0x07000201;  // the last version that gets these

std::string text_of_plug_in(int32_t id) {
    const platform::ResourceBlock& own = RunningPlugIn()->resources();
    const int list = id >> 16, index = id & 0xFFFF;
    if (!own.find("texts/" + std::to_string(list)).data()) return {};
    const platform::AddedResources lent(own);
    return std::string(platform::text(list, index));
}

int32_t old_answer(int32_t answer, uint16_t buttons) {
    const auto is = [&](int32_t first) { return answer == first ? 1 : 2; };
    switch (buttons) {
        case kOkBox:
            return 1;
        case kOkCancelBox:
            return is(kOkAnswer);
        case kYesNoBox:
            return is(kYesAnswer);
        case kRetryCancelBox:
            return is(kRetryAnswer);
        default:
            return answer;
    }
}

enum PlugInSelection : int16_t {
    kSelectArticulation = 1,
    kSelectShape = 3,
    kSelectExpression = 4,
    kSelectExpressionToo = 5,
    kSelectExecutableShape = 6,
    kSelectLineStyle = 7,
};

bool select_definition(int16_t kind, int16_t& number, bool& text_mode, bool& changed) {
    switch (kind) {
        case kSelectArticulation:
            return ArticulationSelectionDialog(nullptr, &number, &changed, false);
        case kSelectShape:
            return SelectionDialog(nullptr, kShapeSelectionTitle, nullptr, kShapeTag, kAnyShape,
                                   CreateEditShapeCallback, &number, {}, &changed);
        case kSelectExpression:
        case kSelectExpressionToo:
            return SelectionDialog(nullptr, kExpressionSelectionTitle, &text_mode, kShapeExpressionTag,
                                   kExpressionShape, CreateEditShapeExpressionCallback, &number, {},
                                   &changed);
        case kSelectExecutableShape:
            return SelectionDialog(nullptr, kExecutableShapeSelectionTitle, nullptr, kExecShapeTag,
                                   kExecutableShape, CreateEditExecutableShapeCallback, &number, {},
                                   &changed);
        case kSelectLineStyle:
            return SmartLineStyleSelectionDialog(number, changed);
        default:
            return false;
    }
}

}  // namespace

int32_t PX_AlertMessage(void*, uint16_t style, int32_t text_id, const char* text, uint32_t version) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        const std::string words = text_id ? text_of_plug_in(text_id) : std::string(text ? text : "");
        const int32_t answer = words.empty() ? 0 : ShowMessageBox(nullptr, style, words);
        return version <= kAnswersOneOrTwo ? old_answer(answer, style & 0xF) : answer;
    });
}

int32_t PX_FontDialog(void*, PXFont* font, const char* title, int16_t fixed_size, int16_t fixed_effects) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        if (!font) return 0;
        ORVENAFONT chosen{font->id, font->size, font->effects};
        const bool confirmed = FontDialog(nullptr, &chosen, title ? title : "", !fixed_size, !fixed_effects);
        *font = {chosen.id, chosen.size, chosen.effects};
        return int32_t(confirmed);
    });
}

int32_t PX_SymbolDialog(void*, uint16_t* character, const PXFont* font) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        if (!character || !font) return 0;
        auto chosen = uint8_t(*character);
        if (!SYMBOL_dialog(nullptr, &chosen, ORVENAFONT{font->id, font->size, font->effects})) return 0;
        *character = chosen;
        return 1;
    });
}

int32_t PX_SelectionDialog(void*, int16_t kind, int16_t* number, int16_t* changed) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        bool text_mode = true, has_changed = false;
        const bool confirmed = number && select_definition(kind, *number, text_mode, has_changed);
        if (changed) *changed = has_changed;
        return int32_t(confirmed);
    });
}

int32_t PX_SelectExpressionDialog(void*, int16_t* number, int16_t* changed, int16_t* is_text) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        bool text_mode = !is_text || *is_text, has_changed = false;
        const bool confirmed =
            number && select_definition(kSelectExpression, *number, text_mode, has_changed);
        if (changed) *changed = has_changed;
        if (is_text) *is_text = text_mode;
        return int32_t(confirmed);
    });
}

const HostCalls kQuestionCalls([](TamsorFuncs& table) {
    table.PX_AlertMessage = PX_AlertMessage;
    table.PX_FontDialog = PX_FontDialog;
    table.PX_SymbolDialog = PX_SymbolDialog;
    table.PX_SelectionDialog = PX_SelectionDialog;
    table.PX_SelectExpressionDialog = PX_SelectExpressionDialog;
});
