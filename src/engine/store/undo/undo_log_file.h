#pragma once

#include <string>

// Developers can have each step written to a file in the folder for logs.

bool GetKeepUndoLog();
void SetKeepUndoLog(bool keep);

// A line with the document's name. Nothing happens unless a log is kept.
void LogToUndoFile(const std::string& text);
// The last step of the current document.
void LogTransactionToUndoFile();
