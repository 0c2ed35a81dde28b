// Records of the store one by one: other records, details, details of entries, and entries.
#include <algorithm>
#include <bit>

#include "app/plugins/records/general_kinds.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/records/playback_tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/marks/baselines.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"

namespace plugins {

namespace {

class OtherForm : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        PXOther record;
        const bool found = LoadOther(call.tag, call.id.other.number, call.id.other.place, &record);
        if (found || reply.asks_for_size()) reply.put(record);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        PXOther record;
        if (!given.is_given() || !given.take(record)) return false;
        keep_patch(call, record);
        return SaveOther(call.tag, call.id.other.number, call.id.other.place, &record);
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        PXOther record = {};
        if (!given.take(record) || !choose_other_number(call)) return false;
        keep_patch(call, record);
        auto& key = call.id.other;
        if (key.place >= 0) return InsertOther(call.tag, key.number, key.place, &record);
        key.place = CreateOther(call.tag, key.number, &record);
        return key.place >= 0;
    }
    bool Delete(const RecordCall& call) const override {
        return DeleteOther(call.tag, call.id.other.number, call.id.other.place);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        eOtherKey key{call.tag, call.id.other.number, call.id.other.place};
        if (!key.SweepOthers(call.tag, 0, forward)) return false;
        call.id.other.number = key.cmper, call.id.other.place = key.inci;
        return true;
    }
    bool always_tells_size() const override { return false; }

    // Older plug-ins know nothing of the patch behind an output channel.
    static void keep_patch(const RecordCall& call, PXOther& record) {
        constexpr int16_t kChannelMask = 0x3FFF;
        if (call.tag != kOutputChannelTag || !call.is_before(PX_VERSION_11)) return;
        auto channel = std::bit_cast<OUTPUTCHANNEL>(record);
        OUTPUTCHANNEL stored;
        stored.LoadOUTPUTCHANNEL(int16_t(call.id.other.number));
        channel.virtChan &= kChannelMask;
        channel.SetTmxPatch(stored.GetTmxPatch());
        record = std::bit_cast<PXOther>(channel);
    }
};

class DetailForm : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        PXDetail record;
        const auto& key = call.id.detail;
        const bool found = LoadDetail(call.tag, key.first, key.second, key.place, &record);
        if (found || reply.asks_for_size()) reply.put(record);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        PXDetail record;
        const auto& key = call.id.detail;
        return given.is_given() && given.take(record) &&
               SaveDetail(call.tag, key.first, key.second, key.place, &record);
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        PXDetail record = {};
        if (!given.take(record) || !choose_detail_numbers(call)) return false;
        auto& key = call.id.detail;
        if (key.place >= 0) return InsertDetail(call.tag, key.first, key.second, key.place, &record);
        key.place = CreateDetail(call.tag, key.first, key.second, &record);
        return key.place >= 0;
    }
    bool Delete(const RecordCall& call) const override {
        return DeleteDetail(call.tag, call.id.detail.first, call.id.detail.second, call.id.detail.place);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        const auto& from = call.id.detail;
        eDetailKey key{call.tag, from.first, from.second, from.place};
        if (!key.SweepDetails(call.tag, 0, 0, forward)) return false;
        call.id.detail = {key.cmper1, key.cmper2, key.inci, 0};
        return true;
    }
    bool always_tells_size() const override { return false; }
};

class EntryDetailForm : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        PXDetail record;
        const bool found = LoadEntryDetail(call.tag, call.id.entry.entry, call.id.entry.place, &record);
        if (found || reply.asks_for_size()) reply.put(record);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        PXDetail record;
        const auto& key = call.id.entry;
        if (!given.is_given() || !given.take(record) || !HENTRY::ExistEntry(key.entry) ||
            !SaveEntryDetail(call.tag, key.entry, key.place, &record))
            return false;
        tell_entry_of_detail(call.tag, key.entry);
        return true;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        PXDetail record = {};
        auto& key = call.id.entry;
        if (!given.take(record) || !HENTRY::ExistEntry(key.entry)) return false;
        if (key.place < 0)
            key.place = CreateEntryDetail(call.tag, key.entry, &record);
        else if (!InsertEntryDetail(call.tag, key.entry, key.place, &record))
            return false;
        tell_entry_of_detail(call.tag, key.entry);
        return key.place >= 0;
    }
    bool Delete(const RecordCall& call) const override {
        if (!DeleteEntryDetail(call.tag, call.id.entry.entry, call.id.entry.place)) return false;
        tell_entry_of_detail(call.tag, call.id.entry.entry);
        return true;
    }
    bool Step(const RecordCall& call, bool forward) const override {
        auto key = eDetailKey::of_entry(call.tag, call.id.entry.entry, call.id.entry.place);
        if (!key.SweepEntryDetails(call.tag, 0, forward)) return false;
        call.id.entry.entry = key.GetEntryNumber(), call.id.entry.place = key.inci;
        return true;
    }
    bool always_tells_size() const override { return false; }
};

// A lyric's baselines have no tag of their own: the code says which lyric is meant. New plug-ins go by verses
// and the like.
class LyricBaselineForm : public RecordKind {
    struct Place {
        int16_t lyric_tag, system, staff, lyric;

        explicit Place(const RecordCall& call)
            : lyric_tag(kLyricTags[call.tag >> 12 & 3]),
              system(int16_t(call.id.detail.first)),
              staff(int16_t(call.id.detail.second)),
              lyric(int16_t(call.tag & 0x0FFF)) {}

        static constexpr int16_t kLyricTags[] = {kVerseTag, kChorusTag, kSectionTag, 0};
        bool exists() const {
            return lyric_tag && BASELINES::ExistLyricBaselinesRecord(lyric_tag, system, staff, lyric);
        }
    };

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        const Place place(call);
        if (!call.is_before(PX_VERSION_11) || !place.exists()) return false;
        BASELINES line;
        line.LoadLyricBaselinesRecord(place.lyric_tag, place.system, place.staff, place.lyric);
        reply.put(line);
        return true;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        const Place place(call);
        BASELINES line;
        if (!call.is_before(PX_VERSION_11) || !place.lyric_tag || !given.take(line)) return false;
        line.SaveLyricBaselinesRecord(place.lyric_tag, place.system, place.staff, place.lyric);
        return place.exists();
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        if (!Save(call, given)) return false;
        const Place place(call);
        call.id.detail.place =
            BASELINES::GetLyricBaselinesInci(place.lyric_tag, place.system, place.staff, place.lyric);
        return true;
    }
    bool Delete(const RecordCall& call) const override {
        const Place place(call);
        return call.is_before(PX_VERSION_11) && place.exists() &&
               BASELINES::DeleteLyricBaselinesRecord(place.lyric_tag, place.system, place.staff, place.lyric);
    }
    bool always_tells_size() const override { return false; }
};

class EntryForm : public RecordKind {
    // What a document can hold.
    static bool take(const GivenRecord& given, HENTRY& entry) {
        return given.take(entry) && entry.numNotes >= 0 && entry.numNotes <= kMostNotes;
    }

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(HENTRY) == sizeof(PXEntry));
        HENTRY entry;
        const bool found = entry.LoadEntry(call.id.entry.entry);
        if (found || reply.asks_for_size()) reply.put(entry);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        HENTRY entry;
        if (!given.is_given() || !take(given, entry) || !HENTRY::ExistEntry(call.id.entry.entry))
            return false;
        entry.entnum = call.id.entry.entry;
        entry.SaveEntry();
        return true;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        HENTRY entry;
        if (!take(given, entry)) return false;
        const int32_t wanted = std::max(call.id.entry.entry, 0);
        if (HENTRY::ExistEntry(wanted)) return false;
        call.id.entry.entry = entry.CreateEntry(wanted);
        return call.id.entry.entry != 0;
    }
    bool Delete(const RecordCall& call) const override {
        if (!HENTRY::ExistEntry(call.id.entry.entry)) return false;
        DeleteStoredEntry(call.id.entry.entry);
        return true;
    }
    bool Step(const RecordCall& call, bool forward) const override {
        const int32_t from = call.id.entry.entry;
        const int32_t next = forward ? GetNextEntryNumber(from) : GetPrevEntryNumber(from);
        if (next) call.id.entry.entry = next;
        return next != 0;
    }
    bool always_tells_size() const override { return false; }
};

const RecordsOf<OtherForm> kChordSuffixes{PX_CHORD_SUFFIX};

}  // namespace

const RecordKind& OtherRecords() { return the_only<OtherForm>(); }
const RecordKind& DetailRecords() { return the_only<DetailForm>(); }
const RecordKind& EntryDetailRecords() { return the_only<EntryDetailForm>(); }
const RecordKind& LyricBaselineRecords() { return the_only<LyricBaselineForm>(); }
const RecordKind& EntryRecords() { return the_only<EntryForm>(); }

bool choose_other_number(const RecordCall& call, bool first_gap) {
    auto& key = call.id.other;
    if (key.number != kNewNumber) return true;
    // The score's staves are list 0.
    const uint16_t lowest = call.tag == kStaffSlotTag ? 0 : 1;
    key.number = GetNewOthersCmper(call.tag, lowest, kNewNumber, first_gap);
    return key.number >= lowest && key.number != kNewNumber;
}

bool choose_detail_numbers(const RecordCall& call) {
    auto& key = call.id.detail;
    if (key.first == kNewNumber) key.first = GetNewDetailsCmp1(call.tag, 1, key.second);
    if (key.second == kNewNumber) key.second = GetNewDetailsCmp2(call.tag, key.first, 1);
    return key.first != kNewNumber && key.second != kNewNumber;
}

void tell_entry_of_detail(int16_t tag, int32_t number) {
    HENTRY entry;
    if (!entry.LoadEntry(number)) return;
    for (const EMASKTAGS* kind = eEtags; !kind->is_end(); ++kind) {
        if (!std::ranges::count(kind->tags, tag)) continue;
        const bool has_any = std::ranges::any_of(
            kind->tags, [number](int16_t one) { return one && ExistEntryDetail(one, number); });
        if (kind->flags)
            set_bits(entry.flags, kind->flags, has_any);
        else
            set_bits(entry.flags2, kind->flags2, has_any);
    }
    entry.SaveEntry();
}

}  // namespace plugins
