#pragma once

#include "engine/engraving/expressions/stored_expression.h"
#include "engine/engraving/signs/signs.h"
#include "engine/score/marks/enclosure.h"
#include "engine/text/formatted_text.h"

// Plain words as a text with commands holds them.
std::string with_carets_doubled(std::string_view text);

// A text expression with all that belongs to it. Its text is laid out at the scaling in force when it loads.
class TextExpression : public TextExprDef, public ExpressionExtras {
public:
    ENCLSPEC enclosure;  // counts with kTextHasEnclosure
    FORMATTED_TEXT_BLOCK text;

    TextExpression();
    explicit TextExpression(int16_t number) { LoadTextExpression(number); }

    // False when there is none; this is then a new one.
    bool LoadTextExpression(int16_t number);
    bool LoadTextExpressionForDrawing(int16_t number);  // without the extras
    bool LoadTextExpressionForDiffing(int16_t number);  // without laying out its text
    void SaveTextExpression(int16_t number);
    void SaveTextExpression() { SaveTextExpression(number); }

    // The text in memory, commands and all; it is stored with the expression.
    void SetText(const ORVENAFONT& font, std::string_view caret_text);
    void SetCaretText(std::string_view caret_text);
    void SetLineSpacing(bool is_percent, int16_t value) { text.SetLineSpacing(is_percent, value); }

    static bool Delete(int16_t number);  // with its text
    static void DeleteShallow(int16_t number) { kTextExpressions.delete_records(number); }
    static void DeleteLibraryElementAndClose(int16_t number);
    static bool Move(int16_t from, int16_t to) { return kTextExpressions.move_records(from, to); }
    // With a text of its own, to a number or the first free one. Answers that; 0 when nothing was copied.
    static int16_t DuplicateTextExpression(int16_t from, int16_t to = 0);
    static bool IsEquivalent(const TextExpression& a, const TextExpression& b);  // of stored ones

    // In the current colour, with its first baseline at y. Both answer the x of its end.
    OVPU DrawTextExpression(OVPU x, OVPU y, SignMode mode = kDrawSign) const;
    OVPU DrawAlignedTextExpressionAndEnclosure(OVPU x, OVPU y, HORZ_EXPR_ALIGN justify,
                                               ERECT* enclosed = nullptr) const;

private:
    bool load_records(int16_t number);
    void show_values();
    ERECT covered(OVPU x, OVPU y) const;
};
