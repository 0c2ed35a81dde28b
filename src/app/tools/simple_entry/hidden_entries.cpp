// Whether notes and rests that were hidden show on the screen, shaded.
#include "app/shell/commands.h"
#include "app/shell/start_up.h"
#include "engine/graphics/gstate.h"
#include "engine/layout/asks.h"
#include "engine/score/asks.h"

namespace {

bool gShowHiddenEntries = false;

void SwitchHiddenEntries() {
    gShowHiddenEntries = !gShowHiddenEntries;
    NewUpdateMusicView(kUpdateAllDocuments);
}

const Commands kCommands{
    {.code = command("SSHd"), .run = SwitchHiddenEntries, .enabled = DocumentInFront, .checked = [] {
         return gShowHiddenEntries;
     }}};

const StartUpStep kAtFirst(Stage::kTools, [] { gShowHiddenEntries = false; });

}  // namespace

bool GetShowHiddenEntries() { return gShowHiddenEntries && GState::CurGState.IsScreen(); }
