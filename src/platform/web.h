#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/files/files.h"

namespace platform {

// Hands a web page or a mail address to the desktop's program for it. Refuses whatever doesn't begin with
// http:, https: or mailto:, since a document or a data file may hold it. False when it was not handed over.
bool open_web_page(const std::string& address);

// Opens a document in the desktop's program for it. Refuses what could be started itself: programs, scripts
// and desktop entries.
bool open_document(const FilePath& path);

// Whether the help pages are installed.
bool has_help();

// Opens addresses in the desktop's place; for tests, which must not start a browser.
extern std::function<bool(const std::string& address)> address_opener;

}  // namespace platform

// Shows the help page of this name, else the contents, or tells that the help is not installed. False without
// a name.
bool OpenHelpItem(std::string_view name);
