#include "app/tools/chords/fret_style_dialog.h"

#include <algorithm>

#include "app/dialogs/items/popups.h"
#include "app/dialogs/items/user_units.h"
#include "app/settings/choosers/font_dialog.h"
#include "app/settings/choosers/selection_dialog.h"
#include "app/settings/fretboards/deleting.h"
#include "app/shell/current_view.h"
#include "app/tools/chords/chord_options.h"
#include "engine/engraving/fretboards/previews.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/texts.h"
#include "texts/10245-fretted-instruments.h"

namespace {

constexpr int16_t kFretStyleDialog = 29001, kFretItemsDialog = 204;

enum StyleItem : int16_t {
    kNumberTextItem = 15,
    kFretItemsItem = 22,
    kStyleFretsItem = 23,
    kShowLastItem = 24,
    kStyleUnitItem = 25,
    kStylePercentItem = 26,
    kSampleItem = 27,
};
constexpr struct {
    int16_t item;
    FretStyleData::Distance FretStyleData::*distance;
} kStyleDistances[] = {
    {5, &FretStyleData::stringGap},      {6, &FretStyleData::stringWidth},
    {7, &FretStyleData::fretGap},        {8, &FretStyleData::fretWidth},
    {9, &FretStyleData::nutWidth},       {10, &FretStyleData::fingerNumberX},
    {11, &FretStyleData::fingerNumberY}, {12, &FretStyleData::whiteout},
    {13, &FretStyleData::handleX},       {14, &FretStyleData::handleY},
    {16, &FretStyleData::fretNumberX},   {17, &FretStyleData::fretNumberY},
};

enum FretItem : int16_t {
    kFingerFontItem = 3,
    kChooseFingerFontItem = 4,
    kWhiteFingersItem = 5,
    kFretFontItem = 6,
    kChooseFretFontItem = 7,
};
constexpr struct {
    int16_t item;
    int16_t FretStyleData::*shape;
    int32_t title;
} kFretShapes[] = {{13, &FretStyleData::barreShape, kBarreShapeTitle},
                   {14, &FretStyleData::closedShape, kClosedStringShapeTitle},
                   {15, &FretStyleData::openShape, kOpenStringShapeTitle},
                   {16, &FretStyleData::mutedShape, kMutedStringShapeTitle},
                   {17, &FretStyleData::customShape, kCustomFretShapeTitle}};

}  // namespace

KCFretStyleDlg::KCFretStyleDlg(uint16_t style)
    : DefinitionDialog(kFretStyleDialog, {3, 4, 18, 19, 20, 21},
                       {kNewFretStyleName, kUndoFretboardStyles, kAskToChangeFretStyle}, gDefFretStyleID) {
    number = style;
}

// The diagram stays where it is when the handle moves away from it.
void KCFretStyleDlg::Sample::draw() {
    constexpr float kHandleSize = 12;
    const FPOINT handle{EFLOAT(length_of(style_.handleX)), EFLOAT(length_of(style_.handleY))};
    DrawSample(handle, style_);
    GetGraphicsContext().EGC_Polygon(handle.x, handle.y, kHandleSize, kHandleSize, 4, OVPU(1), false);
}

bool KCFretStyleDlg::OnInitDialog() {
    unit_ = std::clamp(UnitsOfMeasurement, kUnitOVPUs, kUnitSpaces);
    units_.Init(dialog(), kStyleUnitItem);
    units_.SetIndex(unit_);
    InitTamsorPopup(dialog(), kStylePercentItem, 0);
    SetTamsorPopupByValue(dialog(), kStylePercentItem, FretStylePerc);
    sample_.Init(dialog(), kSampleItem, FretStylePerc);
    open();
    return true;
}

intptr_t KCFretStyleDlg::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return false;
    if (item == kFretItemsItem)
        OnFretItems();
    else if (item == kStylePercentItem)
        sample_.SetPercent(GetTamsorPopupValue(dialog(), kStylePercentItem));
    else if (item == kStyleUnitItem)
        unit_ = EUNIT(units_.GetIndex()), LoadMeasurementControls();
    else if (!OnChangeField(item) && !OnDefinitionCommand(item))
        return false;
    sample_.Redraw();
    return true;
}

void KCFretStyleDlg::OnOK() {
    FretStylePerc = sample_.percent();
    DefinitionDialog::OnOK();
    NewUpdateMusicView(kUpdateSoon);
}

void KCFretStyleDlg::OnCancel() {
    FretStylePerc = sample_.percent();
    DefinitionDialog::OnCancel();
    NewUpdateMusicView(kUpdateSoon);  // others may have been stored
}

void KCFretStyleDlg::load(uint16_t of) {
    style_.LoadFretStyle(of);
    SetDlgItemText(kNumberTextItem, FromDocumentText(style_.GetFretNumText()));
    SetDlgItemUnsignedShort(kStyleFretsItem, uint16_t(style_.GetDefNumFrets()));
    CheckDlgButton(kShowLastItem, style_.showsLastFret != 0);
    LoadMeasurementControls();
    sample_.ResetOrigin();
}

void KCFretStyleDlg::remove(uint16_t of) { AskToDeleteFretStyle(of, gDefFretStyleID); }

void KCFretStyleDlg::LoadMeasurementControls() {
    for (const auto& row : kStyleDistances)
        SetDlgItemUserOFIX(row.item, length_of(style_.*row.distance), unit_);
}

bool KCFretStyleDlg::OnChangeField(int item) {
    for (const auto& row : kStyleDistances)
        if (row.item == item) {
            style_.*row.distance = style_distance(GetDlgItemUserOFIX(row.item, unit_));
            return true;
        }
    if (item == kNumberTextItem)
        style_.SetFretNumText(ToDocumentText(GetDlgItemText(kNumberTextItem)));
    else if (item == kStyleFretsItem)
        style_.SetDefNumFrets(int16_t(GetDlgItemUnsignedShort(kStyleFretsItem)));
    else if (item == kShowLastItem)
        style_.showsLastFret = IsCheckboxChecked(kShowLastItem);
    else
        return false;
    return true;
}

void KCFretStyleDlg::OnFretItems() {
    KCFretItemsDialog items(style_);
    if (items.DoModal(dialog().window())) static_cast<FretStyleData&>(style_) = items.style;
}

KCFretItemsDialog::KCFretItemsDialog(const KCFretStyle& edited)
    : KCTamsorDialog(kFretItemsDialog), style(edited) {}

bool KCFretItemsDialog::OnInitDialog() {
    SetDlgItemEFontDescription(dialog(), kFingerFontItem, style.fingerNumberFont);
    SetDlgItemEFontDescription(dialog(), kFretFontItem, style.fretNumberFont);
    CheckDlgButton(kWhiteFingersItem, style.whiteFingerNumbers != 0);
    return true;
}

intptr_t KCFretItemsDialog::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return false;
    if (item == kChooseFingerFontItem)
        return choose_font(kFingerFontItem, style.fingerNumberFont, "1 2 3 4 T"), true;
    if (item == kChooseFretFontItem)
        return choose_font(kFretFontItem, style.fretNumberFont, FromDocumentText(style.GetFretNumText())),
               true;
    const auto* const row = std::ranges::find_if(kFretShapes, [=](const auto& r) { return r.item == item; });
    if (row == std::end(kFretShapes)) return false;
    SelectionDialog(dialog().window(), row->title, nullptr, kShapeTag, kFretboardShape,
                    CreateEditShapeCallback, &(style.*row->shape));
    return true;
}

void KCFretItemsDialog::OnOK() {
    style.whiteFingerNumbers = IsCheckboxChecked(kWhiteFingersItem);
    KCTamsorDialog::OnOK();
}

void KCFretItemsDialog::choose_font(int16_t item, ORVENAFONT& font, const std::string& sample) {
    if (FontDialog(dialog().window(), &font, sample)) SetDlgItemEFontDescription(dialog(), item, font);
}
