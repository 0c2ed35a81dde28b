#include "app/midi/track_map/slot_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/midi/track_map/split_dialogs.h"
#include "platform/texts.h"

namespace {

class SlotDialog : public KCTamsorDialog {
public:
    SlotDialog(const MIDI_TRKSLOT& slot, int number, int tracks)
        : KCTamsorDialog(28138), slot(slot), number_(int16_t(number)), last_track_(tracks - 1) {}
    MIDI_TRKSLOT slot;

private:
    static constexpr int kSources = 4, kStaves = 8, kLastClef = 7;
    enum Item : int16_t {
        kNumber = 4,
        kFirstTrack = 6,  // each is followed by its channel
        kFirstSplit = 23,
        kLastSplit = 27,
        kFirstName = 28,
        kFirstTransposed = 36,
        kFirstClef = 45,
        kFirstSeparation = 54,
    };

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kNumber, number_);
        for (size_t i = 0; i < slot.sources.size(); ++i) {
            const auto track = int16_t(kFirstTrack + 2 * int(i));
            const uint8_t channel = slot.sources[i].channel;
            SetDlgItemSignedShort(track, slot.sources[i].track);
            SetDlgItemSignedShort(int16_t(track + 1),
                                  channel == SourceTrack::kAllChannels ? int16_t(0) : int16_t(channel + 1));
        }
        show_staves();
        return true;
    }

    void show_staves() {
        CheckRadioButton(kFirstSplit, kLastSplit, int16_t(kFirstSplit + int(slot.splitType)));
        for (int16_t i = 0; i < kStaves; ++i) {
            const bool used = size_t(i) < slot.staves.size();
            for (const int first : {kFirstName, kFirstClef, kFirstSeparation}) {
                EnableDlgItem(int16_t(first + i), used);
                if (!used) SetDlgItemBlank(int16_t(first + i));
            }
            CheckDlgButton(int16_t(kFirstTransposed + i),
                           used && !slot.staves[size_t(i)].transposition.is_none());
            if (!used) continue;
            SetDlgItemText(int16_t(kFirstName + i), slot.staves[size_t(i)].name);
            SetDlgItemSignedShort(int16_t(kFirstClef + i), slot.staves[size_t(i)].clef);
            SetDlgItemUserLong(int16_t(kFirstSeparation + i), slot.staves[size_t(i)].separation);
        }
    }

    void read_sources() {
        std::vector<SourceTrack> sources;
        for (int16_t i = 0; i < kSources; ++i) {
            const auto item = int16_t(kFirstTrack + 2 * i), channel_item = int16_t(item + 1);
            if (IsDlgItemBlank(item)) continue;
            SourceTrack source = size_t(i) < slot.sources.size() ? slot.sources[size_t(i)] : SourceTrack();
            source.track =
                uint8_t(std::clamp(int(GetDlgItemUnsignedShort(item)), 0, std::max(last_track_, 0)));
            const int channel = GetDlgItemUnsignedShort(channel_item);
            source.channel = channel ? uint8_t(std::min(channel, 16) - 1) : SourceTrack::kAllChannels;
            sources.push_back(source);
        }
        slot.sources = std::move(sources);
    }
    void read_staves() {
        for (int16_t i = 0; size_t(i) < slot.staves.size(); ++i) {
            INSTDEF& staff = slot.staves[size_t(i)];
            staff.name = platform::cut_text(GetDlgItemText(int16_t(kFirstName + i)), INSTDEF::kLongestName);
            staff.clef = std::clamp<int16_t>(GetDlgItemSignedShort(int16_t(kFirstClef + i)), 0, kLastClef);
            staff.separation = GetDlgItemUserLong(int16_t(kFirstSeparation + i));
        }
    }

    // Each kind of split has a dialog of its own; without its answer there is none.
    void choose_split(SlotSplit type) {
        read_sources();
        read_staves();
        MIDI_TRKSLOT divided = slot;
        if (type != slot.splitType) divided.staves.resize(1);
        divided.splitType = type;
        if (DPatch2Split(dialog().window(), type, divided)) {
            slot = std::move(divided);
        } else {
            slot.splitType = kOneStaff;
            slot.staves.resize(1);
        }
        show_staves();
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item < kFirstSplit || item > kLastSplit) return false;
        choose_split(SlotSplit(item - kFirstSplit));
        return true;
    }
    void OnOK() override {
        read_sources();
        read_staves();
        KCTamsorDialog::OnOK();
    }

    const int16_t number_;
    const int last_track_;
};

}  // namespace

bool EditTrackSlot(WindowRef parent, MIDI_TRKSLOT& slot, int number, int tracks) {
    SlotDialog dialog(slot, number, tracks);
    if (!dialog.DoModal(parent)) return false;
    slot = std::move(dialog.slot);
    return true;
}
