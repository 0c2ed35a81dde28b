#include "app/devices/movie/movie_records.h"

#include <algorithm>

#include "engine/files/references/xfile.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"

namespace {

constexpr int16_t kMovieStateTag = 290, kMovieVolumeTag = 291, kFullVolume = 256;

struct StoredVolume {
    int16_t volume, spare[5] = {};
};

std::unique_ptr<XFile> movie_reference() { return XFile::CreateXFileFromDescriptor(0, 0, kMovieFiles); }

}  // namespace

MoviePlayerState LoadMovieState() {
    MoviePlayerState state;
    if (!LoadOther(kMovieStateTag, 0, 0, &state)) return {};
    if (state.size < MoviePlayerState::kHalf || state.size > MoviePlayerState::kDouble)
        state.size = MoviePlayerState::kNormal;
    return state;
}

void SaveMovieState(const MoviePlayerState& state) {
    const StUndoOff off;
    SaveOther(kMovieStateTag, 0, 0, &state);
}

int16_t LoadMovieVolume() {
    StoredVolume stored;
    return LoadOther(kMovieVolumeTag, 0, 0, &stored) ? std::clamp<int16_t>(stored.volume, 0, kFullVolume)
                                                     : kFullVolume;
}

void SaveMovieVolume(int16_t volume) {
    const StUndoOff off;
    const StoredVolume stored{volume};
    SaveOther(kMovieVolumeTag, 0, 0, &stored);
}

MovieReference FindMovieOfDocument() {
    const auto file = movie_reference();
    if (!file) return {};
    MovieReference movie{file->GetName(), {}};
    if (!file->IsMissing()) file->GetFSSpec(movie.path, false);
    return movie;
}

void SaveMovieReference(const FSSpec& path) {
    const StUndoOff off;
    if (const auto old = movie_reference()) old->DeleteRecord();
    XFile::CreateMovieXFileFromEfile(ORVENAFILE(path))->SaveRecord(false, false);
}
