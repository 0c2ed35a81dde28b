// A long MIDI file from Open to its first page, and saved again, beside midicsv.
#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>

#include "app/midi/export.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "engine/transcription/midi_files/track_writer.h"
#include "platform/event_loop.h"
#include "support/bench.h"

namespace {

const platform::FilePath kPiece = "/usr/share/planetblupi/music/music009.mid";

double milliseconds_of(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Each time starts on a barline.
std::string played_ten_times(const std::string& bytes) {
    MidiTracks tracks;
    tracks.FetchMidiFileHeader(bytes);
    Tick length = 0;
    tracks.SweepAll(kLastTick, [&](const MidiFileEvent& event) { length = std::max(length, event.tick); });
    length += 4 * tracks.division() - length % (4 * tracks.division());
    std::string file = bytes.substr(0, 14);
    for (int track = 0; track < tracks.count(); ++track) {
        TrackWriter writer;
        for (int round = 0; round < 10; ++round)
            tracks.Sweep(track, kLastTick, [&](const MidiFileEvent& event) {
                const ODU time(event.tick + round * length);
                if (!event.is_message()) return writer.meta(time, MidiMetaType(event.meta), event.data);
                if (event.data.size() == 1) return writer.message(time, {event.status, event.byte(0)});
                writer.message(time, {event.status, event.byte(0), event.byte(1)});
            });
        file += writer.chunk("MTrk", 0);
    }
    return file;
}

std::pair<double, double> open_and_save(const platform::FilePath& path, const platform::FilePath& scratch) {
    const double opening = milliseconds_of([&] {
        Document::OpenDocument(ORVENAFILE(path), kOpenFile, {.add_to_recent_files = false});
        platform::run_waiting();
    });
    ORVENAFILE saved(scratch);
    double saving = HUGE_VAL;  // the fastest time: one alone depends on what else the machine does
    for (int times = 0; times < 5; ++times)
        saving = std::min(saving, milliseconds_of([&] { WriteMidiFile(saved, kSavedAsMidi); }));
    Document::CloseAll();
    return {opening, saving};
}

}  // namespace

BENCHES {
    InitApp();
    ORVENAFILE scratch;
    scratch.GetOrvenaTempFileName();
    const auto [opening, saving] = open_and_save(kPiece, scratch.GetFullPath());
    bench::report("music009.mid, from Open to its first page", opening, 500);
    bench::report("music009.mid, saved as MIDI", saving, 500);
    bench::report("music009.mid, printed by midicsv", milliseconds_of([] {
                      bench::keep(std::system(("midicsv " + kPiece.string() + " /dev/null").c_str()));
                  }));

    std::string bytes;
    platform::read_file(kPiece, bytes);
    platform::replace_file(scratch.GetFullPath(), played_ten_times(bytes));
    const auto [long_opening, long_saving] = open_and_save(scratch.GetFullPath(), scratch.GetFullPath());
    bench::report("ten times as long, from Open to its first page", long_opening, 12 * opening);
    // About 11 times: each event is sorted in among the others, and so many no longer fit into the cache.
    bench::report("ten times as long, saved as MIDI", long_saving, 12 * saving);
    scratch.DeleteOrvenaFile();
    ExitApp();
}
