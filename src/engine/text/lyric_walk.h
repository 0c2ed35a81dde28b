#pragma once

#include <string_view>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/text_style.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/caret_text.h"

enum class LyricSign { kEnd, kBlank, kHyphen, kExtension, kLetter, kCaret, kCommand };

// Steps through a text by what counts for syllables.
class LyricWalk {
public:
    LyricWalk(std::string_view text, TEXTSTYLE& style) : rest(text), style_(style) { look(); }

    LyricSign sign;         // what comes next
    std::string_view rest;  // from there on

    // As it is shown; none for commands.
    std::string_view characters() const {
        if (sign == LyricSign::kCommand) return {};
        return rest.substr(0, sign == LyricSign::kCaret ? 1 : length_);
    }

    const CharacterSet& character_set() const { return *set_; }
    bool is_no_break_space() const {
        return sign == LyricSign::kLetter && length_ == 1 && set_->to_unicode(uint8_t(rest[0])) == u'\u00A0';
    }

    // Commands change the style.
    void step() {
        if (sign == LyricSign::kCommand) {
            const int16_t font = style_.font.id;
            rest = proc_caret(style_, rest);
            if (font != style_.font.id) set_ = &CharacterSetOf(style_.font.id);
        } else {
            rest.remove_prefix(length_);
        }
        look();
    }

private:
    void look() {
        length_ = 1;
        if (rest.empty()) {
            sign = LyricSign::kEnd;
        } else if (set_->begins_two_bytes(rest[0]) && rest.size() > 1) {
            sign = LyricSign::kLetter;
            length_ = 2;
        } else if (rest.starts_with("^^")) {
            sign = LyricSign::kCaret;
            length_ = 2;
        } else if (rest[0] == '^') {
            sign = LyricSign::kCommand;
        } else if (uint8_t(rest[0]) <= ' ') {
            sign = LyricSign::kBlank;
        } else if (rest[0] == '-') {
            sign = LyricSign::kHyphen;
        } else {
            sign = rest[0] == '_' && UseSmartWordExtensions ? LyricSign::kExtension : LyricSign::kLetter;
        }
    }

    TEXTSTYLE& style_;
    const CharacterSet* set_ = &CharacterSetOf(style_.font.id);
    size_t length_;
};

inline bool IsSyllBreak(LyricSign sign) {
    return sign == LyricSign::kEnd || sign == LyricSign::kBlank || sign == LyricSign::kHyphen ||
           sign == LyricSign::kExtension;
}
