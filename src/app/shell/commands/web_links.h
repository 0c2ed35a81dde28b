#pragma once

#include <string>

// Hands an address to the desktop's browser or mail program; only http, https and mailto. False when that
// failed, of which the person is told if wanted.
bool LaunchURL(const std::string& address, bool show_error);

// The program's web page and the dealer's mail link. A dealer's file among the component files replaces those
// of the resources. Empty: there is none.
std::string GetWebPageAddress();
std::string GetDealerMailAddress();
