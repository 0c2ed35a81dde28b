#pragma once

// The line styles that new smart shapes begin with. A document that has them keeps its own.
void MakeDefaultSSLineStyles();  // of glissandi and of slides in tablature
void MakeDefaultBendCurveLineStyle();
