#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/text/style_runs.h"
#include "engine/text/text_stream.h"

class TEXT_STYLE_MASK;
enum APPLY_STYLE_MODE : int32_t;

// Whether straight quotes become those of print wherever a text is loaded or typed.
inline bool SmartQuotes = false;

// What the owner of a text tells its inserts.
struct TEXT_BLOCK_ENVIRON {
    int32_t value = 0;
    int16_t control = 0, pass = 0;
    int16_t pageNumber = 0;  // 0: not on a page
    bool operator==(const TEXT_BLOCK_ENVIRON&) const = default;
};

// A text whose commands have become styles of its characters, and whose inserts show what they stand for.
//
//     STYLED_TEXT_STREAM text;
//     text.LoadText("^size(12)Page ^page(0)");
//     text.ApplyStyleToRange(0, 4, style, mask, kApplyStyle);
//     text.GetText();  // with its commands again
class STYLED_TEXT_STREAM : public RAW_TEXT_STREAM {
public:
    TEXT_BLOCK_ENVIRON m_Environ;
    TEXTSTYLE m_DefaultStyle;     // where the text says nothing
    bool m_bCalcPerfTime = true;  // inserts may compute how long the piece takes

    const STYLE_RUN_LIST& runs() const { return runs_; }
    const TEXT_STYLE_LIST& styles() const { return runs_.styles; }

    void Reset() { *this = STYLED_TEXT_STREAM(); }
    bool operator==(const STYLED_TEXT_STREAM&) const = default;

    int32_t LoadText(std::string_view text) override { return CaretTextToStream(text); }
    // Begins in the default style when there is no other. Without `parse_carets` a caret is a character.
    int32_t CaretTextToStream(std::string_view text, const TEXTSTYLE_LISTELEM* style = nullptr,
                              bool parse_carets = true);

    using RAW_TEXT_STREAM::GetText;
    std::string GetText(int32_t from, int32_t count, bool ascii_carets = false) const override;
    // The characters [from, to) for dialogs and other programs: UTF-8, without commands.
    std::string GetUnicode(int32_t from, int32_t to) const;

    // ---- editing

    // Puts a text in the place of the characters [from, to), in the style that is there when none is given.
    // Answers the number of characters inserted. A range that cuts an insert takes all of it; see
    // QuantizeToEmbed.
    virtual int32_t ReplaceText(int32_t from, int32_t to, const TEXTSTYLE_LISTELEM* style,
                                std::string_view text, bool parse_carets);
    virtual int32_t ReplaceTextStream(int32_t from, int32_t to, const STYLED_TEXT_STREAM& text);
    // As it stands, in the style of the end.
    void AppendText(std::string_view text) { ReplaceText(length(), length(), nullptr, text, false); }
    void AppendChar(char character) { AppendText({&character, 1}); }

    // ---- styles

    virtual void ApplyStyleToRange(int32_t from, int32_t to, const TEXTSTYLE& style,
                                   const TEXT_STYLE_MASK& mask, APPLY_STYLE_MODE mode);
    // The first style of the characters [from, to), and the attributes in which all of them agree.
    bool GatherStyles(int32_t from, int32_t to, TEXTSTYLE& style, TEXT_STYLE_MASK& mask) const;
    bool FindStyle(int32_t at, TEXTSTYLE& style) const;

    // Changes the fonts that agree with `match` in all that `match_mask` has other than 0, where
    // `replace_mask` has other than 0. Answers whether there were any.
    bool SwapFont(const ORVENAFONT& match, const ORVENAFONT& match_mask, const ORVENAFONT& replace,
                  const ORVENAFONT& replace_mask);
    // Multiplies their sizes.
    bool ScaleFont(const ORVENAFONT& match, const ORVENAFONT& match_mask, int16_t numerator,
                   int16_t denominator);
    // Fonts without a size get the usual one.
    bool FillFontSizes();

    // Does nothing while SmartQuotes is off. A piece that is to stand at an index of another text goes on
    // with the words and quotations before it.
    void ApplySmartQuotes(const STYLED_TEXT_STREAM* within = nullptr, int32_t index = 0);

    // ---- inserts

    // Puts an insert in the place of the characters [from, to). Answers the index after it.
    int32_t EmbedObject(const EMBEDINFO& insert, int32_t from, int32_t to, const TEXTSTYLE& style);
    // An index within an insert goes to its start (direction below 0), its end (above 0) or the nearer one.
    // `after` tells which; it stays as it is when the index does.
    int32_t QuantizeToEmbed(int32_t index, int32_t direction, bool* after = nullptr) const;
    // What the page numbers among the characters [from, to) add: 0 when they differ, -1 when there are none.
    int32_t GetEmbedPageOffsets(int32_t from, int32_t to) const;
    bool HasEmbeds() const;

private:
    // At the end of the text.
    void add_run(const TEXTSTYLE_LISTELEM& style, std::string_view text);
    void add_insert(const TEXTSTYLE_LISTELEM& style);
    void add_block(const TEXTSTYLE_LISTELEM& style, const STYLED_TEXT_STREAM& block);

    // Calls change(style) for each style; it answers whether it changed it, and so does this.
    template <class Change>
    bool change_styles(Change change);
    // A text block takes the looks of the insert that brings it.
    void fit_styles(const TEXTSTYLE& style);

    STYLE_RUN_LIST runs_;
    int32_t depth_ = 0;  // of blocks that insert one another
};
