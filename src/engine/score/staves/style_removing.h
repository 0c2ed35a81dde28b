#pragma once

// Frees all staves of the current part from styles. The styles themselves stay.
void RemoveAllStaffStyles();
