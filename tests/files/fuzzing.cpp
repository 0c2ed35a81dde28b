// Damages documents at random, opens, draws and edits them: nothing may crash, hang or eat the machine's
// memory.
#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstring>
#include <fstream>
#include <sstream>

#include "app/editing/current_region.h"
#include "app/editing/measures/measures.h"
#include "app/editing/measures/rebar.h"
#include "app/editing/notes/mirrors.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "engine/files/conversion/steps.h"
#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/files/file_header.h"
#include "engine/files/segment_reader.h"
#include "engine/files/segment_writer.h"
#include "engine/files/text_form/text_form.h"
#include "engine/files/worksheet_text.h"
#include "engine/layout/pages/linked_parts.h"
#include "engine/layout/update.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/pages/part_voicing.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/document_store.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tags.h"
#include "engine/utility/files/file_object.h"
#include "files/written_documents.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/drawing.h"
#include "support/performance.h"
#include "support/pictures.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

// Of the address sanitizer.
extern "C" {
int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                              void (*)(const volatile void*));
size_t __sanitizer_get_allocated_size(const volatile void* block);
}

namespace {

constexpr char kDamagedDocument[] = "build/check/damaged.tqs";

// ---- The most memory in use at once

constexpr int64_t kRunawayMemory = 1 << 30;
std::atomic<int64_t> memory_in_use{0}, most_memory{0};

void count_malloc(const volatile void*, size_t size) {
    const int64_t now = memory_in_use += int64_t(size);
    if (now > most_memory) most_memory = now;
    if (now > kRunawayMemory) std::abort();
}
void count_free(const volatile void* block) {
    memory_in_use -= int64_t(__sanitizer_get_allocated_size(block));
}
void watch_memory() {
    [[maybe_unused]] static const int once =
        __sanitizer_install_malloc_and_free_hooks(count_malloc, count_free);
}

// ---- Damage

struct Segment {
    EFILE_SEG kind;
    std::string data;  // decompressed
};

// Where the words of a segment's records lie, without the keys and lengths between them.
std::vector<size_t> places_of_values(const Segment& segment) {
    std::vector<size_t> places;
    const bool details = segment.kind == kDeflatedDetailsSegment;
    const bool has_blocks = details || segment.kind == kDeflatedOthersSegment;
    for (size_t at = 0; at + 1 < segment.data.size();) {
        if (!has_blocks) {
            places.push_back(std::exchange(at, at + 2));
            continue;
        }
        at += details ? 8 : 6;
        for (int data_and_mask = 0; data_and_mask < 2; ++data_and_mask) {
            uint32_t length;
            std::memcpy(&length, &segment.data[at], sizeof length);
            for (at += sizeof length; length > 0; length -= 2, at += 2) places.push_back(at);
        }
    }
    return places;
}

class Damager {
public:
    explicit Damager(std::mt19937& random) : random_(random) {}

    void damage(std::string& bytes) {
        for (size_t n = 1 + random_() % 8; n > 0 && !bytes.empty(); --n) {
            const size_t at = place(bytes), length = random_() % 64;
            switch (random_() % 8) {
                case 0:
                    bytes.resize(at);
                    break;
                case 1:
                    bytes.erase(at, length);
                    break;
                case 2:
                    bytes.insert(at, bytes.substr(place(bytes), length));
                    break;
                case 3:  // a number at one of its edges
                    bytes.replace(at, 4, kEdges[random_() % std::size(kEdges)]);
                    break;
                default:
                    bytes[at] = char(random_());
            }
        }
    }

    // The segment keeps its form, so that most such files are accepted.
    void damage_values(Segment& segment) {
        const std::vector<size_t> places = places_of_values(segment);
        for (size_t n = 1 + random_() % (1 + places.size() / 100); n > 0 && !places.empty(); --n) {
            char* const place = &segment.data[places[random_() % places.size()]];
            uint16_t word;
            std::memcpy(&word, place, sizeof word);
            const uint32_t any = uint32_t(random_());
            const uint32_t words[] = {0, 1, 0xFFFF, 0x7FFF, 0x8000, any, any % 32, word ^ 1u << any % 16};
            word = uint16_t(words[random_() % std::size(words)]);
            std::memcpy(place, &word, sizeof word);
        }
    }

private:
    // More often than not near the start, where the sizes are.
    size_t place(const std::string& bytes) {
        return random_() % (random_() % 2 ? bytes.size() : std::min<size_t>(bytes.size(), 700));
    }

    static constexpr std::string_view kEdges[] = {{"\0\0\0\0", 4},   "\xFF\xFF\xFF\xFF", "\xFF\xFF\xFF\x7F",
                                                  {"\0\0\0\x80", 4}, {"\1\0\0\0", 4},    {"\xFF\x7F\0\0", 4}};

    std::mt19937& random_;
};

// A document as bytes, and in pieces that can be damaged behind the back of their check words.
struct Sample {
    std::string file;
    std::string header = {};
    std::vector<Segment> segments = {};
    bool swapped = false;
};

// ---- A score with a little of everything

constexpr char kScore[] = R"-(3/4 F "Allegro" |: | 1. :| 2. 6/8 D | | | | | | |
treble: 4c5.[F#m7/A] 8d5> 8eb5 4f5~ | 4~f5"dolce" 3:2/8(8g5 8f#5 8e5) g/8e5 4d5+e5+g#5U | 2.c5[Bb7] | 2c5[C] {4a4 4g4} 4r | 4.d5 16e5 16f#5 8r 8a5 | 2.d5
  shapes: slur 1.1-2.3, 8va 2.1-3.1, trill 4.1-5.1, dashed-slur 5.1-6.1, bracket-above 5.1-5.3
  layer 2: 4f4 4g4 4a4 | 2.bb4
  verse 1: Hal- le- lu- jah _ a- men la la- la
bass: "mf" 16f2 16c3 16a3 16c3 2f3 | 4c3 treble 4c4 bass 4e3 | 2.f3 | 2.f2 | 4.d3 4.a2 | 2.d3
  shapes: crescendo 1.1-2.2, line 3.1-4.1@40/80
name 1 "Voice" "V."
brace 1-2 "Piano" "Pno."
title "Study"
footer "Page ^page(0)"
numbers 2 boxed
barline 4 double
break 5
metre 6 3/8+3/8
sign 5 right "Fine"
rest 7-8
fretboards
ossia 1 3 200 60 1 2
page-ossia 700 -1700 70 1 1 2 2
notation 1 9 slashes
notation 2 9-10 two-bars)-";

// The document has copies of their files, so that these are damaged too.
void place_pictures() {
    const platform::FilePath folder = platform::temporary_folder();
    const platform::FilePath tiff = support::write_tiff(folder / "red.tif", {255, 0, 0}),
                             eps = support::write_eps(folder / "box.eps", "0 0 9 9 rectfill");
    support::place_picture(MakeGraphicID(kPageGraphicTag, 1, -2, -1), tiff, {.width = 90, .height = 60},
                           true);
    support::place_picture(MakeGraphicID(kMeasureGraphicTag, 1, 2, -1), eps, {.x = 40}, true);
}

// Its second staff is a linked part too, with its own widths, pages and voicing, and mirrors the first one at
// its end.
void save_score(ORVENAFILE& file) {
    const support::Score score(kScore);
    place_pictures();
    const FRAMEATTS higher{.transposition = 2, .flags = kMirrorTransposes | kMirrorRebeams};
    mirror_meas(MakeRegion(kScoreStaves, 1, 1, 0, 1, 2, kMeasureEnd), {kScoreStaves, 2, 11, 0}, higher, 0);
    ASSERT_TRUE(GFHOLD(2, 11).flags & kMirrorCell);
    InitializeScorePart({});
    const auto linked = int16_t(KCPartDefinition().InitializeNewPart());
    IULIST staves(kScoreStaves);
    {
        const StCurrentPart shown(linked);
        staves.Save(kScoreStaves, false);
        DeleteIUSlot(kScoreStaves, 1, true);
        KCPartVoicing voicing;
        voicing.SetVoicingEnabled(true);
        voicing.SavePartVoicing(2);
    }
    SetWorksheetsDataAsXML(
        "<question>Which key?</question><type>M</type><answer0>F</answer0><answer1>D</answer1>");
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart shown(part);
        const support::Drawing measuring(1, 1);
        support::space_music();
        SettleLayout(kScoreStaves);
    }
    ASSERT_EQ(SaveMusicFile(file), 0);
}

// Plays a document, looks at it in both views, changes it, takes that back, saves it and looks at its parts.
// False when it was refused.
bool work_on(support::Program& program, const ORVENAFILE& file) {
    Document* const document = Document::OpenDocument(file, kOpenFile);
    if (!document) return false;
    platform::run_waiting();
    support::performed({.start = {2, 0}, .clicks = {.clicking = true}});
    program.choose(platform::command("VwSc"));
    program.choose(platform::command("sall"));
    {
        Edit edit(1);
        support::space_music();
        if (MMReBarMusic(GetCurrentRegion(false), {}) && MMInsertMeasures(1, 2, true)) edit.end();
    }
    program.choose(platform::command("VwPg"));
    program.choose(platform::command("undo"));
    ORVENAFILE copy(program.home() / "copy.tqs");
    EXPECT_EQ(SaveMusicFileCopy(copy), 0);
    for (const int16_t part : ScoreAndParts()) {
        document->front_window().GetMusicView().SetCurrentOrvenaPart(part);
        platform::run_waiting();
    }
    document->Close();
    return true;
}

// ---- Old scores

// Damages the text of an old score line by line. Most of what comes of it can be read.
class OldScoreDamager {
public:
    OldScoreDamager(std::mt19937& random, const std::string& text) : random_(random) {
        std::istringstream in(text);
        for (std::string line; std::getline(in, line);) lines_.push_back(line);
    }

    std::string damaged_text() {
        if (below(4)) change_age();
        for (size_t n = below(30) + 1; n > 0; --n) {
            const size_t at = below(lines_.size());
            switch (below(6)) {
                case 0:
                    if (is_record(at)) lines_.erase(lines_.begin() + ptrdiff_t(at));
                    break;
                case 1:
                    if (is_record(at)) lines_.insert(lines_.begin() + ptrdiff_t(at), std::string(lines_[at]));
                    break;
                case 2:
                    add_records("^others", GetOldOtherTag(int(below(300))), "(" + key() + ")");
                    break;
                case 3:
                    add_records("^details", GetOldDetailTag(int(below(100))),
                                "(" + key() + "," + key() + ")");
                    break;
                default:
                    change_number(lines_[at]);
            }
        }
        std::string text;
        for (const std::string& line : lines_) text += line + '\n';
        if (below(20) == 0) text.resize(below(text.size()));
        return text;
    }

private:
    size_t below(size_t limit) { return random_() % limit; }
    bool is_record(size_t at) const { return lines_[at].size() > 3 && lines_[at][3] == '('; }
    std::string key() { return std::to_string(below(8) ? below(20) : 65534); }
    std::string number() {
        constexpr int kEdges[] = {0, 1, -1, INT16_MAX, INT16_MIN};
        return std::to_string(below(2) ? int(below(30)) : kEdges[below(std::size(kEdges))]);
    }

    // To where some act begins or ends, or next to it: many meet records of the wrong age then.
    void change_age() {
        const auto steps = conversion_steps();
        const uint32_t version =
            std::min(steps[below(steps.size())].gate.file.last + uint32_t(below(3)) - 1, kCurrentFileVersion);
        for (std::string& line : lines_)
            for (const char* field : {"^13 ", "^16 ", "^17 "})  // of the program that saved it last
                if (line.starts_with(field)) line = field + std::to_string(int32_t(version));
    }

    void add_records(const std::string& section, int16_t code, const std::string& keys) {
        const auto place = std::ranges::find(lines_, section);
        if (place == lines_.end() || !code) return;
        std::vector<std::string> added(below(6) + 1, {'^', char(code >> 8), char(code)});
        for (std::string& line : added) {
            line += keys;
            for (int i = 0; i < OXF_FMT_LIST::kMaxFields; ++i) line += ' ' + number();
        }
        lines_.insert(place + 1, added.begin(), added.end());
    }

    void change_number(std::string& line) {
        const size_t keys = line.find(')'), first = keys == line.npos ? 0 : keys;
        const size_t at = line.find(' ', first + below(line.size() - first + 1));
        if (at != line.npos) line.replace(at + 1, line.find(' ', at + 1) - at - 1, number());
    }

    std::mt19937& random_;
    std::vector<std::string> lines_;
};

// Makes a binary document of the text's records, as they lie there. False when the text is refused. The text
// of the oldest score is a document by itself, too.
bool write_old_document(std::mt19937& random, const std::string& text, const ORVENAFILE& file) {
    const bool is_oldest = text.starts_with("ORVENA t");
    if (is_oldest && random() % 2) return !platform::replace_file(file.GetFullPath(), text);
    ORVENAFILE source(platform::temporary_folder() / "old.txt");
    platform::replace_file(source.GetFullPath(), text);
    const StUndoOff no_undo(UndoSettings::kSuspended);
    const int16_t document = NewOrvenaDocument();
    OrvenaFileHeader header;
    bool lost_records = false;
    source.OpenOrvenaFile(EFILE_READ);
    const bool is_read = !ReadOXF(source, header, !is_oldest, lost_records);
    source.CloseOrvenaFile();
    if (is_read)
        write_document(file, document_forms()[random() % document_forms().size()], random() % 2, &header);
    CloseOrvenaDocument(document);
    source.DeleteOrvenaFile();
    return is_read;
}

class Fuzzing : public testing::Test {
protected:
    Fuzzing() {
        CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
        DeleteAllDocumentRecords();
        ResetGlobals();
    }
    ~Fuzzing() override {
        DeleteAllDocumentRecords();
        ResetGlobals();
        CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
        file.DeleteOrvenaFile();
    }

    std::string file_bytes() {
        std::string bytes;
        platform::read_file(file.GetFullPath(), bytes);
        return bytes;
    }

    Sample take_sample() {
        Sample sample;
        sample.file = file_bytes();
        file.OpenOrvenaFile(EFILE_READ);
        OrvenaFileHeader().ReadOrvenaFileHeader(file);
        sample.swapped = file.swapped;
        sample.header = sample.file.substr(0, size_t(file.GetOrvenaFilePos()));
        for (SegmentWalk walk(file); walk.next();)
            sample.segments.push_back({walk.segment().kind, SegmentReader(file, walk.segment()).read_rest()});
        file.CloseOrvenaFile();
        return sample;
    }

    // Whatever was done to its segments, their check words are right.
    void write(const Sample& sample) {
        file.swapped = sample.swapped;
        file.OpenOrvenaFile(EFILE_WRITE);
        file.WriteOrvenaFileBuf(sample.header.data(), int32_t(sample.header.size()));
        for (const Segment& segment : sample.segments) {
            SegmentWriter writer(file, segment.kind);
            writer.write(segment.data.data(), segment.data.size());
            writer.finish();
        }
        file.CloseOrvenaFile();
    }

    // How many bytes the file's segments come to when they are decompressed.
    int64_t decoded_size() {
        int64_t size = 0;
        file.OpenOrvenaFile(EFILE_READ);
        OrvenaFileHeader().ReadOrvenaFileHeader(file);
        for (SegmentWalk walk(file); walk.next();)
            size += int64_t(SegmentReader(file, walk.segment()).read_rest().size());
        file.CloseOrvenaFile();
        return size;
    }

    void open_damaged() {
        platform::AlertRecorder alerts;
        const int64_t decoded = decoded_size();
        const int64_t before = most_memory = int64_t(memory_in_use);
        EFILE_TYPE kind;
        const ORVENA_ERROR error = ReadMusicFile(file, kind, false);
        const int64_t memory = most_memory - before;
        EXPECT_LE(memory, kLeastMemory + kMemoryPerByte * decoded) << decoded;
        if (!error) return;
        EXPECT_EQ(alerts.alerts.size(), 1u) << error;
        EXPECT_EQ(contents(), "") << error;
    }

    static constexpr int64_t kLeastMemory = 4 << 20, kMemoryPerByte = 64;

    std::mt19937 random{std::random_device()()};
    Damager damager{random};
    ORVENAFILE file{platform::temporary_folder() / "fuzzing.tqs"};
};

TEST_F(Fuzzing, DamagedDocumentsAreRefusedOrRead) {
    std::vector<Sample> samples;
    for (const bool old : {true, false}) {
        DeleteAllDocumentRecords();
        fill_document(random, old ? 0 : 2, old);
        for (const DocumentForm& form : document_forms())
            for (const bool swapped : {false, true}) {
                if (form.has_blocks() == old) continue;
                write_document(file, form, swapped);
                samples.push_back(take_sample());
            }
    }
    for (const bool swapped : {false, true}) samples.push_back({.file = oldest_document(swapped)});
    watch_memory();
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    int opened = 0;
    do {
        Sample sample = samples[random() % samples.size()];
        if (!sample.segments.empty() && random() % 2) {
            damager.damage(sample.segments[random() % sample.segments.size()].data);
            write(sample);
        } else {
            std::string bytes = sample.file;
            damager.damage(bytes);
            platform::replace_file(file.GetFullPath(), bytes);
        }
        const std::string bytes = file_bytes();
        open_damaged();
        if (HasFailure()) {
            platform::replace_file(kDamagedDocument, bytes);
            FAIL() << kDamagedDocument << " is the document that did it";
        }
        ++opened;
    } while (std::chrono::steady_clock::now() < end);
    RecordProperty("opened", opened);
}

TEST_F(Fuzzing, DamagedDocumentsThatAreReadCanBeWorkedOn) {
    constexpr unsigned kSecondsOfAHang = 60;
    // The search for new faults is left to the long run.
    if (support::soak_time() < std::chrono::seconds(10)) random.seed(1);
    save_score(file);
    const Sample whole = take_sample();
    CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
    support::Program program;
    const platform::AlertRecorder alerts;
    ASSERT_TRUE(work_on(program, file));
    ASSERT_TRUE(alerts.alerts.empty()) << alerts.alerts[0].text;

    watch_memory();
    std::signal(SIGALRM, [](int) { std::abort(); });
    // A crash leaves its document behind, and the next run begins with it.
    const ORVENAFILE damaged(std::filesystem::absolute(kDamagedDocument));
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    int accepted = 0;
    do {
        if (!std::filesystem::exists(kDamagedDocument)) {
            Sample sample = whole;
            for (Segment& segment : sample.segments)
                if (random() % 2) damager.damage_values(segment);
            write(sample);
            std::ofstream(kDamagedDocument) << file_bytes();
        }
        const size_t told = alerts.alerts.size();
        alarm(kSecondsOfAHang);
        const bool is_open = work_on(program, damaged);
        alarm(0);
        EXPECT_TRUE(is_open || alerts.alerts.size() > told);
        accepted += is_open;
        ASSERT_FALSE(HasFailure()) << kDamagedDocument << " is the document that did it";
        std::filesystem::remove(kDamagedDocument);
    } while (std::chrono::steady_clock::now() < end);
    RecordProperty("accepted", accepted);
}

TEST_F(Fuzzing, OldScoresWithAnythingInThemAreRefusedOrCanBeWorkedOn) {
    constexpr unsigned kSecondsOfAHang = 60;
    constexpr char kDamaged[] = "build/check/damaged-old.tqs";
    if (support::soak_time() < std::chrono::seconds(10)) random.seed(1);
    std::vector<std::string> scores;
    for (const auto& file : std::filesystem::directory_iterator("tests/files/old"))
        platform::read_file(file.path(), scores.emplace_back());
    std::ranges::sort(scores);
    CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
    support::Program program;
    const platform::AlertRecorder alerts;
    watch_memory();
    std::signal(SIGALRM, [](int) { std::abort(); });
    const ORVENAFILE damaged(std::filesystem::absolute(kDamaged));
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    int accepted = 0;
    do {
        if (!std::filesystem::exists(kDamaged)) {
            const std::string& score = scores[random() % scores.size()];
            const std::string text = OldScoreDamager(random, score).damaged_text();
            if (!write_old_document(random, text, damaged)) continue;
        }
        const size_t told = alerts.alerts.size();
        alarm(kSecondsOfAHang);
        const bool is_open = work_on(program, damaged);
        alarm(0);
        EXPECT_TRUE(is_open || alerts.alerts.size() > told);
        accepted += is_open;
        ASSERT_FALSE(HasFailure()) << kDamaged << " is the document that did it";
        std::filesystem::remove(kDamaged);
    } while (std::chrono::steady_clock::now() < end);
    RecordProperty("accepted", accepted);
}

}  // namespace
