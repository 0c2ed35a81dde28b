#include "app/setup/score/new_score.h"

#include "app/setup/score/catalogue.h"
#include "fuzz/use.h"
#include "support/score_text.h"

namespace fuzz {

static void read_instruments(Bytes input, unsigned choice) {
    const platform::FilePath file = write_file("instruments", input);
    const InstrumentCatalogue catalogue{Brightplay::HFile(file.parent_path(), file.filename().string())};
    constexpr size_t kMostInstruments = 4;
    ScorePlan plan;
    for (const std::string& group : catalogue.groups())
        for (const TGroupPart& part : catalogue.instruments_of(group))
            if (plan.instruments.size() < kMostInstruments) plan.instruments.push_back(part);
    const support::Score score(kSmallScore);
    if (BuildNewScore(catalogue, plan)) look_at_score(choice);
}

static Inputs instruments() {
    return {{"few",
             "[GRP:Woods]\nFlute=1\nGuitar=1\n[INS:Flute]\nName=Flute\nTransposition=-2\n"
             "[INS:Guitar]\nName=Guitar\nFretInst=Guitar\nStaffType=tab\n"}};
}

const Readers kReaders{{"instruments", read_instruments, instruments}};

}  // namespace fuzz
