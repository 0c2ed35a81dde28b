#include "engine/score/chords/fret_style.h"

#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/chords/every_chord.h"
#include "engine/score/chords/fixed_text.h"
#include "engine/score/library_asks.h"
#include "engine/score/marks/definition_numbers.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/10245-fretted-instruments.h"

namespace {

constexpr int16_t kFretStyleIncis = sizeof(FretStyleData) / kOtherSize;

float usable_fret_percent(float percent) { return percent >= 10 ? std::min(percent, 1000.f) : 10; }

}  // namespace

KCFretStyle& KCFretStyle::operator=(const KCFretStyle& other) {
    FretStyleData::operator=(other);
    number_ = 0;
    return *this;
}

bool KCFretStyle::operator==(const KCFretStyle& other) const {
    const FretStyleData &mine = *this, &theirs = other;
    return !std::memcmp(&mine, &theirs, offsetof(FretStyleData, reserved2)) && GetName() == other.GetName() &&
           GetFretNumText() == other.GetFretNumText();
}

void KCFretStyle::Init() {
    FretStyleData::operator=({});
    if (const int16_t serif = DefaultFont_Serif(); serif >= 0)
        fretNumberFont.id = fingerNumberFont.id = serif;
    SetName(HardGetString(kNewFretStyleName));
    SetFretNumText(HardGetString(kBehindFretNumber));
}

bool KCFretStyle::LoadFretStyle(uint16_t number) {
    number_ = number;
    if (number &&
        LoadOthersBlock(kFretStyleTag, number, 0, kFretStyleIncis, static_cast<FretStyleData*>(this)))
        return true;
    Init();
    return false;
}

void KCFretStyle::SaveFretStyle(bool create) {
    if (!number_ && create) number_ = GetNextCmper();
    if (number_)
        SaveArrayToOthers(kFretStyleTag, number_, 0, static_cast<FretStyleData*>(this),
                          sizeof(FretStyleData));
}
void KCFretStyle::SaveFretStyle(uint16_t number, bool create) {
    number_ = number;
    SaveFretStyle(create);
}

bool KCFretStyle::Exist(uint16_t number) { return number && ExistOther(kFretStyleTag, number); }
uint16_t KCFretStyle::GetNextCmper() { return GetNewOthersCmper(kFretStyleTag, 1, 0xFFFF, true); }
bool KCFretStyle::Sweep(uint16_t& number) {
    eOtherKey key{kFretStyleTag, number, kAfterLastInci};
    const bool found = key.SweepOthers(kFretStyleTag);
    if (found) number = key.cmper;
    return found;
}

bool KCFretStyle::IsUsed(uint16_t number) {
    return Exist(number) && any_chord([=](const ChordAssign& chord) { return chord.fretStyle == number; });
}

bool KCFretStyle::Delete(uint16_t number, uint16_t replacement) {
    if (!Exist(number)) return false;
    // In place of itself comes the one that is first afterwards.
    if (replacement == number) replacement = number == 1 && Exist(2) ? 2 : 1;
    RenumberUses(kFretStyleTag, [=](uint16_t named) { return named == number ? replacement : named; });
    DeleteDefinitionRecords(kFretStyleTag, number);
    CloseDefinitionGap(kFretStyleTag, number);
    return true;
}

void KCFretStyle::StripDupAddedFretStyles(uint16_t first_added) {
    for (uint16_t added = uint16_t(GetNextCmper() - 1); added >= first_added && Exist(added); --added) {
        const KCFretStyle style(added);
        uint16_t equal = 1;
        while (equal < added && KCFretStyle(equal) != style) ++equal;
        if (equal < added) Delete(added, equal);
    }
}

int16_t KCFretStyle::GetDefNumFrets() const { return std::clamp<int16_t>(frets, 1, kMostFrets); }
void KCFretStyle::SetDefNumFrets(int16_t count) { frets = std::clamp<int16_t>(count, 1, kMostFrets); }
std::string KCFretStyle::GetName() const { return text_in(name); }
void KCFretStyle::SetName(std::string_view text) { put_text(name, text); }
std::string KCFretStyle::GetFretNumText() const { return text_in(fretNumberText); }
void KCFretStyle::SetFretNumText(std::string_view text) { put_text(fretNumberText, text); }

float GetGlobalFretPercent() {
    return gGlobalFretPercent == 0 ? 100 : usable_fret_percent(gGlobalFretPercent);
}

void SetGlobalFretPercent(float percent, bool store) {
    percent = float(int32_t(usable_fret_percent(percent) * 100.0)) / 100;
    if (percent == gGlobalFretPercent) return;
    gGlobalFretPercent = percent;
    if (!store) return;
    Edit edit(kUndoFretPercent);
    PackGlobals();
    edit.end();
}
