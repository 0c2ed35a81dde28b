#include "engine/transcription/midi_files/expression_markers.h"

#include "engine/engraving/expressions/text_expression.h"
#include "engine/graphics/fonts/typed_text.h"

std::optional<std::string> MarkerOfExpression(int16_t number) {
    constexpr const char* kMarkers[] = {"",     "KA=0",  "KA=20", "KA=50", "KA=80", "KA=100", "PS,N", "PS,S",
                                        "PS,F", "PE",    "TR",    "OS,U1", "OS,D1", "OE",     "RM/",  "RP",
                                        "RP",   "E",     "DS",    "DC",    "",      "BS",     "BL",   "BE",
                                        "MR",   "KA=10", "KA=30", "KA=40", "KA=60", "KA=70",  "KA=90"};
    constexpr size_t kFirstDescribed = 14, kLastDescribed = 20;
    TextExpression expression;
    if (!expression.LoadTextExpression(number)) return {};
    const auto kind = size_t(expression.GetExprPlaySettings().second);
    const std::string marker = kind < std::size(kMarkers) ? kMarkers[kind] : "";
    return kind >= kFirstDescribed && kind <= kLastDescribed
               ? marker + FromDocumentText(expression.description())
               : marker;
}
