// A plug-in calls for records at random, with damaged and random bytes: nothing may crash, and the score
// still draws and saves.
#include <gtest/gtest.h>

#include <chrono>
#include <random>

#include "app/shell/life/preferences.h"
#include "engine/files/document_saving.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/store/options/options.h"
#include "engine/utility/files/file_object.h"
#include "plugins/bundles.h"
#include "plugins/tags.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

class RandomCalls {
public:
    explicit RandomCalls(std::mt19937& random) : random_(random) {}

    void call() { random_() % 8 ? call_for_record() : change_frame(); }

private:
    void call_for_record() {
        const uint32_t tag = tags_[random_() % tags_.size()];
        const uint32_t version = versions[random_() % std::size(versions)];
        EDataID id = {};
        for (uint16_t& word : words_)
            word = random_() % 8 ? uint16_t(random_() % 12) : uint16_t(random_() % 4 - 2);
        std::memcpy(&id, words_, sizeof id);
        for (unsigned steps = random_() % 8; steps; --steps) PX_NextEData(tag, &id, nullptr, 0, version);

        std::string bytes(random_() % 3 ? 200 : random_() % 200, '\0');
        auto size = int32_t(bytes.size());
        if (tag == PX_CELL) return;  // its frames go wherever the bytes say
        if (random_() % 4)
            PX_LoadEData(tag, &id, bytes.data(), &size, version);
        else
            for (char& byte : bytes) byte = char(random_());
        for (unsigned damage = random_() % 4; damage && !bytes.empty(); --damage)
            bytes[random_() % bytes.size()] = char(random_());

        size = int32_t(bytes.size());
        switch (random_() % 8) {
            case 0:
                return void(PX_DeleteEData(tag, &id, version));
            case 1:
                return void(PX_CreateEData(tag, &id, random_() % 2 ? bytes.data() : nullptr, size, version));
            case 2:
                return void(PX_PreviousEData(tag, &id, bytes.data(), size, version));
            default:
                return void(PX_SaveEData(tag, &id, bytes.data(), size, version));
        }
    }

    void change_frame() {
        const auto any = [this](int most) { return int16_t(random_() % unsigned(most + 1)); };
        EXTGFR10a* frame = PX_LoadTGF(kScoreStaves, any(3), any(6), any(4), any(1), PX_VERSION);
        ASSERT_TRUE(frame);
        PX_InsertEXENTRY(frame, any(4), any(2), PX_VERSION);
        for (int damage = any(6); damage && frame->count; --damage)
            reinterpret_cast<char*>(frame->entries)[random_() % (frame->count * sizeof(EXENTRY))] =
                char(random_());
        PX_DeleteEXENTRY(frame, any(4), any(1), PX_VERSION);
        if (any(3) == 0) frame->measure = any(6);
        if (any(3) == 0) PX_ReduceEntries(frame, PX_VERSION);
        PX_GetTGFDuration(frame, PX_VERSION);
        PX_SaveTGF(frame, PX_VERSION);
        PX_FreeTGF(frame, PX_VERSION);
    }

    static constexpr uint32_t versions[] = {PX_VERSION,   PX_VERSION_11, PX_VERSION_9,
                                            PX_VERSION_8, PX_VERSION_6,  PX_OLDEST_VERSION};
    std::mt19937& random_;
    const std::vector<uint32_t> tags_ = [] {
        std::vector<uint32_t> tags = all_tags();
        for (const uint32_t settings : {PX_GENERAL_SETTINGS, PX_CHORD_SETTINGS, PX_LAYER_SETTINGS,
                                        PX_DEFAULT_TUPLET, PX_DEFAULT_FONT, PX_MUSIC_CHARACTERS, PX_CLEF})
            tags.insert(tags.end(), 4, settings);
        return tags;
    }();
    uint16_t words_[4] = {};
};

TEST(RandomRecordCalls, LeaveAScoreThatDrawsAndSaves) {
    const std::string text = support::read_score("tests/scores/signs.txt");
    std::mt19937 random{support::soak_time() < std::chrono::seconds(10) ? 1 : std::random_device()()};
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    do {
        const unsigned seed = random();
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::mt19937 calls(seed);
        const support::Score score(text);
        recalc(kScoreStaves);
        {
            const RunningTest plug_in;
            RandomCalls caller(calls);
            for (int i = 0; i < 100; ++i) caller.call();
        }
        recalc(kScoreStaves);
        EPage page;
        support::draw_page(page, 1, 50, "random-records");
        ORVENAFILE file(platform::temporary_folder() / "random-records.tqs");
        ASSERT_EQ(SaveMusicFileCopy(file), 0);
    } while (std::chrono::steady_clock::now() < end);
    InitProgramOptions();
    ResetGlobals();
}

}  // namespace
