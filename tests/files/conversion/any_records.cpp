#include <gtest/gtest.h>

#include <chrono>
#include <random>
#include <vector>

#include "engine/files/conversion/steps.h"
#include "engine/store/document_store.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "files/conversion/old_records.h"
#include "platform/windows/alerts.h"
#include "support/support.h"

// Acts meet records that no release wrote, in documents of every age: nothing may crash, hang or eat the
// machine's memory.

namespace {

class AnyRecords {
public:
    explicit AnyRecords(unsigned seed) : random_(seed) {}

    void fill() {
        for (int16_t tag = 15; tag < 310; ++tag)
            for (int n = below(4); n > 0; --n)
                if (tag != kFileHeaderTag && tag != kPartDefinitionTag) add_other(tag);
        for (int16_t tag = 1007; tag < 1100; ++tag)
            for (int n = below(4); n > 0; --n) add_detail(tag);
        for (int32_t entry = 1; entry < 20; ++entry) add_entry(entry);
        for (int16_t measure = 1; measure < 8; ++measure) {
            const OTHERBLOCK record = words<OTHERBLOCK>();
            OtherRec{uint16_t(measure), kMeasureTag, record}.CreateFromFile();
        }
    }

    // One at which some act begins or ends, or its neighbour.
    uint32_t version() {
        const auto steps = conversion_steps();
        const ConversionGate& gate = steps[size_t(below(int(steps.size())))].gate;
        return gate.file.last + uint32_t(below(3)) - 1;
    }

private:
    int below(int limit) { return int(random_() % unsigned(limit)); }

    uint16_t word() {
        constexpr int16_t kEdges[] = {0, 1, -1, INT16_MAX, INT16_MIN};
        switch (below(4)) {
            case 0:
                return uint16_t(kEdges[below(5)]);
            case 1:
                return uint16_t(random_());
            default:
                return uint16_t(below(20));
        }
    }
    template <class Record>
    Record words() {
        Record record;
        for (uint16_t& each : record.words) each = word();
        return record;
    }
    void add_other(int16_t tag) {
        if (tag == kMeasureTag) return;
        constexpr uint16_t kFarNumbers[] = {kOptionsCmper, UINT16_MAX, INT16_MAX, INT16_MAX + 1};
        std::vector<OTHERBLOCK> records(size_t(1 + below(8)));
        for (OTHERBLOCK& record : records) record = words<OTHERBLOCK>();
        SaveAllOthers(tag, below(3) ? uint16_t(below(8)) : kFarNumbers[below(4)], records.data(),
                      int(records.size()));
    }
    void add_detail(int16_t tag) {
        std::vector<DETAILBLOCK> records(size_t(1 + below(8)));
        for (DETAILBLOCK& record : records) record = words<DETAILBLOCK>();
        SaveAllDetails(tag, uint16_t(below(3)), uint16_t(below(20)), records.data(), int(records.size()));
    }
    void add_entry(int32_t number) {
        HENTRY entry;
        entry.prev = below(20);
        entry.next = below(20);
        entry.duration = int16_t(word());
        entry.flags = uint32_t(random_()) | 0x80000000;
        entry.flags2 = word();
        entry.numNotes = int16_t(below(kMostNotes + 1));
        for (ENOTE& note : entry.notes) note = {int16_t(word()), uint32_t(random_())};
        entry.CreateEntry(number);
    }

    std::mt19937 random_;
};

using ConversionOfAnyRecords = ConversionActs;

TEST_F(ConversionOfAnyRecords, EndsWhateverTheyHold) {
    const auto until = std::chrono::steady_clock::now() + support::soak_time();
    for (unsigned seed = 1; std::chrono::steady_clock::now() < until; ++seed) {
        SCOPED_TRACE(seed);
        platform::AlertRecorder alerts;
        DeleteAllDocumentRecords();
        AnyRecords records(seed);
        {
            const StUndoOff no_undo(UndoSettings::kSuspended);
            records.fill();
        }
        constexpr uint32_t kSoundProgram = 0x06000108;  // isn't followed by a check of the document
        OrvenaFileHeader header;
        header.UpdateOrvenaFileHeader(false, kDocumentFile);
        EFILEVERSIONINFO& saved = header.versions[kLastSavedRecord];
        saved.file_version = std::min(records.version(), kCurrentFileVersion);
        saved.compatibility = saved.file_version;
        saved.program_version = kSoundProgram;
        ORVENAFILE file;
        EXPECT_EQ(ConvertOldFile(file, &header, 1, 0, "", false), 0);
    }
}

}  // namespace
