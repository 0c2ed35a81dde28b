#include "engine/score/pages/parts.h"

#include "engine/records/tags.h"
#include "engine/store/tables/others.h"

std::vector<int16_t> ScoreAndParts() {
    std::vector<int16_t> parts = {0};
    for (eOtherKey key; key.SweepOthers(kPartDefinitionTag);)
        if (int16_t(key.cmper) > parts.back()) parts.push_back(int16_t(key.cmper));
    return parts;
}
