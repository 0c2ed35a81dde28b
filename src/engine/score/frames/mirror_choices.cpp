#include "engine/score/frames/mirror_choices.h"

#include "engine/records/tags.h"
#include "engine/store/tables/details.h"

namespace {

#pragma pack(push, 2)
struct BeamStart {
    uint16_t frame = 0;
    int32_t position = 0;  // ODU
    int16_t reserved[2] = {};
};
#pragma pack(pop)
static_assert(sizeof(BeamStart) == 10);

template <class Record>
std::vector<Record> load_all(int16_t tag, uint16_t cmper1, uint16_t cmper2) {
    std::vector<Record> records(size_t(CountDetailIncis(tag, cmper1, cmper2)));
    for (size_t i = 0; i < records.size(); ++i) LoadDetail(tag, cmper1, cmper2, int16_t(i), &records[i]);
    return records;
}

}  // namespace

std::vector<MirroredNote> LoadMirroredNotes(uint16_t frame, int16_t list) {
    return load_all<MirroredNote>(kMirrorNotesTag, frame, uint16_t(list));
}

int16_t SaveMirroredNotes(uint16_t frame, int16_t list, const std::vector<MirroredNote>& notes) {
    if (!list) list = int16_t(GetNewDetailsCmp2(kMirrorNotesTag, frame, 1));
    if (list <= 0) return 0;
    SaveAllDetails(kMirrorNotesTag, frame, uint16_t(list), notes.data(), int(notes.size()));
    return list;
}

std::vector<ODU> LoadBeamStarts(int16_t staff, int16_t measure, uint16_t frame) {
    std::vector<ODU> starts;
    for (const BeamStart& start : load_all<BeamStart>(kHocketTag, uint16_t(staff), uint16_t(measure)))
        if (start.frame == frame) starts.push_back(ODU(start.position));
    return starts;
}

void SaveBeamStarts(int16_t staff, int16_t measure, uint16_t frame, const std::vector<ODU>& starts) {
    std::vector<BeamStart> all = load_all<BeamStart>(kHocketTag, uint16_t(staff), uint16_t(measure));
    std::erase_if(all, [=](const BeamStart& start) { return start.frame == frame; });
    for (const ODU start : starts) all.push_back({frame, start.value});
    SaveAllDetails(kHocketTag, uint16_t(staff), uint16_t(measure), all.data(), int(all.size()));
}
