#include "engine/score/pitch/fretted_instruments.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"
#include "engine/utility/texts/texts.h"
#include "texts/10245-fretted-instruments.h"

namespace {

constexpr int kMaskBits = 32;
constexpr int16_t kHeaderIncis = 5;
constexpr uint8_t kGuitar[] = {64, 59, 55, 50, 45, 40};

// The frets of a diatonic instrument, in semitones above the open string; behind those of the mask they
// follow in semitones. Element 0 is the open string.
std::array<int16_t, KCFretInst::kMostFrets + 1> semitones_of_frets(uint32_t mask) {
    std::array<int16_t, KCFretInst::kMostFrets + 1> frets = {};
    size_t fret = 1;
    for (int16_t bit = 0; bit < kMaskBits; ++bit)
        if (mask >> bit & 1) frets[fret++] = int16_t(bit + 1);
    for (; fret < frets.size(); ++fret) frets[fret] = int16_t(frets[fret - 1] + 1);
    return frets;
}

}  // namespace

KCFretInst& KCFretInst::operator=(const KCFretInst& other) {
    header_ = other.header_;
    header_.reserved = 0;
    strings_ = other.strings_;
    number_ = 0;
    return *this;
}

bool KCFretInst::operator==(const KCFretInst& other) const {
    return !std::memcmp(header_.mask, other.header_.mask, sizeof header_.mask) &&
           header_.frets == other.header_.frets && header_.clef == other.header_.clef &&
           !std::strncmp(header_.name, other.header_.name, kNameSize) &&
           std::ranges::equal(strings_, other.strings_);
}

void KCFretInst::Init() {
    header_ = Header();
    SetName(HardGetString(kGuitarName).c_str());
    strings_.SetSize(0);
    for (const uint8_t pitch : kGuitar) strings_.AddItem({pitch});
}

bool KCFretInst::LoadFretInst(uint16_t number) {
    number_ = number;
    if (!number || !LoadArrayFromOthers(kFrettedInstrumentTag, number, 0, &header_, sizeof header_)) {
        Init();
        return false;
    }
    SetNumFrets(int16_t(std::min<uint16_t>(header_.frets, kMostFrets)));
    header_.name[kNameSize - 1] = 0;
    strings_.SetSize(0);
    SetNumStrings(int16_t(std::min<uint16_t>(header_.strings, kMostStrings)));
    LoadArrayFromOthers(kFrettedInstrumentTag, number, kHeaderIncis, strings_.storage(),
                        size_t(strings_.count()) * sizeof(KCStringData));
    return true;
}

void KCFretInst::SaveFretInst(bool create) {
    if (!number_ && create) number_ = GetNextCmper();
    if (!number_) return;
    std::vector<char> bytes(sizeof header_ + size_t(strings_.count()) * sizeof(KCStringData));
    std::memcpy(bytes.data(), &header_, sizeof header_);
    if (strings_.count())
        std::memcpy(bytes.data() + sizeof header_, strings_.storage(), bytes.size() - sizeof header_);
    SaveArrayToOthers(kFrettedInstrumentTag, number_, 0, bytes.data(), bytes.size());
}
void KCFretInst::SaveFretInst(uint16_t number, bool create) {
    number_ = number;
    SaveFretInst(create);
}

bool KCFretInst::Exist(uint16_t number) { return number && ExistOther(kFrettedInstrumentTag, number); }
uint16_t KCFretInst::GetNextCmper() { return GetNewOthersCmper(kFrettedInstrumentTag, 1, 0xFFFF, true); }
bool KCFretInst::Sweep(uint16_t& number) {
    eOtherKey key{kFrettedInstrumentTag, number, kAfterLastInci};
    const bool found = key.SweepOthers(kFrettedInstrumentTag);
    if (found) number = key.cmper;
    return found;
}

uint16_t KCFretInst::CreateSingleStringInst(int16_t pitch) {
    for (uint16_t number = 0; Sweep(number);) {
        const KCFretInst instrument(number);
        if (instrument.is_chromatic() && instrument.GetNumStrings() == 1 &&
            instrument.GetStringPitch(1) == pitch)
            return number;
    }
    KCFretInst instrument;
    instrument.SetNumStrings(1);
    instrument.SetStringPitch(1, pitch);
    instrument.SetName(GetMidiNoteName(pitch).c_str());
    instrument.SaveFretInst(true);
    return instrument.number_;
}

void KCFretInst::SetNumFrets(int16_t frets) {
    header_.frets = uint16_t(std::clamp<int16_t>(frets, 0, kMostFrets));
}
void KCFretInst::SetNumStrings(int16_t strings) {
    strings_.SetSize(std::clamp<int16_t>(strings, 0, kMostStrings));
    header_.strings = uint16_t(strings_.count());
}
int16_t KCFretInst::GetStringPitch(int16_t string) const {
    const KCStringData* data = strings_.GetItemPtr(string - 1);
    return data ? data->pitch : int16_t(0);
}
void KCFretInst::SetStringPitch(int16_t string, int16_t pitch) {
    if (KCStringData* data = strings_.GetItemPtr(string - 1)) data->pitch = uint8_t(pitch);
}
void KCFretInst::GetName(char* buffer, int16_t length) const {
    if (length <= 0) return;
    const size_t size = strnlen(header_.name, std::min<size_t>(size_t(length), kNameSize) - 1);
    std::memcpy(buffer, header_.name, size);
    buffer[size] = 0;
}
void KCFretInst::SetName(const char* name) {
    std::ranges::fill(header_.name, 0);
    std::memcpy(header_.name, name, strnlen(name, kNameSize - 1));
}

int16_t KCFretInst::FretToPitchOffset(int16_t fret) const {
    if (is_chromatic() || fret <= 0) return fret;
    return fret <= kMostFrets ? semitones_of_frets(mask())[size_t(fret)] : int16_t(0);
}
int16_t KCFretInst::PitchOffsetToFret(int16_t offset, bool& exact) const {
    exact = is_chromatic() || offset <= 0;
    if (exact) return offset;
    const auto frets = semitones_of_frets(mask());
    const auto* above = std::ranges::upper_bound(frets, offset);
    exact = above[-1] == offset;
    return int16_t(above - frets.begin() - 1);
}

void KCFretInst::GetDiatonicTextDefinition(char* buffer, int16_t length) const {
    std::string text;
    for (int bit = 0, last = -1; bit < kMaskBits; ++bit) {
        if (!(mask() >> bit & 1)) continue;
        text += (text.empty() ? "" : ",") + std::to_string(bit - last);
        last = bit;
    }
    if (length > 0) buffer[text.copy(buffer, size_t(length) - 1)] = 0;
}
void KCFretInst::SetDiatonicTextDefinition(const char* text) {
    uint32_t frets = 0;
    bool in_semitones = true;
    for (int sum = 0; text; text = std::strchr(text, ',')) {
        text += *text == ',';
        const long step = std::strtol(text, nullptr, 10);
        if (step <= 0 || step > kMaskBits - sum) return;
        sum += int(step);
        frets |= 1u << (sum - 1);
        in_semitones &= step == 1;
    }
    if (in_semitones) frets = 0;
    header_.mask[0] = uint16_t(frets);
    header_.mask[1] = uint16_t(frets >> 16);
}

void KCFretInst::ConvertToTmxR8v2() { header_.mask[0] = header_.mask[1] = header_.clef = 0; }
void KCFretInst::ReverseBytes() { reverse_words(header_, 0, offsetof(Header, name)); }
