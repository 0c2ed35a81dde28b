#include "app/editing/clips/system_clipboard.h"

#include <iterator>

#include "platform/clipboard.h"

std::string SYSTEM_CLIP_SERVICE::SystemClipTypeIDToSytemType(ID_TSL_CLIP_TYPE type) {
    constexpr const char* kForms[] = {"Midi", platform::kPlainText, "TMX^", "styl", "furl"};
    return type >= 0 && type < std::ssize(kForms) ? kForms[type] : "";
}

void SYSTEM_CLIP_SERVICE::EmptyClipboard() const { platform::clear_clipboard(); }

bool SYSTEM_CLIP_SERVICE::HasDataType(ID_TSL_CLIP_TYPE type) const {
    return platform::clipboard_has(SystemClipTypeIDToSytemType(type));
}

std::optional<std::string> SYSTEM_CLIP_SERVICE::GetClipboardData(ID_TSL_CLIP_TYPE type) const {
    return platform::clipboard_data(SystemClipTypeIDToSytemType(type));
}

void SYSTEM_CLIP_SERVICE::PutClipboardData(ID_TSL_CLIP_TYPE type, std::string_view bytes,
                                           bool clear_first) const {
    if (clear_first) EmptyClipboard();
    if (const std::string form = SystemClipTypeIDToSytemType(type); !form.empty())
        platform::put_on_clipboard(form, std::string(bytes));
}

void SYSTEM_CLIP_SERVICE::SetClipboardText(std::string_view text, ID_TSL_CLIP_TYPE type) const {
    if (text.ends_with('\0')) text.remove_suffix(1);
    PutClipboardData(type, text, false);
}

std::optional<std::string> SYSTEM_CLIP_SERVICE::GetClipboardText(ID_TSL_CLIP_TYPE& type) const {
    for (const ID_TSL_CLIP_TYPE wanted : {kCaretTextClip, kPlainTextClip}) {
        type = wanted;
        if (auto text = GetClipboardData(wanted)) return text;
    }
    type = kNoClipType;
    return {};
}
