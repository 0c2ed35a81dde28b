#include "engine/graphics/fonts/document_fonts.h"

#include <strings.h>

#include <array>
#include <cstring>
#include <unordered_map>

#include "engine/containers/list.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/records/tags.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "texts/4600-edits.h"

namespace {

constexpr std::string_view kGreekFamily = "Symbol";
constexpr uint16_t kLastFont = 0x7FFF;

bool same_name(std::string_view a, std::string_view b) {
    return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

// Whether the machine's font has glyphs by their codes and no letters.
bool has_no_letters(std::string_view family) {
    if (!platform::has_font_family(family)) return false;
    constexpr size_t kHead = 4, kSubtable = 8;
    constexpr int kMicrosoft = 3, kSymbols = 0;
    const std::vector<std::byte> table = platform::Font(family, 12).table("cmap");
    const auto word = [&table](size_t at) { return int(table[at]) << 8 | int(table[at + 1]); };
    bool symbols = false;
    for (size_t at = kHead; at + kSubtable <= table.size() && at < kHead + word(2) * kSubtable;
         at += kSubtable) {
        if (word(at) != kMicrosoft) continue;
        if (word(at + 2) != kSymbols) return false;
        symbols = true;
    }
    return symbols;
}

std::string stored_name(int16_t id, const EFONTINFO& info) {
    return to_utf8(info.name_letters().to_unicode(LoadStringFromOthers(kFontTag, uint16_t(id), 1)));
}

// A font of the table, ready for use. It is kept as long as its records are the same, so nobody has to tell
// of changes, of undo or of another document.
class KeptFont {
public:
    static KeptFont& of(int16_t id);

    const CharacterSet& set() const { return *set_; }
    const CFontMetrics& metrics(uint16_t effects) {
        const CFontMetrics*& metrics = metrics_[effects & (kFontBold | kFontItalic)];
        if (!metrics) metrics = &CFontMetrics::of(family_, *set_, effects);
        return *metrics;
    }

private:
    static constexpr int16_t kMostRecords = 12;  // names are shorter
    using Records = std::array<OTHERBLOCK, kMostRecords>;

    void read(int16_t id);

    Records records_;
    int16_t count_ = -1;
    std::string family_;
    const CharacterSet* set_ = nullptr;
    std::array<const CFontMetrics*, 4> metrics_;
};

KeptFont& KeptFont::of(int16_t id) {
    static std::unordered_map<int16_t, KeptFont> fonts;
    KeptFont& font = fonts[id];
    Records now;
    const int16_t count = LoadOthersBlock(kFontTag, uint16_t(id), 0, kMostRecords, now.data());
    if (count != font.count_ || std::memcmp(now.data(), font.records_.data(), size_t(count) * kOtherSize)) {
        font.records_ = now;
        font.count_ = count;
        font.read(id);
    }
    return font;
}

void KeptFont::read(int16_t id) {
    metrics_.fill(nullptr);
    EFONTINFO info;
    if (GetOrvenaFontInfo(id, info)) {
        family_ = stored_name(id, info);
    } else {
        family_ = id == kMusicFontID ? platform::kMusicFamily : platform::kSerifFamily;
    }
    // Whatever a file says of it, the first font draws the notes.
    set_ = id == kMusicFontID ? &CharacterSet::music() : &CharacterSet::of(info.character_set, family_);
}

}  // namespace

EFONTINFO EFONTINFO::GetOSFontInfo(std::string_view name) {
    const bool symbols =
        same_name(name, platform::kMusicFamily) || same_name(name, kGreekFamily) || has_no_letters(name);
    return {.character_set = symbols ? kSymbolCharacterSet : kMacCharacterSets};
}

const CharacterSet& EFONTINFO::name_letters() const {
    const CharacterSet& set = CharacterSet::of(character_set);
    return set.names_glyphs() ? CharacterSet::of(kMacCharacterSets) : set;
}

bool GetOrvenaFontInfo(int16_t id, EFONTINFO& info) {
    if (LoadOther(kFontTag, uint16_t(id), 0, &info)) return true;
    info = {};
    return false;
}

bool ExistOrvenaFont(int16_t id) { return ExistOther(kFontTag, uint16_t(id)); }

std::string GetOrvenaFontName(int16_t id) {
    EFONTINFO info;
    return GetOrvenaFontInfo(id, info) ? stored_name(id, info) : std::string();
}

void SetOrvenaFontInfo(int16_t id, std::string_view name, const EFONTINFO& info) {
    EFONTINFO stored = info;
    stored.reserved[1] = 0;
    const auto bytes = info.name_letters().from_unicode(to_utf16(name));
    DeleteOthersMultiple(kFontTag, uint16_t(id));
    SaveOther(kFontTag, uint16_t(id), 0, &stored);
    SaveStringToOthers(kFontTag, uint16_t(id), 1, bytes ? *bytes : std::string(name));
}

uint16_t HighestOrvenaFontCmper() {
    eOtherKey key{kFontTag, 0xFFFF, kAfterLastInci};
    return key.SweepOthers(kFontTag, 0, false) ? key.cmper : 0xFFFF;
}

int16_t MatchOrvenaFontName(std::string_view name, int16_t lowest, const EFONTINFO* info) {
    TMXLIST<uint16_t> ids;
    BuildOtherCmperList(kFontTag, uint16_t(lowest), kLastFont, ids);
    for (const uint16_t id : ids) {
        EFONTINFO found;
        GetOrvenaFontInfo(int16_t(id), found);
        if (!same_name(stored_name(int16_t(id), found), name)) continue;
        if (!info || &CharacterSet::of(found.character_set) == &CharacterSet::of(info->character_set))
            return int16_t(id);
    }
    return -1;
}

int16_t AddOrvenaFontName(std::string_view name, int16_t lowest) {
    return AddOrvenaFont(name, lowest, EFONTINFO::GetOSFontInfo(name));
}

int16_t AddOrvenaFont(std::string_view name, int16_t lowest, const EFONTINFO& info) {
    if (name.empty()) return -1;
    const int16_t match = MatchOrvenaFontName(name, lowest, &info);
    if (match >= 0) return match;
    const uint16_t id = GetNewOthersCmper(kFontTag, uint16_t(lowest), kLastFont, true);
    if (id == 0 && (lowest > 0 || ExistOrvenaFont(0))) return -1;
    Edit edit(kUndoAddFont);
    SetOrvenaFontInfo(int16_t(id), name, info);
    edit.end();
    return int16_t(id);
}

const CharacterSet& CharacterSetOf(int16_t id) { return KeptFont::of(id).set(); }
const CFontMetrics& MetricsOf(const ORVENAFONT& font) { return KeptFont::of(font.id).metrics(font.effects); }
