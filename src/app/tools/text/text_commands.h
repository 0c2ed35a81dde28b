#pragma once

#include "engine/records/alignment.h"
#include "engine/store/caret_commands.h"
#include "engine/text/style_mask.h"
#include "platform/windows/menus.h"

// The items of the Text menu that stand for a value.

template <class Value>
struct TextChoice {
    platform::Command code;
    Value value;
};

inline constexpr TextChoice<int16_t> kSizeChoices[] = {
    {platform::command("TS03"), 3},  {platform::command("TS06"), 6},  {platform::command("TS08"), 8},
    {platform::command("TS09"), 9},  {platform::command("TS10"), 10}, {platform::command("TS12"), 12},
    {platform::command("TS14"), 14}, {platform::command("TS18"), 18}, {platform::command("TS24"), 24},
    {platform::command("TS36"), 36}, {platform::command("TS48"), 48}, {platform::command("TS72"), 72}};
inline constexpr TextChoice<TextStyleBit> kEffectChoices[] = {{platform::command("TStB"), kStyleBold},
                                                              {platform::command("TStI"), kStyleItalic},
                                                              {platform::command("TStU"), kStyleUnderline},
                                                              {platform::command("TStH"), kStyleHidden}};
inline constexpr TextChoice<JUSTIFY> kJustifyChoices[] = {{platform::command("TJLt"), kJustifyLeft},
                                                          {platform::command("TJRt"), kJustifyRight},
                                                          {platform::command("TJCn"), kJustifyCentre},
                                                          {platform::command("TJFu"), kJustifyFull},
                                                          {platform::command("TJfF"), kJustifyFullAlways}};
inline constexpr TextChoice<HRZALIGN> kAcrossChoices[] = {{platform::command("TAlL"), kAlignLeft},
                                                          {platform::command("TAlR"), kAlignRight},
                                                          {platform::command("TAlH"), kAlignCentre}};
inline constexpr TextChoice<VRTALIGN> kDownChoices[] = {{platform::command("TAlT"), kAlignTop},
                                                        {platform::command("TAlB"), kAlignBottom},
                                                        {platform::command("TAlV"), kAlignMiddle}};
inline constexpr TextChoice<bool> kEdgeChoices[] = {{platform::command("TAlE"), true},
                                                    {platform::command("TAlM"), false}};

// Inserts that a field may allow, and that the menu knows but doesn't make.
inline constexpr platform::Command kIdleInserts[] = {
    platform::command("TITi"), platform::command("TICm"), platform::command("TICr"),
    platform::command("TIAr"), platform::command("TILy"), platform::command("TIsT"),
    platform::command("TIdS"), platform::command("TIdF"), platform::command("TItP"),
    platform::command("TIPt"), platform::command("TIPn"), platform::command("TINm"),
    platform::command("TIDs")};
inline constexpr platform::Command kValueInserts[] = {platform::command("TIeV"), platform::command("TIeC"),
                                                      platform::command("TIeP")};
inline constexpr TextChoice<int16_t> kInsertChoices[] = {
    {platform::command("TIPg"), kCaretPageNumber}, {platform::command("TIDt"), kCaretDate},
    {platform::command("TIfD"), kCaretFileDate},   {platform::command("TITm"), kCaretTime},
    {platform::command("TIFl"), kCaretFlat},       {platform::command("TINa"), kCaretNatural},
    {platform::command("TISh"), kCaretSharp},      {platform::command("TIcS"), kCaretCopyrightSign}};

constexpr uint16_t effect_of(TextStyleBit bit) { return uint16_t(1 << (bit - kStyleBold)); }

// The menus of editors and of dialogs have codes of their own for some items, "xT.." and "TE..".
constexpr platform::Command as_text_menu_code(platform::Command code) {
    const auto lead = uint16_t(code >> 16), rest = uint16_t(code);
    const bool alias = lead == uint16_t(caret_code("xT")) || lead == uint16_t(caret_code("TE"));
    return alias ? platform::Command(uint32_t(caret_code("Tx")) << 16 | rest) : code;
}
