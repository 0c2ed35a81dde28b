#include "engine/utility/texts/general_midi.h"

#include <algorithm>

#include "platform/texts.h"

std::string GetGeneralMidiPatchName(int program) {
    return program >= 0 && program < 128 ? std::string(platform::text(10238, program + 1)) : "";
}

std::string GetGeneralMidiDrumKitName(int kit) {
    constexpr int kLastKitOfName[] = {8, 16, 24, 25, 32, 40, 48, 56, 63};
    const int* last = std::ranges::lower_bound(kLastKitOfName, kit);
    return last == std::end(kLastKitOfName)
               ? ""
               : std::string(platform::text(10239, int(last - kLastKitOfName) + 1));
}

std::string NameOfGeneralMidiSound(int program, bool drums) {
    return drums ? GetGeneralMidiDrumKitName(program + 1) : GetGeneralMidiPatchName(program);
}
