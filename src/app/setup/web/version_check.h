#pragma once

#include <cstdint>

// Asks the address of text 304/102 for the newest version, and offers to open the installer's address in the
// browser when it is newer than `version` (0: the one that is installed). Only `interactive` tells all else.
void VersionCheck(uint32_t version, bool interactive);

// Stored in the settings folder by installers; this program writes neither.
uint32_t ReadInstallerVersion();
int32_t ReadUpdateCheckFrequency();    // in days
int32_t ReadPerformAutoUpdateCheck();  // 2: never
