#include "support/orchestra.h"

#include "engine/layout/spacing/spacing.h"
#include "engine/score/frames/frame.h"
#include "engine/store/undo/edits.h"

std::string bench::orchestral_score(int measures) {
    constexpr int kStaves = 30;
    std::string text = "4/4 D", music;
    for (int measure = 1; measure < measures; ++measure) text += " |";
    for (int measure = 0; measure < measures; ++measure)
        music += measure % 3 ? "4c5 4d5 8e5 8f#5 4r |" : "8c5 8d5 2e5 4f#5 |";
    for (int staff = 0; staff < kStaves; ++staff) text += "\ntreble: " + music;
    for (int staff = 1; staff <= kStaves; ++staff)
        text += "\nname " + std::to_string(staff) + R"( "Violin" "Vln.")";
    return text + "\nbracket 1-10\nbracket 11-18\nbrace 19-20\nbracket 21-30\nnumbers\nfooter \"Symphony\"";
}

std::string bench::oratorio(int staves, int measures) {
    std::string text = "4/4 D", music = "\ntreble:", shapes = "\n  shapes: ", words = "\n  verse 1:";
    for (int measure = 1; measure <= measures; ++measure) {
        const std::string number = std::to_string(measure), last = measure < measures ? ", " : "";
        if (measure > 1) text += " |", music += " |";
        music += " 2c5[D] 2d5";
        shapes +=
            "slur " + number + ".1-" + number + ".2, crescendo " + number + ".1-" + number + ".3" + last;
        words += " A- men";
    }
    for (int staff = 0; staff < staves; ++staff) text += music + shapes + words;
    return text;
}

void bench::change_a_note(int16_t measure) {
    static bool longer = false;
    longer = !longer;
    Edit edit(1);
    TGRAF frame;
    frame.fetch_GHFRAME(7, measure, 0);
    HENTRY entry(frame.entry(1)->entnum);
    entry.duration = longer ? 1024 : 512;
    entry.SaveEntry();
    ApplyAutomaticSpacing(measure);
    edit.end();
}
