#pragma once

#include <functional>
#include <string>
#include <string_view>

// Shortens a text so that it fits into `width` dots with one to spare, and ends what it cut with an
// ellipsis. `measure` answers how many dots a text takes.
void TrimString(std::string& text, double width, const std::function<double(std::string_view)>& measure);
