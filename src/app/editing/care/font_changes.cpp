#include "app/editing/care/font_changes.h"

#include <strings.h>

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "app/editing/care/asks.h"
#include "app/editing/care/status_dialog.h"
#include "engine/engraving/items/chord_suffixes.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/fonts/default_font_data.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/libraries/definitions/font_uses.h"
#include "engine/libraries/definitions/record_changes.h"
#include "engine/libraries/definitions/uses.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/marks/chords.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/others.h"
#include "engine/text/same_letters.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/texts/texts.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "texts/10220-integrity-check.h"

namespace {

constexpr int16_t kFontCheckStatusDialog = 11278;
constexpr int kFontsOfNewDocuments = 10108;

std::set<int16_t> fonts_named(const std::string& name) {
    std::set<int16_t> fonts;
    for (int16_t font = -1; font < INT16_MAX && (font = MatchOrvenaFontName(name, int16_t(font + 1))) >= 0;)
        fonts.insert(font);
    return fonts;
}

// What a place doesn't keep can't speak against it.
class FontMatcher {
public:
    explicit FontMatcher(const FontMatch& match)
        : match_(match), ids_(fonts_named(GetOrvenaFontName(match.font.id))) {
        ids_.insert(match.font.id);
    }

    bool operator()(const FontUse& use) const {
        const auto& [font, mask] = match_;
        return (!mask.id || ids_.contains(use.font.id)) &&
               (!mask.size || !use.has_size || use.font.size == font.size) &&
               (!use.has_effects || !((use.font.effects ^ font.effects) & mask.effects));
    }

private:
    FontMatch match_;
    std::set<int16_t> ids_;
};

// The fonts of one family that stand in for others.
class StandIns {
public:
    explicit StandIns(int16_t font) : font_(font) {}
    int16_t operator()(int16_t old) {
        if (!found_.contains(old)) found_[old] = font_with_same_letters(font_, old, true);
        return found_[old];
    }

private:
    int16_t font_;
    std::map<int16_t, int16_t> found_;
};

// Each character of a chord suffix has its own place: larger ones would run into one another.
void scale_places_in_suffixes(const FontMatcher& matches, int16_t numerator, int16_t denominator) {
    std::set<uint16_t> growing;
    ChangeRecords<CHSUFFIX>(kChordSuffixTag, kRecordsInARow, [&](CHSUFFIX& character, const eOtherKey& key) {
        if (matches({character.GetOrvenaFont()})) growing.insert(key.cmper);
    });
    ChangeRecords<CHSUFFIX>(kChordSuffixTag, kRecordsInARow, [&](CHSUFFIX& character, const eOtherKey& key) {
        if (!growing.contains(key.cmper)) return;
        for (int16_t* offset : {&character.horz, &character.vert})
            *offset = saturated<int16_t>(scaled(*offset, numerator, denominator));
    });
}

// Letters that become wider or narrower with their font keep the gaps that a suffix has between them.
class SuffixGaps {
public:
    SuffixGaps() {
        const Measuring measuring;
        for (eOtherKey key; key.SweepOthers(kChordSuffixTag); key.inci = kAfterLastInci)
            widths_[key.cmper] = widths_of(LoadChordSuffixList(key.cmper));
    }

    void restore() const {
        const Measuring measuring;
        for (const auto& [number, before] : widths_) {
            const std::vector<CHSUFFIX> suffix = LoadChordSuffixList(number);
            if (const std::vector<int> now = widths_of(suffix); now != before)
                respace(number, suffix, before, now);
        }
    }

private:
    struct Measuring {
        platform::Canvas no_ink;
        PaintScope paint{no_ink, 100};
    };

    static std::vector<int> widths_of(const std::vector<CHSUFFIX>& suffix) {
        std::vector<int> widths;
        for (CHSUFFIX letter : suffix) {
            letter.horz = 0;
            widths.push_back(DrawChordSuffix({&letter, 1}, 0, 0, {.measure = true}).right.value);
        }
        return widths;
    }

    // From left to right. Letters over one another follow the same one.
    static void respace(uint16_t number, const std::vector<CHSUFFIX>& suffix, const std::vector<int>& before,
                        const std::vector<int>& now) {
        std::map<int, std::vector<size_t>> columns;
        for (size_t i = 0; i < suffix.size(); ++i) columns[suffix[i].horz].push_back(i);
        int moved = 0;
        for (const auto& [place, letters] : columns) {
            int old_end = 0, end = 0;
            for (const size_t i : letters) {
                CHSUFFIX letter = suffix[i];
                letter.horz = saturated<int16_t>(place + moved);
                letter.SaveChordSuffix(number, int16_t(i));
                old_end = std::max(old_end, before[i]), end = std::max(end, now[i]);
            }
            moved += end - old_end;
        }
    }

    std::map<uint16_t, std::vector<int>> widths_;
};

// The program shows those of new documents and the Greek signs also where the machine has no such family.
bool is_font_present(const std::string& name) {
    for (int index = 1; !platform::text(kFontsOfNewDocuments, index).empty(); ++index)
        if (!strcasecmp(name.c_str(), std::string(platform::text(kFontsOfNewDocuments, index)).c_str()))
            return true;
    return name == "Symbol" || platform::has_font_family(name);
}

// Font 0 has to stay, and so it takes the other one's name.
void replace_music_font(int16_t by) {
    DEFAULT_FONT_DATA fonts;
    fonts.LoadDefaultFontData();
    fonts.SetDefaultMusicFont({by, fonts.fonts[kFontMusic].size, fonts.fonts[kFontMusic].effects});
    fonts.SaveDefaultFontData();
    PackGlobals();
}

// False when it is to stay.
bool replace_missing_family(const std::string& name, int16_t first, bool ask, bool delete_missing) {
    ORVENAFONT pick{first, 12, 0};
    if (ask) {
        const std::string sample = platform::fill_text(HardGetString(kMissingFontSample), {name});
        if (!FontDialog(nullptr, &pick, sample, false, false)) return false;
    } else if (delete_missing) {
        pick.id =
            AddOrvenaFontName(first == kMusicFontID ? platform::kMusicFamily : platform::kSerifFamily, 1);
    }
    const std::set<int16_t> family = fonts_named(name);
    if (pick.id < 0 || family.contains(pick.id)) return false;
    for (const int16_t font : family) {
        if (font == kMusicFontID) {
            replace_music_font(pick.id);
        } else {
            ReplaceOrvenaFont(font, pick.id);
            if (delete_missing) DeleteOrvenaFont(font);
        }
    }
    return true;
}

}  // namespace

void SwapFont(const FontMatch& match, const FontMatch& replacement, bool in_shapes) {
    const FontMatcher matches(match);
    const ORVENAFONT wanted = replacement.font, mask = replacement.mask;
    const SuffixGaps gaps;
    StandIns stand_in(wanted.id);
    ChangeFontUses(
        [&](FontUse& use) {
            if (!matches(use)) return;
            if (mask.id) use.font.id = stand_in(use.font.id);
            if (mask.size) use.font.size = usable_font_size(wanted.size);
            use.font.effects = uint16_t((use.font.effects & ~mask.effects) | (wanted.effects & mask.effects));
        },
        in_shapes);
    gaps.restore();
}

void ScaleFont(const FontMatch& match, bool in_shapes, int16_t numerator, int16_t denominator) {
    if (numerator < 1 || denominator < 1) return;
    const FontMatcher matches({match.font, {match.mask.id, 0, match.mask.effects}});
    scale_places_in_suffixes(matches, numerator, denominator);
    ChangeFontUses(
        [&](FontUse& use) {
            if (use.font.size && matches(use))
                use.font.size = usable_font_size(scaled(use.font.size, numerator, denominator));
        },
        in_shapes);
}

void FillMissingFontSizes() {
    ChangeFontUses([](FontUse& use) {
        if (use.font.size) return;
        use.font.size = use.usual_size                ? use.usual_size
                        : use.font.id == kMusicFontID ? kUsualMusicSize
                                                      : kUsualTextSize;
    });
}

void ReplaceOrvenaFont(int16_t font, int16_t by, bool in_shapes) {
    const SuffixGaps gaps;
    StandIns stand_in(by);
    ChangeFontUses(
        [&](FontUse& use) {
            if (use.font.id == font) use.font.id = stand_in(font);
        },
        in_shapes);
    gaps.restore();
}

bool DeleteOrvenaFont(int16_t font) {
    return font > kMusicFontID && !FindLibraryAssignment(kFontTag, uint16_t(font), kFindUses) &&
           DeleteOthersMultiple(kFontTag, uint16_t(font));
}

FontCheck check_FONTS(bool ask, bool delete_missing) {
    StatusDialog status(kFontCheckStatusDialog);
    AddFontsOfTexts();
    auto result = FontCheck::kNoneMissing;
    std::set<int16_t> seen;
    for (eOtherKey key; key.SweepOthers(kFontTag) && key.cmper <= INT16_MAX; key.inci = kAfterLastInci) {
        const auto font = int16_t(key.cmper);
        const std::string name = GetOrvenaFontName(font);
        status.show_title(name);
        if (status.CheckStatusAbort()) {
            result = std::max(result, FontCheck::kNoneReplaced);
            break;
        }
        if (seen.contains(font) || is_font_present(name)) continue;
        seen.merge(fonts_named(name));
        status.hide();
        const bool replaced = replace_missing_family(name, font, ask, delete_missing);
        result = std::max(result, replaced ? FontCheck::kSomeReplaced : FontCheck::kNoneReplaced);
        status.hide();  // the time that a person took doesn't count
    }
    if (result == FontCheck::kSomeReplaced) SetDefaultOrvenaFonts();
    return result;
}
