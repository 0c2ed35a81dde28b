#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// What the program puts on the desktop's clipboard. Music never goes there: it travels in clip files.
enum ID_TSL_CLIP_TYPE : int16_t {
    kNoClipType = -1,
    kMidiClip = 0,
    kPlainTextClip = 1,  // UTF-8
    kCaretTextClip = 2,  // the program's own text, with its commands
    kStyleClip = 3,
    kFileUrlClip = 4,
};

// The clipboard holds one thing in several forms. Nothing is kept here, and failures pass without a message.
//
//     gSystemClipService.EmptyClipboard();
//     gSystemClipService.SetClipboardText(with_commands, kCaretTextClip);
//     gSystemClipService.SetClipboardText(plain, kPlainTextClip);
struct SYSTEM_CLIP_SERVICE {
    void EmptyClipboard() const;
    bool HasDataType(ID_TSL_CLIP_TYPE type) const;

    std::optional<std::string> GetClipboardData(ID_TSL_CLIP_TYPE type) const;
    void PutClipboardData(ID_TSL_CLIP_TYPE type, std::string_view bytes, bool clear_first) const;

    // Beside the forms that are there; a zero at the end stays behind.
    void SetClipboardText(std::string_view text, ID_TSL_CLIP_TYPE type) const;
    // The program's own text before plain text; `type` tells which it was.
    std::optional<std::string> GetClipboardText(ID_TSL_CLIP_TYPE& type) const;

    // The name of a form in platform/clipboard.h; empty for none.
    static std::string SystemClipTypeIDToSytemType(ID_TSL_CLIP_TYPE type);
};

inline constexpr SYSTEM_CLIP_SERVICE gSystemClipService;
