#pragma once

class ORVENAFILE;

// Puts a file that was opened or saved at the top of the File menu's list, which keeps the last ten.
void AddRecentFile(const ORVENAFILE& file);
