#pragma once

#include <optional>
#include <string>

namespace platform {

class Image;

// The desktop's clipboard. What is put there in one go is one thing in several forms: start with
// clear_clipboard(), then put each form. A form's name is a MIME type, or four characters for bytes that
// only this program reads.
inline constexpr const char* kPlainText = "text/plain";

void clear_clipboard();
void put_on_clipboard(const std::string& form, const std::string& bytes);
void put_on_clipboard(const Image& image);

bool clipboard_has(const std::string& form);
std::optional<std::string> clipboard_data(const std::string& form);  // text is UTF-8
std::optional<Image> clipboard_image();

}  // namespace platform
