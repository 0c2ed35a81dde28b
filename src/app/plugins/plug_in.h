#pragma once

#include <quillet_plugin.h>

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/records/region.h"
#include "platform/files/files.h"
#include "platform/files/resources.h"

class ORVENAFILE;

namespace platform {
class SharedLibrary;
}

// A command of a plug-in that is known before it runs. Internal plug-ins have none.
struct TmxPlugInMenuItem {
    int16_t number = 0;
    std::string title = {};
    std::string undo_name = {};
    bool needs_selection = false;
    bool runs_without_document = false;
};

// Code of others, in a bundle of the form that quillet_plugin.h describes.
class TmxPlugIn {
public:
    explicit TmxPlugIn(platform::FilePath bundle);
    // Lets it end its work. Not while it runs.
    ~TmxPlugIn();
    TmxPlugIn(const TmxPlugIn&) = delete;
    TmxPlugIn& operator=(const TmxPlugIn&) = delete;

    // Loads and initialises it. False when the bundle isn't one to trust, or isn't whole, or refuses.
    bool InitPlugin();

    // Runs a command and shows what it changed; whether it succeeded. Commands that aren't known are the
    // plug-in's own business.
    bool Invoke(int16_t command);
    // Reads a file into a new document, with the function ImportXml of plug-ins that have one. Tells what
    // fails.
    bool Import(const ORVENAFILE& file);

    std::vector<TmxPlugInMenuItem> items;
    const TmxPlugInMenuItem* GetMenuItem(int16_t number) const;

    // Its own texts and dialogs, which no other code gets to see.
    const platform::ResourceBlock& resources() const { return resources_; }

private:
    bool Load();
    void Terminate();
    int16_t Run(int16_t command);

    const platform::FilePath bundle_;
    platform::ResourceBlock resources_{{}};
    std::unique_ptr<platform::SharedLibrary> library_;
    PXPluginFuncs functions_ = {};
    int32_t data_ = 0;
};

// What plug-ins get as the selection, and as the whole score. Both are zero without a document.
struct RegionsForPlugIn {
    EREGION selection, score;

    bool is_any_selected() const { return selection.start.measure || selection.end.measure; }
};
RegionsForPlugIn PXMI_GetRegions();
// What a plug-in means, held within the score; nothing for what isn't there.
std::optional<TMXREGION> RegionOfPlugIn(const EREGION* region);
// The document's windows follow what it has changed.
void ShowWhatPlugInsChanged();
