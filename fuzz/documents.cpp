#include <cassert>
#include <filesystem>

#include "editing/rich_score.h"
#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/files/file_header.h"
#include "engine/files/file_kind.h"
#include "engine/files/text_form/text_form.h"
#include "engine/store/document_store.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "files/full_score.h"
#include "files/written_documents.h"
#include "fuzz/pieces.h"
#include "fuzz/use.h"
#include "libraries/score_of_uses.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace fuzz {

namespace {

// Of the engine alone, which is much faster than the program.
class StEmptyDocument {
public:
    StEmptyDocument() { empty(); }
    ~StEmptyDocument() { empty(), CurrOrvenaDocClass::CurrentOrvenaDocument = 0; }

    static void empty() {
        CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
        DeleteAllDocumentRecords();
        ResetGlobals();
    }
};

void read_file(ORVENAFILE file, unsigned choice) {
    const StEmptyDocument document;
    EFILE_TYPE kind;
    if (ReadMusicFile(file, kind, false)) {
        assert(alerts_shown() == 1 && contents().empty());
        return;
    }
    look_at_score(choice);
    if (choice % 3) return;
    ORVENAFILE copy(place("copy.tqs"));
    if (SaveMusicFileCopy(copy)) return;
    document.empty();
    const ORVENA_ERROR error = ReadMusicFile(copy, kind, false);
    assert(!error);
}

void read_bytes(Bytes input, unsigned choice) { read_file(ORVENAFILE(write_file("fuzzed", input)), choice); }

void read_document(Bytes input, unsigned choice) {
    ORVENAFILE file(place("fuzzed"));
    Pieces(input).write(file);
    read_file(file, choice);
}

void edit_document(Bytes input, unsigned choice) {
    Pieces(input).write(ORVENAFILE(place("fuzzed.tqs")));
    work_on(place("fuzzed.tqs"), choice);
}

// ---- Seeds

Inputs documents() {
    Inputs seeds;
    ORVENAFILE file(place("seed.tqs"));
    const auto add = [&](const std::string& name) {
        PackGlobals();
        SaveMusicFileCopy(file);
        seeds[name] = Pieces(file).bytes();
    };
    constexpr uintmax_t kSmall = 4000;
    for (const auto& text : std::filesystem::directory_iterator("tests/scores")) {
        if (text.path().extension() != ".txt" || text.file_size() > kSmall) continue;
        const support::Score score(support::read_score(text.path()));
        add(text.path().stem());
    }
    {
        const support::Score score(kRichScore);
        EnrichScore();
        add("rich");
    }
    {
        const ScoreOfUses score;
        add("uses");
    }
    const StEmptyDocument document;
    SaveFullScore(file);
    seeds["full"] = Pieces(file).bytes();
    return seeds;
}

// Reads the text of an old score as its records lay in the file.
void read_old_text(const platform::FilePath& path, OrvenaFileHeader& header) {
    const StUndoOff no_undo(UndoSettings::kSuspended);
    ORVENAFILE file(path);
    EFILE_TYPE kind;
    bool lost_records = false;
    file.OpenOrvenaFile(EFILE_READ);
    IdentifyOrvenaFile(file, kind);
    ReadOXF(file, header, kind == kTransportableFile, lost_records);
    file.CloseOrvenaFile();
}

// In both forms of records.
Inputs old_documents() {
    Inputs seeds;
    ORVENAFILE file(place("seed.tqs"));
    for (const auto& text : std::filesystem::directory_iterator("tests/files/old"))
        for (const DocumentForm& form : document_forms()) {
            if (is_deflated(form.entries)) continue;
            const StEmptyDocument document;
            OrvenaFileHeader header;
            read_old_text(text.path(), header);
            write_document(file, form, false, &header);
            seeds[text.path().stem().string() + (form.has_blocks() ? "-blocks" : "")] = Pieces(file).bytes();
        }
    return seeds;
}

Inputs all_documents() {
    Inputs seeds = documents();
    seeds.merge(old_documents());
    return seeds;
}

// Small ones in each form and byte order, as they lie on the disk.
Inputs whole_files() {
    Inputs seeds;
    ORVENAFILE file(place("seed.tqs"));
    for (const bool swapped : {false, true}) {
        const std::string order = swapped ? "-swapped" : "";
        for (const DocumentForm& form : document_forms()) {
            const support::Score score(kSmallScore);
            PackGlobals();
            write_document(file, form, swapped);
            seeds[std::to_string(form.others) + order] = bytes_of(file.GetFullPath());
        }
        seeds["oldest" + order] = oldest_document(swapped);
    }
    return seeds;
}

Inputs texts() {
    Inputs seeds;
    for (const auto& text : std::filesystem::directory_iterator("tests/files/old"))
        seeds[text.path().stem()] = bytes_of(text);
    return seeds;
}

const Readers kReaders{{"documents", read_document, documents, change_document},
                       {"old-documents", read_document, old_documents, change_document},
                       {"edits", edit_document, all_documents, change_document},
                       {"whole-files", read_bytes, whole_files},
                       {"texts", read_bytes, texts}};

}  // namespace

}  // namespace fuzz
