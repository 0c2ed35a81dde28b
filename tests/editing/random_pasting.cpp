// Random music is pasted as a plain list of its notes predicts; damaged clips do no harm.
#include <chrono>
#include <fstream>

#include "app/editing/clips/clip_files.h"
#include "app/editing/clips/copying.h"
#include "app/editing/clips/pasting.h"
#include "app/editing/item_switches.h"
#include "app/editing/mass_edit.h"
#include "editing/edited_score.h"
#include "editing/random_music.h"
#include "editing/rich_score.h"
#include "engine/files/document_writer.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/reports/page.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "platform/windows/alerts.h"
#include "support/score_picture.h"
#include "support/support.h"

namespace {

constexpr int kNear = 3, kForever = 1 << 30;  // times in tuplets are rounded

struct ListedNote {
    int staff, layer, start, end;
    int code, pitch;
    bool tied_from, tied_on;
    bool by_code = false;  // it has kept its step, not its pitch
};
using NoteList = std::vector<ListedNote>;

NoteList listed_notes() {
    NoteList notes;
    for (int16_t layer = 0; layer < kLayers; ++layer)
        ChangeFrames(
            region(1, 2, 1, 0, CountMeasures(), kEnd), layer, [&](TGRAF& frame, const FramePlace& at) {
                EXPECT_TRUE(frame.CheckDurationsLegal()) << "measure " << at.measure;
                const bool is_rest = frame.CountEntries() == 1 && frame.entry(0)->is_rest();
                EXPECT_TRUE(is_rest ||
                            frame.CalcTotalElapsedDuration() == MSPEC(at.measure).GetMeasureDuration())
                    << "measure " << at.measure;
                const EKeySig key(at.staff, at.measure);
                for (const TENTRY& entry : frame.entries)
                    for (const ENOTE& note :
                         std::span(entry.notes, entry.is_note() ? size_t(entry.numNotes) : 0)) {
                        const int start = time_of(at.measure, entry.elldur);
                        notes.push_back({at.staff, layer, start, start + entry.actdur.value, note.tcd,
                                         key.ConvertNoteToMIDIKeyNumber(note, FETCH_TCD_PARAMS()),
                                         note.has(kTieEnd), note.has(kTieStart)});
                    }
                return false;
            });
    return notes;
}

// Those of some staves between two times, moved.
NoteList part(const NoteList& notes, int top, int bottom, int from, int to, int later = 0, int lower = 0) {
    NoteList found;
    for (ListedNote note : notes) {
        const bool is_grace = note.start == note.end;
        if (note.staff < top || note.staff > bottom || note.start + 1 >= to ||
            note.end + 2 * is_grace <= from + 1)
            continue;
        note.tied_from &= note.start > from + 1, note.tied_on &= note.end < to - 1;
        note.start = std::max(note.start, from) + later, note.end = std::min(note.end, to) + later;
        note.staff += lower;
        found.push_back(note);
    }
    return found;
}

// Tied notes become one.
NoteList joined(NoteList notes) {
    std::ranges::stable_sort(notes, {}, &ListedNote::start);
    NoteList whole;
    for (const ListedNote& note : notes) {
        const auto before = std::ranges::find_if(whole, [&](const ListedNote& other) {
            return other.tied_on && other.staff == note.staff && other.layer == note.layer &&
                   other.pitch == note.pitch && std::abs(other.end - note.start) <= kNear;
        });
        EXPECT_TRUE(!note.tied_from || before != whole.end()) << "a tie without a start at " << note.start;
        if (note.tied_from && before != whole.end())
            before->end = note.end, before->tied_on = note.tied_on;
        else
            whole.push_back(note);
    }
    for (const ListedNote& note : whole) EXPECT_FALSE(note.tied_on) << "a tie without an end at " << note.end;
    return whole;
}

void expect_notes(const NoteList& expected) {
    NoteList now = joined(listed_notes());
    for (const ListedNote& note : joined(expected)) {
        const auto found = std::ranges::find_if(now, [&](const ListedNote& other) {
            return other.staff == note.staff && other.layer == note.layer &&
                   std::abs(other.start - note.start) <= kNear && std::abs(other.end - note.end) <= kNear &&
                   (note.by_code ? other.code == note.code : other.pitch == note.pitch);
        });
        ASSERT_NE(found, now.end()) << "staff " << note.staff << " layer " << note.layer << " lacks "
                                    << note.pitch << " from " << note.start << " to " << note.end;
        now.erase(found);
    }
    for (const ListedNote& note : now)
        ADD_FAILURE() << "staff " << note.staff << " has one more note at " << note.start;
}

std::string bytes_of(const LIBFILE& file) {
    std::ifstream in(file.GetFullPath(), std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

void put_on_clipboard(const std::string& bytes) {
    std::ofstream(TamsorClipBoardFile.GetFullPath(), std::ios::binary) << bytes;
}

std::string rich_clip() {
    const EditedScore score(kRichScore);
    EnrichScore();
    EXPECT_TRUE(CopyCutMusic(region(1, 2, 2, 0, 9, kEnd), true));
    return bytes_of(TamsorClipBoardFile);
}

constexpr char kPlainScore[] = "3/4 | |\ntreble: 2.c5 | 2.d5\nbass: 2.c3";

}  // namespace

TEST(RandomPasting, GivesWhatAListOfNotesPredicts) {
    enum { kPaste, kInsert, kCutAndPaste };
    const auto until = std::chrono::steady_clock::now() + support::soak_time();
    for (unsigned seed = 0; (seed < 60 || std::chrono::steady_clock::now() < until) && !HasFailure();
         ++seed) {
        RandomMusic random(seed);
        const bool pickup = !random.upto(4);
        const int action = random.upto(3), top = 1 + random.upto(2),
                  bottom = pickup || action == kCutAndPaste || random.upto(2) ? top : 2;
        const EditedScore score(random.score(pickup));
        SetPickup(pickup ? 1024 : 0);
        const auto point = [&](int measure) {
            const ODU start = GetMeasureStart(int16_t(measure)),
                      room = MSPEC(int16_t(measure)).GetMeasureDuration() - start;
            return (start + ODU(random.upto(2) * random.upto(room.value / 512) * 512)).value;
        };
        const int first = 1 + random.upto(3), last = first + random.upto(3), from = point(first);
        const int to = random.upto(2) ? std::max(point(last), first == last ? from : 0) + 511 : kEnd;
        const int measure = action == kCutAndPaste ? first : 1 + random.upto(5),
                  position = action == kCutAndPaste ? from : point(measure);
        const int slot = action == kCutAndPaste ? top : 1 + random.upto(2),
                  low = std::min(slot + bottom - top, 2);
        SCOPED_TRACE(testing::Message() << "seed " << seed << " action " << action << " staves " << top << '-'
                                        << bottom << ' ' << first << ':' << from << '-' << last << ':' << to
                                        << " to " << slot << ' ' << measure << ':' << position << '\n'
                                        << score.text());

        const NoteList before = listed_notes();
        const int start = time_of(first, ODU(from)), end = time_of(last, ODU(to == kEnd ? to : to + 1)),
                  place = time_of(measure, ODU(position));
        const bool has_pickup = pickup && first == 1 && from == GetMeasureStart(1) &&
                                (last > 1 || to >= MSPEC(1).GetMeasureDuration().value - 1);
        const int lead =
            has_pickup && position == 0 ? MSPEC(int16_t(measure)).GetMeasureDuration().value - 1024 : 0;
        const int length = lead + end - start;
        NoteList expected = part(before, top, top + low - slot, start, end, place + lead - start, slot - top);
        for (ListedNote& note : expected) note.by_code = true;
        for (const NoteList& kept : {part(before, 1, slot - 1, 0, kForever),
                                     part(before, low + 1, 2, 0, kForever), part(before, slot, low, 0, place),
                                     action == kInsert ? part(before, slot, low, place, kForever, length)
                                                       : part(before, slot, low, place + length, kForever)})
            expected.insert(expected.end(), kept.begin(), kept.end());

        const std::string result = score.after([&] {
            EXPECT_TRUE(CopyCutMusic(region(top, bottom, first, from, last, to), action == kCutAndPaste));
            EXPECT_TRUE(
                InsertMergeMusic(region(slot, slot, measure, position, measure, kEnd), action != kInsert));
        });
        SCOPED_TRACE(result);
        // Cut takes a note of a tuplet as a whole, or leaves it.
        const auto is_cut_through = [&](const ListedNote& note) {
            return (note.end - note.start) % 128 &&
                   ((note.start < start && start < note.end) || (note.start < end && end < note.end));
        };
        if (action != kCutAndPaste || std::ranges::none_of(before, is_cut_through)) expect_notes(expected);
    }
}

TEST(Clips, ReadTheSameInBothByteOrders) {
    const std::string clip = rich_clip();
    const auto inserted = [] {
        const EditedScore score(kPlainScore);
        EXPECT_TRUE(InsertMergeMusic(region(1, 1, 2, 0, 2, kEnd), false));
        const std::string records = score.records();
        return records.substr(0, records.rfind("graphic "));  // its file has a new name
    };
    const std::string records = inserted();

    LIBFILE in = TamsorClipBoardFile, out;
    OrvenaFileHeader header;
    uint32_t length = 0;
    ASSERT_FALSE(OpenTamsorLibrary(in, kClipFile) || header.ReadOrvenaFileHeader(in) ||
                 FindOrvenaFileSegment(in, kClipSegment, length));
    ASSERT_FALSE(CreateClipFile(out) || out.OpenOrvenaFile(EFILE_WRITE));
    out.swapped = true, out.version = in.version, out.programVersion = in.programVersion,
    out.platform = in.platform;
    header.WriteOrvenaFileHeader(out);
    WriteOrvenaFileSegmentHeader(out, out.GetOrvenaFilePos(), kClipSegment, length, false);
    while (in.next() && out.write(*in.reader.current()) && in.current_id() != kNullPacket) continue;
    out.CloseOrvenaFile();
    ASSERT_NE(bytes_of(out), clip);
    put_on_clipboard(bytes_of(out));
    EXPECT_EQ(inserted(), records);
}

TEST(Clips, DamagedOnesAreRefusedOrLeaveASoundScore) {
    const std::string clip = rich_clip();
    const platform::AlertRecorder recorder;
    const EditedScore score(kPlainScore);
    const std::string before = score.records();
    constexpr size_t kPacketsStart = 518;

    // The segment is as long as what is left of it, so that the packets are looked at.
    const size_t step = support::soak_time().count() > 5000 ? 1 : 37;
    for (size_t length = 1; length < clip.size(); length += step) {
        std::string bytes = clip.substr(0, length);
        const auto segment = uint32_t(length - kPacketsStart + kSegmentHeadSize);
        if (length >= kPacketsStart)
            std::memcpy(&bytes[kPacketsStart - sizeof segment], &segment, sizeof segment);
        put_on_clipboard(bytes);
        ASSERT_FALSE(InsertMergeMusic(region(1, 1, 1, 0, 1, kEnd), true)) << length;
    }
    EXPECT_EQ(score.records(), before);

    // Among the first ones is a chord without a note in use.
    for (unsigned seed = 1320; seed < 1350 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        std::string bytes = clip;
        for (unsigned n = 1 + random() % 12; n > 0; --n)
            bytes[kPacketsStart + random() % (bytes.size() - kPacketsStart)] =
                char(random() % 3 ? random() : random() % 2 * 0xFF);
        put_on_clipboard(bytes);
        const TMXREGION to = region(1, 1, 2, int(random() % 2 * 1024), 2, kEnd);
        const Edit taken_back(0, kNoTool, true);
        if (!InsertMergeMusic(to, random() % 2)) continue;
        EPage page;
        support::draw_page(page, 1, 30, "damaged-clip");
        ORVENAFILE file;
        file.CreateOrvenaTempFile();
        EXPECT_FALSE(file.OpenOrvenaFile(EFILE_WRITE) || WriteBinaryFile(file) || file.CloseOrvenaFile());
        file.DeleteOrvenaFile();
        EXPECT_TRUE(CopyCutMusic(region(1, 1, 2, 512, 4, 1023), true) && InsertMergeMusic(to, false));
    }
}
