#pragma once

#include <gmock/gmock.h>

#include <cstdio>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "app/shell/documents/document.h"
#include "platform/files/file_dialogs.h"
#include "platform/windows/alerts.h"
#include "support/program.h"
#include "support/score_text.h"

inline const platform::FilePath kGameMusic = "/usr/share/games/openttd/baseset/openmsx";
inline const platform::FilePath kLongMusic = "/usr/share/planetblupi/music";

// The program, with midicsv and csvmidi to make and judge files.
class MidiFiles : public testing::Test {
protected:
    ~MidiFiles() override { platform::replace_file_dialogs({}); }

    static std::string bytes_of(const platform::FilePath& path) {
        std::string bytes;
        platform::read_file(path, bytes);
        return bytes;
    }
    platform::FilePath file_of(std::string_view bytes, const std::string& name = "made.mid") {
        platform::replace_file(program.home() / name, bytes);
        return program.home() / name;
    }
    static std::string output_of(const std::string& tool, const platform::FilePath& path) {
        std::string text;
        FILE* pipe = popen((tool + " '" + path.string() + "'").c_str(), "r");
        for (int c; (c = fgetc(pipe)) != EOF;) text += char(c);
        EXPECT_EQ(pclose(pipe), 0) << tool << ' ' << path;
        return text;
    }

    // Tracks as midicsv prints their events, without the track's number and between semicolons; "on" and
    // "off" stand for notes on channel 0. A quarter has 1024 ticks.
    platform::FilePath file_of_events(const std::vector<std::string>& tracks) {
        std::ostringstream csv;
        csv << "0, 0, Header, 1, " << tracks.size() << ", 1024\n";
        for (size_t track = 1; track <= tracks.size(); ++track) {
            csv << track << ", 0, Start_track\n";
            std::istringstream events(tracks[track - 1]);
            long tick = 0;
            for (std::string kind, rest; events >> tick >> kind && getline(events, rest, ';');)
                csv << track << ", " << tick << ", "
                    << (kind == "on"    ? "Note_on_c, 0"
                        : kind == "off" ? "Note_off_c, 0"
                                        : kind)
                    << ',' << rest
                    << (kind == "on"    ? ", 64\n"
                        : kind == "off" ? ", 0\n"
                                        : "\n");
            csv << track << ", " << tick << ", End_track\n";
        }
        return file_of(output_of("csvmidi", file_of(csv.str() + "0, 0, End_of_file\n", "made.csv")));
    }

    static Document* open(const platform::FilePath& path) {
        Document::CloseAll();
        return Document::OpenDocument(ORVENAFILE(path), kOpenFile);
    }
    // Without the empty measures at the ends of its lines.
    static std::string music() {
        std::string text = support::Score::text() + '\n';
        for (size_t at; (at = text.find(" |\n")) != text.npos;) text.erase(at, 2);
        return text;
    }

    // By Save As, with the format that the name has.
    platform::FilePath save_as(const std::string& name) {
        const platform::FilePath path = program.home() / name;
        platform::replace_file_dialogs([path, asked = false](const platform::FileQuestion&) mutable {
            if (std::exchange(asked, true)) return platform::FileAnswer();
            return platform::FileAnswer{{path}, path.extension() == ".mid" ? 1u : 0u};
        });
        Document::all().front()->SaveToFile(kSaveAs);
        return path;
    }

    support::Program program;
    platform::AlertRecorder told;
};
