#include <gmock/gmock.h>

#include <array>
#include <map>
#include <random>
#include <vector>

#include "engine/store/document_store.h"
#include "engine/store/parts/link_masks.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/graphics.h"
#include "engine/store/tables/measure_move.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "support/support.h"

bool RollBackOpenEdits();

namespace {

constexpr int16_t kParts = 4;  // the score and three linked parts
constexpr int16_t kTags[] = {300,  kMeasureExpressionTag, kStaffSlotTag,  kSmartShapeTag,
                             1103, kNoteExpressionTag,    kStaffGroupTag, kMeasureTextTag};

using Bytes = std::array<uint8_t, kOtherSize>;  // a detail record leaves the last two at 0
struct Name {
    int16_t tag;
    uint16_t cmper1, cmper2;  // other records have cmper2 only
    int16_t part = 0;         // of records that each part has for itself
    auto operator<=>(const Name&) const = default;
    bool is_detail() const { return tag >= kFirstDetailTag; }
    eOtherKey other(int inci) const { return {tag, cmper2, int16_t(inci)}; }
    eDetailKey detail(int inci) const { return {tag, cmper1, cmper2, int16_t(inci)}; }
};

// What the score and each part see, and which bits the parts have set themselves.
struct Record {
    std::array<Bytes, kParts> shown, masks{};

    explicit Record(const Bytes& bytes = {}) { shown.fill(bytes); }
    void save(int16_t part, const Bytes& bytes) {
        const Bytes score = mix(masks[part], shown[0], bytes);
        for (int p = 0; p < kParts; ++p) shown[p] = mix(masks[p], shown[p], score);
        shown[part] = bytes;
    }
    void set_mask(int16_t part, const Bytes& mask, const Bytes& ignore) {
        masks[part] = mix(ignore, masks[part], mask);
        shown[part] = mix(masks[part], shown[part], shown[0]);
    }
    static Bytes mix(const Bytes& mask, const Bytes& where_1, const Bytes& where_0) {
        Bytes mixed;
        for (size_t i = 0; i < mixed.size(); ++i) mixed[i] = (mask[i] & where_1[i]) | (~mask[i] & where_0[i]);
        return mixed;
    }
    bool operator==(const Record&) const = default;
};

// What the score and each part see of a measure. Some fields each part has for itself.
struct Measure {
    std::array<MeasSpecData, kParts> shown;

    Measure(int16_t part, const MeasSpecData& record) {
        shown.fill(with_own(record, kNothingSet));
        shown[0] = shown[part] = record;
    }
    void save(int16_t part, const MeasSpecData& record) {
        for (MeasSpecData& each : shown) each = with_own(record, each);
        shown[part] = record;
    }
    static MeasSpecData with_own(MeasSpecData record, const MeasSpecData& own) {
        record.width = own.width;
        record.set_positioning(own.positioning());
        record.frontSpace = own.frontSpace;
        return record;
    }
    bool operator==(const Measure&) const = default;
    static constexpr MeasSpecData kNothingSet{.width = 600, .flags1 = kPositionNew};
};

struct Content {
    std::vector<Measure> measures;
    std::map<Name, std::vector<Record>> records;
    std::map<Name, std::string> texts;
    std::map<int32_t, HENTRY> entries;
    std::map<uint16_t, std::string> graphics;
    bool operator==(const Content&) const = default;
};

// Adds what the current part sees to what the parts before it see.
void read_record(Content& content, Name name, int inci) {
    const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
    const bool separate = KindOf(name.tag).parts == Parts::kSeparate;
    if (separate) name.part = part;
    auto& records = content.records[name];
    if (separate || part == 0) {
        EXPECT_EQ(records.size(), inci);
        records.emplace_back();
    }
    ASSERT_LT(inci, records.size());
    Bytes bytes{}, mask{};
    if (name.is_detail()) {
        EXPECT_TRUE(LoadDetail(name.detail(inci), reinterpret_cast<DETAILBLOCK*>(&bytes)));
        LoadDetailMask(name.detail(inci), reinterpret_cast<DETAILBLOCK*>(&mask));
    } else {
        EXPECT_TRUE(LoadOther(name.other(inci), &bytes));
        LoadOtherMask(name.other(inci), &mask);
    }
    if (separate) records[inci].shown.fill(bytes);
    records[inci].shown[part] = bytes;
    records[inci].masks[part] = mask;
}

Content read_store() {
    Content content;
    for (int16_t part = 0; part < kParts; ++part) {
        const StCurrentPart scope(part);
        MeasSpecData measure;
        for (int16_t m = 1; MakeCurrentStore()->measures.load(m, measure); ++m) {
            if (part == 0) content.measures.emplace_back(0, measure);
            content.measures[m - 1].shown[part] = measure;
        }
        for (const int16_t tag : kTags) {
            if (tag < kFirstDetailTag)
                for (eOtherKey key; key.SweepOthers(tag);)
                    read_record(content, {tag, 0, key.cmper}, key.inci);
            else
                for (eDetailKey key; key.SweepDetails(tag);)
                    read_record(content, {tag, key.cmper1, key.cmper2}, key.inci);
        }
    }
    for (const int16_t kind : {kVerseText, kFileInfoText})
        for (uint16_t number = 0; (number = next_text(kind, number));)
            content.texts[{kind, 0, number}] = get_text(kind, number);
    for (int32_t number = 0; (number = GetNextEntryNumber(number));)
        content.entries[number].LoadEntry(number);
    ORVENAFILE file;
    for (uint16_t number = 0; NextGraphic(file, number);)
        EXPECT_FALSE(platform::read_file(file.GetFullPath(), content.graphics[number]));
    return content;
}

// Does to the store what it does to a plain map, and keeps every state that undo and redo should find.
class Rival {
public:
    explicit Rival(uint32_t seed) : random_(seed) {
        SetMaxUndoLevels(seed % 2 ? 100 : 5);
        DeleteAllDocumentRecords();
        const StUndoOff off;
        for (uint16_t part = 0; part < kParts; ++part) KCPartDefinition().SavePartDefinition(part);
        SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    }
    ~Rival() {
        RollBackOpenEdits();
        SetMaxUndoLevels(0);
    }

    void step() {
        // At times mostly edits, undo and redo, at times mostly changes.
        if (pick(20) == 0) restless_ = !restless_;
        const int what = restless_ ? 65 + pick(35) : pick(100);
        const StCurrentPart part(int16_t(pick(kParts)));
        if (what < 70)
            change();
        else if (what < 80)
            start();
        else if (what < 88)
            end();
        else if (what < 91)
            cancel();
        else if (what < 95)
            undo();
        else if (what < 99)
            redo();
        else if (!open_) {
            history().SetSaved();
            SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
            clean_ = {now_, state(applied_)};
        }
        ASSERT_EQ(read_store(), now_);
        // Closing a document that looks clean would lose what changed.
        ASSERT_TRUE(std::ranges::count(clean_, now_) ||
                    GetCurrentOrvenaDocumentDirtyFlag() == kDocumentChanged);
    }

private:
    struct Step {
        bool system, layout;
        bool moved;  // it counts even when nothing has changed in the end
        Content after;
    };

    int pick(int n) { return std::uniform_int_distribution(0, n - 1)(random_); }
    UndoTransactionList& history() { return MakeCurrentStore()->history; }

    void change() {
        const Content before = now_;
        const int kind = pick(40);
        if (kind < 10)
            change_text();
        else if (kind < 20)
            change_entry();
        else if (kind == 20)
            place_graphic();
        else if (kind == 21)
            remove_part(int16_t(1 + pick(kParts - 1)));
        else if (kind < 24)
            change_measure();
        else if (kind == 24)
            move_measures();
        else
            change_record();
        if (!open_ && (moved_ || now_ != before)) keep(true);
    }
    void change_text() {
        const Name name{pick(2) ? kVerseText : kFileInfoText, 0, uint16_t(1 + pick(6))};
        const auto& [kind, zero, number, part] = name;
        const auto old = now_.texts.find(name);
        const bool exists = old != now_.texts.end();
        const std::string text(pick(40), char('a' + pick(2)));
        switch (pick(3)) {
            case 0:
                EXPECT_EQ(DeleteRawText(kind, number), exists);
                if (exists) now_.texts.erase(old);
                break;
            case 1:
                if (const uint16_t copy = CopyRawTextBlock(kind, number); exists)
                    now_.texts[{kind, 0, copy}] = old->second;
                break;
            default:
                EXPECT_TRUE(put_text(kind, number, text));
                now_.texts[name] = text;
        }
    }
    void change_entry() {
        const int32_t number = 250 + pick(12);  // on both sides of a block's end
        if (pick(3) == 0) {
            EXPECT_EQ(HENTRY::DeleteEntry(number), now_.entries.erase(number) == 1);
            return;
        }
        HENTRY entry;
        entry.entnum = number;
        entry.next = pick(3);
        entry.numNotes = int16_t(pick(kMostNotes + 1));
        for (int note = 0; note < entry.numNotes; ++note) entry.notes[note].tcd = int16_t(pick(2));
        entry.SaveEntry();
        now_.entries[number] = entry;
    }
    void place_graphic() {
        ORVENAFILE file;
        EXPECT_EQ(file.CreateOrvenaTempFile(), 0);
        const std::string bytes = std::to_string(pick(1000));
        EXPECT_FALSE(platform::replace_file(file.GetFullPath(), bytes));
        now_.graphics[CreateGraphic(file)] = bytes;
        file.DeleteOrvenaFile();
    }
    void change_measure() {
        MeasureList& list = MakeCurrentStore()->measures;
        std::vector<Measure>& measures = now_.measures;
        const int count = int(measures.size()), at = pick(5), to = pick(5);
        const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
        const MeasSpecData record{.width = int16_t(pick(3)),
                                  .key = uint16_t(pick(3)),
                                  .flags1 = uint16_t(pick(16)),
                                  .frontSpace = 1};
        switch (pick(4)) {
            case 0:
                EXPECT_EQ(list.insert(int16_t(at + 1), record), at <= count);
                if (at <= count) measures.emplace(measures.begin() + at, part, record);
                break;
            case 1:
                EXPECT_EQ(list.erase(int16_t(at + 1)), at < count);
                if (at < count) measures.erase(measures.begin() + at);
                break;
            case 2:
                if (list.copy(int16_t(at + 1), int16_t(to + 1))) measures[to] = measures[at];
                break;
            default:
                EXPECT_EQ(list.save(int16_t(at + 1), record), at < count);
                if (at < count) measures[at].save(part, record);
        }
    }
    void move_measures() {
        std::vector<Measure>& measures = now_.measures;
        const int count = int(measures.size()), first = pick(4);
        MeasureMove move{int16_t(first + 1), int16_t(pick(2) ? 1 + pick(2) : -1 - pick(2))};
        MoveMeasures(move);
        move.by = std::max(move.by, int16_t(first - count));
        if (first > count || move.by == 0) return;
        moved_ = true;
        const auto at = measures.begin() + first;
        if (move.by > 0)
            measures.insert(at, size_t(move.by), {0, {}});
        else
            measures.erase(at, at - move.by);
        for (const auto& [name, records] : std::exchange(now_.records, {})) {
            Name moved = name;
            if (name.tag == kMeasureExpressionTag || name.tag == kMeasureTextTag) {
                if (move.takes(name.cmper2)) continue;
                moved.cmper2 = uint16_t(move(int16_t(name.cmper2)));
            }
            now_.records[moved] = records;
        }
        for (auto& [name, records] : now_.records)
            for (const auto& [inci, word] : {std::pair(0, 4), std::pair(3, 1)}) {  // a shape's start and end
                if (name.tag != kSmartShapeTag || inci >= int(records.size())) continue;
                Bytes score = records[inci].shown[0];
                int16_t measure;
                std::memcpy(&measure, &score[word * 2], sizeof measure);
                measure = move(move.takes(measure) ? move.lowest() : measure);
                std::memcpy(&score[word * 2], &measure, sizeof measure);
                records[inci].save(0, score);
            }
    }
    void remove_part(int16_t part) {
        RemoveAllOrvenaRecordsForPart(part);
        for (Measure& measure : now_.measures)
            measure.shown[part] = Measure::with_own(measure.shown[0], Measure::kNothingSet);
        std::erase_if(now_.records, [part](const auto& entry) { return entry.first.part == part; });
        for (auto& [name, records] : now_.records)
            for (Record& record : records) record.set_mask(part, {}, {});
    }
    Bytes random_bytes(const Name& name, int most) {
        Bytes bytes{};
        for (int i = 0; i < (name.is_detail() ? kDetailSize : kOtherSize); ++i)
            bytes[i] = uint8_t(pick(most));
        return bytes;
    }
    void change_record() {
        Name name{kTags[pick(std::size(kTags))], 0, uint16_t(1 + pick(3))};
        if (name.is_detail()) name.cmper1 = uint16_t(1 + pick(2));
        const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
        if (KindOf(name.tag).parts == Parts::kSeparate) name.part = part;
        Name to = name;
        to.cmper2 = uint16_t(1 + pick(3));
        const Bytes record = random_bytes(name, 4);
        const int16_t inci = int16_t(pick(5));

        const auto& [tag, first, cmper, of_part] = name;
        const auto* detail = reinterpret_cast<const DETAILBLOCK*>(&record);
        std::vector<Record>& records = now_.records[name];
        const bool exists = inci < int(records.size());
        switch (pick(12)) {
            case 0:
            case 1:
                name.is_detail() ? CreateDetail(tag, first, cmper, detail) : CreateOther(tag, cmper, &record);
                records.emplace_back(record);
                break;
            case 2:
            case 3:
                name.is_detail() ? SaveDetail(tag, first, cmper, inci, detail)
                                 : SaveOther(tag, cmper, inci, &record);
                if (!exists) records.resize(inci + 1);
                records[inci].save(part, record);
                break;
            case 4:
                name.is_detail() ? InsertDetail(tag, first, cmper, inci, detail)
                                 : InsertOther(tag, cmper, inci, &record);
                if (!exists) records.resize(inci);
                records.insert(records.begin() + inci, Record(record));
                break;
            case 5:
                EXPECT_EQ(
                    name.is_detail() ? DeleteDetail(tag, first, cmper, inci) : DeleteOther(tag, cmper, inci),
                    exists);
                if (exists) records.erase(records.begin() + inci);
                break;
            case 6:
                EXPECT_EQ(name.is_detail() ? DeleteDetailsMultiple(tag, first, cmper, inci)
                                           : DeleteOthersMultiple(tag, cmper, inci),
                          exists);
                if (exists) records.resize(inci);
                break;
            case 7: {
                const std::vector<uint8_t> zeros(size_t(inci) * kOtherSize);
                name.is_detail() ? SaveAllDetails(tag, first, cmper, zeros.data(), inci)
                                 : SaveAllOthers(tag, cmper, zeros.data(), inci);
                records.resize(inci);
                for (Record& each : records) each.save(part, {});
                break;
            }
            case 8:
            case 9:
                change_links(name, inci);
                break;
            case 10:
                name.is_detail() ? MoveDetailInci(tag, first, cmper, inci, first, to.cmper2)
                                 : MoveOther(tag, cmper, inci, to.cmper2);
                if (!exists || to == name) break;
                now_.records[to].push_back(records[inci]);
                records.erase(records.begin() + inci);
                break;
            default:
                name.is_detail() ? CopyDetailsReplace(tag, first, cmper, first, to.cmper2)
                                 : CopyOthers(tag, cmper, to.cmper2);
                now_.records[to] = std::vector(records);
        }
        std::erase_if(now_.records, [](const auto& entry) { return entry.second.empty(); });
    }
    void change_links(const Name& name, int16_t inci) {
        const Bytes mask = random_bytes(name, 4), ignore = random_bytes(name, 2);
        const auto* detail_mask = reinterpret_cast<const DETAILBLOCK*>(&mask);
        const auto* detail_ignore = reinterpret_cast<const DETAILBLOCK*>(&ignore);
        if (name.is_detail())
            SetDetailLinkState(name.detail(inci), detail_mask, detail_ignore);
        else
            SetOtherLinkState(name.other(inci), &mask, &ignore);
        std::vector<Record>& records = now_.records[name];
        if (KindOf(name.tag).parts != Parts::kLinked || inci >= int(records.size())) return;
        const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
        for (int16_t p = 1; p < kParts; ++p)
            if (part == 0 || part == p) records[inci].set_mask(p, mask, ignore);
        if (mask == Bytes{}) return;  // a part that has set nothing counts as linked, whatever the pattern
        EXPECT_EQ(name.is_detail() ? GetDetailLinkState(name.detail(inci), detail_mask, detail_ignore)
                                   : GetOtherLinkState(name.other(inci), &mask, &ignore),
                  kLinked);
    }

    void start() {
        if (!open_++) {
            before_ = now_;
            layout_ = pick(4) == 0;
            system_ = layout_ || pick(3) == 0;
            StartTamsorEdit(layout_ ? kUndoNameLayout : system_ ? kUndoNameSystem : 1);
        } else {
            StartTamsorEdit(2);
        }
    }
    void end() {
        if (open_ && --open_) {
            EXPECT_TRUE(EndTamsorEdit());
        } else if (before_) {
            const bool changed = now_ != *std::exchange(before_, {}) || moved_;
            if (layout_ && applied_ < steps_.size()) {
                EXPECT_FALSE(EndTamsorEdit());
                layout_moved_ |= std::exchange(moved_, false);
            } else {
                const bool kept = changed && keep(system_, layout_);
                EXPECT_EQ(EndTamsorEdit(), kept);
                if (kept && system_) join();
            }
            if (layout_ && GetCurrentOrvenaDocumentDirtyFlag() == kDocumentClean) clean_.push_back(now_);
        }
    }
    void cancel() {
        CancelTamsorEdit();
        if (open_ && --open_ == 0) {
            now_ = *before_;
            before_.reset();
            moved_ = false;
        }
    }
    void undo() {
        EXPECT_EQ(history().UndoEdit() != 0, !open_ && applied_ > 0);
        if (open_ || applied_ == 0) return;
        play(applied_ - 1, steps_[applied_ - 1]);
    }
    void redo() {
        const bool can = !open_ && applied_ < steps_.size();
        EXPECT_EQ(history().RedoEdit() != 0, can);
        if (can) play(applied_ + 1, steps_[applied_]);
    }
    void play(size_t to, const Step& step) {
        const bool was_clean = std::ranges::count(clean_, now_);
        now_ = state(applied_ = to), layout_moved_ = false;
        if (was_clean && step.layout) clean_.push_back(now_);
    }

    const Content& state(size_t applied) { return applied ? steps_[applied - 1].after : start_; }
    bool keep(bool system, bool layout = false) {
        const bool moved = std::exchange(moved_, false) | std::exchange(layout_moved_, false);
        if (!moved && now_ == state(applied_)) return false;
        steps_.resize(applied_);
        steps_.push_back({system, layout, moved, now_});
        if (int(steps_.size()) > GetMaxUndoLevels()) {
            start_ = steps_.front().after;
            steps_.erase(steps_.begin());
        }
        applied_ = steps_.size();
        return true;
    }
    void join() {
        size_t into = steps_.size();
        while (into && steps_[into - 1].system) --into;
        if (!into) return;
        Step& joined = steps_[into - 1];
        for (size_t later = into; later < steps_.size(); ++later) joined.moved |= steps_[later].moved;
        joined.after = now_;
        steps_.resize(into);
        if (!steps_.back().moved && now_ == state(into - 1)) steps_.pop_back();
        applied_ = steps_.size();
    }

    std::mt19937 random_;
    StCurrentDocument document_{1};
    Content now_, start_;
    std::vector<Content> clean_{{}};  // what was saved, also in other layouts
    std::vector<Step> steps_;
    size_t applied_ = 0;
    int open_ = 0;
    std::optional<Content> before_;
    bool system_ = false, layout_ = false;
    bool moved_ = false;
    bool layout_moved_ = false;  // since the last undo or redo
    bool restless_ = false;
};

TEST(RandomEdits, LeaveTheStoreAsAPlainMapWouldBe) {
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    for (uint32_t seed = 1; seed <= 5 || std::chrono::steady_clock::now() < end; ++seed) {
        SCOPED_TRACE(testing::Message() << "seed " << seed);
        Rival rival(seed);
        for (int step = 0; step < 1000; ++step) {
            SCOPED_TRACE(testing::Message() << "step " << step);
            ASSERT_NO_FATAL_FAILURE(rival.step());
            if (testing::Test::HasFailure()) return;
        }
    }
}

}  // namespace
