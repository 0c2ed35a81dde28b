#include "app/midi/track_map/split_dialogs.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/settings/choosers/listen_dialogs.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/alerts.h"
#include "texts/29591-track-map.h"

namespace {

class SplitDialog : public KCTamsorDialog {
public:
    SplitDialog(int16_t id, MIDI_TRKSLOT& slot) : KCTamsorDialog(id), slot_(slot) {}

protected:
    MIDI_TRKSLOT& slot_;
};

// A row of two keys, the lower one first.
struct KeyItems {
    int16_t low, high, listen;
};

void show_keys(EDLG dialog, const KeyItems& items, const KeyRange& keys) {
    SetDlgItemMidiNote(dialog, items.low, keys.low);
    SetDlgItemMidiNote(dialog, items.high, keys.high);
}
KeyRange typed_keys(EDLG dialog, const KeyItems& items) {
    return {uint8_t(GetDlgItemMidiNote(dialog, items.high)), uint8_t(GetDlgItemMidiNote(dialog, items.low))};
}
// Whether the item was the button that listens for one of the rows.
template <size_t kRows>
bool listen_for_keys(EDLG dialog, int item, const KeyItems (&rows)[kRows], bool in_order_played) {
    const auto row = std::ranges::find(rows, item, &KeyItems::listen);
    if (row == std::end(rows)) return false;
    if (auto played = ListenFilter(dialog.window())) {
        if (!in_order_played && played->first.data1 > played->second.data1)
            std::swap(played->first, played->second);
        show_keys(dialog, *row, {played->second.data1, played->first.data1});
    }
    return true;
}

class StavesByKeysDialog : public SplitDialog {
public:
    explicit StavesByKeysDialog(MIDI_TRKSLOT& slot) : SplitDialog(28240, slot) {}

private:
    static constexpr int16_t kStaves = 20;
    static constexpr KeyItems kRows[] = {{7, 8, 15}, {9, 10, 16}, {11, 12, 17}, {13, 14, 18}};

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kStaves, int16_t(slot_.staves.size()));
        for (size_t i = 0; i < std::min(slot_.staves.size(), std::size(kRows)); ++i)
            show_keys(dialog(), kRows[i], slot_.staves[i].keys);
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        return listen_for_keys(dialog(), item, kRows, true);
    }
    void OnOK() override {
        slot_.staves.resize(std::clamp<size_t>(GetDlgItemUnsignedShort(kStaves), 1, std::size(kRows)));
        for (size_t i = 0; i < slot_.staves.size(); ++i)
            slot_.staves[i].keys = typed_keys(dialog(), kRows[i]);
        KCTamsorDialog::OnOK();
    }
};

// Of each chord; the digits say which staff gets the first note that is left over, the second and so on.
class StavesByChordsDialog : public SplitDialog {
public:
    explicit StavesByChordsDialog(MIDI_TRKSLOT& slot) : SplitDialog(17113, slot) {}

private:
    enum Item : int16_t { kStaves = 6, kTakers = 7 };

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kStaves, int16_t(slot_.staves.size()));
        std::string takers;
        for (const int16_t staff : slot_.extraNotes) takers += char('0' + staff % 10);
        SetDlgItemText(kTakers, takers);
        return true;
    }
    void OnOK() override {
        slot_.staves.resize(std::clamp<size_t>(GetDlgItemUnsignedShort(kStaves), 1, kMostSplits));
        const std::string takers = GetDlgItemText(kTakers);
        for (size_t i = 0; i < slot_.extraNotes.size(); ++i) {
            const char taker = i < takers.size() ? takers[i] : '0';
            slot_.extraNotes[i] = taker >= '0' && taker <= '9' ? int16_t(taker - '0') : int16_t(0);
        }
        KCTamsorDialog::OnOK();
    }
};

class StavesByHandsDialog : public SplitDialog {
public:
    explicit StavesByHandsDialog(MIDI_TRKSLOT& slot) : SplitDialog(4549, slot) {}

private:
    enum Item : int16_t { kRight = 7, kLeft, kWidth, kListenForRight, kListenForLeft, kListenForWidth };

    bool OnInitDialog() override {
        SetDlgItemMidiNote(kRight, slot_.rightHand);
        SetDlgItemMidiNote(kLeft, slot_.leftHand);
        SetDlgItemSignedShort(kWidth, slot_.handWidth);
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item == kListenForRight || item == kListenForLeft) {
            if (const auto played = ListenMIDINote(dialog().window()))
                SetDlgItemMidiNote(item == kListenForRight ? kRight : kLeft, played->data1);
        } else if (item == kListenForWidth) {
            if (const auto width = ListenHandWidth(dialog().window())) SetDlgItemSignedShort(kWidth, *width);
        } else {
            return false;
        }
        return true;
    }
    void OnOK() override {
        constexpr int16_t kLeastWidth = 5, kMostWidth = 23;
        slot_.staves.resize(2);
        slot_.rightHand = GetDlgItemMidiNote(kRight), slot_.leftHand = GetDlgItemMidiNote(kLeft);
        const int16_t width = GetDlgItemSignedShort(kWidth);
        if (width >= kLeastWidth && width <= kMostWidth) slot_.handWidth = width;
        KCTamsorDialog::OnOK();
    }

    void SetDlgItemMidiNote(int16_t item, int16_t key) { ::SetDlgItemMidiNote(dialog(), item, key); }
    int16_t GetDlgItemMidiNote(int16_t item) { return ::GetDlgItemMidiNote(dialog(), item); }
};

class MergedTracksDialog : public SplitDialog {
public:
    explicit MergedTracksDialog(MIDI_TRKSLOT& slot) : SplitDialog(2810, slot) {}

private:
    static constexpr int16_t kFirstTrack = 8;
    static constexpr KeyItems kRows[] = {{15, 16, 23}, {17, 18, 24}, {19, 20, 25}, {21, 22, 26}};

    bool OnInitDialog() override {
        for (size_t i = 0; i < std::size(kRows); ++i) {
            const bool used = i < slot_.sources.size();
            for (const int16_t item : {kRows[i].low, kRows[i].high, kRows[i].listen})
                EnableDlgItem(item, used);
            if (!used) continue;
            SetDlgItemText(int16_t(kFirstTrack + int(i)), NameOfSource(slot_.sources[i]));
            show_keys(dialog(), kRows[i], slot_.sources[i].keys);
        }
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        return listen_for_keys(dialog(), item, kRows, false);
    }
    void OnOK() override {
        slot_.staves.resize(1);
        for (size_t i = 0; i < std::min(slot_.sources.size(), std::size(kRows)); ++i)
            slot_.sources[i].keys = typed_keys(dialog(), kRows[i]);
        KCTamsorDialog::OnOK();
    }
};

}  // namespace

std::string NameOfSource(const SourceTrack& source) {
    return std::to_string(source.track) + ':' +
           (source.channel == SourceTrack::kAllChannels ? HardGetString(kAllSplitNotes)
                                                        : std::to_string(source.channel + 1));
}

bool DPatch2Split(WindowRef parent, SlotSplit type, MIDI_TRKSLOT& slot) {
    constexpr int32_t kNothingToMergeAlert = 12876;
    switch (type) {
        case kStavesByKeys:
            return StavesByKeysDialog(slot).DoModal(parent);
        case kStavesByChords:
            return StavesByChordsDialog(slot).DoModal(parent);
        case kStavesByHands:
            return StavesByHandsDialog(slot).DoModal(parent);
        case kMergedTracks:
            if (!slot.sources.empty()) return MergedTracksDialog(slot).DoModal(parent);
            platform::show_alert(platform::alert(kNothingToMergeAlert));
            return false;
        default:
            return false;
    }
}
