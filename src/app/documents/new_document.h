#pragma once

// Fills the current document, which is empty, with what every score needs: one staff, one measure, one page,
// fonts, layers, baselines. It is clean then.
void InitNewTamsorDocument();
