#include <cstring>

#include "app/plugins/call_context.h"
#include "app/plugins/plug_in.h"
#include "app/shell/life/preferences.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/store/options/options.h"
#include "fuzz/use.h"
#include "plugins/tags.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace fuzz {

namespace {

// What a plug-in asks for follows from the bytes, one after another.
class RecordCalls {
public:
    explicit RecordCalls(Bytes input) : rest_(input) {}

    bool has_more() const { return !rest_.empty(); }

    void call() {
        static const std::vector<uint32_t> tags = all_tags();
        const uint32_t tag = tags[word() % tags.size()];
        const uint32_t version = byte() % 2 ? PX_VERSION : PX_VERSION_8;
        EDataID id = number();
        const uint8_t act = byte();
        if (tag == PX_CELL) return;  // its frames go wherever the bytes say
        std::string data(200, '\0');
        auto size = int32_t(data.size());
        if (act & 16) PX_NextEData(tag, &id, nullptr, 0, version);
        if (act & 8) PX_LoadEData(tag, &id, data.data(), &size, version);
        change(data);
        size = int32_t(data.size());
        if (act % 8 == 0) return void(PX_DeleteEData(tag, &id, version));
        if (act % 8 == 1) return void(PX_CreateEData(tag, &id, data.data(), size, version));
        PX_SaveEData(tag, &id, data.data(), size, version);
    }

private:
    uint8_t byte() {
        const uint8_t value = rest_.empty() ? 0 : uint8_t(rest_[0]);
        rest_.remove_prefix(!rest_.empty());
        return value;
    }
    uint16_t word() {
        const int high = byte();
        return uint16_t(high << 8 | byte());
    }
    // Small ones, or those around 0 from below.
    EDataID number() {
        constexpr int kFirstBelowZero = 240;
        uint16_t keys[4];
        for (uint16_t& key : keys) {
            const int value = byte();
            key = uint16_t(value < kFirstBelowZero ? value % 16 : value - 248);
        }
        EDataID id = {};
        std::memcpy(&id, keys, sizeof keys);
        return id;
    }
    void change(std::string& data) {
        for (int n = byte() % 6; n > 0; --n) {
            const size_t at = byte() % (data.size() / 2) * 2;
            const uint16_t value = word();
            std::memcpy(&data[at], &value, sizeof value);
        }
    }

    Bytes rest_;
};

void call_as_plug_in(Bytes input, unsigned choice) {
    static const std::string text = support::read_score("tests/scores/signs.txt");
    constexpr int kMostCalls = 60;
    const support::Score score(text);
    recalc(kScoreStaves);
    {
        TmxPlugIn plug_in{"/no such bundle"};
        const StPlugInCall context{plug_in, 0};
        RecordCalls calls(input);
        for (int n = 0; n < kMostCalls && calls.has_more(); ++n) calls.call();
    }
    recalc(kScoreStaves);
    look_at_score(choice);
    InitProgramOptions();
    ResetGlobals();
}

Inputs calls() { return {{"same", std::string(400, 'a')}}; }

const Readers kReaders{{"plug-ins", call_as_plug_in, calls}};

}  // namespace

}  // namespace fuzz
