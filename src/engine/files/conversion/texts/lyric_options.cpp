#include "engine/engraving/items/lyric_lines.h"
#include "engine/files/conversion/texts/expression_steps.h"
#include "engine/store/options/option_variables.h"

// Hyphens and word extensions became smart shapes. Where a document has some already they stay as they are.
void ConvertLyricOptions_TmxR9a2(Conversion&) {
    const StUnpackedOptions options;
    bool extensions = false, hyphens = false;
    LookForHyphensAndWordExtensions(extensions, hyphens);
    UseSmartWordExtensions = !extensions;
    UseSmartHyphens = !hyphens;
}

void ConvertLyricOptions_TmxR9b6(Conversion&) {
    const StUnpackedOptions options;
    WordExtMinLength = OVPU(38);
    WordExtOffsetToNotehead = true;
    WordExtConnectStyles[5] = {kDurationEnd, {-8, 0}};
    WordExtConnectStyles[6] = {kSyllableEnd, {saturated<int16_t>(38 + WordExtHorzOffset.value), 0}};
}
