#pragma once

#include <cstddef>
#include <string>

// A document's worksheet as one text of tags, in Roman letters. Here it is only kept: app/setup/worksheets
// reads and writes what it says.

inline constexpr size_t kLongestWorksheet = 0x7FFF;

bool DocHasWorksheetsData();
std::string GetWorksheetsDataAsXML();  // empty when there is none
void SetWorksheetsDataAsXML(const std::string& text);
bool DropTooLongWorksheet();  // whether there was one
