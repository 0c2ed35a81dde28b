#include <numeric>
#include <vector>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/table.h"
#include "app/editing/care/re_encoding.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/tags.h"
#include "engine/store/tables/keys.h"
#include "engine/utility/texts/texts.h"
#include "platform/drawing/fonts.h"
#include "texts/29652-columns-of-font-encodings.h"

namespace {

constexpr int kEncodedTextNames = 29650, kCountColumns = 29651, kFontColumns = 29652;

using TableRow = std::vector<std::string>;

// A table to be read, in item 5. Its titles are a list of texts.
class TableOfTexts : public KCTamsorDialog, private UDlgTable {
public:
    TableOfTexts(int16_t id, int titles, std::vector<int> widths, std::vector<TableRow> rows)
        : KCTamsorDialog(id), titles_(titles), widths_(std::move(widths)), texts_(std::move(rows)) {}

    bool OnInitDialog() override { return UDlgTable::OnInitDialog(dialog(), 5), true; }

private:
    using UDlgTable::OnInitDialog;
    int InitialColumnCount() const override { return int(widths_.size()); }
    bool ColumnIsHierarchical(int) const override { return false; }

    void SetInitialTitles() override {
        for (int column = 0; const int width : widths_) {
            SetInitialColumn(column, platform::text(titles_, column + 1), kJustifyLeft, width);
            ++column;
        }
    }

    void SetInitialCells() override {
        for (const TableRow& texts : texts_) {
            const int row = AppendRow();
            for (int column = 0; const std::string& text : texts) SetCellText({row, column++}, text);
        }
    }

    int titles_;
    std::vector<int> widths_;
    std::vector<TableRow> texts_;
};

// The names that these numbers have on their systems.
std::pair<std::string, std::string> bank_and_set_of(uint16_t character_set) {
    constexpr std::pair<uint16_t, const char*> kNames[] = {
        {kMacCharacterSets, "smRoman"},
        {kMacCharacterSets | 32, "smUninterp"},
        {kSymbolCharacterSet, "smUninterpOrvena"},
        {kWindowsCharacterSets, "ANSI_CHARSET"},
        {kWindowsCharacterSets | 1, "DEFAULT_CHARSET"},
        {kWindowsCharacterSets | 2, "SYMBOL_CHARSET"},
    };
    const int bank = character_set & 0xF000;
    std::string set = "?" + std::to_string(character_set & 0x0FFF);
    for (const auto& [number, name] : kNames)
        if (number == character_set) set = name;
    return {bank == kMacCharacterSets       ? "Mac"
            : bank == kWindowsCharacterSets ? "Win"
                                            : "?" + std::to_string(bank),
            set};
}

TableRow row_of_font(int16_t font) {
    EFONTINFO info;
    GetOrvenaFontInfo(font, info);
    const std::string name = GetOrvenaFontName(font);
    const auto [bank, set] = bank_and_set_of(info.character_set);
    const bool converts = HoldsRomanLetters(font);
    const auto [new_bank, new_set] = bank_and_set_of(converts ? kMacCharacterSets : info.character_set);
    const std::string on_machine = platform::has_font_family(name)
                                       ? bank_and_set_of(EFONTINFO::GetOSFontInfo(name).character_set).second
                                       : "kInvalidFontFamily";
    const std::string yes = HardGetString(kEncodingYes), no = HardGetString(kEncodingNo);
    return {name,
            bank,
            set,
            converts ? "windows-1252" : "",
            converts ? "macintosh" : "",
            new_bank,
            new_set,
            converts ? yes : no,
            CharacterSetOf(font).names_glyphs() ? yes : no,
            on_machine};
}

}  // namespace

void DoCharEncodeStatusDialog(const ENCODETEXT_DATA& data) {
    const auto row = [&](int name, auto count) {
        return TableRow{std::string(platform::text(kEncodedTextNames, name)),
                        std::to_string(count(data.found)), std::to_string(count(data.converted)),
                        std::to_string(count(data.overflow))};
    };
    std::vector<TableRow> rows{row(
        kEncodedTextKinds + 1, [](const auto& counts) { return std::reduce(counts.begin(), counts.end()); })};
    for (size_t kind = 0; kind < kEncodedTextKinds; ++kind)
        if (kind != kEncodedRehearsalMarks || data.found[kind])
            rows.push_back(row(int(kind + 1), [=](const auto& counts) { return counts[kind]; }));
    TableOfTexts(15000, kCountColumns, {270, 60, 85, 150}, rows).DoModal();
}

void DoCharEncodeOptionsDialog() {
    std::vector<TableRow> rows;
    for (eOtherKey key; key.SweepOthers(kFontTag); key.inci = kAfterLastInci)
        rows.push_back(row_of_font(int16_t(key.cmper)));
    TableOfTexts(29651, kFontColumns, {130, 90, 125, 100, 100, 95, 125, 130, 120, 135}, rows).DoModal();
}
