#include <cstdlib>

#include "engine/reports/asks.h"

// Placed pictures aren't built yet. Nothing asks for a page's.
GraphicGroup* NewGraphicGroup(EPage&) { std::abort(); }
void DeleteGraphicGroup(GraphicGroup*) {}
bool HitTestGraphics(GraphicGroup&, const ERECT&, HitList&) { return false; }
Report_Object* FindGraphic(GraphicGroup&, const Report_Object&) { return nullptr; }
