/* A plug-in with one thing wrong, which the compiler is told of. It counts in the environment what the
   program does with it. */
#include <quillet_plugin.h>
#include <stdlib.h>
#include <string.h>

#ifndef VERSION
#define VERSION PX_VERSION
#endif
#ifndef INIT
#define INIT 1
#endif

static void count(const char* what) {
    const char* before = getenv(what);
    const char next[] = {(char)((before ? *before : '0') + 1), 0};
    setenv(what, next, 1);
}

__attribute__((constructor)) static void loaded(void) { count("ODD_LOADED"); }

int32_t plug_in_main(const TamsorFuncs* calls, PXPluginFuncs* plug_in) { return calls && plug_in; }
uint32_t Ext_getversion(uint32_t program_version) { return program_version ? VERSION : 0; }
int16_t Ext_init(void* window, int32_t* data) { return !window && data ? INIT : 0; }
int16_t Ext_invoke(void* window, int16_t command, const EREGION* selection, const EREGION* score) {
    (void)window, (void)selection, (void)score;
#ifdef FAILS_HALFWAY
    if (PX_DeleteMeasures(1, 1, 1, PX_VERSION) && PX_RedrawMusic()) return -1;
#endif
    return command;
}
uint8_t ImportXml(int32_t zero, const char* path, int32_t one) {
    EDataID first = {{1, 0, 0}};
    int32_t size = 0;
    return zero == 0 && one == 1 && path[0] == '/' && !strstr(path, "bad") &&
           PX_LoadEData(PX_MEASURE, &first, NULL, &size, PX_VERSION);
}
void Ext_terminate(void* window) { count(window ? "" : "ODD_ENDED"); }
void Ext_enumerate(void) {}
#ifndef WITHOUT_ENTRY
void Ext_getmenustatus(void) {}
#endif
