#include <chrono>
#include <stdexcept>

#include "engine/graphics/fonts/document_fonts.h"
#include "engine/libraries/kinds/library_kinds.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/records/tags.h"
#include "engine/score/marks/chords.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "support/bench.h"
#include "support/score_text.h"

// A library of 1,000 chord suffixes comes to a score that has half of them.

BENCHES {
    constexpr uint16_t kSuffixes = 1000;
    constexpr double kMostMilliseconds = 200;
    const support::Score score("4/4\ntreble: 1c5");
    const auto define = [](uint16_t number) {
        CHSUFFIX character;
        for (const int digit : {number / 100, number / 10 % 10, number % 10}) {
            character.character = uint16_t('0' + digit);
            character.SaveChordSuffix(number, -1);
        }
    };
    for (uint16_t number = 1; number <= kSuffixes; ++number) define(number);
    LIBFILE file(ORVENAFILE(platform::temporary_folder() / "bench.tql"));
    if (WritePacketFile(file, kLibrarySegment, [&] { WriteLibraryKind(file, kChordSuffixTag); }))
        throw std::runtime_error("not written");
    for (uint16_t number = kSuffixes / 2 + 1; number <= kSuffixes; ++number)
        DeleteOthersMultiple(kChordSuffixTag, number);

    const auto start = std::chrono::steady_clock::now();
    LibraryChanges changes;
    Edit edit(1);
    if (OpenTamsorLibrary(file, kLibraryFile) || ReadLibData(file, changes, [](int16_t) { return true; }))
        throw std::runtime_error("not read");
    edit.end();
    const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
    file.CloseOrvenaFile();
    file.DeleteOrvenaFile();
    if (CountOtherCmpers(kChordSuffixTag, 1, false) != kSuffixes) throw std::runtime_error("doubles");
    bench::report("load 1,000 chord suffixes, half of them doubles", taken.count(), kMostMilliseconds);
}
