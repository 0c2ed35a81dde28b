#include <algorithm>

#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/text_kinds.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/transcription/midi_files/sweeps.h"
#include "engine/utility/texts/unicode.h"

// An empty one keeps its place as a hard blank; one that no blank follows is joined to the next.
static std::string syllable_of_event(const MidiFileEvent& event) {
    std::u16string text = to_utf16(event.text());
    std::erase_if(text, [](char16_t c) { return c == u'‘' || c == 0; });
    std::ranges::replace(text, u'’', u'\'');
    if (text.empty()) return "\u00A0 ";
    if (text.size() > 1 && text.back() != u' ') text += u'-';
    return to_utf8(text);
}

void SweepForLyrics(const MidiTracks& tracks, const MeasureTicks& measure, const MIDI_TRKSLOT& slot,
                    std::vector<LYRICINFO>& lyrics) {
    constexpr size_t kLongestSyllable = 128;
    const int16_t font = OrvenaFonts[kFontVerses].id;
    for (const SourceTrack& source : slot.sources)
        tracks.Sweep(source.track, measure.end, [&](MidiFileEvent event) {
            if (!event.is_meta(kLyricEvent)) return;
            event.data = event.data.substr(0, kLongestSyllable);
            const uint16_t verse = std::max<uint16_t>(source.track, 1);
            put_text(kVerseText, verse,
                     std::string(get_text(kVerseText, verse)) +
                         MakeCaretText(FitText(syllable_of_event(event), font), font));
            lyrics.push_back({event.tick, source.track, int16_t(lyrics.size() + 1)});
        });
}
